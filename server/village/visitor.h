// A player played by script, over the real socket like everybody else.
#pragma once
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/json/array.hpp>
#include <boost/json/object.hpp>

#include "lib/net/frame_codec.h"
#include "server/clock.h"

namespace server {

namespace json = boost::json;

class Visitor {
 public:
  Visitor(boost::asio::io_context&, int socketPort, std::string id);
  ~Visitor();
  void LogIn(const std::string& token, int dataVersion = 1);  // 1: has no sheets
  void Ask(std::string_view address, json::array arguments);  // the answer is heard like everything else
  void Travel(std::string_view map), Say(std::string_view text), Leave();
  void Walk(M::Vec2 from, const M::List<M::Vec2>& path), Stop(M::Vec2 at);
  void Play(std::string_view animation);  // seen by everybody in the same place
  void Send(const json::object& frame), SendBytes(std::string bytes);

  const std::string id;
  M::List<json::object> heard;                                 // frames, oldest first
  std::function<void(const json::object& frame)> onFrame;      // takes the place of `heard`
  const json::object* Answer(std::string_view address) const;  // the body of the last one
  bool IsConnected() const;

 private:
  struct Line;
  std::shared_ptr<Line> line;
};

}
