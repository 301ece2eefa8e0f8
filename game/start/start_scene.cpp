/*
 * Leads from the launch to the title. InitScene shows the splash, for players in one region the
 * grade logo too, and then loads StartScene by name. StartScene puts up the progress display when
 * it awakes; once shown, it registers the controls, settles the language, starts the music, hooks
 * up its handlers and opens the title. The handlers are static functions, so they need no living
 * scene.
 */
#include "game/start/start_scene.h"

#include "engine/app/app.h"
#include "engine/base/text.h"
#include "engine/sound/sound.h"
#include "game/data/config/general.h"
#include "game/start/application_init_ui.h"
#include "game/start/control_lists.h"
#include "game/start/game_start_ui.h"
#include "game/start/title_popups.h"
#include "lib/app/game_control.h"
#include "lib/app/locale_manager.h"
#include "lib/net/records/record_player.h"
#include "lib/net/socket_control.h"
#include "lib/ui/mui_manager.h"

namespace {

constexpr float splashSeconds = 2.1f, gradeSeconds = 3;

// Offered codes are compared in upper case, while the locale manager is given lower case. With EN
// and KO offered, a phone set to "fr" is looked up as "FR", counts 0 and gets "en". An empty list
// leaves the language alone, as there is no first entry to fall back on.
void SpeakWhatIsOffered() {  // a phone may speak a language that the game doesn't
  const auto& offered = ConfigManager::LANGUAGE;
  if (!offered.empty() && std::ranges::count(offered, Upper(MLocaleManager::ISOCode())) == 0)
    MLocaleManager::SetISOCode(Lower(offered.front()));
}

}

void InitScene::Created() { Device::KeepAwake(); }
void InitScene::FirstFrame() { Show(); }

Task<> InitScene::Show() {
  MUIManager::ShowSplash();
  co_await Delay(splashSeconds);
  MUIManager::CloseSplash();
  if (MLocaleManager::ISOCodeFromRegion() == "KR") {
    auto grade = MUIManager::AddUI("Prefab/StartScene/UserGradeLOGO", false);
    co_await Delay(gradeSeconds);
    // Three seconds have passed since it was added, so the lease is tested again before use.
    if (grade) grade->Close();
  }
  Scene::Load("StartScene");
}

void StartScene::AwakeScene() {
  MUIManager::CloseSplash();
  MUIManager::AddUI<ApplicationInitUI>();
}

void StartScene::ShowScene() {
  // This comes before the check for a move, so the controls are registered even when the
  // application restarts at once.
  for (const ControlType& control : StartControls()) ControlManager::RegistControl(control);
  if (GameControl::HasMoved()) return ApplicationManager::Restart();  // all that is open belongs to the old server
  SpeakWhatIsOffered();
  Sound::Music("INTRO");
  RecordControl::recordFactory = Make<RecordPlayer>();
  // Remove before Add keeps a single entry when the scene is shown again; otherwise one event
  // would open its popup twice.
  SocketControl::OnQueue.Remove(&StartScene::OnQueueHandler);
  SocketControl::OnQueue.Add(&StartScene::OnQueueHandler);
  ApplicationManager::EscapeEvent.Remove(&StartScene::OnEscapeEventHandler);
  ApplicationManager::EscapeEvent.Add(&StartScene::OnEscapeEventHandler);
  MUIManager::AddUI<GameStartUI>()->SetData();
}

void StartScene::DestroyScene() { ApplicationManager::EscapeEvent.Remove(&StartScene::OnEscapeEventHandler); }

void StartScene::OnQueueHandler(int queue) { MUIManager::ShowPopup<QueuePopup>()->SetData(queue); }

void StartScene::OnEscapeEventHandler() {
  // Quit is handed over and not called: the player has to confirm first.
  MUIManager::ShowConfirm(MLocaleManager::Get("QUIT"), MLocaleManager::Get("QUIT_D"), &ApplicationManager::Quit, {});
}
