/*
 * Sends a named call with its arguments over the socket and deals with the answer. Send either
 * lets the message go without a handler or registers one and enters WORKING, which blocks a second
 * Send. OnAnswer then picks the reaction by the answer's level and Clear makes the request free
 * again, as it does when the handler reports a loss.
 */
#include "lib/net/request.h"

#include <boost/json.hpp>

#include "lib/app/locale_manager.h"
#include "lib/net/alerts.h"
#include "lib/net/server_control.h"
#include "lib/net/socket_control.h"
#include "lib/net/surroundings.h"

namespace M {

namespace json = boost::json;

// Defined here so that the header needs no Boost.JSON; the destructor stands in this file because
// unique_ptr must see the whole type.
struct Arguments {
  json::array all;
};

JSOCRequest::JSOCRequest(std::string className, std::string methodName, bool isShowLoadingUI)
    : name(className + "." + methodName), args(std::make_unique<Arguments>()), isShowLoadingUI(isShowLoadingUI) {}
JSOCRequest::~JSOCRequest() = default;

// Appends a null and fills it in place, so arguments go out in the order of the AddParam calls.
void JSOCRequest::Add(const void* value, const Type& type) { ToJson(value, type, args->all.emplace_back(nullptr)); }

void JSOCRequest::Send() {
  if (Current() == MStateCommon::WORKING) return;
  const json::object body{{"t", name}, {"a", args->all}};
  JsonMessage message{.t = requestType, .a = address, .b = std::make_shared<const json::value>(body)};
  // Nobody would notice an answer, so no handler is made and the request is done at once.
  if (!responseEvent && !isShowLoadingUI) {
    SocketControl::Send(message);
    return SetState(MStateCommon::DONE);
  }
  auto handler = Make<ReplyHandler>(reply.empty() ? name : reply, ServerControl::TIME_OUT(),
                                    Callback<JSONResponse&>(this, &JSOCRequest::OnAnswer));
  handler->onLost = {this, &JSOCRequest::Clear};
  handler->isAutoInvoke = isAutoInvoke;
  const bool isSent = SocketControl::Send(std::move(message), handler);  // throws without a connection: try again later
  // Set only after Send has returned: an exception there leaves the request free for another try.
  SetState(MStateCommon::WORKING);
  if (!isSent || !isShowLoadingUI) return;  // a refused request waits for ever, and its indicator would too
  isLoadingShown = true;
  TheSurroundings().showLoading();
}

void JSOCRequest::OnAnswer(JSONResponse& answer) {
  response = &answer;
  // The flag is cleared as it is read, so each indicator shown is hidden once, whether here or in
  // Clear.
  if (std::exchange(isLoadingShown, false)) TheSurroundings().hideLoading();
  // Must leave WORKING before the callback runs, or a Send from within it would be ignored.
  SetState(answer.IsSuccess() ? MStateCommon::DONE : MStateCommon::ERROR);
  const auto text = [&] { return MLocaleManager::Get(answer.Code()); };
  // Success is treated as INFO. A WARNING shows its toast and falls through to the callback; the
  // levels below it never reach the callback.
  const auto level = answer.IsSuccess() ? JSONResponse::INFO : answer.ErrorLevel();
  switch (level) {
    case JSONResponse::WARNING:
      TheSurroundings().showToast(text());
      [[fallthrough]];
    case JSONResponse::INFO:
      Quietly("JSOCRequest", [&] { responseEvent(answer); });
      break;
    case JSONResponse::TIME_OUT:
      if (requestType != BridgeEventType::QUEUE) AlertDisconnected();  // who waits in line asks again by themselves
      break;
    case JSONResponse::ERROR:
      AlertAndRestart("ERROR", text());
      break;
    case JSONResponse::CRITICAL:
      TheSurroundings().showAlert("CRITICAL", text(), [] { TheSurroundings().quit(); });
      break;
  }
  if (Current() != MStateCommon::WORKING) Clear();  // else the callback has sent it again
}

void JSOCRequest::Clear() {
  if (std::exchange(isLoadingShown, false)) TheSurroundings().hideLoading();
  SetState(MStateCommon::NONE);
}

}
