// A server on loopback that says and hears exactly what a test wants, one connection after the other.
#pragma once
#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <thread>

class Peer {
 public:
  struct Line {  // one connection, blocking, on the peer's own thread
    const int handle;
    std::string Read(size_t atLeast = 1) {  // less: the client closed
      std::string all;
      char bytes[4096];
      for (ssize_t got; all.size() < atLeast && (got = recv(handle, bytes, sizeof bytes, 0)) > 0;)
        all.append(bytes, got);
      return all;
    }
    std::string ReadTo(std::string_view ending) {  // including the ending
      std::string all;
      for (char c; !all.ends_with(ending) && recv(handle, &c, 1, 0) == 1;) all += c;
      return all;
    }
    void Write(std::string_view bytes) {
      for (ssize_t sent; !bytes.empty() && (sent = send(handle, bytes.data(), bytes.size(), MSG_NOSIGNAL)) > 0;)
        bytes.remove_prefix(sent);
    }
    void Reset() {  // ends the connection the rude way
      const linger now{1, 0};
      setsockopt(handle, SOL_SOCKET, SO_LINGER, &now, sizeof now);
    }
  };

  explicit Peer(std::function<void(Line&)> serve) : listener(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(listener, reinterpret_cast<sockaddr*>(&address), size);
    listen(listener, 8);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    port = ntohs(address.sin_port);
    thread = std::thread([this, serve] {
      for (int handle; (handle = accept(listener, nullptr, nullptr)) >= 0; close(handle)) {
        Line line{handle};
        serve(line);
      }
    });
  }
  Peer(const Peer&) = delete;
  ~Peer() {
    shutdown(listener, SHUT_RDWR);
    thread.join();
    close(listener);
  }
  std::string Url(std::string_view path = "/") const {
    return "http://127.0.0.1:" + std::to_string(port) + std::string(path);
  }
  int port = 0;

 private:
  int listener;
  std::thread thread;
};
