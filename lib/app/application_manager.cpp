/*
 * Leads the application through start, main loop, pause, restart and quit. Start runs InitStart,
 * which lets Prepare check the version, bring up the cloud and register the core controls, and
 * then loads the assets. Each step shows in state, and OnState answers ERROR with an alert that
 * leads to Restart, and UPDATE with a request to visit the shop. Restart and OnQuit dispose all
 * controls and leave state at a value from which Start may begin again.
 */
#include "lib/app/application_manager.h"

#include "engine/app/files.h"
#include "engine/net/net.h"
#include "engine/ui/input.h"
#include "lib/account/firebase_control.h"
#include "lib/app/game_control.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/app/scene_manager.h"
#include "lib/app/version.h"
#include "lib/assets/downloads/asset_data_control.h"
#include "lib/assets/weekday_period_data.h"
#include "lib/core/message_center.h"
#include "lib/core/object_pool.h"
#include "lib/core/refreshable_data.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/net/cryptor.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/billboards.h"

namespace M {

constinit MState<APPLICATION_STATE> ApplicationManager::state;
constinit bool ApplicationManager::IsPause = false, ApplicationManager::IsEscapeEnable = true;
std::string ApplicationManager::PauseMode;
constinit Vec2 ApplicationManager::deviceScreen{0};
constinit std::atomic<bool> ApplicationManager::isAway = false;
constinit Event<> ApplicationManager::FixedStepEvent, ApplicationManager::EscapeEvent;
constinit List<ControlType> ApplicationManager::coreControls;

namespace {

constinit Vec2 applied{0};  // the resolution that was set last

Cancel& TheStart() {  // the start under way: a restart ends it
  static Cancel& start = *new Cancel;
  return start;
}

void Post(MMessage message) {
  MNotificationManager::PostNotification(ApplicationManager::Instance()->object, {}, message);
}

void AskForUpdate() {  // again of whoever comes back from the shop without it: the screen behind leads nowhere
  MUIManager::ShowAlert(MLocaleManager::Get("CLIENT_UPDATE"), "", [] {
    ApplicationManager::OpenMarket();
    AskForUpdate();
  });
}

}

void ApplicationManager::InternalInit() {
  state.AddStateChangeHandler(&ApplicationManager::OnState);
  App::onPause.Add(&ApplicationManager::OnPause);
  App::onResume.Add(&ApplicationManager::OnResume);
  App::onQuit.Add(&ApplicationManager::OnQuit);
  DurableWriter::onFailed.Remove(&ApplicationManager::OnNotKept);
  DurableWriter::onFailed.Add(&ApplicationManager::OnNotKept);
  MLocaleManager::Init();
  // Decided anew at each call, so the clock changes from the device's time to the server's by
  // itself once that is known.
  WeekdayPeriodData::Clock = [] { return TimeControl::IsSync() ? TimeControl::ServerUTCTime() : Time::Utc() / 10000; };
  MCryptor::IsBigEndian = ResourcesMProperty().GetBool("isCryptoBigEndian", false);
  Device::SetFrameRate(PersistantMProperty().GetInt("FRAME", 50));
  deviceScreen = Device::Screen();
  SetChosenResolution();
}
void ApplicationManager::SetChosenResolution() { SetResolution(PersistantMProperty().GetFloat("SCREEN_RES", 0.85f)); }

MProperty& ApplicationManager::ResourcesMProperty() {
  return MProperty::Get("ApplicationManager", MProperty::RESOURCES);
}
MProperty& ApplicationManager::PersistantMProperty() {
  return MProperty::Get("ApplicationManager", MProperty::PERSISTANT);
}
PLATFORM ApplicationManager::Platform() { return PlatformNamed(Device::Platform()); }
PLATFORM ApplicationManager::PlatformNamed(std::string_view system) {
  return system == "iOS" ? PLATFORM::IOS : system == "Android" ? PLATFORM::GOOGLE : PLATFORM::EDITOR;
}
std::string ApplicationManager::Version() { return Device::Version() + ".0"; }
std::string ApplicationManager::BuildTime() { return ResourcesMProperty().GetString("BUILD_TIME").value_or(""); }
// A build time that is missing or no number gives 0.
int64_t ApplicationManager::BuildNumber() { return TryNumber<int64_t>(BuildTime()).value_or(0); }
int ApplicationManager::TargetScreenWidth() { return ResourcesMProperty().GetInt("ScreenWidth"); }
int ApplicationManager::TargetScreenHeight() { return ResourcesMProperty().GetInt("ScreenHeight"); }
bool ApplicationManager::IsQuiting() { return App::Quitting(); }

void ApplicationManager::SetResolution(int width, int height) {
  Device::SetResolution({width, height});
  // Read back rather than taken from the arguments: if the device settles on another size,
  // EachFrame would otherwise see a difference in every frame and set the resolution again and
  // again.
  applied = Device::Screen();
  // Post goes through Instance(), so nothing is sent while there is none.
  if (Instance()) Post(MMessage::M_RESOLUTION_CHANGED);
}

void ApplicationManager::SetResolution(float shareOfDevice) {
  // deviceScreen keeps the full size, and shares are taken of that, not of the current resolution.
  // On a 1920 x 1080 device a share of 0.5 gives 960 x 540, and asking for 0.5 again gives the
  // same instead of 480 x 270. Only a size that wasn't set here counts as a new full size.
  if (Device::Screen() != applied) deviceScreen = Device::Screen();  // the window has another size by now
  const Vec2 screen = deviceScreen * shareOfDevice;
  SetResolution(static_cast<int>(screen.x), static_cast<int>(screen.y));
}

void ApplicationManager::OpenMarket() {
  // A desktop has no shop: who asks for an update says how it is done there.
  if (Platform() == PLATFORM::EDITOR) return;
  Device::OpenUrl("https://play.google.com/store/apps/details?id=" + Device::AppId());
}
void ApplicationManager::Quit() { App::Quit(); }

// ---------------------------------------------------------------- the start

void ApplicationManager::Start() {
  switch (state.Current()) {
    case APPLICATION_STATE::NONE:
    case APPLICATION_STATE::DONE:
    case APPLICATION_STATE::RESTART:
    case APPLICATION_STATE::ERROR:
      // Ends an attempt that may still be waiting before the next one begins. The called Cancel is
      // then replaced, as the new start needs one of its own.
      TheStart()();
      TheStart() = Cancel();
      InitStart(TheStart());
      return;
    default:
      return;  // it runs already, or the client is too old
  }
}

Task<> ApplicationManager::InitStart(Cancel) {
  try {
    co_await Prepare();
    // Prepare has cleared this flag at its beginning, so it was set during this very start. The
    // start stops here without loading assets, and state stays as it is.
    if (QAControl::IsRestart) co_return;
    state.SetState(APPLICATION_STATE::INIT_DATABASE);
    co_await AssetDataControl::LoadStart();
    // Whatever is neither ERROR nor UPDATE counts as DONE.
    const MStateCommon outcome = AssetDataControl::state.Current();
    state.SetState(outcome == MStateCommon::ERROR    ? APPLICATION_STATE::ERROR
                   : outcome == MStateCommon::UPDATE ? APPLICATION_STATE::UPDATE
                                                     : APPLICATION_STATE::DONE);
  } catch (const std::exception&) {
    LogCaught("ApplicationManager.InitStart");
    // Restart cancels the start and sets RESTART. An exception that arrives after that must not
    // turn it into ERROR, which would put up an alert over the new beginning.
    if (state.Current() != APPLICATION_STATE::RESTART) state.SetState(APPLICATION_STATE::ERROR);
  }
}

// The order matters: the version is checked before any control is registered, and the core
// controls come only after the cloud databases are open, since controls such as
// NotificationControl build on them. Every failure is thrown and ends in InitStart's catch.
Task<> ApplicationManager::Prepare() {
  state.SetState(APPLICATION_STATE::INIT_START);
  MObjectPool::Reset();
  QAControl::IsRestart = false;
  co_await NextFrame();  // the scene that began this listens only now
  co_await AppVersionManager::CheckForUpdate();
  if (AppVersionManager::state != MStateCommon::DONE) throw Error("this version may not start");

  ControlManager::RegistControl(ControlOf<FirebaseControl>("FirebaseControl"));
  state.SetState(APPLICATION_STATE::INIT_FIREBASE);
  // FirebaseControl leaves READY only when its start has succeeded or failed, so this wait covers
  // both; the line below tells them apart.
  co_await Until([] { return FirebaseControl::state.Current() != FirebaseControl::STATE::READY; });
  if (FirebaseControl::state.Current() != FirebaseControl::STATE::INITIALIZED) throw Error("no cloud services");
  // A copy, so that a control which changes coreControls while it is being registered doesn't
  // disturb the loop.
  for (const ControlType& control : List<ControlType>(coreControls)) ControlManager::RegistControl(control);
  co_await QAControl::ChcekQAAsync();
}

// The start is cancelled first, so that it can't go on with controls that are disposed further
// down. The restart message goes out while the controls still exist and can answer it. RESTART is
// one of the states from which Start sets out.
void ApplicationManager::Restart() {
  TheStart()();
  MSceneManager::EndSwitch();
  state.SetState(APPLICATION_STATE::RESTART);
  MUIManager::CloseAllUIImmediately();
  MUIManager::hideLoading();  // who waited for an answer may never get it
  MBillboardManager::CloseAllImmediatly();
  Post(MMessage::M_APPLICATION_RESTART);
  ControlManager::DisposeAllControl();
  Scene::Load("StartScene");
}

void ApplicationManager::OnState(const APPLICATION_STATE& now) {
  // The text depends on the connection at this moment, not on what went wrong: any error while
  // offline is shown as a missing connection.
  if (now == APPLICATION_STATE::ERROR)
    MUIManager::ShowAlert(MLocaleManager::Get(Online() ? "APPLICATION_ERROR" : "NO_CONNECTION"), "",
                          &ApplicationManager::Restart);
  if (now == APPLICATION_STATE::UPDATE) AskForUpdate();
}

void ApplicationManager::OnNotKept() { TellNotKept(); }
Task<> ApplicationManager::TellNotKept() {  // the splash and the start take every popup away
  // A start that ends in UPDATE or ERROR keeps the notice waiting until a later one reaches DONE.
  co_await Until([] { return state.Current() == APPLICATION_STATE::DONE; });
  MUIManager::ShowAlert(MLocaleManager::Get("NOT_KEPT"), "");
}

// ---------------------------------------------------------------- the main loop

void ApplicationManager::EachFrame() {
  if (Device::Screen() != applied) SetChosenResolution();  // somebody has pulled at the window's corner
  TimeControl::Update();
  RefreshableDataControl::Update();
  // A popup that takes the key comes before EscapeEvent, so one press never does both.
  // IsEscapeEnable switches off both, which is what code using AndroidControl for the key needs.
  if (!Input::Back() || !IsEscapeEnable) return;
  if (auto top = MUIManager::TakesBack())
    top->OnBack();
  else
    EscapeEvent();
}
void ApplicationManager::FixedStep() { FixedStepEvent(); }

void ApplicationManager::OnPause() {
  IsPause = true;
  // A pause counts as being away only if nobody has named a PauseMode beforehand. OnResume clears
  // the name, so it holds for one pause.
  isAway = PauseMode.empty();
  Post(MMessage::M_APPLICATION_PAUSE);
}
void ApplicationManager::OnResume() {
  IsPause = false;
  isAway = false;
  PauseMode.clear();
  Post(MMessage::M_APPLICATION_RESUME);
}
void ApplicationManager::OnQuit() {
  // Sent before the controls are disposed: UserControl writes "OFF" on this message, and its
  // Dispose drops the place it writes to.
  Post(MMessage::M_APPLICATION_QUIT);
  ControlManager::DisposeAllControl();
  state.SetState(APPLICATION_STATE::NONE);  // who plays again in the same program begins from the start
}

}
