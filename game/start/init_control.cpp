#include "game/start/init_control.h"

#include "game/start/control_lists.h"
#include "lib/app/application_manager.h"

namespace {

constinit bool isInited = false;

}

bool InitControl::IsInited() { return isInited; }
void InitControl::Dispose() { isInited = false; }

void InitControl::Init() {
  if (isInited) return;
  for (const ControlType& control : GameControls()) {
    const bool began = Quietly(std::string(control.name) + ".Init", [&] { ControlManager::RegistControl(control); });
    if (!began) return;
  }
  isInited = true;
}

Task<> EnterWorld() {
  ControlManager::RegistControl(ControlOf<InitControl>("InitControl"));
  if (!InitControl::IsInited()) ApplicationManager::state.SetState(APPLICATION_STATE::ERROR);
  co_return;
}
