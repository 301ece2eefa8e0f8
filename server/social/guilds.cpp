/*
 * Keeps the guilds in memory and mirrors their changes to the cloud, where everybody reads them. A
 * guild is one JSON record: Set changes a field by its path and sends the same path to the cloud,
 * while Publish sends a whole record. Membership is held three times, in the guild's record, in
 * the player's data and as the pointer player.guild; Join and Leave keep these in step. Power and
 * rank are derived from the members, at least once a minute. After a start the guilds are loaded
 * first, then BindGuilds sets the pointers and KeepGuilds starts the timer.
 */
#include "server/social/guilds.h"

#include "game/data/guild_levels.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/number_text.h"
#include "server/happened.h"
#include "server/run.h"
#include "server/social/war.h"
#include "server/world.h"

namespace server {

namespace {

constexpr int64_t minute = 60'000;

// Walks down the path one name at a time: "member/u1/rank" opens member, then u1, and returns
// rank. What is missing on the way is created, and anything there that is no object gives way to
// an empty one, so even asking for a field that isn't there leaves a null in the record.
json::value& At(json::object& record, std::string_view path) {
  const size_t end = path.find('/');
  json::value& field = record[path.substr(0, end)];
  if (end == path.npos) return field;
  if (!field.is_object()) field = json::object();
  return At(field.as_object(), path.substr(end + 1));
}
// Only the last name of the path goes: for "member/u1" it finds member through At and erases u1 in
// there.
void Erase(json::object& record, std::string_view path) {
  const size_t end = path.rfind('/');
  if (end == path.npos)
    record.erase(path);
  else
    At(record, path.substr(0, end)).as_object().erase(path.substr(end + 1));
}

// The members are taken out and put back as one path for each field, such as "member/u1/rank", so
// that the change names single fields and not a member as a whole.
void Publish(World& world, const Guild& guild) {  // field by field: introductions are written by the members
  json::object change = guild.record;
  change.erase("member");
  for (auto& [user, entry] : guild.Members())
    for (auto& field : entry.as_object())
      change["member/" + std::string(user) + "/" + std::string(field.key())] = field.value();
  world.cloud.Change("run", "guild/" + guild.key, change);
}

void BeginPeriods(World& world, Guild& guild) {
  const std::string day = M::Calendar::DailyID(world.clock.Now()), week = M::Calendar::WeekID(world.clock.Now());
  // Both stamps are exchanged before the early return, so a day and a week that turn together are
  // dealt with in one call.
  const bool isNewDay = std::exchange(guild.day, day) != day, isNewWeek = std::exchange(guild.week, week) != week;
  if (!isNewDay && !isNewWeek) return;
  // A copy is walked, since Set writes into the very members that the loop reads. A new day sets
  // dc back to 0; a new week copies tp into wp, so a member with tp 120 starts the week at wp 120.
  for (auto& [user, entry] : json::object(guild.Members())) {
    const std::string path = "member/" + std::string(user);
    if (isNewDay) guild.Set(world, path + "/dc", 0);
    if (isNewWeek) guild.Set(world, path + "/wp", entry.at("tp"));
  }
}

// Sorts the guilds by falling power and hands out ranks from 1 on. Equal powers don't share one:
// 500, 300 and 300 give 1, 2 and 3. Members who aren't found among the players add nothing. Only a
// value that differs is set, as each Set is a write to the cloud.
void Measure(World& world) {  // the sum of the members' power, and the place that it earns
  std::multimap<int, Guild*, std::greater<>> guilds;
  for (auto& [key, guild] : world.guilds) {
    int power = 0;
    for (auto& [user, entry] : guild->Members())
      if (auto* player = world.players.Find(std::string(user))) power += (*player)->power;
    if (NumberIn(guild->record, "power") != power) guild->Set(world, "power", power);
    guilds.emplace(power, guild.get());
  }
  for (int rank = 1; auto& [power, guild] : guilds) {
    if (NumberIn(guild->record, "rank") != rank) guild->Set(world, "rank", rank);
    ++rank;
  }
}

void EachMinute(World& world) {
  for (auto& [key, guild] : world.guilds) BeginPeriods(world, *guild);
  Measure(world);
}

// The guild lives behind a unique_ptr, so its address stays the same while the dictionary grows;
// player.guild relies on that. A guild already held under this key is destroyed here.
Guild& Add(World& world, Guild guild) {
  auto& added = world.guilds[guild.key];
  added = std::make_unique<Guild>(std::move(guild));
  return *added;
}

}

// ---------------------------------------------------------------- its record

int Guild::RankOf(const std::string& user) const {
  const json::value* entry = Members().if_contains(user);
  return entry ? NumberIn(entry->as_object(), "rank") : stranger;
}
// Counts the rows whose g_exp has been reached, so their order doesn't matter: with rows at 0,
// 1000 and 2500, an exp of 1200 gives level 2.
int Guild::Level(const Sheets& sheets) const {
  int level = 0;
  for (auto& row : sheets.All<MinoAssetData>())
    if (IsGuildLevel(*row) && row->g_exp <= NumberIn(record, "exp")) ++level;
  return level;
}
int Guild::Story() const { return NumberIn(record, "gs"); }
// A guild whose level has no row counts as full, as there is no limit to compare with.
bool Guild::IsFull(const Sheets& sheets) const {
  const auto row = sheets.Find<MinoAssetData>(std::to_string(Level(sheets)));
  return !row || static_cast<int>(Members().size()) >= row->g_member;
}

// The record and the cloud get the same path and value, so they agree as long as changes come
// through here. Null erases the field in memory and goes to the cloud as null. The value is copied
// into the record, not moved, because the Put below still needs it.
void Guild::Set(World& world, std::string_view path, json::value value) {
  if (value.is_null())
    Erase(record, path);
  else
    At(record, path) = value;
  world.cloud.Put("run", "guild/" + key + "/" + std::string(path), value);
  if (world.changed) world.changed();
}
// The field must hold a number already: At makes a null for a missing one, and to_number throws on
// that.
void Guild::Add(World& world, std::string_view path, int by) {
  Set(world, path, At(record, path).to_number<int>() + by);
}

// The array is replaced as a whole, so the guild is removed from a copy, and nothing is written
// when it wasn't in there.
void Guild::ForgetRival(World& world, std::string_view guild) {
  json::array rivals = record.at("enemy").as_array();
  const size_t before = rivals.size();
  rivals.erase(std::remove(rivals.begin(), rivals.end(), json::value(guild)), rivals.end());
  if (rivals.size() != before) Set(world, "enemy", rivals);
}

// Starting at -1 lets a member with 0 points inherit. Among equals the first one met stays: with
// 0, 40 and 40 it is the first with 40.
std::string Guild::Heir() const {
  std::string heir;
  int most = -1;
  for (auto& [user, entry] : Members())
    if (const int points = NumberIn(entry.as_object(), "tp");
        json::value(user) != record.at("leader") && points > most) {
      heir = user;
      most = points;
    }
  return heir;
}

Guild* GuildNamed(const World& world, std::string_view name) {
  for (auto& [key, guild] : world.guilds)
    if (guild->record.at("name") == json::value(name)) return guild.get();
  return nullptr;
}

// ---------------------------------------------------------------- coming and going

namespace {

// Join and Leave call this once player.guild has its new value. The player gets the record with
// their own answer, the others in the place through Tell.
void TakeSide(World& world, Changes& changes) {  // at once, where guilds fight each other
  Player& player = changes.player;
  if (!player.place || !GuildsFightIn(player.place->map->type)) return;
  const std::string side = player.Layer(true);
  player.Character()["layer"] = side;
  const json::object record{{"type", "SET_LAYER"}, {"sub", side}, {"sender", player.id}};
  changes.answer.Record(record);
  World::Tell(*player.place, {record}, &player);
  world.ShowPresence(player, player.place, nullptr);
}

}

// The key joins the time and the founder's id, so two players who found at the same moment get
// different keys. The record is published without members; Join then enters the founder as master
// and has power and rank measured.
Guild& Found(World& world, Changes& master, const std::string& name, const std::string& flag,
             const std::string& message, bool isAuto) {
  const std::string key = "g" + std::to_string(world.clock.Now()) + master.player.id;
  Guild& guild = Add(world, {key,
                             {{"name", name},
                              {"flag", flag},
                              {"leader", master.player.id},
                              {"msg", message},
                              {"noti", ""},
                              {"auto", isAuto},
                              {"power", 0},
                              {"rank", 0},
                              {"p", 0},
                              {"exp", 0},
                              {"gs", 0},
                              {"member", json::object()},
                              {"request", json::object()},
                              {"enemy", json::array()}},
                             M::Calendar::DailyID(world.clock.Now()),
                             M::Calendar::WeekID(world.clock.Now())});
  Publish(world, guild);
  Join(world, master, guild, Guild::master);
  return guild;
}

// An open request is withdrawn on both sides before the player is entered. Neither IsFull nor the
// player's present guild is looked at, so that is up to the caller.
void Join(World& world, Changes& changes, Guild& guild, Guild::Rank rank) {
  Player& player = changes.player;
  const std::string id = player.id;
  if (auto* asked = world.guilds.Find(player.Get(&GuildUserData::request)))
    (*asked)->Set(world, "request/" + id, nullptr);
  changes.Set(&GuildUserData::request, "");
  changes.Set(&MinoData::guild, guild.key);
  guild.Set(world, "member/" + id,
            {{"rank", static_cast<int>(rank)}, {"pID", ""}, {"wp", 0}, {"tp", 0}, {"aID", ""}, {"dc", 0}});
  player.guild = &guild;
  TakeSide(world, changes);
  Happened(world, changes, "GUILD", {{"KEY", guild.key}}, 1);
  // Comes last, as the new member's power has to be in the sum.
  Measure(world);
}

// While members remain it only measures again. When the last one goes it dissolves the guild, and
// the reference is dead afterwards: a caller must not touch the guild any more.
void Leave(World& world, Changes& changes, Guild& guild) {
  Player& player = changes.player;
  changes.Set(&MinoData::guild, "");
  player.guild = nullptr;
  TakeSide(world, changes);
  guild.Set(world, "member/" + player.id, nullptr);
  // The run is left while the player still stands in it; only then are they moved home.
  if (player.place && player.place->IsOfGuild()) {
    LeaveRun(player, changes.answer);
    world.Move(player, world.Home(player), changes.answer);
  }
  if (!guild.Members().empty()) return Measure(world);
  // Those who had asked to join get their own note of the request cleared, as no guild is left to
  // answer it.
  for (auto& [user, request] : json::object(guild.record.at("request").as_object()))
    if (auto* asking = world.players.Find(std::string(user))) Changes(world, **asking).Set(&GuildUserData::request, "");
  ForgetBid(world, guild);
  // Such a copy has a pointer of its own, which must be cleared before Remove destroys the guild.
  for (auto& [id, place] : world.places)  // a member's copy may fight a duel
    for (auto& [user, person] : place->people)
      if (person->guild == &guild) person->guild = nullptr;
  world.cloud.Put("run", "guild/" + guild.key, nullptr);
  // Copied, because Remove destroys the guild together with its key, and the other guilds still
  // have to be searched for it.
  const std::string key = guild.key;
  world.guilds.Remove(key);
  for (auto& [other, left] : world.guilds) left->ForgetRival(world, key);
}

// The first step finds the old master through "leader", so that field is changed last. Were it
// changed first, the old master would keep their rank.
void Lead(World& world, Guild& guild, const std::string& next) {
  guild.Set(world, "member/" + std::string(guild.record.at("leader").as_string()) + "/rank", Guild::deputy);
  guild.Set(world, "member/" + next + "/rank", Guild::master);
  guild.Set(world, "leader", json::value(next));
}

// Requests are looked for in every guild. A master hands over before leaving; without an heir,
// Leave finds no members left and dissolves the guild.
void LeaveGuild(World& world, Player& player) {
  for (auto& [key, guild] : world.guilds)
    if (guild->record.at("request").as_object().contains(player.id)) guild->Set(world, "request/" + player.id, nullptr);
  if (!player.guild) return;
  Guild& guild = *player.guild;
  const std::string heir = guild.Heir();
  if (guild.RankOf(player.id) == Guild::master && !heir.empty()) Lead(world, guild, heir);
  Changes changes(world, player);
  Leave(world, changes, guild);
}

void TellMembers(World& world, const Guild& guild) {
  for (auto& [user, entry] : guild.Members())
    if (auto* player = world.players.Find(std::string(user))) world.Settle(**player);
}

// ---------------------------------------------------------------- over restarts

json::object Guild::Save() const {
  return {{"key", key}, {"record", record},  {"day", day},         {"week", week},
          {"won", won}, {"bid", bid.battle}, {"payer", bid.payer}, {"bidPower", bid.power}};
}

// A save with "bid" needs "payer", "bidPower" and "won" as well, since a missing one throws;
// without "bid" the guild starts with no bid and no battle won.
void LoadGuild(World& world, const json::object& saved) {
  const auto text = [&](const char* field) { return std::string(saved.at(field).as_string()); };
  Guild& guild = Add(world, {text("key"), saved.at("record").as_object(), text("day"), text("week")});
  if (!saved.contains("bid")) return;
  guild.bid = {text("bid"), text("payer"), saved.at("bidPower").to_number<int>()};
  guild.won = text("won");
}
// Pointers can't be saved, so they are found anew from the member lists. Guilds and players must
// both be loaded by then.
void BindGuilds(World& world) {
  for (auto& [key, guild] : world.guilds)
    for (auto& [user, entry] : guild->Members())
      if (auto* player = world.players.Find(std::string(user))) (*player)->guild = guild.get();
}
void PublishGuilds(World& world) {
  for (auto& [key, guild] : world.guilds) Publish(world, *guild);
  PublishBids(world);
}
// The first round runs at once, so a day or week that turned while the server was down doesn't
// wait for the timer.
void KeepGuilds(World& world) {
  world.cloud.Put("run", "boss", nullptr);  // they are all back
  EachMinute(world);
  world.clock.Each(minute, [&world] { EachMinute(world); });
}

// Whoever has a guild keeps it, so a second call founds nothing.
void LeadLikeANeighbour(World& world, Player& neighbour) {
  if (neighbour.guild) return;
  Changes changes(world, neighbour);
  Guild& guild = Found(world, changes, "Lanterns", "0", "We light the way. 누구나 환영해요.", true);
  guild.Set(world, "exp", 900);  // a gift or two lift it
  guild.Set(world, "noti", "Sunday at eight: Honey Cave! 일요일 여덟 시에 벌꿀 동굴로!");
}

}
