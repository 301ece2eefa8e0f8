// One address of the database: its requests, and the streams that keep its watched places in step.
#pragma once
#include "engine/cloud/tree.h"
#include "engine/net/net.h"

namespace M {

struct Database;
struct Place : Counted {  // what a branch points to
  Database* database = nullptr;
  Path path;
  Query query;
  std::string Key() const { return path.empty() ? "" : path.back(); }
};

class Feed;
struct Watcher : Watch {
  Change change = Change::Value;
  Callback<const Snapshot&> call;
  Callback<const std::string&> refused;
  Ptr<Feed> feed;  // none: ended
  bool begun = false;
  void End() override;
};

struct QueryView : Counted {  // what a query sees of a feed's value, and who wants to know
  Path below;
  Query query;
  std::string key;
  List<Ptr<Watcher>> listeners;
  void Show(const Tree& all);  // tells each listener what is new to it

 private:
  Tree seen;
  List<Entry> entries;
};

class Feed : public Counted {  // a stream, and the value that it keeps in step
 public:
  Feed(Database& database, Path path, Query query) : database(database), path(std::move(path)), query(query) {}
  Ptr<Watcher> Add(const Place&, Change, Callback<const Snapshot&>, Callback<const std::string&> refused);
  void Remove(Watcher&);
  void Start();  // again when it runs already: somebody else is signed in

  Database& database;
  const Path path;
  const Query query;

 private:
  enum class Loss : uint8_t { Line, Token, Right };
  Task<> Follow(Cancel);
  Task<Loss> Listen(bool freshToken);
  Task<> StopLater(Cancel);
  void Serve(const Ptr<QueryView>&), Pause(), Stop(), Refuse(), Scatter();
  void OnEvent(const std::string& name, const std::string& data), OnEnd(const Reply&);
  Tree value;
  bool follows = false, loaded = false, heard = false;  // heard: since the line was last lost
  List<Ptr<QueryView>> views;
  Cancel run, idle;
  Ptr<EventStream> stream;
  Later<Loss> loss;
};

struct Database {  // lives as long as the program
  static Database& Of(std::string_view httpsAddress);
  static List<Database*>& All();
  std::string Address(const Path&, const std::string& parameters, const std::string& token) const;
  Task<std::string> Ask(Request, Path, std::string parameters);  // the answer's body
  Task<Snapshot> Get(Ptr<const Place>);
  Task<> Write(std::string method, Path, std::string json);
  Ptr<Feed> FeedOf(const Place&);
  const Path* Gathering(const Path&) const;  // the place whose stream serves this one

  std::string host;
  List<Ptr<Feed>> feeds;
  List<Path> gathered;
};

bool IsTokenEnded(const Reply&);
bool IsRefused(const Reply&);  // for good: not an ended token, nor a service in trouble

}
