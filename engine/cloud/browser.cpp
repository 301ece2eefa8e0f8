/*
 * Listens on a loopback port for the browser's return from a provider's page, and gives the
 * address it was sent to. The constructor opens the port, Address names it for the sign-in
 * request, and Wait hands the blocking part to a detached thread. That thread works on its own
 * copy of the socket and brings its result back through Post.
 */
#include "engine/cloud/browser.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

namespace M {

namespace {

constexpr int patience = 10 * 60 * 1000;
constexpr std::string_view answer =
    "HTTP/1.1 200 OK\r\nContent-Type: text/html; charset=utf-8\r\nConnection: close\r\n\r\n"
    "<!doctype html><title>Signed in</title><p>You can go back to the game now.";

// The path of the next request that brings an answer; browsers also ask for icons.
std::string NextReturn(int listener) {
  pollfd waiting{listener, POLLIN, 0};
  // Each request starts the ten minutes anew.
  while (poll(&waiting, 1, patience) > 0) {
    const int browser = accept(listener, nullptr, nullptr);
    if (browser < 0) break;
    timeval limit{.tv_sec = 5, .tv_usec = 0};
    setsockopt(browser, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
    std::string head;
    char part[4096];
    for (ssize_t got;
         head.find("\r\n\r\n") == head.npos && head.size() < 65536 && (got = recv(browser, part, sizeof part, 0)) > 0;)
      head.append(part, got);
    send(browser, answer.data(), answer.size(), MSG_NOSIGNAL);
    close(browser);
    // "GET /?code=7 HTTP/1.1" has " HTTP/" at 12, so the 8 characters from 4 on are taken:
    // "/?code=7".
    const std::string path = head.substr(std::min(head.size(), size_t{4}), head.find(" HTTP/") - 4);
    if (head.starts_with("GET /?") && path.size() < head.size()) return path;
  }
  return "";
}

}

BrowserReturn::BrowserReturn() : listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  // The port is still 0 here, so the system picks a free one and getsockname reads it back.
  if (listener < 0 || bind(listener, reinterpret_cast<sockaddr*>(&address), size) || listen(listener, 4) ||
      getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size))
    throw Error("no place for the browser to come back to");
  port = ntohs(address.sin_port);
}

BrowserReturn::~BrowserReturn() {
  shutdown(listener, SHUT_RDWR);  // wakes whoever waits on a copy
  close(listener);
}

std::string BrowserReturn::Address() const { return "http://localhost:" + std::to_string(port) + "/"; }

Task<std::string> BrowserReturn::Wait() {
  auto* later = new Later<std::string>;  // touched by the main thread only
  const auto task = later->task;
  std::thread([later, ours = dup(listener), address = Address()] {
    std::string path = NextReturn(ours);
    close(ours);
    // Address ends with a slash and the path begins with one, so one of them is dropped.
    Post([later, whole = path.empty() ? path : address + path.substr(1)] {
      later->Finish(whole);
      delete later;
    });
  }).detach();
  return task;
}

}
