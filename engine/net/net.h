// One thread moves the bytes; every result arrives through the main queue.
#pragma once
#include "engine/base/task.h"

namespace M {

struct Request {
  std::string url, method = "GET", body;
  Dict<std::string, std::string> headers;
  float timeout = 15, silence = 30;  // seconds to connect; seconds without a byte
  size_t limit = 256 << 20;          // bytes of the answer
};
struct Reply {
  enum Fault : uint8_t { None, NoConnection, TimedOut, Refused, TooBig } fault = None;  // Refused: status 400 and above
  int status = 0;
  Dict<std::string, std::string> headers;
  std::string body, error;
};
std::string Form(const Dict<std::string, std::string>&);  // a body of form fields
Task<Reply> Send(Request);      // a network's failures are replies, not errors; ending the task aborts
Reply SendAndWait(Request);     // for a thread of your own
struct EventStream : Counted {  // text/event-stream
  static Ptr<EventStream> Open(Request);
  Event<const std::string&, const std::string&> onEvent;
  Event<const Reply&> onEnd;
  void Close();
};
struct Tcp : Counted {
  static Task<Ptr<Tcp>> Connect(std::string host, int port, float timeout);  // no-delay on
  void Send(std::string_view bytes);  // from any thread: queued whole and in order, never blocks
  Event<std::string_view> onData;     // all that came since the last frame
  Event<const std::string&> onClose;  // once, after all data, with the reason; not after Close()
  void Close();
};

}
