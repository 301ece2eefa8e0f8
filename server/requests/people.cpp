// Friends, and their boards.
#include "server/requests/people.h"

#include <fmt/format.h>

#include "engine/base/hold.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_items.h"
#include "lib/core/util/number_text.h"
#include "server/economy/goods.h"
#include "server/happened.h"
#include "server/requests/mail.h"
#include "server/requests/request.h"

namespace server {

namespace {

// Both are keyed by the other player's id. The entry in asking lies with the one who was asked,
// not with the one who asks.
constexpr auto friends = &FriendsData::friends, asking = &FriendsData::request;

// Finds the player named by an argument and refuses the asker's own id too, so nobody can befriend
// themselves, write on their own board or send themselves a present through here.
Player& Known(Request& request, size_t place) {
  auto* other = request.world.players.Find(request.Text(place));
  if (!other || other->get() == &request.player) throw Refusal{"NOT_FOUND_USER"};
  return **other;
}

// ---------------------------------------------------------------- friends

void CheckRoom(const Request& request, const Player& player) {
  // The limit is the first number of the list. A player who already has that many friends is
  // refused, so the count can reach it but not pass it.
  if (player.Get(friends).size() >= request.world.sheets.Share<M::List<size_t>>("FRIENDS_MAX_COUNT_LIST").at(0))
    throw Refusal{"FRIENDS_MAX"};
}

// Makes two players friends on both sides. Both are checked for room before either is changed, so
// a refusal leaves no half of a friendship behind.
void Befriend(Request& request, Player& other) {
  CheckRoom(request, request.player);
  CheckRoom(request, other);
  // The request's own changes belong to the asker, so the other player needs a second set.
  Changes theirs(request.world, other);
  // Each side gets the other's id. The open request is removed on both sides, whichever of them
  // had asked.
  for (auto [changes, id] : {std::pair(&request.changes, other.id), {&theirs, request.player.id}}) {
    changes->Remove(asking, id);
    changes->Set(friends, id, {"f"});
    Happened(request.world, *changes, "FRIEND", {}, 1);
  }
}

// The order of the cases matters. If the other has already asked, asking back counts as accepting.
// If this player has asked before, nothing happens and the first request keeps its time. Only a
// new request is measured against the asker's room for friends and the other's room for requests.
void AskToBeFriends(Request& request) {
  Player& other = Known(request, 0);
  if (request.player.Holds(friends, other.id)) throw Refusal{"ALREADY_FRIEND"};
  if (request.player.Holds(asking, other.id)) return Befriend(request, other);
  if (other.Holds(asking, request.player.id)) return;
  CheckRoom(request, request.player);
  if (other.Get(asking).size() >= request.world.sheets.Share<size_t>("FRIENDS_MAX_REQUEST_COUNT"))
    throw Refusal{"FRIENDS_MAX"};
  // The request is stored with the other player, as an r followed by the time it was made.
  Changes(request.world, other).Set(asking, request.player.id, {fmt::format("r{}", request.world.clock.Now())});
}

// Needs an open request from the other player, or anyone could make themselves a friend without
// being asked.
void Accept(Request& request) {
  Player& other = Known(request, 0);
  if (!request.player.Holds(asking, other.id)) throw Refusal{"NOT_FOUND_DATA"};
  Befriend(request, other);
}

// Takes the bare id and doesn't look the player up, so a request can be turned down even if its
// sender is no longer found. Nothing is changed on the sender's side.
void Refuse(Request& request) {
  const std::string id = request.Text(0);
  if (!request.player.Holds(asking, id)) throw Refusal{"NOT_FOUND_DATA"};
  request.changes.Remove(asking, id);
}

// Takes id out of the friends of from, the other half of ending a friendship. It does nothing if
// that player isn't found or no longer holds the id.
void Part(World& world, const std::string& id, const std::string& from) {
  auto* player = world.players.Find(from);
  if (player && (*player)->Holds(friends, id)) Changes(world, **player).Remove(friends, id);
}

void Delete(Request& request) {
  const std::string id = request.Text(0);
  if (!request.player.Holds(friends, id)) throw Refusal{"NOT_FOUND_DATA"};
  request.changes.Remove(friends, id);
  Part(request.world, request.player.id, id);
}

// ---------------------------------------------------------------- boards

enum Kind { notice, word, watering, present };
// The least difference between two readings of the world's clock, counted from a player's last
// post on whichever board.
constexpr int64_t betweenPosts = 60'000;
constexpr size_t mostPosts = 100;

// What strangers have left goes first from a full board, but never at once: the oldest of what was there before.
std::string LeastMissed(const Player& owner) {
  // Pairs compare their first part first, and false comes before true. So a stranger's post p200
  // goes before a friend's p100, and notices stay as long as friends' posts do. Within a group the
  // smaller key goes first; keys compare as text, which follows their times while these have
  // equally many digits. The board must not be empty, since the smallest entry is read without a
  // test.
  const auto order = [&](auto& entry) {
    const json::object& post = entry.value().as_object();
    const std::string sender = TextIn(post, "s");
    const bool stays = NumberIn(post, "k") == notice || owner.Holds(friends, sender);
    return std::pair(stays, entry.key());
  };
  return std::ranges::min_element(owner.board, {}, order)->key();
}

// Puts a post on the owner's board and sends the cloud only the paths that changed. Every kind but
// a notice also earns the owner a point.
void Pin(World& world, Player& owner, Kind kind, const std::string& sender, const std::string& text) {
  const int64_t now = world.clock.Now();
  std::string id = fmt::format("p{}", now);
  // Two posts can fall on the same time: the first is p500, the next p500-1, then p500-2.
  for (int i = 1; owner.board.contains(id); ++i) id = fmt::format("p{}-{}", now, i);
  if (kind != notice) ++owner.points;
  const json::object post{{"s", sender}, {"k", static_cast<int>(kind)}, {"t", now}, {"p", 0}, {"m", text}};
  json::object change{{"board/" + id, post}, {"point", owner.points}};
  // Room is made before the new post goes in, so the new one can't be the one removed. With 100
  // posts one goes and the board is back at 100; with 99 nothing goes.
  if (owner.board.size() >= mostPosts) {
    const std::string gone = LeastMissed(owner);
    owner.board.erase(gone);
    change["board/" + gone] = nullptr;
  }
  owner.board[id] = post;
  world.cloud.Change("run", owner.id, change);
  // The callback may be unset.
  if (world.changed) world.changed();
}
// Pins in the player's name and notes the time, which CheckMayPost reads. It belongs to the
// writer, so words and presents share one wait across all boards.
void Leave(Request& request, Player& owner, Kind kind, const std::string& text) {
  Pin(request.world, owner, kind, request.player.id, text);
  request.player.posted = request.world.clock.Now();
}

// At 59'999 since the last post it still refuses, at 60'000 it lets the post through.
void CheckMayPost(const Request& request) {
  if (request.world.clock.Now() - request.player.posted < betweenPosts) throw Refusal{"BOARD_WAIT"};
}

void PostToBoard(Request& request) {
  Player& owner = Known(request, 0);
  const std::string text = request.Words(1, request.Limit("GUILD_NOTI_MAX"));
  if (text.empty()) throw Refusal{"WRONG_ARGUMENT"};
  CheckMayPost(request);
  Leave(request, owner, word, text);
  TellOfWords(owner, request.world.clock.Now());
}

// Takes one of an item from the player, mails it to the owner and pins its key as the post's text.
// An unknown key has no tags and is refused just like an item without the GIFT tag; single things
// can't be given either.
void Present(Request& request) {
  static constexpr const char* gift = "GIFT";
  Player& owner = Known(request, 0);
  const std::string key = request.Text(1);
  const auto item = request.world.sheets.Find<ItemAssetData>(key);
  const auto tags = M::Split(item ? std::string_view(item->tag) : "", ',');
  if (std::ranges::count(tags, gift) == 0 || IsSingle(request.world, key)) throw Refusal{"WRONG_ARGUMENT"};
  CheckMayPost(request);
  // Paid before the mail and the post, so a refusal here leaves the owner with neither.
  Pay(request.world, request.changes, {{key, 1}});
  Happened(request.world, request.changes, gift, {{"KEY", key}}, 1);
  SendMail(request.world, owner, {.kind = gift, .gifts = {{"ADD_ITEM", key, 1}}, .sender = request.player.id});
  Leave(request, owner, present, key);
}

}

void TellFriends(const Player& player, Answer& answer) {
  constexpr const char *people = "FriendsData", *asks = "request";
  json::object known = player.Model(people);
  // Takes the requests out of this copy of the model and leaves an empty table, so the first call
  // carries none of them and each can follow in a call of its own.
  const json::value asking = std::exchange(known.at(asks), json::object());
  answer.Call("ModelControl.UpdateModel", {people, known});
  for (auto& entry : asking.as_object())
    answer.Call("ModelControl.UpdateDictionary", {people, asks, json::object{{entry.key(), entry.value()}}});
}

// Goes through all players, since the one who leaves may stand in lists and on boards that their
// own data doesn't name.
void LeaveFriends(World& world, const Player& player) {
  for (auto& [id, other] : world.players) {
    for (auto list : {friends, asking})
      if (other->Holds(list, player.id)) Changes(world, *other).Remove(list, player.id);
    // The posts are collected first and erased afterwards, because erasing from the board during
    // the walk would upset it. The same table then tells the cloud which paths to empty.
    json::object gone;
    for (auto& [post, written] : other->board)
      if (TextIn(written.as_object(), "s") == player.id) gone["board/" + std::string(post)] = nullptr;
    if (gone.empty()) continue;
    // Cuts the path back to the board's own key: board/p500 becomes p500.
    for (auto& [path, none] : gone) other->board.erase(path.substr(path.find('/') + 1));
    world.cloud.Change("run", id, gone);
  }
}

// As a notice it earns no point, outlasts strangers' posts on a full board and isn't reported by
// TellOfWords.
void WelcomeHome(World& world, Player& player) { Pin(world, player, notice, "VILLIGE", "WELCOME"); }

// Counts only words, not presents or notices, and includes those written exactly at since. However
// many there are, one push goes out; with none, nothing is sent.
void TellOfWords(const Player& owner, int64_t since) {
  const auto isNew = [&](auto& entry) {
    const json::object& post = entry.value().as_object();
    return NumberIn(post, "k") == word && NumberIn<int64_t>(post, "t") >= since;
  };
  if (std::ranges::none_of(owner.board, isNew)) return;
  Answer push;
  push.Record({{"type", "BOARD_NEWS"}});
  owner.Push(push);
}

void PublishBoards(World& world) {  // not as a whole: the greeting is written by its player
  for (auto& [id, player] : world.players)
    world.cloud.Change("run", id, {{"point", player->points}, {"board", player->board}});
}

std::span<const Address> PeopleRequests() {
  static constexpr Address all[] = {{"Friends.Request", AskToBeFriends, {aKey}},
                                    {"Friends.Accept", Accept, {aKey}},
                                    {"Friends.Refuse", Refuse, {aKey}},
                                    {"Friends.Delete", Delete, {aKey}},
                                    {"Social.PostToBoard", PostToBoard, {aKey, someWords}},
                                    {"Social.Present", Present, {aKey, aKey}}};
  return all;
}

}
