/*
 * Serves HTTP on a loopback port. AcceptEach hands each socket to a new Session, which goes from
 * Read to Handle to Write and back while the connection is kept, and closes in End. A session
 * lives on through the callbacks that capture it; the server keeps only weak pointers, to limit
 * their number. Sessions refer to the server's handler and the accept loop to its acceptor, so the
 * server has to outlive both.
 */
#include "server/net/http_server.h"

#include <boost/asio/steady_timer.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>

#include <deque>

#include "engine/base/text.h"

namespace server {

namespace beast = boost::beast;
namespace http = beast::http;

namespace {

constexpr std::chrono::minutes longestSilence{1};
constexpr size_t mostLines = 500;  // each may hold two hundred kilobytes

struct Session : std::enable_shared_from_this<Session> {
  Session(tcp::socket socket, const std::function<void(const HttpRequest&, HttpServer::Answer)>& handler)
      : line(std::move(socket)), handler(handler) {}

  void Read() {
    parser.emplace();
    parser->header_limit(16 << 10);
    parser->body_limit(64 << 10);
    // One deadline for the whole request, the wait for its first byte included: a kept connection
    // that stays quiet for a minute is closed too.
    line.expires_after(longestSilence);
    http::async_read(line, buffer, *parser, [self = shared_from_this()](beast::error_code fault, size_t) {
      // The rest of an oversized request is still unread, so the line can't serve another one.
      if (fault == http::error::header_limit || fault == http::error::body_limit) return self->Write({413, {}}, false);
      if (fault == http::error::end_of_stream || !self->parser->is_done()) return self->End();
      if (fault) return self->Write({400, {}}, false);
      self->Handle();
    });
  }

  void Handle() {
    line.expires_never();  // the answer may take its time
    auto& message = parser->get();
    HttpRequest request{std::string(message.method_string()), std::string(message.target()), message.body(), {}};
    for (auto& field : message) request.headers[M::Lower(field.name_string())] = std::string(field.value());
    bool keep = message.keep_alive();
    if (request.headers.Has("origin")) return Write({403, {}}, keep);  // a web page must not steer this server
    if (request.path.find("..") != std::string::npos) return Write({400, {}}, keep);
    if (request.method != "GET" && request.method != "POST") return Write({405, {}}, keep);
    // The request ends with this call, so a handler that answers later must copy what it needs. It
    // may answer only once: Write sends from head and body, which a second answer would overwrite.
    handler(request, [self = shared_from_this(), keep](HttpReply reply) { self->Write(std::move(reply), keep); });
  }

  void Write(HttpReply reply, bool keep) {
    const auto reason = http::obsolete_reason(static_cast<http::status>(reply.status));
    head = "HTTP/1.1 " + std::to_string(reply.status) + " " + std::string(reason) + "\r\nContent-Type: " + reply.type +
           "\r\nContent-Length: " + std::to_string(reply.body.size()) +
           (keep ? "\r\n\r\n" : "\r\nConnection: close\r\n\r\n");
    body = std::move(reply.body);
    // Content-Length was counted before the cut: of 1000 bytes announced 500 are sent, then the
    // line closes.
    if (reply.half) body.resize(body.size() / 2);
    const bool goesOn = keep && !reply.half;
    line.expires_after(longestSilence);
    boost::asio::async_write(line, std::array{boost::asio::buffer(head), boost::asio::buffer(body)},
                             [self = shared_from_this(), goesOn](beast::error_code fault, size_t) {
                               const std::string sent = std::move(self->body);  // a line that waits holds no file
                               if (fault || !goesOn) return self->End();
                               self->Read();
                             });
  }

  void End() {
    beast::error_code ignored;
    line.socket().shutdown(tcp::socket::shutdown_send, ignored);
    line.close();
  }

  beast::tcp_stream line;
  const std::function<void(const HttpRequest&, HttpServer::Answer)>& handler;
  beast::flat_buffer buffer;
  std::optional<http::request_parser<http::string_body>> parser;
  std::string head, body;  // of the answer
};

}

tcp::acceptor ListenHere(boost::asio::io_context& io, int port) {
  tcp::acceptor acceptor(io);
  tcp::endpoint here(boost::asio::ip::address_v4::loopback(), static_cast<unsigned short>(port));
  acceptor.open(here.protocol());
  acceptor.set_option(tcp::acceptor::reuse_address(true));
  boost::system::error_code fault;
  acceptor.bind(here, fault);
  if (fault) throw M::Error("port " + std::to_string(port) + " is held by another program: " + fault.message());
  acceptor.listen();
  return acceptor;
}

void AcceptEach(tcp::acceptor& acceptor, const std::function<void(tcp::socket)>& take) {
  acceptor.async_accept([&acceptor, take](auto fault, tcp::socket socket) {
    if (fault == boost::asio::error::operation_aborted) return;
    if (!fault) {
      // Waits for the next one before take runs, so an error thrown there can't stop the loop.
      AcceptEach(acceptor, take);
      return take(std::move(socket));
    }
    // Trying again at once would spin while the fault lasts. The handler holds the timer, or the
    // wait would be cancelled as soon as this function returns.
    auto pause = std::make_shared<boost::asio::steady_timer>(acceptor.get_executor(), std::chrono::milliseconds(100));
    pause->async_wait([&acceptor, take, pause](auto ended) {
      if (!ended) AcceptEach(acceptor, take);
    });
  });
}

HttpServer::HttpServer(boost::asio::io_context& io, int port, std::function<void(const HttpRequest&, Answer)> handler)
    : acceptor(ListenHere(io, port)), handler(std::move(handler)) {
  // AcceptEach copies this function for each round, so the list sits behind a shared pointer that
  // all copies have in common.
  AcceptEach(acceptor, [this, lines = std::make_shared<std::deque<std::weak_ptr<Session>>>()](tcp::socket socket) {
    auto session = std::make_shared<Session>(std::move(socket), this->handler);
    session->Read();
    std::erase_if(*lines, [](auto& line) { return line.expired(); });
    lines->push_back(session);
    if (lines->size() <= mostLines) return;
    // Expired entries have just been erased, so lock finds a session. With 500 open, the 501st
    // ends the oldest.
    lines->front().lock()->End();  // whoever plays asks anew
    lines->pop_front();
  });
}

}
