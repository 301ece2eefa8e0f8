#include "lib/net/stress/stress_user.h"

#include <boost/json.hpp>

#include "engine/app/app.h"
#include "lib/app/property.h"
#include "lib/assets/downloads/asset_data_control.h"
#include "lib/core/util/number_text.h"

namespace M {

constinit List<StressToolItem> StressUser::RequestItems;
constinit float StressUser::RequestInterval = 2;
constinit StressCounts StressUser::Counts;

namespace {

constexpr float between = 0.1f;  // seconds from one player's beginning to the next

int* CountOf(StressUser::STATE state) {
  StressCounts& counts = StressUser::Counts;
  switch (state) {
    case StressUser::STATE::LONIN:
      return &counts.login;
    case StressUser::STATE::WORKING:
      return &counts.work;
    case StressUser::STATE::PAUSE:
      return &counts.pause;
    case StressUser::STATE::ERROR:
      return &counts.error;
    default:
      return nullptr;
  }
}

}

void StressToolItem::SetInvokeArgs() {
  InvokeData prepared(invokeData.key, invokeData.s);
  for (size_t i = 0; i < paramsTypeList.size(); ++i) {
    if (paramsTypeList[i] == NUMBER)
      prepared.AddParam(ParseNumber<float>(paramsList[i]));
    else
      prepared.AddParam(paramsList[i]);
  }
  invokeData = prepared;
}

StressUser::StressUser(std::string id)
    : id(std::move(id)), headers{{"asset", std::to_string(AssetDataControl::AssetDataVersion())}} {}

void StressUser::SetState(STATE next) {
  if (next == Current()) return;
  if (int* left = CountOf(Current())) --*left;
  if (int* entered = CountOf(next)) ++*entered;
  state.setState(next);
}

Task<> StressUser::Login(int num) {
  co_await Delay(between * num);
  if (Current() != STATE::STOP) co_await Enter("LogInWithFirebase");
  if (Current() == STATE::ERROR) co_await Enter("RegistFirebaseUser");
}

Task<> StressUser::Enter(std::string method) {
  auto& settings = MProperty::Get("ApplicationManager", MProperty::RESOURCES);
  auto request = Make<JSONRequest>("User", method, true)->SetHeader(headers);
  request->AddParam(id)->AddParam(settings.GetString("stressCredential").value_or(""));
  co_await request->Send();
  if (Current() == STATE::STOP) co_return;
  const auto* answer = request->response()->Extention().if_object();
  const auto* session = answer && request->response()->IsSuccess() ? answer->if_contains("session") : nullptr;
  if (!session || !session->is_string()) co_return SetState(STATE::ERROR);
  headers["id"] = id;
  headers["session"] = std::string(session->get_string());
  SetState(STATE::LONIN);
}

void StressUser::Play(int num) {
  if (Current() == STATE::LONIN || Current() == STATE::PAUSE) playing = PlayStart(playing, num, ++turn);
}
void StressUser::Pause() {
  if (Current() == STATE::WORKING || Current() == STATE::LONIN) {
    ++turn;
    SetState(STATE::PAUSE);
  }
}
void StressUser::Stop() {
  ++turn;
  SetState(STATE::STOP);
}

Task<> StressUser::PlayStart(Task<> before, int num, int mine) {
  co_await Until([before] { return before.Done(); });  // else it would send twice
  co_await Delay(between * num);
  if (mine == turn) SetState(STATE::WORKING);
  while (mine == turn && !RequestItems.empty()) {
    co_await Ask(RequestItems[requestIndex].invokeData);
    requestIndex = (requestIndex + 1) % static_cast<int>(RequestItems.size());
    co_await Delay(RequestInterval);
  }
}

Task<> StressUser::Ask(InvokeData call) {
  auto request = Make<JSONRequest>(call, false)->SetHeader(headers);
  ++Counts.request;
  const double start = Time::Real();
  co_await request->Send();
  Counts.responseTime = static_cast<int>((Time::Real() - start) * 1000);
  Counts.longest = std::max(Counts.longest, Counts.responseTime);
  ++(request->response()->IsSuccess() ? Counts.success : Counts.fail);
}

}
