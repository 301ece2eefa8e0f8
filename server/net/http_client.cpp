/*
 * Sends queued HTTP jobs to one port of this machine, one at a time over a kept connection. All
 * state lives in Run, which pending handlers hold by shared pointer, so the client may go while an
 * operation is under way. A job passes from Next through Write and Read to Finish, which starts
 * the next; a fault leads to Fail, which tries again or gives up.
 */
#include "server/net/http_client.h"

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <deque>

namespace server {

namespace beast = boost::beast;
namespace http = beast::http;
using boost::asio::ip::tcp;

struct HttpClient::Run : std::enable_shared_from_this<Run> {
  Run(boost::asio::io_context& io, std::string name, int port, std::string owner)
      : name(std::move(name)),
        owner(std::move(owner)),
        peer(boost::asio::ip::address_v4::loopback(), static_cast<unsigned short>(port)),
        stream(io) {}

  void Next() {
    if (busy) return;
    if (jobs.empty() || ended) return;
    busy = true;
    if (connected) return Write();
    stream.expires_after(std::chrono::seconds(10));
    stream.async_connect(peer, [self = shared_from_this()](beast::error_code fault) {
      if (fault) return self->Fail(fault.message());
      self->connected = true;
      self->Write();
    });
  }

  void Write() {
    const Job& job = jobs.front();
    request = job.method + " " + job.path + " HTTP/1.1\r\nHost: 127.0.0.1\r\nUser-Agent: game-server\r\n" +
              "Content-Type: application/json\r\n" + (job.asOwner ? "Authorization: Bearer " + owner + "\r\n" : "") +
              "Content-Length: " + std::to_string(job.body.size()) + "\r\n\r\n" + job.body;
    // Read sets no limit of its own, so these ten seconds cover both sending and the whole answer.
    stream.expires_after(std::chrono::seconds(10));
    boost::asio::async_write(stream, boost::asio::buffer(request),
                             [self = shared_from_this()](beast::error_code fault, size_t) {
                               if (fault) return self->Fail(fault.message());
                               self->Read();
                             });
  }

  void Read() {
    parser.emplace();
    parser->body_limit(64 << 20);
    http::async_read(stream, buffer, *parser, [self = shared_from_this()](beast::error_code fault, size_t) {
      if (fault) return self->Fail(fault.message());
      auto& answer = self->parser->get();
      // Done before Finish, so that the next job connects anew. The answer is in the parser and
      // outlives the cleared buffer.
      if (!answer.keep_alive()) self->Disconnect();
      self->Finish(answer.result_int(), answer.body());
    });
  }

  void Fail(const std::string& why) {
    Disconnect();
    if (ended) return;
    // With tries at 3, two faults lead to another attempt over a new connection, the third to
    // status 0. A fault while reading counts too, so the peer may get the same request twice.
    if (--jobs.front().tries > 0) {
      busy = false;
      return Next();
    }
    M::Log(M::Level::Warning, name + " does not answer " + jobs.front().method + ": " + why);
    Finish(0, {});
  }

  void Finish(int status, const std::string& body) {
    // Taken out, and the job removed, before the call, for done may itself Send. If that starts a
    // job, the last Next finds busy set and does nothing.
    auto done = std::move(jobs.front().done);
    const int refusal = jobs.front().asOwner ? 400 : 500;  // what strangers bring may be made up
    if (status >= refusal)
      M::Log(M::Level::Warning, name + " refuses " + jobs.front().path + " with " + std::to_string(status));
    jobs.pop_front();
    busy = false;
    if (done && !ended) M::Quietly(name, [&] { done(status, body); });
    Next();
  }

  void Disconnect() {
    connected = false;
    buffer.clear();
    beast::error_code ignored;
    stream.socket().close(ignored);
  }

  std::string name, owner;
  tcp::endpoint peer;
  beast::tcp_stream stream;
  beast::flat_buffer buffer;
  std::string request;
  std::optional<http::response_parser<http::string_body>> parser;
  std::deque<Job> jobs;
  bool busy = false, connected = false, ended = false;
};

HttpClient::HttpClient(boost::asio::io_context& io, std::string name, int port, std::string owner)
    : run(std::make_shared<Run>(io, std::move(name), port, std::move(owner))) {}
HttpClient::~HttpClient() {
  // Closing the socket makes a pending operation fail; its handler then finds ended set in Fail
  // and neither retries nor calls done.
  run->ended = true;
  run->Disconnect();
}
void HttpClient::Send(Job job) {
  run->jobs.push_back(std::move(job));
  run->Next();
}
bool HttpClient::Idle() const { return run->jobs.empty(); }

}
