/*
 * Holds a player's record as JSON and gives typed access to it. Get and Set in the header work out
 * model and field names, then come through Model, EntryOf, Read, Write and WriteEntry here. One
 * list of kept members serves both Save and Load, so the two can't drift apart. Load takes the
 * saved values, then the likeness of the name, then completes the state from a fresh one, and only
 * then reads the position.
 */
#include "server/players/player.h"

#include <boost/json/serialize.hpp>
#include <boost/json/value_to.hpp>

#include "game/data/records/mino_data.h"
#include "game/data/records/social_data.h"
#include "game/data/records/trade_data.h"
#include "server/answer.h"
#include "server/fights/stats.h"
#include "server/net/connection.h"
#include "server/place.h"
#include "server/players/undo.h"

namespace server {

namespace {

struct ModelPlace {  // where the save has it
  std::string_view name, part, field;
};
// Load completes the rows in this order, so whole parts must stand before the fields inside them:
// a missing "pet" arrives with LoadData, and only then can the PetSetData row find it.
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

// What outlives the server, by its name in the save: whatever stands here is kept.
template <class Kept> void EachKept(Kept& player, const auto& keep) {
  // These names are the keys in the save. Under a changed name the old value is no longer found,
  // and the member starts from its default.
  keep("state", player.state);
  keep("account", player.account);
  keep("name", player.name);
  keep("pushToken", player.pushToken);
  keep("created", player.created);
  keep("seen", player.seen);
  keep("coupons", player.coupons);
  keep("lastThing", player.lastThing);
  keep("collected", player.collected);
  keep("trades", player.trades);
  keep("tradeLog", player.tradeLog);
  keep("mail", player.mail);
  keep("board", player.board);
  keep("points", player.points);
  keep("duelsWon", player.duelsWon);
  keep("power", player.power);
  keep("places", player.places);
  keep("placesBefore", player.placesBefore);
  // Of the assist only this is kept; the wish for it and its end are not.
  keep("assist", player.assist.before);
  keep("guildNews", player.guildNews);
  keep("garden", player.garden);
}

// A missing part or field throws here; nothing is created on the way.
json::object& ModelIn(json::object& state, const ModelPlace& place) {
  json::object& part = state.at(place.part).as_object();
  return place.field.empty() ? part : part.at(place.field).as_object();
}

}

json::value Written(const void* value, const M::Type& type) {
  json::value written;
  M::ToJson(value, type, written);
  // An empty text becomes null, and WriteEntry takes null as a deletion: setting an entry to ""
  // removes it.
  const bool isNone = written.is_string() && written.get_string().empty();
  return isNone ? json::value() : written;
}

Stats Player::StatsAt(const Sheets& sheets, int64_t now) const { return StatsOf(*this, sheets, now); }

int Player::LevelOf(const std::string& skill) const {
  for (auto& [category, learned] : Mino().at("skill").as_object())
    if (auto* level = learned.at("skillMap").as_object().if_contains(skill)) return level->to_number<int>();
  // Not learned in any category, as opposed to a stored level of 0.
  return -1;
}

void Player::Push(const Answer& answer) const {
  if (connection) connection->Send(answer.Push());
}

json::object& Player::Model(std::string_view name) {
  for (auto& place : models)
    if (place.name == name) return ModelIn(state, place);
  throw M::Error("no model " + std::string(name));
}

// A missing field, one that isn't an object and a missing key all give null, which Get turns into
// an empty value and Holds into false. An unknown model still throws.
const json::value* Player::EntryOf(std::string_view model, std::string_view field, std::string_view key) const {
  const json::value* entries = Model(model).if_contains(field);
  return entries && entries->is_object() ? entries->get_object().if_contains(key) : nullptr;
}
void Player::Read(void* value, const M::Type& type, const json::value* kept) {  // what is damaged costs only itself
  if (kept) M::Quietly("Player", [&] { M::FromJson(value, type, *kept); });
}

// Replaces the whole field, or adds it if it is missing, without a word to undo.
void Player::Write(std::string_view model, std::string_view field, json::value value) {
  Model(model)[field] = std::move(value);
}
void Player::WriteEntry(std::string_view model, std::string_view field, std::string_view key, json::value value) {
  // Keep comes before the change, while the old entry can still be read.
  if (undo) undo->Keep(model, field, key);
  // Unlike Write, this needs the field to be there already, or at throws.
  json::object& entries = Model(model).at(field).as_object();
  if (value.is_null())
    entries.stable_erase(key);  // the others keep their order
  else
    entries[key] = std::move(value);
}

// Without a guild the id is used even when guilds count, so guildless players don't share a layer.
std::string Player::Layer(bool byGuild) const {
  const std::string guild = Get(&MinoData::guild);
  return byGuild && !guild.empty() ? guild : id;
}

void Player::TakeAccount(const json::object& given) {
  // Emptied first, so what given lacks doesn't linger; given must not be this account itself.
  account.clear();
  for (const char* member : {"localId", "email", "emailVerified", "displayName", "providerUserInfo", "customAttributes",
                             "passwordHash", "salt", "createdAt"})
    if (auto* value = given.if_contains(member)) account[member] = *value;
}

// Name and likeness change together here. A name assigned directly would leave the likeness of the
// former one.
void Player::TakeName(const std::string& taken) {
  name = taken;
  likeness = Likeness(name);
}

// The text is put together member by member, so the whole record is never copied into one JSON
// object. Names go in unescaped and must need no escaping, and those in beside must differ from
// the kept ones, or a key appears twice.
std::string Player::Save(const json::object& beside) const {
  std::string saved;
  saved.reserve(8 << 10);
  const auto add = [&]<class T>(std::string_view name, const T& value) {
    // The first member opens the brace and later ones bring a comma: {"state":…,"account":… and so
    // on; the return closes it.
    saved.append(saved.empty() ? "{\"" : ",\"").append(name).append("\":");
    if constexpr (std::is_same_v<T, json::object> || std::is_same_v<T, json::value>) {
      saved += json::serialize(value);
    } else {
      json::value whole;
      M::ToJson(value, whole);
      saved += json::serialize(whole);
    }
  };
  EachKept(*this, add);
  for (auto& [name, value] : beside) add(name, value);
  return saved + "}";
}
Player Player::Load(const std::string& id, const json::object& saved, const json::object& fresh) {
  Player player;
  player.id = id;
  EachKept(player, [&]<class T>(const char* name, T& value) {
    const json::value* kept = saved.if_contains(name);
    // A member the save doesn't have keeps its default.
    if (!kept) return;
    // What JSON can hold directly goes through value_to, which throws on a wrong type and ends the
    // load.
    if constexpr (std::is_constructible_v<json::value, T>)
      value = json::value_to<T>(*kept);
    else  // one that can't be read costs only itself
      M::Quietly("Player", [&] { M::FromJson(value, *kept); });
  });
  // The likeness isn't saved, so it is worked out again from the name just read.
  player.TakeName(player.name);
  // emplace never replaces: a saved level 30 stays though fresh says 1. Members deeper than the
  // listed models aren't completed.
  for (json::object complete = fresh; auto& place : models)
    for (auto& member : ModelIn(complete, place)) ModelIn(player.state, place).emplace(member.key(), member.value());
  // Only now is characterData sure to have been filled in if the save lacked it.
  auto& pos = player.Character().at("pos");
  player.Stand({pos.at("x").to_number<float>(), pos.at("y").to_number<float>()});
  return player;
}
Player Player::New(const std::string& id, json::object state, const std::string& name, int64_t now) {
  Player player;
  player.id = id;
  // The state must be in place before Set and Character below, which write into it.
  player.state = std::move(state);
  player.TakeName(name);
  player.created = player.seen = now;
  for (auto member : {&MinoData::placeID, &MinoData::loadID}) player.Set(member, id);
  for (const char* member : {"id", "layer"}) player.Character()[member] = id;
  return player;
}

}
