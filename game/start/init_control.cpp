/*
 * Takes a signed-in player into the world. EnterWorld waits until both of the player's models are
 * filled, then registers InitControl, whose Init begins the game's controls one by one. The flag
 * isInited links the two: it is set only if every control began, and without it the application
 * goes into its error state.
 */
#include "game/start/init_control.h"

#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/start/control_lists.h"
#include "game/world/places/place_control.h"
#include "lib/app/application_manager.h"
#include "lib/net/platform/tarn_https_object.h"

namespace {

constinit bool isInited = false;

}

bool InitControl::IsInited() { return isInited; }
// Without this reset, Init would return at once after a restart and begin no control.
void InitControl::Dispose() { isInited = false; }

void InitControl::Init() {
  if (isInited) return;
  TarnHttpsObject::Configure();
  for (const ControlType& control : GameControls()) {
    const bool began = Quietly(std::string(control.name) + ".Init", [&] { ControlManager::RegistControl(control); });
    if (!began) return;
  }
  isInited = true;
}

Task<> EnterWorld() {
  // Copies of the pointers, so the waits watch these very models even if DataControl gets new
  // ones.
  const Ptr<MinoData> mino = DataControl::MyMinoData;
  const Ptr<LoadData> load = DataControl::MyLoadData;
  co_await Until([=] { return mino->IsSet(); });
  co_await Until([=] { return load->IsSet(); });
  if (DataControl::MyMinoData != mino) co_return;  // the game has started anew
  ControlManager::RegistControl(ControlOf<InitControl>("InitControl"));
  if (!InitControl::IsInited()) co_return ApplicationManager::state.SetState(APPLICATION_STATE::ERROR);
  PlaceControl::ResetWithCurrentPlace();
}
