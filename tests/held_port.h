// A free port that stays this program's own: while its server is away nobody gets it who only wanted any.
#pragma once
#include <arpa/inet.h>
#include <sys/socket.h>

#include <stdexcept>

inline int HoldPort() {
  const int holder = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), yes = 1;
  sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
  socklen_t size = sizeof address;
  setsockopt(holder, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);  // the server listens beside it
  if (bind(holder, reinterpret_cast<sockaddr*>(&address), size) ||
      getsockname(holder, reinterpret_cast<sockaddr*>(&address), &size))
    throw std::runtime_error("no free port");
  return ntohs(address.sin_port);
}
