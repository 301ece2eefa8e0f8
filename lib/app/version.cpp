/*
 * Runs two checks that decide how the start goes on. CheckForUpdate asks the update service on
 * Google's platform only and leaves its verdict in state; ChcekQAAsync compares the build number
 * with "qaVer" and may change the server and restart.
 */
#include "lib/app/version.h"

#include "engine/app/phone.h"
#include "lib/account/firebase_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/game_control.h"

namespace M {

constinit MStateCommon AppVersionManager::state = MStateCommon::NONE;
constinit bool QAControl::IsQA = false, QAControl::IsRestart = false;

namespace {

constexpr int updateAvailable = 2, notAllowed = 6, notOwned = 13;  // answers of the shop's update service

}

Task<> AppVersionManager::CheckForUpdate() {
  state = MStateCommon::DONE;
  if (ApplicationManager::Platform() != PLATFORM::GOOGLE) co_return;
  auto [availability, fault] = co_await Phone::It()->UpdateState();
  std::string why;
  // These two answers leave why empty, so the start goes on despite them.
  if (fault && fault != notAllowed && fault != notOwned) why = std::to_string(fault);
  if (!fault && availability == updateAvailable) why = co_await Phone::It()->UpdateNow();
  if (why.empty()) co_return;
  Log(Level::Error, "Error : " + why);
  state = MStateCommon::ERROR;
}

Task<> QAControl::ChcekQAAsync() {
  Snapshot version = co_await FirebaseControl::ReadConfig("qaVer");
  const bool exists = !version.json.empty();
  if (exists && !version.Whole()) throw Error("qaVer is no number");
  IsQA = exists && ApplicationManager::BuildNumber() >= *version.Whole();
  const bool onTestServer = GameControl::ServerID() == QA;
  // With qaVer 120, build 121 on another server restarts into QA; build 119 already on QA stays
  // there, since leaving it takes a missing qaVer.
  IsRestart = IsQA != onTestServer && (IsQA || !exists);
  if (!IsRestart) co_return;
  GameControl::SetServerID(IsQA ? std::optional<std::string>(QA) : std::nullopt);
  ApplicationManager::Restart();
}

}
