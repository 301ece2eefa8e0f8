// Plain HTTP for this machine's own programs.
#pragma once
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>

#include "engine/base/value.h"

namespace server {

using boost::asio::ip::tcp;

struct HttpRequest {
  std::string method, path, body;
  M::Dict<std::string, std::string> headers;  // names in small letters
};
struct HttpReply {
  int status = 200;
  std::string body, type = "application/json";
  bool half = false;  // breaks off in the middle
};

class HttpServer {
 public:
  using Answer = std::function<void(HttpReply)>;  // at once or later
  HttpServer(boost::asio::io_context&, int port, std::function<void(const HttpRequest&, Answer)> handler);
  int Port() const { return acceptor.local_endpoint().port(); }

 private:
  tcp::acceptor acceptor;
  std::function<void(const HttpRequest&, Answer)> handler;
};

// Opens a port of this machine only; an error names the port when something else holds it.
tcp::acceptor ListenHere(boost::asio::io_context&, int port);

// Takes whoever comes. Without a file left to hold them it looks again a little later.
void AcceptEach(tcp::acceptor&, const std::function<void(tcp::socket)>& take);

}
