// One thread moves the bytes; every result arrives through the main queue.
#pragma once
#include "engine/base/task.h"

namespace M {

struct Socket;

struct Request {
  std::string url, method = "GET", body;
  Dict<std::string, std::string> headers;
  float timeout = 15, silence = 30;  // seconds to connect; seconds without a byte
  size_t limit = 256 << 20;          // bytes of the answer
  std::string queue;                 // requests that share one go out one after the other
};
struct Reply {
  enum Fault : uint8_t { None, NoConnection, TimedOut, Refused, TooBig } fault = None;  // Refused: status 400 and above
  int status = 0;
  bool unheard = false;                    // nobody was there to take the request: it may go out again
  Dict<std::string, std::string> headers;  // names in lower case
  std::string body, error;                 // the error names neither address nor content
};
std::string Escaped(std::string_view);                    // percent-encoded, for any place in an address
std::string Form(const Dict<std::string, std::string>&);  // a body of form fields
Task<Reply> Send(Request);   // a network's failures are replies, not errors; ending the task aborts
Reply SendAndWait(Request);  // for a thread of your own
bool Online();               // false: the last request reached nobody
int Awaited();               // answers under way: a clock that runs by hand gives them real time
struct Awaiting {            // counts as one of them while it lives
  Awaiting();
  Awaiting(const Awaiting&) = delete;
  ~Awaiting();
};

class EventStream : public Counted {  // text/event-stream
 public:
  static Ptr<EventStream> Open(Request);
  Event<const std::string&, const std::string&> onEvent;  // name and data
  Event<const Reply&> onEnd;                              // however it ended, save by Close()
  void Close();                                           // nothing arrives afterwards
  ~EventStream() override { Close(); }

 private:
  uint64_t id = 0;
};

class Tcp : public Counted {
 public:
  static Task<Ptr<Tcp>> Connect(std::string host, int port, float timeout);  // no-delay on
  void Send(std::string_view bytes);                                         // queued whole and in order, never blocks
  std::function<void(std::string_view)> Sender() const;  // the same for any other thread, also after the end
  Event<std::string_view> onData;                        // all that came since the last frame
  Event<const std::string&> onClose;                     // once, after all data, with the reason; not after Close()
  void Close();                                          // what was sent before still goes out
  ~Tcp() override { Close(); }
  static bool Moving();  // bytes of a connection have still to leave, or have come and nobody has read them

 private:
  static void Deliver(uint64_t id);
  uint64_t id = 0;
  std::shared_ptr<Socket> socket;
};

}
