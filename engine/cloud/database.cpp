/*
 * Turns branches into requests and watches on a database. A Branch holds an unchanging Place; its
 * steps copy that place, and its last call hands it to the Database of its host. Writes and plain
 * reads go through Ask, which fetches a token and builds the address, while watches go to a Feed
 * found by FeedOf. Reads below a gathered place use that place's feed too. A change of user starts
 * the feeds again.
 */
#include "engine/cloud/database.h"

#include <boost/json.hpp>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/cloud/account.h"

namespace M {

namespace {

int writes = 0;  // under way
// Lives in the coroutine of Write, so the count also falls when the request throws.
struct CountWrite {
  CountWrite() { ++writes; }
  ~CountWrite() { --writes; }
};

struct Reading {  // ends with the task that waits for it
  Ptr<Watcher> watch;
  ~Reading() { watch->End(); }
};

struct Following : Counted {
  void OnUser() {
    for (Database* database : Database::All())
      for (auto& feed : List<Ptr<Feed>>(database->feeds)) feed->Start();
  }
};

// Sorts by the time of its making, also among keys of the same millisecond.
std::string NewKey() {
  constexpr std::string_view digits = "-0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ_abcdefghijklmnopqrstuvwxyz";
  static int64_t last = 0;
  // Two keys made in millisecond 1000 get 1000 and 1001, so a later key is greater even when the
  // clock stands still or goes back.
  int64_t time = last = std::max(last + 1, Time::Utc() / 10000);
  std::string key(20, '-');
  // Eight digits to base 64, the highest first. The digits stand in ASCII order, so text order is
  // time order: 65 is 1 * 64 + 1 and gives "------00".
  for (int i = 7; i >= 0; --i, time /= 64) key[i] = digits[time % 64];
  // Twelve random digits keep apart the keys that different devices make at the same time.
  for (int i = 8; i < 20; ++i) key[i] = digits[Random::Whole(0, 64)];
  return key;
}

}

bool Sending() { return writes; }

// The service also answers 401 when its rules forbid a place; a new token would not help there, so
// that text is excluded.
bool IsTokenEnded(const Reply& reply) {
  return reply.status == 401 && reply.body.find("Permission denied") == std::string::npos;
}
bool IsRefused(const Reply& reply) {
  return reply.status >= 400 && reply.status < 500 && reply.status != 408 && reply.status != 429;
}

List<Database*>& Database::All() {
  static auto& all = *new List<Database*>;
  return all;
}

Database& Database::Of(std::string_view address) {
  constexpr std::string_view scheme = "https://";
  if (!address.starts_with(scheme)) throw Error("a database's address begins with https://");
  std::string_view host = address.substr(scheme.size());
  host = host.substr(0, host.find('/'));
  if (host.empty() || host.find_first_of("?#@ ") != host.npos) throw Error("this is no database's address");
  for (Database* database : All())
    if (database->host == host) return *database;
  // One listener serves all databases, so it is added with the first one only.
  if (All().empty()) UserChanged().Add({Make<Following>().Get(), &Following::OnUser});
  All().push_back(new Database);
  All().back()->host = host;
  return *All().back();
}

std::string Database::Address(const Path& path, const std::string& parameters, const std::string& token) const {
  const std::string& peer = TheCloud().databasePeer;
  std::string address = (peer.empty() ? "https://" + host : "http://" + peer) + "/";
  // The root already ends with a slash: a and b give "/a/b.json", an empty path gives "/.json".
  for (auto& segment : path) address += (address.back() == '/' ? "" : "/") + Escaped(segment);
  address += ".json?ns=" + Escaped(host.substr(0, host.find('.'))) + parameters;
  return token.empty() ? address : address + "&auth=" + Escaped(token);
}

// Asks at most twice. The second time comes only after an ended token and with a fresh one;
// without a token there is nothing to renew. The parameters follow "?ns=", so they must be empty
// or begin with "&".
Task<std::string> Database::Ask(Request request, Path path, std::string parameters) {
  for (bool again = false;; again = true) {
    const std::string token = co_await CurrentToken(again);
    request.url = Address(path, parameters, token);
    const Reply reply = co_await Send(request);
    if (reply.fault == Reply::None) co_return reply.body;
    if (token.empty() || again || !IsTokenEnded(reply)) throw Error("database, " + request.method + ": " + reply.error);
  }
}

// A gathered place serves itself and what lies below it: a/b serves a/b/c but not a/bc, as whole
// segments are compared. The pointer leads into the list and holds only until that changes.
const Path* Database::Gathering(const Path& path) const {
  for (auto& place : gathered)
    if (place.size() <= path.size() && std::equal(place.begin(), place.end(), path.begin())) return &place;
  return nullptr;
}

// Below a gathered place the feed carries the whole value without a query, and the QueryView
// applies the query here. Elsewhere places share a feed only when both path and query are equal.
Ptr<Feed> Database::FeedOf(const Place& place) {
  const Path* gathering = Gathering(place.path);
  const Path& path = gathering ? *gathering : place.path;
  const Query query = gathering ? Query() : place.query;
  for (auto& feed : feeds)
    if (feed->path == path && feed->query == query) return feed;
  feeds.push_back(Make<Feed>(*this, path, query));
  return feeds.back();
}

Task<Snapshot> Database::Get(Ptr<const Place> place) {
  if (Gathering(place->path)) {
    Later<Snapshot> first;
    // When the feed is loaded already, this is answered from its value without a request. The
    // reading ends its watch when the coroutine ends, also on a refusal.
    Reading reading{FeedOf(*place)->Add(
        *place, Change::Value, [first](const Snapshot& snapshot) { first.Finish(snapshot); },
        [first](const std::string& why) { first.Fail("database, GET: " + why); })};
    co_return co_await first.task;
  }
  const std::string json = co_await Ask({}, place->path, place->query.Parameters());
  const Tree tree = ReadTree(ReadJson(json));
  co_return place->query == Query() ? SnapshotOf(place->Key(), tree)
                                    : SnapshotOf(place->Key(), place->query.Select(tree));
}

Task<> Database::Write(std::string method, Path path, std::string json) {
  CountWrite count;
  Request request{.method = method, .body = json, .headers = {{"Content-Type", "application/json"}}, .queue = host};
  // Asks the service to leave the written data out of its answer.
  co_await Ask(request, path, "&print=silent");
}

Branch Branch::At(std::string_view httpsAddress) {
  auto place = Make<Place>();
  place->database = &Database::Of(httpsAddress);
  return Branch(place);
}
// The change is made to a copy, so branches that share the old place keep their path and query.
template <class F> Branch Branch::Step(F change) const {
  auto next = Make<Place>(*place);
  change(*next);
  return Branch(next);
}
Branch Branch::Child(std::string_view path) const {
  return Step([&](Place& place) {
    for (auto& segment : ReadPath(path)) place.path.push_back(segment);
    // The query belonged to the parent and would mean something else on the child.
    place.query = {};
  });
}
Branch Branch::Push() const { return Child(NewKey()); }
std::string Branch::Key() const { return place->Key(); }

Branch Branch::ByChild(std::string_view path) const {
  ReadPath(path);
  return Step([&](Place& place) { place.query.by = path; });
}
Branch Branch::ByKey() const {
  return Step([](Place& place) { place.query.by = "$key"; });
}
Branch Branch::ByValue() const {
  return Step([](Place& place) { place.query.by = "$value"; });
}
Branch Branch::First(int count) const {
  return Step([&](Place& place) {
    // First and Last exclude each other: the later call wins.
    place.query.first = count;
    place.query.last = 0;
  });
}
Branch Branch::Last(int count) const {
  return Step([&](Place& place) {
    place.query.last = count;
    place.query.first = 0;
  });
}
Branch Branch::From(Scalar value, std::string_view key) const {
  return Step([&](Place& place) { place.query.from = {value, std::string(key)}; });
}
Branch Branch::To(Scalar value, std::string_view key) const {
  return Step([&](Place& place) { place.query.to = {value, std::string(key)}; });
}
// Both ends of the range are the same text; what is compared with it depends on the ordering
// chosen by the By steps.
Branch Branch::Only(std::string_view text) const { return From(std::string(text)).To(std::string(text)); }

Task<Snapshot> Branch::Get() const { return place->database->Get(place); }
Task<> Branch::Set(std::string json) const {
  // To the service, writing null is the same as removing.
  return place->database->Write("PUT", place->path, json.empty() ? "null" : json);
}
Task<> Branch::Remove() const { return place->database->Write("DELETE", place->path, ""); }
Task<> Branch::Update(Dict<std::string, std::string> jsonByPath) const {
  boost::json::object body;
  for (auto& [path, json] : jsonByPath) {
    std::string key;
    // A key may reach several levels down: "a/b" changes only b and leaves its siblings, where a
    // key "a" would replace all of a.
    for (auto& segment : ReadPath(path)) key += (key.empty() ? "" : "/") + segment;
    body[key] = json.empty() ? boost::json::value() : ReadJson(json);
  }
  return place->database->Write("PATCH", place->path, boost::json::serialize(body));
}
Ptr<Watch> Branch::On(Change change, Callback<const Snapshot&> call, Callback<const std::string&> refused) const {
  return place->database->FeedOf(*place)->Add(*place, change, std::move(call), std::move(refused));
}
void Branch::Gather() const {
  // A place under a gathered one is served already. Feeds that run by now keep their own streams;
  // only later calls of FeedOf see the new entry.
  if (!place->database->Gathering(place->path)) place->database->gathered.push_back(place->path);
}

}
