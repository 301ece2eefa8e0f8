/*
 * Runs the title screen from signing in to the step into the world. SetData starts a use of the
 * screen, and Prepare then checks for QA, signs in or offers accounts, and follows the chosen
 * server's entry. A press on start passes the server's state, the player's consent and the checks
 * in Connect. The world itself is entered only when AuthControl reports LOGED_IN, not when Connect
 * returns. The tasks begun by the screen get the Cancel named use, so a new use or Dispose can end
 * them together.
 */
#include "game/start/game_start_ui.h"

#include "game/start/account_popups.h"
#include "game/start/init_control.h"
#include "game/start/title_popups.h"
#include "lib/account/firebase_control.h"
#include "lib/app/game_control.h"
#include "lib/app/locale_manager.h"
#include "lib/app/scene_manager.h"
#include "lib/app/version.h"
#include "lib/core/time_control.h"
#include "lib/net/alerts.h"
#include "lib/net/server_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

constexpr float busyFrom = 0.5f, fullFrom = 0.9f;  // shares of the server's capacity

std::string ServerID() { return GameControl::ServerID().value_or(""); }

}

// ---------------------------------------------------------------- what the screen shows

void GameStartUI::SetData() {
  // The old tasks are ended first and a new Cancel is made, for the used one could not serve the
  // tasks begun below.
  use();
  use = Cancel();
  isProcessing = false;
  CloseAccountPopup();
  logInGO->SetActive(false);
  initGO->SetActive(false);
  AuthControl::state.AddStateChangeHandler({Lease<GameStartUI>(this), &GameStartUI::OnAuthState});
  tf_server->text = MLocaleManager::Get("SERVER_" + ServerID());
  Prepare(use);
}

Task<> GameStartUI::Prepare(Cancel) {
  try {
    co_await QAControl::ChcekQAAsync();
  } catch (const std::exception&) {
    LogCaught("GameStartUI.SetData");  // the last check's answer stays
  }
  if (QAControl::IsRestart) co_return;
  if (AuthControl::Provider() == REGIST_TYPE::NONE)
    initGO->SetActive(true);
  else
    AuthControl::LogIn();
  SetServer();
}

void GameStartUI::SetServer() {
  place = nullptr;
  isStartAwaited = false;
  // A new model for every server: its address also tells late answers whether they still belong to
  // the server shown.
  serverInfoData = Make<ServerInfoData>();
  recommandGO->SetActive(false);
  stateIcon->color = gray;
  // Without an entry to follow, the model stays unset and the light gray.
  if (QAControl::IsQA || ServerID().empty()) return;
  place = Make<DBStruct<ServerInfoData>>("info/" + ServerID(), FirebaseControl::config);
  place->SetRefreshableData(serverInfoData, RTDB_SYNC_TYPE::SUBSCRIBE_ONLY);
  serverInfoData->SubscribeOnlyOne({this, &GameStartUI::OnServerInfo});
}
void GameStartUI::OnServerInfo(ServerInfoData&, const Events&) {
  ServerInfoRefresh(use);
  // The flag is cleared before the call because OnClickStart may set it again.
  if (std::exchange(isStartAwaited, false)) OnClickStart();
}

Task<> GameStartUI::ServerInfoRefresh(Cancel) {
  // Holds on to the model across the wait, so that it can be compared with the current one
  // afterwards.
  const Ptr<ServerInfoData> shown = serverInfoData;
  const std::string region = MLocaleManager::ISOCodeFromRegion();
  recommandGO->SetActive(std::find(shown->rec.begin(), shown->rec.end(), region) != shown->rec.end());
  const int players = co_await ServerControl::GetCCU(ServerID());
  if (shown != serverInfoData) co_return;  // another server was chosen meanwhile
  stateIcon->color = Of(*shown, players, busyFrom, fullFrom);
}

void GameStartUI::OnAuthState(const AuthControl::STATE& state) {
  using STATE = AuthControl::STATE;
  switch (state) {
    case STATE::LOG_OUT:
      // Signing out begins the screen anew, which also ends what was still running.
      return SetData();
    case STATE::REGISTED:
      CloseAccountPopup();
      initGO->SetActive(false);
      return logInGO->SetActive(true);
    case STATE::LOGED_IN:
      MUIManager::CloseAllPopup<QueuePopup>();
      StartInternal(use);
      return;
    case STATE::ERROR:
      MSceneManager::HideLoadingSceneUI();
      CloseAccountPopup();
      if (!logInGO->Active()) initGO->SetActive(true);  // its button signs in again
      // Taking the text out shows each failure once; a later error without a text of its own does
      // not repeat it.
      if (auto why = std::exchange(AuthControl::Failure, {}); !why.empty()) MUIManager::ShowAlert(why, "");
      return;
    case STATE::ERROR_OTHER_SERVER:
      // The account belongs to another server, so that one is chosen and the application starts
      // over with it.
      GameControl::SetServerID(AuthControl::ClaimServer);
      return ApplicationManager::Restart();
    default:
      return;
  }
}

