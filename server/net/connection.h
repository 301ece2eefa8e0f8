// One client's socket: whole frames in and out, and the limits that keep a bad client from disturbing the others.
#pragma once
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/json/object.hpp>
#include <deque>

#include "lib/net/frame_codec.h"

namespace server {

namespace json = boost::json;
using boost::asio::ip::tcp;
class Clock;
class HttpClient;

class Connection : public std::enable_shared_from_this<Connection> {
 public:
  struct Listener {
    virtual ~Listener() = default;
    virtual void OnFrame(Connection&, const json::object&) = 0;    // an error thrown here closes the connection
    virtual void OnClosed(Connection&, std::string_view why) = 0;  // once, whoever closed it
  };
  Connection(tcp::socket socket, Clock& clock, Listener& listener);
  void Start();
  void Send(const json::object& frame);
  void SendBytes(std::string bytes);
  void Close(std::string_view why);  // what is queued is still tried
  bool IsOpen() const { return open; }

  std::string user, session;  // after log-in
  bool loggedIn = false;
  int64_t lastHeard = 0;

  std::shared_ptr<HttpClient> lookUp;  // whose account it is: who has gone asks no more

  void Count();         // a request that came another way; an error once they are too many
  double allowed = 60;  // requests, and more with time

  int64_t late = 0;  // ms that what it sends is on the way, for tests

 private:
  void Read(), Hear(), Write();
  bool MayAsk();
  tcp::socket socket;
  Clock& clock;
  Listener& listener;
  M::FrameReader frames{64 << 10};
  std::array<char, 16384> incoming;
  struct Sent {
    std::string bytes;
    int64_t due;
  };
  std::deque<Sent> outgoing;
  size_t waiting = 0;
  bool open = true, writing = false;
  bool gone = false;  // nobody reads any more
  int64_t counted = lastHeard;
};

}
