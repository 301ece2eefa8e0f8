/*
 * Sends requests either as a task for the main thread or as a blocking call, and encodes text for
 * addresses and forms. Send keeps the waiting tasks by id and finishes them from the main queue;
 * SendAndWait is answered straight from the network thread.
 */
#include <future>

#include "engine/net/wire.h"

namespace M {

std::string Escaped(std::string_view text) {
  constexpr std::string_view plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
  constexpr char digits[] = "0123456789ABCDEF";
  std::string escaped;
  for (unsigned char c : text) {
    if (plain.find(static_cast<char>(c)) != plain.npos)
      escaped += static_cast<char>(c);
    else
      escaped += {'%', digits[c >> 4], digits[c & 15]};
  }
  return escaped;
}

std::string Form(const Dict<std::string, std::string>& fields) {
  std::string form;
  for (auto& [name, value] : fields) form += (form.empty() ? "" : "&") + Escaped(name) + "=" + Escaped(value);
  return form;
}

namespace {
constinit bool isOnline = true;  // main thread only
}
bool Online() { return isOnline; }

Task<Reply> Send(Request request) {
  static auto& waiting = *new std::unordered_map<uint64_t, Later<Reply>>;  // main thread only
  auto done = [](uint64_t id, Reply reply) {
    Post([id, reply = std::move(reply)]() mutable {
      // A refusal or an answer that is too big still proves that the network is there.
      isOnline = reply.fault != Reply::NoConnection && reply.fault != Reply::TimedOut;
      if (auto found = waiting.extract(id)) found.mapped().Finish(std::move(reply));
    });
  };
  const uint64_t id = Wire::Start({.request = std::move(request), .done = done});
  Later<Reply> later;
  waiting.emplace(id, later);
  later.OnEnd([id] {
    // A reply that is already queued then finds nobody and is dropped.
    waiting.erase(id);
    Wire::Abort(id);
  });
  return later.task;
}

Reply SendAndWait(Request request) {
  auto answer = std::make_shared<std::promise<Reply>>();
  auto done = [answer](uint64_t, Reply reply) { answer->set_value(std::move(reply)); };
  Wire::Start({.request = std::move(request), .done = done});
  // Blocks until the network thread answers, so calling it on that thread would wait forever.
  return answer->get_future().get();
}

}