void GameStartUI::CloseAccountPopup() {
  // The field is emptied before closing, so nothing that runs during Close finds the old popup
  // there.
  if (auto popup = std::exchange(accountPopup, {})) popup->Close();
}

// ---------------------------------------------------------------- buttons

void GameStartUI::OnClickLogIn() {
  if (AuthControl::Provider() == REGIST_TYPE::NONE)
    OnClickAccount();
  else
    AuthControl::LogIn();
}
void GameStartUI::OnClickAccount() {
  if (isProcessing) return;  // it would come along into the world
  // A start still waiting for the server's answer is dropped; otherwise it would go off behind the
  // popup.
  isStartAwaited = false;
  CloseAccountPopup();
  accountPopup = MUIManager::AddAbsoluteUI<AccountPopup>();
  accountPopup->SetData();
}
void GameStartUI::OnClickServer() {
  // In QA no server is chosen, so this button starts the game as well.
  if (QAControl::IsQA) return OnClickStart();
  isStartAwaited = false;
  MUIManager::ShowPopup<ServerInfoPopup>()->SetData();
}
void GameStartUI::OnClickStart() {
  if (isProcessing) return;
  if (QAControl::IsQA) return (void)ServerConnectInternalAsync(use);
  isStartAwaited = !serverInfoData->IsSet();  // a quick thumb goes on with the directory's answer
  // Two ways lead on from here: the entry arrives and OnServerInfo presses start again, or
  // LookForServer finds that there is none and opens the list.
  if (isStartAwaited) return (void)LookForServer(use);
  if (serverInfoData->state != ServerInfoData::ON)
    return MUIManager::AddAbsoluteUI<MaintainingPopup>()->SetData(*serverInfoData);
  ConfirmConditionPopup::CheckCondition({this, &GameStartUI::OnConditions});
}
Task<> GameStartUI::LookForServer(Cancel) {  // which may be listed no longer
  const Snapshot listed = co_await FirebaseControl::ReadConfig("info/" + ServerID());
  if (listed.json.empty()) OnClickServer();
}
void GameStartUI::OnConditions(bool accepted) {
  if (accepted) ServerConnectInternalAsync(use);
}

// ---------------------------------------------------------------- into the world

Task<> GameStartUI::ServerConnectInternalAsync(Cancel) {
  // Set before the first wait, so a second press cannot connect twice. It is cleared after a
  // refusal or an error too, which lets the player try again.
  isProcessing = true;
  try {
    co_await Connect();
  } catch (const std::exception&) {
    LogCaught("GameStartUI.Connect");
    if (!MUIManager::GetPopup<MAlert>()) AlertDisconnected();  // whoever failed may have said why
  }
  isProcessing = false;
}

// A refusal shows its own popup and returns normally; only what is thrown reaches the caller's
// general alert.
Task<> GameStartUI::Connect() {
  // First of all: where the old version has gone, no host may be listed for it.
  if (ApplicationManager::BuildNumber() < co_await ServerControl::GetClientVersion(ServerID()))
    co_return MUIManager::ShowAlert(MLocaleManager::Get("CLIENT_UPDATE"), "", &ApplicationManager::OpenMarket);
  co_await ServerControl::SelectHost();
  if (!TimeControl::IsSync()) throw Error("the server tells no time");  // nobody could say who is banned
  const AccountData& account = *AuthControl::accountData;
  // The ban is the time at which it ends, so one that lies in the past, or ends this very moment,
  // no longer holds.
  if (TimeControl::ServerUTCTime() < account.ban)
    co_return MUIManager::AddAbsoluteUI<BanPopup>()->SetData(account.state, account.ban);
  AuthControl::FirebaseToken = co_await AuthControl::CurrentUser()->IdToken();  // the sign-in's ends after an hour
  // The loading screen comes up only after all refusals, so that none of their popups has to share
  // the display with it.
  MSceneManager::ShowLoadingSceneUI();
  co_await ServerControl::Connect();
}

Task<> GameStartUI::StartInternal(Cancel) {
  co_await Until([] { return !MSceneManager::IsLoadingSceneUIFadingIn(); });  // the display comes with the world
  co_await EnterWorld();
}

// Hiding the screen lets go of the server's entry but leaves the tasks running; Dispose ends those
// as well.
void GameStartUI::Deactivated() {
  MUIItem::Deactivated();
  place = nullptr;
}
void GameStartUI::Dispose() {
  use();
  place = nullptr;
  MUIItem::Dispose();
}
