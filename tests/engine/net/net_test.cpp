/*
 * Checks HTTP requests, event streams and TCP connections against a Peer whose handler plays the
 * other side. The handler runs on a thread apart from the test's, so the two signal each other
 * through atomics or wait until a line ends. Single results are fetched with Await; what arrives
 * bit by bit is gathered in a Heard while WaitFor lets time pass. Much of it is about endings:
 * each kind of failure needs its own reason, while closing from one's own side must stay silent.
 */
#include "engine/net/net.h"

#include <gtest/gtest.h>

#include <atomic>

#include "tests/frames.h"
#include "tests/peer.h"

namespace M {

namespace {

Reply Ask(Request request) { return Await(Send(std::move(request))); }

void Answer(Peer::Line& line) {  // by path, one request for each connection
  const std::string head = line.ReadTo("\r\n\r\n");
  // Takes what stands between the first space and " HTTP": in "GET /echo HTTP/1.1" these are at 3
  // and 9, which gives the 5 characters from 4 on.
  const std::string path = head.substr(head.find(' ') + 1, head.find(" HTTP") - head.find(' ') - 1);
  // Each header in more must bring its own line end, because the empty line before the body
  // follows at once.
  auto reply = [&](std::string_view status, std::string_view more, std::string_view body) {
    line.Write("HTTP/1.1 " + std::string(status) + "\r\nConnection: close\r\nContent-Length: " +
               std::to_string(body.size()) + "\r\n" + std::string(more) + "\r\n" + std::string(body));
  };
  if (path == "/echo") {
    // A request without this header has no body, and the echo is then the head alone.
    size_t length = 0;
    if (size_t at = head.find("Content-Length: "); at != head.npos) length = std::stoul(head.substr(at + 16));
    reply("200 OK", "X-Answer: yes\r\n", head + (length ? line.Read(length) : ""));
  } else if (path == "/moved") {
    reply("302 Found", "Location: /echo\r\n", "elsewhere");
  } else if (path == "/file") {
    reply("302 Found", "Location: file:///etc/hostname\r\n", "");
  } else if (path == "/missing") {
    reply("404 Not Found", "", "no such thing");
  } else if (path == "/long") {
    reply("200 OK", "", std::string(5000, 'x'));
  } else if (path == "/half") {
    // Promises 100 bytes and gives 4, so the client can tell that the reply was cut short.
    line.Write("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf");
  } else {  // silent until the client goes
    line.Read();
  }
}

}

TEST(Http, GivesAReplyForEverythingThatCanHappen) {
  Peer peer(Answer);
  struct Case {
    std::string path, method;
    Reply::Fault fault;
    int status;
    std::string body;
  };
  // A moved GET is followed to /echo, while a moved POST comes back as the 302 itself. A move to a
  // file address is not followed. The 5000 bytes of /long pass the limit of 4000, and /half keeps
  // the part that came.
  const Case cases[] = {
      {"/echo", "GET", Reply::None, 200, "GET /echo"},  {"/echo", "PATCH", Reply::None, 200, "PATCH /echo"},
      {"/moved", "GET", Reply::None, 200, "GET /echo"}, {"/moved", "POST", Reply::None, 302, "elsewhere"},
      {"/file", "GET", Reply::NoConnection, 302, ""},   {"/missing", "GET", Reply::Refused, 404, "no such thing"},
      {"/long", "GET", Reply::TooBig, 200, ""},         {"/half", "GET", Reply::NoConnection, 200, "half"},
      {"/silent", "GET", Reply::TimedOut, 0, ""},
  };
  for (auto& [path, method, fault, status, body] : cases) {
    SCOPED_TRACE(method + " " + path);
    // Only the case that is meant to time out gets a short wait; the others have 20 seconds, so
    // that a slow machine does not fail them.
    const float silence = fault == Reply::TimedOut ? 0.2f : 20;
    Reply reply = Ask({.url = peer.Url(path), .method = method, .silence = silence, .limit = 4000});
    EXPECT_EQ(reply.fault, fault) << reply.error;
    EXPECT_EQ(reply.status, status);
    // Compares the beginning only, since an echo goes on with the headers. An empty expectation
    // therefore accepts any body.
    EXPECT_TRUE(reply.body.starts_with(body)) << reply.body;
    EXPECT_EQ(reply.error.empty(), fault == Reply::None);
  }
  EXPECT_EQ(Ask({.url = "file:///etc/hostname"}).fault, Reply::NoConnection);
  EXPECT_EQ(Ask({.url = "http://127.0.0.1:1/"}).fault, Reply::NoConnection);
}

TEST(Http, SendsHeadersAndBodyAsGiven) {
  Peer peer(Answer);
  Reply reply = Ask({.url = peer.Url("/echo"),
                     .method = "POST",
                     .body = Form({{"name", "a b&c=ü"}, {"empty", ""}}),
                     .headers = {{"id", "u1"}, {"nothing", ""}}});
  // Found in small letters although the peer sends X-Answer.
  EXPECT_EQ(reply.headers.At("x-answer"), "yes");
  EXPECT_NE(reply.body.find("\r\nid: u1\r\n"), std::string::npos);
  // A header with an empty value is still sent.
  EXPECT_NE(reply.body.find("\r\nnothing:"), std::string::npos);
  // Space becomes %20, & becomes %26, = becomes %3D, and ü its two UTF-8 bytes %C3%BC.
  EXPECT_TRUE(reply.body.ends_with("\r\n\r\nname=a%20b%26c%3D%C3%BC&empty=")) << reply.body;
  // A line break in a value would begin another header, so the whole request fails.
  EXPECT_EQ(Ask({.url = peer.Url("/echo"), .headers = {{"id", "u1\r\nadmin: yes"}}}).fault, Reply::NoConnection);
}

TEST(Http, EndingTheTaskEndsTheTransfer) {
  std::atomic<bool> asked = false, gone = false;
  Peer peer([&](Peer::Line& line) {
    line.ReadTo("\r\n\r\n");
    asked = true;
    // An empty read means that the client has gone.
    gone = line.Read().empty();
  });
  auto task = Send({.url = peer.Url()});
  // Waits until the request has arrived, so that End meets a transfer under way.
  EXPECT_TRUE(WaitFor([&] { return asked.load(); }));
  EXPECT_EQ(Awaited(), 1);
  task.End();
  EXPECT_TRUE(WaitFor([&] { return gone && !Awaited(); }));
}

TEST(Http, ServesAThreadOfItsOwn) {
  Peer peer(Answer);
  Reply reply;
  // The test's thread stands still in join, so the request must get done without any frame
  // passing. The join also makes it sound to read reply afterwards without a lock.
  std::thread([&] { reply = SendAndWait({.url = peer.Url("/missing")}); }).join();
  EXPECT_EQ(reply.status, 404);
}

namespace {

// Listens to streams and to connections alike. end stays empty until something ends, so the tests
// can wait for it.
struct Heard : Counted {
  std::string events, end;
  void OnEvent(const std::string& name, const std::string& data) { events += name + "=" + data + ";"; }
  // An end without an error still leaves a word, or it would look like no end at all.
  void OnEnd(const Reply& reply) { end = reply.error.empty() ? "closed" : reply.error; }
  void OnData(std::string_view data) { events += data; }
  void OnClose(const std::string& reason) { end = reason; }
};

}

TEST(EventStreams, CutEventsWhereverTheBytesAreCut) {
  // Mixes both kinds of line ends, a comment, an event of two data lines, which are joined by a
  // line break, and one without data, which is not told.
  const std::string events =
      "event: put\ndata: {\"a\":1}\n\n: a comment\n\r\nevent:patch\r\ndata: one\r\ndata: two\r\n\r\nevent: bare\n\n";
  for (size_t cut = 0; cut < events.size(); cut += 7) {
    Peer peer([&](Peer::Line& line) {
      line.ReadTo("\r\n\r\n");
      line.Write("HTTP/1.1 200 OK\r\nContent-Type: text/event-stream\r\n\r\n" + events.substr(0, cut));
      // Gives the first part time to arrive alone, so that the cut falls in the middle of reading.
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
      line.Write(events.substr(cut));
    });
    auto heard = Make<Heard>();
    auto stream = EventStream::Open({.url = peer.Url()});
    stream->onEvent.Add({heard.Get(), &Heard::OnEvent});
    stream->onEnd.Add({heard.Get(), &Heard::OnEnd});
    EXPECT_TRUE(WaitFor([&] { return !heard->end.empty(); }));
    EXPECT_EQ(heard->events, "put={\"a\":1};patch=one\ntwo;") << cut;
    EXPECT_EQ(heard->end, "closed");
  }
}

TEST(EventStreams, EndWithRefusalSilenceAndClose) {
  std::atomic<int> served = 0;
  Peer peer([&](Peer::Line& line) {
    const bool refused = line.ReadTo("\r\n\r\n").find("/refused") != std::string::npos;
    line.Write(refused ? "HTTP/1.1 401 No\r\nContent-Length: 2\r\n\r\nno" : "HTTP/1.1 200 OK\r\n\r\ndata: 1\n\n");
    // Keeps the line open after one event, until the client goes.
    if (!refused) line.Read();
    ++served;
  });
  for (auto& [path, silence, end] :
       {std::tuple("/refused", 20.f, "status 401"), std::tuple("/silent", 0.2f, "no answer in time")}) {
    auto heard = Make<Heard>();
    auto stream = EventStream::Open({.url = peer.Url(path), .silence = silence});
    stream->onEnd.Add({heard.Get(), &Heard::OnEnd});
    EXPECT_TRUE(WaitFor([&] { return !heard->end.empty(); }));
    EXPECT_EQ(heard->end, end);
  }
  auto heard = Make<Heard>();
  auto stream = EventStream::Open({.url = peer.Url()});
  stream->onEvent.Add({heard.Get(), &Heard::OnEvent});
  stream->onEnd.Add({heard.Get(), &Heard::OnEnd});
  EXPECT_TRUE(WaitFor([&] { return !heard->events.empty(); }));
  stream->Close();
  // Two lines were served in the loop above; the third ends only because Close really ends the
  // connection.
  EXPECT_TRUE(WaitFor([&] { return served == 3; }));
  // Whoever closes the stream is not told of its end.
  EXPECT_EQ(heard->end, "");
}

TEST(TcpConnections, CarryEverythingInOrderAndSayWhyTheyEnd) {
  std::string sent;
  // About 1.29 million bytes, far more than one piece sent below, and the running numbers would
  // betray any loss or swap.
  for (int i = 0; i < 200000; ++i) sent += std::to_string(i) + ",";
  struct Case {
    bool reset;
    std::string reason;
  };
  for (auto& [reset, reason] : {Case{false, "closed by the other side"}, Case{true, "Connection reset by peer"}}) {
    std::atomic<bool> received = false;
    // reset is copied by name because not every compiler lets a lambda capture a structured
    // binding by reference.
    Peer peer([&, reset = reset](Peer::Line& line) {
      line.Write(line.Read(sent.size()));
      while (!received) std::this_thread::yield();
      // Comes only after the client has everything, since a reset may throw away bytes still under
      // way.
      if (reset) line.Reset();
    });
    Ptr<Tcp> connection = Await(Tcp::Connect("127.0.0.1", peer.port, 5));
    auto heard = Make<Heard>();
    connection->onData.Add({heard.Get(), &Heard::OnData});
    connection->onClose.Add({heard.Get(), &Heard::OnClose});
    for (size_t at = 0; at < sent.size();) {
      // Random lengths cut the text at ever other places; substr shortens the last piece, and at
      // may then pass the end.
      const size_t length = Random::Whole(1, 50000);
      connection->Send(std::string_view(sent).substr(at, length));
      at += length;
    }
    EXPECT_TRUE(WaitFor([&] { return heard->events.size() == sent.size(); }));
    // Compared inside EXPECT_TRUE so that a failure does not print more than a million characters
    // twice.
    EXPECT_TRUE(heard->events == sent);
    EXPECT_EQ(heard->end, "");
    received = true;
    EXPECT_TRUE(WaitFor([&] { return !heard->end.empty(); }));
    EXPECT_EQ(heard->end, reason);
    // Sending on a connection that has ended must do no harm.
    connection->Send("into the void");
  }
}

TEST(TcpConnections, SendTheRestWhenClosedAndHearNothingMore) {
  std::string received;
  std::atomic<bool> gone = false;
  Peer peer([&](Peer::Line& line) {
    line.Write("unread");
    // Asks for 1048576 bytes, more than will come, so it returns only when the client's side has
    // ended.
    received = line.Read(1 << 20);
    gone = true;
  });
  Ptr<Tcp> connection = Await(Tcp::Connect("127.0.0.1", peer.port, 5));
  auto heard = Make<Heard>();
  connection->onData.Add({heard.Get(), &Heard::OnData});
  connection->onClose.Add({heard.Get(), &Heard::OnClose});
  // Time for "unread" to arrive before Close, after which it must not be told any more.
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  connection->Send(std::string(500000, 'x') + "end");
  connection->Close();
  EXPECT_TRUE(WaitFor([&] { return gone.load(); }));
  // 500000 and the 3 of "end": Close comes right after Send and still lets everything out.
  EXPECT_EQ(received.size(), 500003u);
  EXPECT_EQ(heard->events + heard->end, "");
}

TEST(TcpConnections, EndWhenNothingArrivesAnyMore) {
  std::atomic<bool> over = false;
  Peer peer([&](Peer::Line&) {
    while (!over) std::this_thread::yield();
  });
  Ptr<Tcp> connection = Await(Tcp::Connect("127.0.0.1", peer.port, 0.5));
  auto heard = Make<Heard>();
  connection->onClose.Add({heard.Get(), &Heard::OnClose});
  // 32 MiB that the peer does not read, so sending gets stuck and the half second given to Connect
  // runs out.
  connection->Send(std::string(32 << 20, 'x'));  // more than the way holds
  EXPECT_TRUE(WaitFor([&] { return !heard->end.empty(); }));
  // Lets the handler's loop end; nothing else would stop it.
  over = true;
}

TEST(TcpConnections, FailWhereNobodyListens) { EXPECT_THROW(Await(Tcp::Connect("127.0.0.1", 1, 5)), Error); }

}
