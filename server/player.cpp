/*
 * Reads and writes a player's saved record and finds parts of it by name. A table maps each model
 * name to a part of the state and sometimes a field within it. Model uses it for lookups, and Load
 * walks it to fill what an older save lacks. Save and Load share their member names, so a change
 * to one needs the same change in the other. What callers get from Model is a reference into the
 * state, so writing to it changes what Save will store.
 */
#include "server/player.h"

#include "server/answer.h"
#include "server/fights/stats.h"
#include "server/net/connection.h"
#include "server/place.h"

namespace server {

namespace {

struct ModelPlace {  // where the save has it
  std::string_view name, part, field;
};
// A row with an empty field is a whole part, the others lie one step deeper: "Preset" is
// state["MinoData"]["preset"]. Whole parts come first because Load goes through the rows in order:
// a missing "preset" is put into MinoData before its own row looks for it.
constexpr ModelPlace models[] = {{"LoadData", "LoadData", ""},
                                 {"MinoData", "MinoData", ""},
                                 {"ShopData", "ShopData", ""},
                                 {"FriendsData", "FriendsData", ""},
                                 {"Preset", "MinoData", "preset"},
                                 {"PropertyData", "LoadData", "propertyData"},
                                 {"AvatarSetData", "LoadData", "avatar"},
                                 {"PetSetData", "LoadData", "pet"},
                                 {"ExplorationSetData", "LoadData", "explorationSetData"},
                                 {"InventoryData", "LoadData", "inventoryData"},
                                 {"MissionSetData", "LoadData", "missionSetData"},
                                 {"QuestSetData", "LoadData", "questSetData"},
                                 {"ExplorationData", "LoadData", "explorationData"},
                                 {"GuildUserData", "LoadData", "guild"}};

// Both lookups use at, so a missing part or field throws instead of being created.
json::object& ModelIn(json::object& state, const ModelPlace& place) {
  json::object& part = state.at(place.part).as_object();
  return place.field.empty() ? part : part.at(place.field).as_object();
}

}

Stats Player::StatsAt(const Sheets& sheets, int64_t now) const { return StatsOf(*this, sheets, now); }

// A skill may stand in any category, so each skillMap is searched until one has it. -1 means not
// learned, which keeps it apart from a stored level of 0.
int Player::LevelOf(const std::string& skill) const {
  for (auto& [category, learned] : Mino().at("skill").as_object())
    if (auto* level = learned.at("skillMap").as_object().if_contains(skill)) return level->to_number<int>();
  return -1;
}

// While there is no connection the answer is dropped, not queued.
void Player::Push(const Answer& answer) const {
  if (connection) connection->Send(answer.Push());
}

json::object& Player::Model(std::string_view name) {
  for (auto& place : models)
    if (place.name == name) return ModelIn(state, place);
  throw M::Error("no model " + std::string(name));
}

// A player without a guild falls back to their own id even when guilds count, so two guildless
// players don't end up in one layer under an empty name.
std::string Player::Layer(bool byGuild) const {
  std::string guild = TextIn(Mino(), "guild");
  return byGuild && !guild.empty() ? guild : id;
}

// The old account is emptied first, so a member that is absent from given disappears instead of
// keeping its former value. given must therefore not be this player's own account. Members outside
// the list are left behind.
void Player::TakeAccount(const json::object& given) {
  account.clear();
  for (const char* member : {"localId", "email", "emailVerified", "displayName", "providerUserInfo", "customAttributes",
                             "passwordHash", "salt", "createdAt"})
    if (auto* value = given.if_contains(member)) account[member] = *value;
}

json::object Player::Save() const {
  return {{"state", state},          {"account", account},     {"name", name},
          {"pushToken", pushToken},  {"created", created},     {"seen", seen},
          {"coupons", coupons},      {"lastThing", lastThing}, {"trades", trades},
          {"tradeLog", tradeLog},    {"mail", mail},           {"board", board},
          {"points", points},        {"collected", collected}, {"duelsWon", duelsWon},
          {"power", power},          {"places", places},       {"placesBefore", placesBefore},
          {"assist", assist.before}, {"guildNews", guildNews}};
}
// State, account, created and seen must be in the save, or at throws. Most of the others are
// optional and keep the default of their field, so saves from before they existed still load.
Player Player::Load(const std::string& id, const json::object& saved, const json::object& fresh) {
  Player player;
  player.id = id;
  player.state = saved.at("state").as_object();
  // emplace leaves a member alone if it is there: with level 30 saved and 1 in fresh, 30 stays.
  // Only direct members of the listed models are completed, nothing deeper. The copy is needed
  // because ModelIn wants an object it may change.
  for (json::object complete = fresh; auto& place : models)
    for (auto& member : ModelIn(complete, place)) ModelIn(player.state, place).emplace(member.key(), member.value());
  player.TakeAccount(saved.at("account").as_object());
  player.name = TextIn(saved, "name"), player.pushToken = TextIn(saved, "pushToken");
  player.created = saved.at("created").to_number<int64_t>(), player.seen = saved.at("seen").to_number<int64_t>();
  if (auto* coupons = saved.if_contains("coupons")) player.coupons = coupons->as_object();
  if (auto* trades = saved.if_contains("trades")) player.trades = trades->as_object();
  if (auto* log = saved.if_contains("tradeLog")) player.tradeLog = log->as_array();
  if (auto* mail = saved.if_contains("mail")) player.mail = mail->as_object();
  if (auto* board = saved.if_contains("board")) player.board = board->as_object();
  if (auto* points = saved.if_contains("points")) player.points = points->to_number<int>();
  if (auto* things = saved.if_contains("collected")) player.collected = things->as_object();
  if (auto* won = saved.if_contains("duelsWon")) player.duelsWon = won->to_number<int>();
  if (auto* power = saved.if_contains("power")) player.power = power->to_number<int>();
  if (auto* places = saved.if_contains("places")) player.places = places->as_object();
  if (auto* before = saved.if_contains("placesBefore")) player.placesBefore = before->as_object();
  if (auto* before = saved.if_contains("assist")) player.assist.before = before->as_object();
  player.guildNews = TextIn(saved, "guildNews");
  if (auto* last = saved.if_contains("lastThing")) player.lastThing = last->to_number<int64_t>();
  // This waits for the completion above, since a save without characterData has just got it from
  // fresh.
  auto& pos = player.Character().at("pos");
  player.Stand({pos.at("x").to_number<float>(), pos.at("y").to_number<float>()});
  return player;
}
Player Player::New(const std::string& id, json::object state, const std::string& name, int64_t now) {
  Player player;
  player.id = id, player.state = std::move(state), player.name = name, player.created = player.seen = now;
  // The given state may carry other ids, so the player's own is written over them here and in the
  // character.
  for (const char* member : {"placeID", "loadID"}) player.Mino()[member] = id;
  for (const char* member : {"id", "layer"}) player.Character()[member] = id;
  return player;
}

// A region with no entry gives 0, the same as one with no time left.
int64_t TimeLeft(const Player& player, const std::string& region) {
  const json::value* left = player.Model("LoadData").at("time").as_object().if_contains(region);
  return left ? left->to_number<int64_t>() : 0;
}

}
