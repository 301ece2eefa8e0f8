// A server on loopback that says and hears exactly what a test wants, one connection after the other.
#pragma once
#include <functional>
#include <string>
#include <thread>

#include "engine/base/value.h"

namespace M {

class Peer {
 public:
  class Line {  // one connection, blocking, on the peer's own thread
   public:
    explicit Line(int handle) : handle(handle) {}
    std::string Read(size_t atLeast = 1);         // less: the client closed
    std::string ReadTo(std::string_view ending);  // including the ending
    bool Write(std::string_view bytes);
    void Reset();  // ends the connection the rude way
    const int handle;
  };
  explicit Peer(std::function<void(Line&)> serve);
  ~Peer();
  int port = 0;
  std::string Url(std::string_view path = "/") const;

 private:
  int listener;
  std::thread thread;
};

// Runs the main queue until something holds.
bool WaitFor(const std::function<bool()>& holds, float seconds = 10);

}
