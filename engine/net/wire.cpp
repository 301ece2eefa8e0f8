/*
 * Runs all network traffic on one detached thread. Other threads hand it orders through Loop::Do,
 * and it starts, removes and watches only between its own rounds, so transfers, queues and sockets
 * need no lock of their own. A Transfer wraps one libcurl handle and reports through the callbacks
 * of its Exchange, on this thread; Move serves the plain sockets that came out of a connect. Each
 * round follows orders, lets libcurl work, ends what is finished or silent, moves socket bytes and
 * then sleeps until something can happen.
 */
#include "engine/net/wire.h"

#include <curl/curl.h>
#include <openssl/crypto.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstring>
#include <thread>

#include "engine/base/text.h"

namespace M {

namespace {

using Clock = std::chrono::steady_clock;
constexpr size_t portion = 64 << 10;

// Raised once in Wire::Start and given back once: at a stream's first bytes, when the transfer is
// destroyed, or when the request is turned away. Awaiting counts in it too.
std::atomic<int> awaited = 0;

Clock::duration Seconds(float seconds) {
  return std::chrono::duration_cast<Clock::duration>(std::chrono::duration<float>(seconds));
}

// A line break inside would begin another header: values come from players and servers.
bool IsLegal(const Request& request) {
  // The length is given because the third character is a zero byte, which would otherwise end the
  // text.
  auto oneLine = [](std::string_view text) { return text.find_first_of(std::string_view("\r\n\0", 3)) == text.npos; };
  return oneLine(request.method) && std::all_of(request.headers.begin(), request.headers.end(), [&](auto& header) {
           return oneLine(header.first) && oneLine(header.second);
         });
}

bool IsLoopback(const std::string& url) {
  size_t host = url.find("://");
  if (host == url.npos) return false;
  std::string_view rest = std::string_view(url).substr(host + 3);
  return rest.starts_with("127.") || rest.starts_with("localhost") || rest.starts_with("[::1]");
}

class Transfer {
 public:
  Transfer(uint64_t id, Exchange&& given) : id(id), exchange(std::move(given)), easy(curl_easy_init()) {
    const Request& request = exchange.request;
    Set(CURLOPT_PRIVATE, this);
    Set(CURLOPT_URL, request.url.c_str());
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_TCP_KEEPALIVE, 1L);
    // libcurl takes 0 as its own long default, so a tiny timeout is raised to 1 ms.
    Set(CURLOPT_CONNECTTIMEOUT_MS, std::max(1L, static_cast<long>(request.timeout * 1000)));
    // An empty proxy also overrules one from the environment.
    if (exchange.connected || IsLoopback(request.url)) Set(CURLOPT_PROXY, "");
    if (exchange.connected) {
      Set(CURLOPT_CONNECT_ONLY, 1L);
      // A bare connection sends no request, so nothing below applies to it.
      return;
    }
    Set(CURLOPT_HTTP_VERSION, static_cast<long>(CURL_HTTP_VERSION_2TLS));
    if (!exchange.take) Set(CURLOPT_ACCEPT_ENCODING, "");
    SetMethod(request);
    SetHeaders(request);
    Set(CURLOPT_HEADERFUNCTION, &TakeHeader);
    Set(CURLOPT_HEADERDATA, this);
    Set(CURLOPT_WRITEFUNCTION, &TakeBody);
    Set(CURLOPT_WRITEDATA, this);
    // Called once the connection stands and before the request leaves: from here on silence is
    // measured.
    Set(CURLOPT_PREREQFUNCTION, &Connected);
    Set(CURLOPT_PREREQDATA, this);
    Set(CURLOPT_XFERINFOFUNCTION, &Moved);
    Set(CURLOPT_XFERINFODATA, this);
    // Without this libcurl never calls Moved.
    Set(CURLOPT_NOPROGRESS, 0L);
  }
  Transfer(const Transfer&) = delete;
  ~Transfer() {
    // The handle still refers to the header list, so it goes first.
    curl_easy_cleanup(easy);
    curl_slist_free_all(headers);
    Answered();
  }

  uint64_t Id() const { return id; }
  CURL* Easy() const { return easy; }
  const std::string& Queue() const { return exchange.request.queue; }
  std::optional<Clock::time_point> Deadline() const {
    // Until it is connected only the connect timeout counts; a request that waits in its queue has
    // no deadline.
    if (heard) return *heard + Seconds(exchange.request.silence);
    return {};
  }

