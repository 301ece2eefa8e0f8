/*
 * Runs one call to the server as an HTTP POST and hands the answer to its listeners. Arguments are
 * collected as JSON texts, ToRequest joins them into the body, and SendStart sends it, repeats it
 * when the reply is marked unheard, and then either fills answer and calls responseEvent or shows
 * the disconnect alert. While the state is WORKING, a further Send joins the running task instead
 * of starting a second.
 */
#include "lib/net/http_request.h"

#include <boost/json.hpp>

#include "engine/net/net.h"
#include "lib/core/invoke_control.h"
#include "lib/net/alerts.h"
#include "lib/net/cryptor.h"
#include "lib/net/server_control.h"
#include "lib/net/surroundings.h"

namespace M {

namespace {

struct Transfer {  // ends with whoever waits for it
  const Request request;
  Task<Reply> reply;
  bool isLoadingShown;
  Transfer(Request given, bool showLoading)
      : request(std::move(given)), reply(M::Send(request)), isLoadingShown(showLoading) {
    if (showLoading) TheSurroundings().showLoading();
  }
  Transfer(const Transfer&) = delete;
  ~Transfer() { End(); }
  // Runs early in SendStart and again in the destructor; the exchange makes sure hideLoading is
  // called once for the one showLoading.
  void End() {
    reply.End();
    if (std::exchange(isLoadingShown, false)) TheSurroundings().hideLoading();
  }
};

}

Dict<std::string, std::string> HeaderData::headers;
bool JSONRequest::GlobalEncrypt = false;

JSONRequest::JSONRequest(std::string_view className, std::string_view methodName, bool isShowLoadingUI)
    : path("/" + std::string(className) + "/" + std::string(methodName)),
      timeOut(ServerControl::TIME_OUT()),
      isShowLoadingUI(isShowLoadingUI) {}

JSONRequest::JSONRequest(const InvokeData& call, bool isShowLoadingUI)
    : path("/" + call.key), timeOut(ServerControl::TIME_OUT()), isShowLoadingUI(isShowLoadingUI) {
  for (auto& argument : call.Args()) args.push_back(boost::json::serialize(argument));
}

void JSONRequest::Add(const void* value, const Type& type) {
  const std::string json = ToText(value, type);
  const bool isPlain = type.kind != Type::Record && type.kind != Type::Map && type.kind != Type::Holder;
  args.push_back(isPlain ? json : ToText(json));  // an object travels as text
}

Task<> JSONRequest::Send(Callback<JSONResponse&> callback) {
  if (callback) responseEvent.Add(std::move(callback));
  if (Current() == MStateCommon::WORKING) return running;
  run = Cancel();
  const auto started = SendStart(run);
  // SendStart clears running at its end, so a task that finished at once must not be stored after
  // that.
  if (!started.Done()) running = started;
  return started;
}

Request JSONRequest::ToRequest() const {
  std::string body = "{\"args\":[";
  // Compares addresses, not values, so equal arguments keep their comma: 1 and 1 give
  // {"args":[1,1]}.
  for (auto& arg : args) body += (&arg == &args.front() ? "" : ",") + arg;
  body += "]}";
  if (isEncrypt) body = MCryptor::EncryptAESWithSaltAndIteration(body, ServerControl::ENCRIPT_KEY());
  Request request{.url = ServerControl::HTTP_SERVER_ADDRESS + path, .method = "POST", .body = std::move(body)};
  request.headers = header.value_or(HeaderData::headers);
  request.headers["Content-Type"] = "application/x-www-form-urlencoded";
  request.timeout = request.silence = timeOut;
  return request;
}

Task<> JSONRequest::SendStart(Cancel) {
  SetState(MStateCommon::WORKING);
  Transfer transfer(ToRequest(), isShowLoadingUI);
  const Task<> deadline = Delay(timeOut, Pace::Real);  // a pause of the game doesn't count
  while (!deadline.Done()) {
    if (transfer.reply.Done()) {
      if (!transfer.reply.Result().unheard) break;
      co_await Delay(1, Pace::Real);  // a phone that wakes finds its network a moment later
      // The deadline isn't renewed, so repeats share the one timeOut.
      transfer.reply = M::Send(transfer.request);
    }
    co_await NextFrame();
  }

  // Past the deadline the reply may still be open; that counts as no answer.
  const bool isAnswered = transfer.reply.Done() && transfer.reply.Result().fault == Reply::None;
  SetState(isAnswered ? MStateCommon::DONE : MStateCommon::ERROR);
  // Comes before the callbacks, so the loading display is gone when they or the alert run.
  transfer.End();
  if (isAnswered) {
    std::string text = transfer.reply.Result().body;
    if (isEncrypt) text = MCryptor::DecryptAESWithSaltAndIteration(text, ServerControl::ENCRIPT_KEY());
    answer->SetData(text);
    if (isAutoInvoke) Quietly("JSONRequest", [&] { answer->Invoke(); });
    responseEvent(*answer);
  } else {
    AlertDisconnected();
  }
  running = {};
  SetState(MStateCommon::NONE);
}

void JSONRequest::Clear() {
  run();
  // An aborted SendStart doesn't reach its own last lines, so they are repeated here.
  running = {};
  SetState(MStateCommon::NONE);
}

}
