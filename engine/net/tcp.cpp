/*
 * Gives the main thread TCP connections whose bytes the network thread moves. Connect lets an HTTP
 * transfer do only the connecting and wraps its handle in a Socket, which both threads share under
 * its lock. Arriving bytes are announced by id and handed over in Deliver, while Sender appends
 * outgoing ones and wakes the network thread.
 */
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

#include "engine/net/wire.h"

namespace M {

namespace {

std::unordered_map<uint64_t, Tcp*>& OpenConnections() {  // main thread only
  static auto& open = *new std::unordered_map<uint64_t, Tcp*>;
  return open;
}

}

Task<Ptr<Tcp>> Tcp::Connect(std::string host, int port, float timeout) {
  static auto& waiting = *new std::unordered_map<uint64_t, Later<Ptr<Tcp>>>;  // main thread only
  // ms until a line ends on which nothing arrives: the system alone would try for a quarter of an hour.
  const int silence = static_cast<int>(timeout * 2000);
  auto connected = [silence](uint64_t id, int handle) {
    const int on = 1;
    setsockopt(handle, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    setsockopt(handle, IPPROTO_TCP, TCP_USER_TIMEOUT, &silence, sizeof silence);
    Post([id, socket = std::make_shared<Socket>(handle)] {
      auto found = waiting.extract(id);
      // If the task has ended meanwhile, the socket goes with this closure and its handle is
      // closed.
      if (!found) return;
      auto connection = Make<Tcp>();
      connection->id = id;
      connection->socket = socket;
      socket->announce = [id] { Post([id] { Deliver(id); }); };
      OpenConnections().emplace(id, connection.Get());
      found.mapped().Finish(connection);  // whoever waited listens from now on
      Wire::Watch(socket);
    });
  };
  // Runs only on failure; a connection that succeeds calls `connected` instead.
  auto done = [](uint64_t id, Reply reply) {
    Post([id, error = reply.error] {
      if (auto found = waiting.extract(id)) found.mapped().Fail(error);
    });
  };
  const bool isVersion6 = host.find(':') != host.npos;
  Request request{.url = "http://" + (isVersion6 ? "[" + host + "]" : host) + ":" + std::to_string(port),
                  .timeout = timeout};
  const uint64_t id = Wire::Start({.request = std::move(request), .done = done, .connected = connected});
  Later<Ptr<Tcp>> later;
  waiting.emplace(id, later);
  later.OnEnd([id] {
    waiting.erase(id);
    Wire::Abort(id);
  });
  return later.task;
}

void Tcp::Deliver(uint64_t id) {
  auto found = OpenConnections().find(id);
  if (found == OpenConnections().end()) return;
  Ptr<Tcp> connection = found->second;  // a listener may let go of it
  // Both are taken under the lock and told outside it, since a listener may send, which locks
  // again.
  std::string data, end;
  {
    std::lock_guard guard(connection->socket->lock);
    data.swap(connection->socket->in);
    end = connection->socket->end;
    // Lets the next bytes be announced again, but nothing more after the end.
    connection->socket->announced = !end.empty();
  }
  if (!data.empty()) connection->onData(data);
  // If a listener closed the connection while taking the data, the id is gone and onClose stays
  // silent.
  if (!end.empty() && OpenConnections().erase(id)) connection->onClose(end);
}

bool Tcp::Moving() {
  for (auto& [id, connection] : OpenConnections()) {
    std::lock_guard guard(connection->socket->lock);
    int unread = 0;
    if (!connection->socket->end.empty()) continue;
    if (!connection->socket->out.empty()) return true;
    if (ioctl(connection->socket->handle, FIONREAD, &unread) == 0 && unread > 0) return true;
  }
  return false;
}

void Tcp::Send(std::string_view bytes) { Sender()(bytes); }

std::function<void(std::string_view)> Tcp::Sender() const {
  // The closure shares the socket, so it may outlive the Tcp; after the end or Close its bytes are
  // dropped.
  return [socket = socket](std::string_view bytes) {
    {
      std::lock_guard guard(socket->lock);
      if (!socket->end.empty() || socket->closing) return;
      socket->out.append(bytes);
    }
    Wire::Wake();
  };
}

void Tcp::Close() {
  if (!OpenConnections().erase(id)) return;
  {
    std::lock_guard guard(socket->lock);
    // The network thread gets two seconds at most to send what is left.
    socket->closing = std::chrono::steady_clock::now() + std::chrono::seconds(2);
  }
  Wire::Wake();
}

}