  void End(CURLcode code) {
    // A successful connect calls `connected` and never `done`; the new owner must close the copied
    // handle.
    if (exchange.connected && code == CURLE_OK) {
      curl_socket_t handle = CURL_SOCKET_BAD;
      curl_easy_getinfo(easy, CURLINFO_ACTIVESOCKET, &handle);
      int ours = handle == CURL_SOCKET_BAD ? -1 : dup(handle);  // the library closes its own with the transfer
      if (ours >= 0) return exchange.connected(id, ours);
      code = CURLE_COULDNT_CONNECT;
    }
    reply.status = Status();
    reply.unheard = code == CURLE_COULDNT_RESOLVE_HOST || code == CURLE_COULDNT_CONNECT;
    // Asked first, because TakeBody stops such a transfer by an error that would otherwise look
    // like a lost connection.
    if (tooBig)
      Fail(Reply::TooBig, "the answer is too big");
    else if (code == CURLE_OPERATION_TIMEDOUT)
      Fail(Reply::TimedOut, "no answer in time");
    else if (code != CURLE_OK)
      Fail(Reply::NoConnection, curl_easy_strerror(code));
    else if (reply.status >= 400)
      Fail(Reply::Refused, "status " + std::to_string(reply.status));
    exchange.done(id, std::move(reply));
  }

 private:
  template <class V> void Set(CURLoption option, V value) { curl_easy_setopt(easy, option, value); }

  void SetMethod(const Request& request) {
    // Only a plain GET follows redirects; for others the 3xx status comes back as the reply.
    if (request.method == "GET" && request.body.empty()) {
      Set(CURLOPT_FOLLOWLOCATION, 1L);
      Set(CURLOPT_MAXREDIRS, 10L);
      return;
    }
    if (request.method == "HEAD") return Set(CURLOPT_NOBODY, 1L);
    if (request.method != "DELETE" || !request.body.empty()) {
      Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
      // libcurl does not copy this body, so it has to live in the exchange as long as the transfer
      // does. The size is set apart since the body may hold zero bytes.
      Set(CURLOPT_POSTFIELDS, request.body.c_str());
    }
    // A body alone would make libcurl send POST, so the method's name is set over it.
    Set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
  }

  void SetHeaders(const Request& request) {
    headers = curl_slist_append(headers, "Expect:");  // no second round trip before a longer body
    // "name;" is how libcurl is told to send a header with an empty value; "name:" would leave the
    // header out.
    for (auto& [name, value] : request.headers)
      headers = curl_slist_append(headers, (value.empty() ? name + ";" : name + ": " + value).c_str());
    Set(CURLOPT_HTTPHEADER, headers);
  }

  int Status() const {
    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
  }
  void Fail(Reply::Fault fault, std::string why) {
    reply.fault = fault;
    reply.error = std::move(why);
  }
  void Answered() {
    // The flag keeps a stream that was counted off at its first bytes from being counted off again
    // at its end.
    if (counted) {
      counted = false;
      --awaited;
    }
  }

  static int Connected(void* self, char*, char*, int, int) {
    static_cast<Transfer*>(self)->heard = Clock::now();
    return CURL_PREREQFUNC_OK;
  }
  static int Moved(void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent) {
    auto& transfer = *static_cast<Transfer*>(self);
    // libcurl calls this also when nothing moves, so only a changed count of sent bytes is a sign
    // of life. Received ones are noted in TakeHeader and TakeBody.
    if (sent != transfer.sent) {
      transfer.sent = sent;
      transfer.heard = Clock::now();
    }
    return 0;
  }
  static size_t TakeHeader(char* data, size_t, size_t size, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    transfer.heard = Clock::now();
    std::string_view line(data, size);
    if (line.starts_with("HTTP/")) transfer.reply.headers.clear();  // of a redirect
    size_t colon = line.find(':');
    // Status lines and the empty last line usually have no colon; any return value but the size
    // would end the transfer.
    if (colon == line.npos) return size;
    std::string_view value = line.substr(colon + 1);
    while (!value.empty() && std::strchr(" \t\r\n", value.back())) value.remove_suffix(1);
    while (!value.empty() && std::strchr(" \t", value.front())) value.remove_prefix(1);
    std::string& kept = transfer.reply.headers[Lower(line.substr(0, colon))];
    // A header that comes twice is joined: "a" and "b" become "a, b".
    kept += (kept.empty() ? "" : ", ") + std::string(value);
    return size;
  }
  static size_t TakeBody(char* data, size_t, size_t size, void* self) {
    auto& transfer = *static_cast<Transfer*>(self);
    transfer.heard = Clock::now();
    // A stream's bytes go straight on and the limit does not touch them; the body of a refusal is
    // collected for the reply instead.
    if (transfer.exchange.take && transfer.Status() < 400) {
      transfer.exchange.take(transfer.id, {data, size});
      // A stream may stay open for hours, so after its first bytes nobody counts as waiting for
      // it.
      transfer.Answered();
      return size;
    }
    std::string& body = transfer.reply.body;
    // With a limit of 10 and 8 bytes kept, 2 more still fit and 3 do not. Returning 0 makes
    // libcurl give up.
    if (body.size() + size > transfer.exchange.request.limit) {
      transfer.tooBig = true;
      return 0;
    }
    body.append(data, size);
    return size;
  }

