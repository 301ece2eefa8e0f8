/*
 * Drives one client connection to the server on this machine by script. Commands such as Ask, Walk
 * and Play become JSON frames and are written at once; what arrives goes to `onFrame`, or to
 * `heard` if there is none, where Answer searches. The socket lives in a Line that a waiting read
 * keeps alive, so the Visitor may end before that read does.
 */
#include "server/village/visitor.h"

#include <boost/asio/write.hpp>
#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include "server/answer.h"

namespace server {

using boost::asio::ip::tcp;

struct Visitor::Line : std::enable_shared_from_this<Line> {
  Line(boost::asio::io_context& io, Visitor* owner) : socket(io), owner(owner) {}

  void Read() {
    socket.async_read_some(boost::asio::buffer(incoming), [self = shared_from_this()](auto fault, size_t count) {
      if (fault || !self->owner) return self->End();
      try {
        // The bytes may end in the middle of a frame; `frames` keeps the rest until more come. The
        // owner is asked anew before each frame, as handling one may end the Visitor.
        self->frames.Add({self->incoming.data(), count});
        while (auto body = self->owner ? self->frames.Next() : std::nullopt) self->Hear(json::parse(*body).as_object());
        self->Read();
      } catch (const std::exception& error) {  // ends this visitor, never the server
        M::Log(M::Level::Error, std::string("a visitor can't read what it hears: ") + error.what());
        self->End();
      }
    });
  }
  void Hear(json::object frame) {
    if (owner->onFrame)
      owner->onFrame(frame);
    else
      owner->heard.push_back(std::move(frame));
  }
  void End() {
    boost::system::error_code ignored;
    socket.close(ignored);
  }

  tcp::socket socket;
  Visitor* owner;
  M::FrameReader frames{16 << 20};
  std::array<char, 16384> incoming;
};

Visitor::Visitor(boost::asio::io_context& io, int socketPort, std::string id)
    : id(std::move(id)), line(std::make_shared<Line>(io, this)) {
  line->socket.connect({boost::asio::ip::address_v4::loopback(), static_cast<unsigned short>(socketPort)});
  line->socket.set_option(tcp::no_delay(true));
  // Not in Line's constructor: shared_from_this needs the shared pointer to exist already.
  line->Read();
}
Visitor::~Visitor() {
  // Cleared before closing: the waiting read still ends later, in Line, and must not reach for a
  // Visitor that is gone.
  line->owner = nullptr;
  Leave();
}

bool Visitor::IsConnected() const { return line->socket.is_open(); }
void Visitor::Leave() { line->End(); }

void Visitor::SendBytes(std::string bytes) {
  boost::system::error_code ignored;  // a lost connection shows when reading
  boost::asio::write(line->socket, boost::asio::buffer(bytes), ignored);
}
void Visitor::Send(const json::object& frame) { SendBytes(M::PackFrame(json::serialize(frame))); }

void Visitor::LogIn(const std::string& token, int dataVersion) {
  Send({{"t", 2}, {"a", "auth"}, {"r", "authResult"}, {"b", {{"id", id}, {"ver", dataVersion}, {"token", token}}}});
}
void Visitor::Ask(std::string_view address, json::array arguments) {
  Send({{"r", ""}, {"b", {{"t", address}, {"a", std::move(arguments)}}}});
}
void Visitor::Travel(std::string_view map) { Ask("Place.Move", {map}); }
void Visitor::Say(std::string_view text) { Send({{"t", 7}, {"a", "CHAT"}, {"b", {{"d", text}}}}); }
void Visitor::Play(std::string_view animation) { Send({{"t", 7}, {"a", "ANIM"}, {"b", {{"d", animation}}}}); }

void Visitor::Walk(M::Vec2 from, const M::List<M::Vec2>& path) {
  json::array numbers{from.x, from.y};
  for (M::Vec2 point : path) numbers.insert(numbers.end(), {point.x, point.y});
  Send({{"t", 3}, {"b", {{"t", "Mino.M"}, {"a", ListOf(numbers)}}}});
}
void Visitor::Stop(M::Vec2 at) { Send({{"t", 3}, {"b", {{"t", "Mino.S"}, {"a", ListOf(json::array{at.x, at.y})}}}}); }

const json::object* Visitor::Answer(std::string_view address) const {
  // Newest first. The pointer goes into `heard` and holds until that list changes; while `onFrame`
  // is set nothing is collected there.
  for (size_t i = heard.size(); i-- > 0;) {
    auto* from = heard[i].if_contains("a");
    if (from && from->is_string() && from->get_string() == address) return &heard[i].at("b").as_object();
  }
  return nullptr;
}

}
