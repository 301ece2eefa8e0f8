/*
 * Opens a listening socket on loopback and serves its connections one at a time on a thread of its
 * own. The thread accepts, hands the given function a Line over the new handle, and closes the
 * handle when the function returns, so a Line must not be kept beyond that. The destructor makes
 * accept fail and joins. WaitFor keeps the main queue running while a test waits for the outcome.
 */
#include "tests/engine/net/peer.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>

#include "engine/app/frame.h"

namespace M {

std::string Peer::Line::Read(size_t atLeast) {
  std::string all;
  char bytes[4096];
  while (all.size() < atLeast) {
    ssize_t got = recv(handle, bytes, sizeof bytes, 0);
    if (got <= 0) break;
    all.append(bytes, got);
  }
  return all;
}
std::string Peer::Line::ReadTo(std::string_view ending) {
  std::string all;
  // Takes single bytes so that nothing behind the ending leaves the socket; the next read finds it
  // there.
  for (char c; !all.ends_with(ending) && recv(handle, &c, 1, 0) == 1;) all += c;
  return all;
}
bool Peer::Line::Write(std::string_view bytes) {
  while (!bytes.empty()) {
    ssize_t sent = send(handle, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (sent <= 0) return false;
    bytes.remove_prefix(sent);
  }
  return true;
}
void Peer::Line::Reset() {
  // Lingering for zero seconds makes the later close send a reset instead of an orderly end.
  linger now{1, 0};
  setsockopt(handle, SOL_SOCKET, SO_LINGER, &now, sizeof now);
}

Peer::Peer(std::function<void(Line&)> serve) : listener(socket(AF_INET, SOCK_STREAM, 0)) {
  sockaddr_in address{};
  address.sin_family = AF_INET, address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  bind(listener, reinterpret_cast<sockaddr*>(&address), size);
  listen(listener, 8);
  // The port was left at 0, which lets the system pick a free one, so the number has to be read
  // back.
  getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
  port = ntohs(address.sin_port);
  thread = std::thread([this, serve] {
    for (int handle; (handle = accept(listener, nullptr, nullptr)) >= 0; close(handle)) {
      Line line(handle);
      serve(line);
    }
  });
}
Peer::~Peer() {
  // Wakes the blocked accept; without it the join would wait forever.
  shutdown(listener, SHUT_RDWR);
  thread.join();
  close(listener);
}
std::string Peer::Url(std::string_view path) const {
  return "http://127.0.0.1:" + std::to_string(port) + std::string(path);
}

bool WaitFor(const std::function<bool()>& holds, float seconds) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::duration<float>(seconds);
  while (!holds()) {
    if (std::chrono::steady_clock::now() > end) return false;
    RunQueue();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return true;
}

}