  const uint64_t id;
  Exchange exchange;
  CURL* easy;
  curl_slist* headers = nullptr;
  Reply reply;
  std::optional<Clock::time_point> heard;  // the last byte in either direction; none: not connected yet
  curl_off_t sent = 0;
  bool tooBig = false, counted = true;
};

// Reads and writes what is possible now; false: the socket has come to its end.
bool Move(Socket& socket) {
  std::lock_guard guard(socket.lock);
  // One buffer for all sockets is enough, as only the network thread comes here.
  static char* const bytes = new char[portion];
  while (!socket.out.empty()) {
    ssize_t sent = send(socket.handle, socket.out.data(), std::min(socket.out.size(), portion), MSG_NOSIGNAL);
    if (sent < 0 && errno == EINTR) continue;
    if (sent < 0) {  // a broken pipe shows below, after what can still be read
      // EAGAIN means that the system's buffer is full and the rest waits for the next round; after
      // any other error the rest can never leave.
      if (errno != EAGAIN) socket.out.clear();
      break;
    }
    socket.out.erase(0, sent);
  }
  while (socket.end.empty()) {  // also while closing: unread bytes would make the system reset the connection
    ssize_t got = recv(socket.handle, bytes, portion, 0);
    if (got > 0) {
      socket.in.append(bytes, got);
    } else if (got == 0) {
      socket.end = "closed by the other side";
    } else if (errno == EAGAIN) {
      break;
    } else if (errno != EINTR) {
      socket.end = std::strerror(errno);
    }
  }
  // A closing socket announces nothing any more and is finished when it has ended, when all is
  // sent, or when its time is up.
  if (socket.closing) return socket.end.empty() && !socket.out.empty() && Clock::now() < *socket.closing;
  // One announcement stands for all bytes until Deliver takes them, so a busy connection does not
  // flood the main queue. It is made under the lock and must not take that lock itself.
  if ((!socket.in.empty() || !socket.end.empty()) && !socket.announced) {
    socket.announced = true;
    socket.announce();
  }
  return socket.end.empty();
}

class Loop {
 public:
  Loop() {
    OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);  // this thread may still run while the process ends
    curl_global_init(CURL_GLOBAL_DEFAULT);
    multi = curl_multi_init();
    // Connections that a server has left behind are tried first, and after five the library gives up.
    curl_multi_setopt(multi, CURLMOPT_MAXCONNECTS, 5L);
    std::thread([this] { Run(); }).detach();
  }
  void Do(std::function<void()> order) {
    {
      std::lock_guard guard(lock);
      orders.push_back(std::move(order));
    }
    // A wakeup that comes before the thread sleeps is not lost: the next poll returns at once.
    Wake();
  }
  void Wake() { curl_multi_wakeup(multi); }

  void Start(uint64_t id, Exchange&& exchange) {
    if (!IsLegal(exchange.request)) {
      --awaited;
      return exchange.done(id, {.fault = Reply::NoConnection, .error = "a header holds a line break"});
    }
    auto transfer = std::make_unique<Transfer>(id, std::move(exchange));
    const std::string& queue = transfer->Queue();
    if (!queue.empty()) queues[queue].push_back(id);
    // With a queue, only its first request is given to libcurl; Remove gives it the next one.
    if (queue.empty() || queues[queue].size() == 1) curl_multi_add_handle(multi, transfer->Easy());
    transfers.emplace(id, std::move(transfer));
  }
  void Remove(uint64_t id) {
    auto found = transfers.extract(id);
    if (!found) return;
    // Must happen before the transfer is destroyed at the end of this function, since libcurl
    // still works with its handle.
    curl_multi_remove_handle(multi, found.mapped()->Easy());
    auto queue = queues.find(found.mapped()->Queue());
    if (queue == queues.end()) return;
    // Read before the erase. Removing one that only waited must not start the first again, as that
    // is already under way.
    const bool first = queue->second.front() == id;
    std::erase(queue->second, id);
    if (queue->second.empty())
      queues.erase(queue);
    else if (first)
      curl_multi_add_handle(multi, transfers.at(queue->second.front())->Easy());
  }
  void Watch(std::shared_ptr<Socket> socket) { sockets.push_back(std::move(socket)); }

