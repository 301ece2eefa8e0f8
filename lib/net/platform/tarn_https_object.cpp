/*
 * Sends named function calls to the platform server as encrypted HTTP posts and hands the
 * decrypted answers back through callbacks. addRequest queues a call and starts Post unless it is
 * already running. Post takes calls from the front, awaits Ask for each and moves the call to the
 * second queue, from which Deliver calls the delegates at its own pace. A failed call travels the
 * same way without data, while its error waits under its id for getError. The address and key must
 * be set before a call is posted, since Ask reads them at that moment.
 */
#include "lib/net/platform/tarn_https_object.h"

#include <boost/beast/http/status.hpp>

#include "engine/net/net.h"
#include "lib/app/application_manager.h"
#include "lib/app/property.h"
#include "lib/net/platform/tarn_crypt.h"

namespace M {

constinit float TarnHttpsObject::requestTermTime = 1;
constinit List<TarnHttpsObject::RequestInfo> TarnHttpsObject::requests, TarnHttpsObject::responses;

namespace {

// Errors that nobody fetches would pile up, so Post drops them all once more than this many are
// stored.
constexpr size_t mostErrors = 100;
constexpr float silence = 100;  // seconds

std::string address, service, hollinKey;
bool tellsPlatform = false;
int lastId = 0;
Dict<int, TarnHttpsObject::HttpRequestError> errors;
// The handles of the two loops: Done() tells addRequest and Post whether a loop has to be started
// again.
Task<> posting, delivering;
Cancel& Running() {
  static Cancel& running = *new Cancel;
  return running;
}

// Carries the status that getError reports. Post records any other exception, such as one from
// decryption, with status 200.
struct Failure : Error {
  int status;
  Failure(int status, const std::string& why) : Error(why), status(status) {}
};

int PlatformCode() {
  const PLATFORM platform = ApplicationManager::Platform();
  return platform == PLATFORM::GOOGLE ? 11 : platform == PLATFORM::IOS ? 8 : 0;
}
// Splices the platform in as the first member by cutting the request's opening brace: {"a":1}
// becomes {"platform":{...},"a":1}. For "{}" the comma is left out, as no member follows. The
// request must be the text of a JSON object that starts with its brace.
std::string WithPlatform(const std::string& request) {
  const std::string platform = R"({"platform":{"index":)" + std::to_string(PlatformCode()) +
                               R"(,"hashKey":"","version":)" + ToText(ApplicationManager::Version()) + "}";
  return platform + (request == "{}" ? "" : ",") + request.substr(1);
}

// Counts each byte that starts a character, and once more for four-byte characters, which take two
// units in UTF-16. A Hangul syllable of three bytes adds 1, an emoji of four bytes adds 2.
size_t LengthInUtf16(std::string_view text) {
  size_t length = 0;
  for (const unsigned char byte : text) {
    length += (byte & 0xC0) != 0x80;
    length += byte >= 0xF0;
  }
  return length;
}

// 404 gives "NotFound", the standard reason without its spaces. A code that Beast doesn't know,
// such as 299, gives the text with the number.
std::string NameOf(int status) {  // NotFound
  namespace http = boost::beast::http;
  const http::status known = http::int_to_status(static_cast<unsigned>(status));
  if (known == http::status::unknown) return "request error code : " + std::to_string(status);
  std::string name(http::obsolete_reason(known));
  std::erase(name, ' ');
  return name;
}

}

void TarnHttpsObject::Configure() {
  auto& settings = MProperty::Get("ApplicationManager", MProperty::RESOURCES);
  const auto setting = [&](const char* name) { return settings.GetString(name).value_or(""); };
  setCheckApply(true);
  setHollinService(setting("platformUrl"), setting("platformService"), setting("platformKey"));
}
void TarnHttpsObject::setHollinService(const std::string& reqUrl, const std::string& serviceName,
                                       const std::string& key) {
  address = reqUrl;
  service = serviceName;
  hollinKey = key;
}
void TarnHttpsObject::setCheckApply(bool flag) { tellsPlatform = flag; }

int TarnHttpsObject::addRequest(const std::string& functionName, const std::string& reqPlainData,
                                ResponseDelegate resDelegate) {
  // The first id is 1. After the largest int the count goes on from 0, because overflow of a
  // signed int is undefined.
  lastId = lastId == std::numeric_limits<int>::max() ? 0 : lastId + 1;
  requests.push_back({lastId, functionName, reqPlainData, std::move(resDelegate), {}});
  if (posting.Done()) posting = Post(Running());
  return lastId;
}

std::optional<TarnHttpsObject::HttpRequestError> TarnHttpsObject::getError(int id) {
  const auto* known = errors.Find(id);
  if (!known) return {};
  auto error = *known;
  errors.Remove(id);
  return error;
}

// The old token ends the loops, and a new one takes its place for loops started later. Queued
// calls are dropped without a word to their delegates; stored errors stay.
void TarnHttpsObject::Dispose() {
  Running()();
  Running() = Cancel();
  requests.clear();
  responses.clear();
}

Task<> TarnHttpsObject::Post(Cancel run) {
  while (!requests.empty()) {
    RequestInfo request = requests.front();
    requests.erase(requests.begin());
    if (errors.size() > mostErrors) errors.clear();
    try {
      request.resData = co_await Ask(request);
    } catch (const std::exception& error) {
      const auto* failure = dynamic_cast<const Failure*>(&error);
      // Stored before the call joins the responses, so that the delegate can already fetch it by
      // id.
      errors[request.id] = {failure ? failure->status : 200, error.what()};
      Log(Level::Warning, std::string("Exception : ") + error.what());
    }
    responses.push_back(std::move(request));
    if (delivering.Done()) delivering = Deliver(run);
    // The pause begins when the answer is in, so two posts are apart by the answer's time plus
    // this one. The queue is checked again afterwards, which picks up calls added meanwhile.
    co_await Delay(requestTermTime, Pace::Real);
  }
}

Task<std::string> TarnHttpsObject::Ask(RequestInfo request) {
  if (address.empty()) throw Failure(200, "request error : response == null");
  const std::string plain = tellsPlatform ? WithPlatform(request.reqData) : request.reqData;
  // The values go out as they are: the server doesn't expect them to be escaped.
  const std::string body = "serviceName=" + service + "&function=" + request.function +
                           "&data=" + TarnCrypt::AESEncrypt256(plain, hollinKey) +
                           "&length=" + std::to_string(LengthInUtf16(plain));
  const Reply reply = co_await Send({.url = address,
                                     .method = "POST",
                                     .body = body,
                                     .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                                     .silence = silence});
  // Status 0 means that no HTTP answer came. It is reported as 200, and only the message tells it
  // from other failures.
  if (reply.status == 0) throw Failure(200, "request fail code : 0, msg : " + reply.error);
  if (reply.status != 200) throw Failure(reply.status, NameOf(reply.status));
  if (reply.body.empty()) throw Failure(200, "request error : response length <= 0");
  co_return TarnCrypt::AESDecrypt256(reply.body, hollinKey);
}

Task<> TarnHttpsObject::Deliver(Cancel) {
  co_await NextFrame();  // whoever asked knows the request's number by then
  while (!responses.empty()) {
    // Taken out before the call, since the delegate may change the list by asking or disposing.
    const RequestInfo response = responses.front();
    responses.erase(responses.begin());
    Quietly("TarnHttpsObject", [&] { response.resDelegate(response.id, response.resData); });
    co_await Delay(requestTermTime);
  }
}

}
