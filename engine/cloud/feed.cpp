/*
 * Keeps a copy of a place in step with the database over an event stream, and tells watchers what
 * changed. Follow calls Listen again and again, with pauses, until the right to read is lost or
 * the run is canceled. OnEvent writes each change into the feed's value and has the views show it;
 * a view compares that with what it showed last. A feed stops when its last watcher leaves, after
 * a while if its place is gathered.
 */
#include <boost/json.hpp>

#include "engine/cloud/account.h"
#include "engine/cloud/database.h"

namespace M {

namespace {

constexpr float silence = 60, longestPause = 30, idleTime = 60;

// The snapshot is made once, and only if somebody wants this kind of change. The feed is checked
// before each call, because an earlier callback may have ended a later watch.
template <class F> void Tell(const List<Ptr<Watcher>>& listeners, Change change, F makeSnapshot) {
  std::optional<Snapshot> snapshot;
  for (auto& listener : listeners) {
    if (listener->change != change || !listener->feed) continue;
    if (!snapshot) snapshot = makeSnapshot();
    Quietly("Branch", [&] { listener->call(*snapshot); });
  }
}

}

void Watcher::End() {
  call = {};
  refused = {};  // whoever listens often holds this watch
  // Taking the feed out first makes a second End do nothing, and holds the feed while it forgets
  // this watch.
  if (auto held = std::exchange(feed, nullptr)) held->Remove(*this);
}

void QueryView::Show(const Tree& all) {
  List<Ptr<Watcher>> old, fresh;
  // Those who have begun hear only differences; the fresh ones get all entries as Added and then
  // the whole value. Both lists are copies, as callbacks can add and end watches.
  for (auto& listener : listeners) (listener->begun ? old : fresh).push_back(listener);
  for (auto& listener : fresh) listener->begun = true;

  const Tree before = std::exchange(seen, Below(all, below));
  auto shown = [&] { return query == Query() ? SnapshotOf(key, seen) : SnapshotOf(key, entries); };
  if (!Same(before, seen)) {
    const auto gone = std::exchange(entries, query.Select(seen));
    std::map<std::string_view, Tree> was, is;
    for (auto& entry : gone) was.emplace(entry.key, entry.value);
    for (auto& entry : entries) is.emplace(entry.key, entry.value);
    // A plain value such as 3 turning into 4 has no entries to compare, so it counts as different
    // at once. With a query, a change outside the selected entries stays unheard.
    bool differs = gone.empty() && entries.empty() && query == Query();
    auto tell = [&](Change change, const List<Entry>& entries, auto holds) {
      for (auto& entry : entries)
        if (holds(entry)) {
          Tell(old, change, [&] { return SnapshotOf(entry.key, entry.value); });
          differs = true;
        }
    };
    auto isChanged = [&](const Entry& entry) { return was.contains(entry.key) && !Same(was[entry.key], entry.value); };
    // From {a: 1, b: 2} to {b: 3, c: 4}, Removed tells a, Added tells c, and Changed tells b,
    // after Moved if its place in the order depends on the value. Value comes last, once all parts
    // are told.
    tell(Change::Removed, gone, [&](const Entry& entry) { return !is.contains(entry.key); });
    tell(Change::Added, entries, [&](const Entry& entry) { return !was.contains(entry.key); });
    tell(Change::Moved, entries,
         [&](const Entry& entry) { return isChanged(entry) && query.Moves(was[entry.key], entry.value); });
    tell(Change::Changed, entries, isChanged);
    if (differs) Tell(old, Change::Value, shown);
  }
  for (auto& entry : entries) Tell(fresh, Change::Added, [&] { return SnapshotOf(entry.key, entry.value); });
  Tell(fresh, Change::Value, shown);
}

Ptr<Watcher> Feed::Add(const Place& place, Change change, Callback<const Snapshot&> call,
                       Callback<const std::string&> refused) {
  // Calls off a stop that may be waiting since the last watcher left.
  idle();
  // The feed's path is the beginning of the place's: a feed at a and a place a/b/c leave b/c.
  const Path below(place.path.begin() + path.size(), place.path.end());
  auto found = std::find_if(views.begin(), views.end(),
                            [&](auto& view) { return view->below == below && view->query == place.query; });
  if (found == views.end()) {
    found = views.insert(views.end(), Make<QueryView>());
    (*found)->below = below;
    (*found)->query = place.query;
    (*found)->key = place.Key();
  }
  auto listener = Make<Watcher>();
  listener->change = change;
  listener->call = std::move(call);
  listener->refused = std::move(refused);
  listener->feed = this;
  (*found)->listeners.push_back(listener);
  Serve(*found);
  return listener;
}
void Feed::Serve(const Ptr<QueryView>& view) {
  // Posted, not called, so that the caller holds its watch before the first callback. A feed that
  // isn't loaded yet shows the view with its first event.
  if (loaded) Post([feed = Ptr<Feed>(this), view] { view->Show(feed->value); });
  if (!follows) Start();
}

void Feed::Remove(Watcher& listener) {
  // Stop takes the feed out of the database's list, which may hold the last other reference.
  Ptr<Feed> held = this;
  for (auto& view : views) std::erase_if(view->listeners, [&](auto& one) { return one.Get() == &listener; });
  std::erase_if(views, [](auto& view) { return view->listeners.empty(); });
  if (!views.empty()) return;
  if (!database.Gathering(path)) return Stop();
  idle = Cancel();
  StopLater(idle);  // the next read below may follow soon
}

Task<> Feed::StopLater(Cancel) {
  co_await Delay(idleTime, Pace::Real);
  Stop();
}

void Feed::Start() {
  Pause();
  // Pause has canceled the earlier run, so only one Follow works at a time; the new run needs a
  // Cancel of its own.
  follows = true;
  run = Cancel();
  Follow(run);
}

void Feed::Pause() {
  follows = false;
  run();
  if (stream) stream->Close();
  stream = nullptr;
}

void Feed::Stop() {
  Ptr<Feed> held = this;
  // From here on FeedOf makes a new feed for this place.
  std::erase(database.feeds, held);
  Pause();
}

Task<> Feed::Follow(Cancel) {
  bool freshToken = false;
  for (float pause = 1;;) {
    heard = false;
    const Loss why = co_await Listen(freshToken);
    if (why == Loss::Right) co_return Refuse();
    if (heard) pause = 1;
    // An ended token is renewed at once, without a pause. If the fresh one is turned down too
    // before anything was heard, this becomes false and the pause applies, so the two can't chase
    // each other.
    freshToken = why == Loss::Token && (heard || !freshToken);
    if (freshToken) continue;
    co_await Delay(pause, Pace::Real);
    // Without an event in between the pauses are 1, 2, 4, 8, 16, 30 and then 30 seconds.
    pause = std::min(pause * 2, longestPause);
  }
}

Task<Feed::Loss> Feed::Listen(bool freshToken) {
  std::string token;
  try {
    token = co_await CurrentToken(freshToken);
  } catch (const Error&) { co_return Loss::Line; }
  // Must be new before the stream opens, since the stream's handlers finish it.
  loss = Later<Loss>();
  stream = EventStream::Open({.url = database.Address(path, query.Parameters(), token), .silence = silence});
  stream->onEvent.Add({this, &Feed::OnEvent});
  stream->onEnd.Add({this, &Feed::OnEnd});
  const Loss why = co_await loss.task;
  stream->Close();
  stream = nullptr;
  co_return why;
}

void Feed::OnEnd(const Reply& reply) {
  // The order matters: an ended token is a 401 and would pass for a refusal as well.
  loss.Finish(IsTokenEnded(reply) ? Loss::Token : IsRefused(reply) ? Loss::Right : Loss::Line);
}

void Feed::OnEvent(const std::string& name, const std::string& data) {
  if (name == "cancel") return loss.Finish(Loss::Right);
  if (name == "auth_revoked") return loss.Finish(Loss::Token);
  // Other events, such as the service's keep-alive, carry no data.
  if (name != "put" && name != "patch") return;
  try {
    const auto message = ReadJson(data);
    const Path where = ReadPath(message.at("path").as_string());
    const auto& content = message.at("data");
    if (name == "put") {
      // A put replaces what is at its path. A patch does so for each key alone: path "/a" with
      // {"b/c": 1} sets a/b/c and leaves the rest of a.
      value = With(value, where, ReadTree(content));
    } else {
      for (auto& [key, part] : content.as_object()) {
        Path below = where;
        for (auto& segment : ReadPath(key)) below.push_back(segment);
        value = With(value, below, ReadTree(part));
      }
    }
  } catch (...) {  // the value may be out of step now: ask for the whole again
    LogCaught("Branch");
    return loss.Finish(Loss::Line);
  }
  loaded = heard = true;
  // Goes through a copy, as callbacks can add and remove views.
  for (auto& view : List<Ptr<QueryView>>(views)) view->Show(value);
}

// Who may not read all of a place may still read a part of it: each watch goes on with a stream of its own.
void Feed::Scatter() {
  for (auto& view : std::exchange(views, {})) {
    Place place;
    place.path = path;
    place.path.insert(place.path.end(), view->below.begin(), view->below.end());
    place.query = view->query;
    const Ptr<Feed> alone = database.FeedOf(place);
    // Ending a watch must reach the feed that serves it now.
    for (auto& listener : view->listeners) listener->feed = alone;
    view->below.clear();
    alone->views.push_back(view);
    alone->Serve(view);
  }
}

void Feed::Refuse() {
  Ptr<Feed> held = this;
  Stop();  // first: whoever hears of it may ask again
  // Forgotten as gathered before scattering, or FeedOf would lead the watches back to this place.
  if (std::erase(database.gathered, path)) return Scatter();
  for (auto& view : List<Ptr<QueryView>>(views))
    for (auto& listener : List<Ptr<Watcher>>(view->listeners)) {
      // Copied, because End clears the watcher's own.
      const auto refused = listener->refused;
      // An earlier callback of this loop may have ended it.
      if (!listener->feed) continue;
      listener->End();
      if (!refused) Log(Level::Warning, "[Branch] the database refused a watch");
      Quietly("Branch", [&] { refused("Permission denied"); });
    }
}

}
