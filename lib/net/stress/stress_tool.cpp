#include "lib/net/stress/stress_tool.h"

#include <fstream>

#include "engine/app/resources.h"
#include "engine/ui/draw.h"
#include "lib/core/util/number_text.h"
#include "lib/net/server_control.h"

namespace M {

void StressTool::AwakeScene() {
  JSONResponse::INVOKE_IGNORE = true;  // answers to others change nothing here
  SetState(STATE::READY);
  if (StressUser::RequestItems.empty() && !ReadRequests()) return SetState(STATE::ERROR);
  for (auto& item : StressUser::RequestItems) item.SetInvokeArgs();
}
bool StressTool::ReadRequests() {
  const auto text = Resources::Text("StressTool/requestItems");
  const bool isRead = text && Quietly("StressTool", [&] { FromText(StressUser::RequestItems, *text); });
  if (!isRead) Log(Level::Warning, "[StressTool] AwakeScene() not found JSON_DATA_RESOURCE_PATH");
  return isRead;
}
void StressTool::DestroyScene() { JSONResponse::INVOKE_IGNORE = false; }

void StressTool::SetState(STATE next) {
  state = next;
  const auto enable = [](const Ref<MButton>& button, bool isOn) { button->SetIsDisable(!isOn); };
  enable(loginButton, state == STATE::READY || state == STATE::STOP);
  enable(playButton, state == STATE::LOGIN);
  enable(pauseButton, state == STATE::PLAY);
  enable(stopButton, state == STATE::PLAY);
}

void StressTool::OnLogIn() {
  SetState(STATE::LOGIN);
  Login();
}
Task<> StressTool::Login() {
  if (ServerControl::HTTP_SERVER_ADDRESS.empty()) co_await ServerControl::SelectHost();
  StressUser::Counts = {};
  for (int i = 0; i < userCount; ++i) {
    userList.push_back(Make<StressUser>(userID + std::to_string(i)));
    userList.back()->Login(i);
  }
}

void StressTool::OnPlay() {
  SetState(STATE::PLAY);
  SetPaused(false);
  for (size_t i = 0; i < userList.size(); ++i) userList[i]->Play(static_cast<int>(i));
}

void StressTool::SetPaused(bool paused) {
  isPaused = paused;
  pauseButtonLabel->text = paused ? "Resume" : "Pause";
}
void StressTool::OnPause() {
  if (state != STATE::PLAY) return;
  SetPaused(!isPaused);
  for (size_t i = 0; i < userList.size(); ++i) {
    if (isPaused)
      userList[i]->Pause();
    else
      userList[i]->Play(static_cast<int>(i));
  }
}

void StressTool::OnStop() {
  if (state != STATE::PLAY) return;
  SetState(STATE::STOP);
  for (auto& user : std::exchange(userList, {})) user->Stop();
}

void StressTool::OnUserIDChanged(const std::string& text) { userID = text; }
void StressTool::OnUserCountChanged(const std::string& text) { userCount = TryNumber<int>(text).value_or(userCount); }
void StressTool::OnRequestIntervalChanged(const std::string& text) {
  StressUser::RequestInterval = TryNumber<float>(text).value_or(StressUser::RequestInterval);
}

void StressTool::SaveRequestData() {
  std::ofstream("resources/StressTool/requestItems.json") << ToText(StressUser::RequestItems) << "\n";
}

void StressTool::FixedStep() {
  const StressCounts& now = StressUser::Counts;
  const std::pair<const Ref<Text>&, int> shown[] = {
      {loginCountText, now.login},     {workCountText, now.work},
      {pauseCountText, now.pause},     {errorCountText, now.error},
      {requestCountText, now.request}, {successCountText, now.success},
      {failCountText, now.fail},       {responseTimeCountText, now.responseTime},
      {longestCountText, now.longest}};
  for (auto& [text, count] : shown) text->text = std::to_string(count);
}

}