 private:
  [[noreturn]] void Run() {
    for (;;) {
      FollowOrders();
      int running = 0;
      curl_multi_perform(multi, &running);
      EndFinished();
      EndSilent();
      std::erase_if(sockets, [](auto& socket) {
        if (Move(*socket)) return false;
        // The handle itself is closed only with the last owner of the Socket, and a Sender kept
        // somewhere could put that off.
        shutdown(socket->handle, SHUT_RDWR);  // now, though its owner may keep it
        return true;
      });
      Wait();
    }
  }
  void FollowOrders() {
    std::vector<std::function<void()>> due;
    {
      std::lock_guard guard(lock);
      // Swapped out, so orders run without the lock and may give new ones, which wait for the next
      // round.
      due.swap(orders);
    }
    for (auto& order : due) order();
  }
  void EndFinished() {
    int left = 0;
    while (CURLMsg* message = curl_multi_info_read(multi, &left)) {
      if (message->msg != CURLMSG_DONE) continue;
      Transfer* ended = nullptr;
      curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &ended);
      // Takes the handle out of libcurl, after which the message is no longer valid; id and result
      // are read before.
      End(ended->Id(), message->data.result);
    }
  }
  void EndSilent() {
    // Collected first, because End takes transfers out of the map that is being walked.
    std::vector<uint64_t> silent;
    for (auto& [id, transfer] : transfers)
      if (auto deadline = transfer->Deadline(); deadline && *deadline <= Clock::now()) silent.push_back(id);
    for (uint64_t id : silent) End(id, CURLE_OPERATION_TIMEDOUT);
  }
  void End(uint64_t id, CURLcode code) {
    // The callback runs before the transfer goes, so a reply still counts as awaited until it has
    // been handed on.
    transfers.at(id)->End(code);
    Remove(id);
  }
  void Wait() {
    auto until = Clock::now() + std::chrono::minutes(1);
    for (auto& [id, transfer] : transfers) until = std::min(until, transfer->Deadline().value_or(until));
    std::vector<curl_waitfd> handles;
    for (auto& socket : sockets) {
      std::lock_guard guard(socket->lock);
      if (socket->closing) until = std::min(until, *socket->closing);
      // Asked for only while bytes wait: a socket is nearly always ready to send, and the poll
      // would return without rest.
      const short sending = socket->out.empty() ? 0 : CURL_WAIT_POLLOUT;
      handles.push_back({socket->handle, static_cast<short>(CURL_WAIT_POLLIN | sending), 0});
    }
    // Rounded up, or the last fraction of a millisecond would become 0 and the loop would spin
    // until the deadline. A moment already past gives 0.
    auto pause = std::chrono::ceil<std::chrono::milliseconds>(until - Clock::now()).count();
    curl_multi_poll(multi, handles.data(), handles.size(), std::max<int>(0, pause), nullptr);
  }

  CURLM* multi;
  std::mutex lock;
  std::vector<std::function<void()>> orders;
  std::unordered_map<uint64_t, std::unique_ptr<Transfer>> transfers;
  std::unordered_map<std::string, std::vector<uint64_t>> queues;  // the first of each is under way
  std::vector<std::shared_ptr<Socket>> sockets;
};

Loop& TheLoop() {
  // Never destroyed, since the detached thread uses it until the process ends.
  static Loop& loop = *new Loop;
  return loop;
}

}

int Awaited() { return awaited; }
Awaiting::Awaiting() { ++awaited; }
Awaiting::~Awaiting() { --awaited; }

Socket::~Socket() { close(handle); }

uint64_t Wire::Start(Exchange exchange) {
  static std::atomic<uint64_t> last = 0;
  // Ids begin at 1, which leaves 0 for a stream that has none.
  const uint64_t id = ++last;
  // Counted here and not on the network thread, so Awaited knows of it as soon as this returns.
  ++awaited;
  TheLoop().Do([id, exchange = std::move(exchange)]() mutable { TheLoop().Start(id, std::move(exchange)); });
  return id;
}
void Wire::Abort(uint64_t exchange) {
  // Orders keep their sequence, so an abort cannot overtake its own start. An id that has already
  // ended is ignored, and an aborted exchange gets no `done`.
  TheLoop().Do([exchange] { TheLoop().Remove(exchange); });
}
void Wire::Watch(std::shared_ptr<Socket> socket) {
  TheLoop().Do([socket = std::move(socket)] { TheLoop().Watch(socket); });
}
void Wire::Wake() { TheLoop().Wake(); }

}
