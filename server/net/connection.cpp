#include "server/net/connection.h"

#include <boost/asio/post.hpp>
#include <boost/asio/write.hpp>
#include <boost/json/serialize.hpp>

#include "engine/base/type.h"
#include "server/clock.h"

namespace server {

namespace {

constexpr size_t mostWaiting = 8 << 20, mostTogether = 64 << 10;
constexpr int64_t lastWords = 20'000;  // ms in which whoever is sent away may still read them
// A player makes a dozen requests a second at most. What a slow line or a busy server held back comes all at once.
constexpr double eachSecond = 30, mostAtOnce = 300;

}

Connection::Connection(tcp::socket socket, Clock& clock, Listener& listener)
    : lastHeard(clock.Now()), socket(std::move(socket)), clock(clock), listener(listener) {}

void Connection::Start() {
  boost::system::error_code ignored;
  socket.set_option(tcp::no_delay(true), ignored);
  Read();
}

bool Connection::MayAsk() {
  const int64_t before = std::exchange(counted, clock.Now());
  allowed = std::min(allowed + static_cast<double>(counted - before) / 1000 * eachSecond, mostAtOnce);
  return allowed >= 1;
}
void Connection::Count() {
  if (!MayAsk()) throw M::Error("more than a player can ask");
  --allowed;
}

void Connection::Read() {
  if (!open) return;
  socket.async_read_some(boost::asio::buffer(incoming), [self = shared_from_this()](auto fault, size_t count) {
    if (!self->open) return;
    if (fault) return self->Close(fault.message());
    self->lastHeard = self->clock.Now();
    self->frames.Add({self->incoming.data(), count});
    self->Hear();
  });
}

// By turns: after each request the others have theirs. Whoever has asked too much waits with all that they have said
// since; if they are gone, nobody waits for them.
void Connection::Hear() {
  constexpr int64_t pause = 1000 / static_cast<int>(eachSecond) + 1;
  const auto goOn = [self = shared_from_this()] { self->Hear(); };
  if (!open) return;
  if (!MayAsk()) {
    if (gone) return Close("it asked too much and has gone");
    return clock.After(pause, goOn);
  }
  try {
    const auto body = frames.Next();
    if (!body) return Read();
    --allowed;
    const json::value frame = M::ReadJson(*body, 32);
    if (!frame.is_object()) throw M::Error("a frame that is no object");
    listener.OnFrame(*this, frame.get_object());
    boost::asio::post(socket.get_executor(), goOn);
  } catch (const std::exception& error) { Close(error.what()); }
}

void Connection::Send(const json::object& frame) { SendBytes(M::PackFrame(json::serialize(frame))); }

void Connection::SendBytes(std::string bytes) {
  if (!open || waiting > mostWaiting) return;
  waiting += bytes.size();
  const bool joins = !late && outgoing.size() > 1 &&  // the first is on its way
                     outgoing.back().bytes.size() + bytes.size() <= mostTogether;
  if (joins)
    outgoing.back().bytes += bytes;
  else
    outgoing.push_back({std::move(bytes), clock.Now() + late});
  if (waiting > mostWaiting)  // once the work under way is done: its player may be in the middle of it
    return boost::asio::post(socket.get_executor(),
                             [self = shared_from_this()] { self->Close("it reads too slowly"); });
  if (late)
    clock.After(late, [self = shared_from_this()] { self->Write(); });
  else
    Write();
}

void Connection::Write() {
  if (writing || outgoing.empty() || outgoing.front().due > clock.Now() || !socket.is_open()) return;
  writing = true;
  boost::asio::async_write(socket, boost::asio::buffer(outgoing.front().bytes),
                           [self = shared_from_this()](auto fault, size_t) {
                             self->writing = false;
                             self->waiting -= self->outgoing.front().bytes.size();
                             self->outgoing.pop_front();
                             boost::system::error_code ignored;
                             if (fault) {  // what they said before they went is still heard: reading finds the end
                               self->gone = true;
                               self->socket.shutdown(tcp::socket::shutdown_both, ignored);
                               return;
                             }
                             self->Write();
                             if (!self->open && self->outgoing.empty()) self->socket.close(ignored);
                           });
}

void Connection::Close(std::string_view why) {
  if (!std::exchange(open, false)) return;
  boost::system::error_code ignored;
  if (outgoing.empty() || waiting > mostWaiting) {
    socket.close(ignored);
  } else {
    socket.shutdown(tcp::socket::shutdown_receive, ignored);
    clock.After(lastWords, [weak = weak_from_this()] {
      boost::system::error_code alsoIgnored;
      if (const auto self = weak.lock()) self->socket.close(alsoIgnored);
    });
  }
  listener.OnClosed(*this, why);
}

}
