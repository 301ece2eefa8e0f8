// The thread behind net.h. It touches no counted thing: results leave it as plain values, through Post.
#pragma once
#include <chrono>
#include <functional>
#include <mutex>

#include "engine/net/net.h"

namespace M {

struct Exchange {  // one request on its way; its functions run on the wire's thread and get what Start returned
  Request request;
  std::function<void(uint64_t, Reply)> done;                  // once, unless it is aborted
  std::function<void(uint64_t, std::string_view)> take = {};  // the body as it comes; none: it gathers in the reply
  std::function<void(uint64_t, int handle)> connected = {};   // in place of `done`: only the connection was wanted
};

struct Socket {
  explicit Socket(int handle) : handle(handle) {}
  ~Socket();
  const int handle;
  std::function<void()> announce;  // on the wire's thread: `in` or `end` has something, once until `announced` is reset

  std::mutex lock;  // guards what follows
  std::string in, out, end;
  bool announced = false;
  std::optional<std::chrono::steady_clock::time_point> closing;  // by our side, at the latest then
};

namespace Wire {  // callable from any thread
uint64_t Start(Exchange);
void Abort(uint64_t exchange);
void Watch(std::shared_ptr<Socket>);
void Wake();
}

}
