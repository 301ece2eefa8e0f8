// Guilds: who founds, joins and leads them, and what their members give.
#include "game/data/config/people.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_economy.h"
#include "server/social/guilds.h"

#include "game/economy/shop/product_rules.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/text.h"
#include "server/economy/goods.h"
#include "server/requests/request.h"
#include "server/social/chat.h"
#include "server/social/war.h"

namespace server {

namespace {

// Answers what players ask about guilds, from founding and applying to ranks, notices, gifts and
// war bids. The helpers on top find the guild or the other player and throw a Refusal when rank or
// state forbids the wish; handlers call them before they pay or write. The guild's side is a JSON
// record changed by path through Set and Add; the player's side goes through Changes,
// request.changes for the asker and a separate one for somebody else. An application stands on
// both sides, in the guild's "request" entry and in GuildUserData::request, so whoever withdraws
// or refuses it must clear both.
constexpr int64_t restAfterQuitting = M::Calendar::DAY;
constexpr int ofMessage = 5, ofNotice = 3, ofRequest = 3;  // lines

std::string NameIn(const Request& request, size_t place) {
  const std::string name = Name(request.world.sheets, request.Text(place), request.Limit("GUILD_NAME_MAX"));
  // A name that equals its own first character has one character or none: "A" is refused, "AB"
  // goes on.
  if (M::MUtilString::SubstringEx(name, 0, 1) == name) throw Refusal{"INPUT_NICKNAME_MIN"};
  if (GuildNamed(request.world, name)) throw Refusal{"USED_NAME"};
  return name;
}
std::string MessageIn(const Request& request, size_t place, int lines) {
  return Lines(request.world.sheets, request.Text(place), request.Limit("GUILD_NOTI_MAX"), lines);
}

Guild& GuildAt(const Request& request, size_t place) {
  auto* guild = request.world.guilds.Find(request.Text(place));
  if (!guild) throw Refusal{"NOT_FOUND_GUILD"};
  return **guild;
}
// Ranks compare as numbers, and the default lets any member through. What comes back is the live
// guild, not a copy, so handlers write to it directly.
Guild& Mine(const Request& request, int least = Guild::member) {
  if (!request.player.guild) throw Refusal{"NOT_EXIST_GUILD"};
  Guild& guild = *request.player.guild;
  if (guild.RankOf(request.player.id) < least) throw Refusal{"PERMISSION_DENIED"};
  return guild;
}
Guild& MineToSet(const Request& request) { return Mine(request, request.Limit("GUILD_SETTING_RANK")); }
Guild& MineToLead(const Request& request) { return Mine(request, request.Limit("GUILD_ACCEPT_RANK")); }

// One of the guild's who stands below the one that asks.
Player& Below(const Request& request, const Guild& guild) {
  const std::string id = request.Text(0);
  if (!guild.Has(id)) throw Refusal{"NOT_FOUND_USER"};
  // Equal rank is refused too, so a deputy can't ban another deputy and nobody can name himself.
  if (guild.RankOf(id) >= guild.RankOf(request.player.id)) throw Refusal{"PERMISSION_DENIED"};
  return *request.world.players.At(id);
}
Player& Asking(const Request& request, const Guild& guild) {
  const std::string id = request.Text(0);
  // Only an id in this guild's own entry passes, so nobody is taken in who hasn't applied here.
  if (!guild.record.at("request").as_object().contains(id)) throw Refusal{"NOT_FOUND_DATA"};
  return *request.world.players.At(id);
}

void CheckMayJoin(const Request& request) {
  if (request.player.guild) throw Refusal{"ALREADY_DONE"};
  // Quit sets this time. Whoever quits at T is refused until T plus a day and may join from that
  // very moment.
  if (request.world.clock.Now() < request.player.Get(&GuildUserData::next)) throw Refusal{"GUILD_TIME_LIMIT"};
}
// The level is that of the guild: 0 while it is being founded, its present one when it changes its
// flag.
void CheckFlag(const Request& request, const std::string& flag, int level) {
  const auto flags = request.world.sheets.Share<M::Dict<std::string, FlagData>>("FLAG");
  const FlagData* row = flags.Find(flag);
  if (!row || row->level > level) throw Refusal{"PERMISSION_DENIED"};
  const auto product = request.world.sheets.Find<ShopAssetData>(row->shop);
  // A flag that is sold needs the purchase in the asker's own history, whoever else in the guild
  // has it; one without a product passes.
  if (product && !request.player.Holds(&ShopData::history, ProductRules::HistoryKey(*product)))
    throw Refusal{"PERMISSION_DENIED"};
}

// ---------------------------------------------------------------- coming and going

void Create(Request& request) {  // name, flag, message, whether it takes everybody, "CASH" or "GOLD"
  CheckMayJoin(request);
  const std::string name = NameIn(request, 0), flag = request.Text(1), message = MessageIn(request, 2, ofMessage);
  const bool isAuto = request.On(3);
  const std::string currency = request.Text(4);
  // Checked before use, as the text becomes part of a limit's name below, GUILD_CREATE_CASH or
  // GUILD_CREATE_GOLD, and names what is paid with.
  if (currency != "CASH" && currency != "GOLD") throw Refusal{"WRONG_ARGUMENT"};
  CheckFlag(request, flag, 0);
  // Payment stands after the checks on name, message, currency and flag, so a refusal there costs
  // nothing.
  Pay(request.world, request.changes, {{currency, request.Limit("GUILD_CREATE_" + currency)}});
  request.answer.data = Found(request.world, request.changes, name, flag, message, isAuto).key;
}

void Apply(Request& request) {  // guild, a message
  CheckMayJoin(request);
  Guild& guild = GuildAt(request, 0);
  const std::string message = MessageIn(request, 1, ofRequest);
  if (!request.player.Get(&GuildUserData::request).empty()) throw Refusal{"ALREADY_DONE"};
  if (guild.IsFull(request.world.sheets)) throw Refusal{"GUILD_FULL"};
  // A guild that takes everybody skips the application: the player joins at once and the message
  // isn't kept.
  if (guild.record.at("auto").as_bool()) {
    Join(request.world, request.changes, guild);
    request.answer.ext = {{"STATE", "JOIN"}, {"GUILD", guild.key}};
    return;
  }
  request.changes.Set(&GuildUserData::request, guild.key);
  guild.Set(request.world, "request/" + request.player.id, {{"t", request.world.clock.Now()}, {"msg", message}});
  request.answer.ext = {{"STATE", "REQUEST"}};
}
void Cancel(Request& request) {
  // Looked up before the next line clears the key. The guild may be gone by now; then just the
  // player's side is cleared.
  auto* guild = request.world.guilds.Find(request.player.Get(&GuildUserData::request));
  request.changes.Set(&GuildUserData::request, "");
  if (guild) (*guild)->Set(request.world, "request/" + request.player.id, nullptr);
}

// Somebody connected gets a record in the answer; for somebody absent the decision is stored on
// the player, where a later one replaces it.
void TellDecision(Changes& theirs, const char* decision) {
  if (theirs.player.connection)
    theirs.answer.Record({{"type", decision}});
  else
    theirs.player.guildNews = decision;
}

void Accept(Request& request) {  // user
  Guild& guild = MineToLead(request);
  Player& other = Asking(request, guild);
  if (guild.IsFull(request.world.sheets)) throw Refusal{"GUILD_FULL"};
  // The leader sends the request, but the data that changes is the other player's, so
  // request.changes would write to the wrong one.
  Changes theirs(request.world, other);
  Join(request.world, theirs, guild);
  TellDecision(theirs, "GUILD_ACCEPT");
}
void Refuse(Request& request) {  // user
  Guild& guild = MineToLead(request);
  Player& other = Asking(request, guild);
  // Both sides are cleared: an entry left here could still be accepted later, and one left with
  // the player would block a new application.
  guild.Set(request.world, "request/" + other.id, nullptr);
  Changes theirs(request.world, other);
  theirs.Set(&GuildUserData::request, "");
  TellDecision(theirs, "GUILD_REFUSE");
}
void Ban(Request& request) {  // user
  Guild& guild = MineToLead(request);
  Changes theirs(request.world, Below(request, guild));
  Leave(request.world, theirs, guild);
  TellDecision(theirs, "GUILD_BAN");
}
void Quit(Request& request) {
  Guild& guild = Mine(request);
  // A master may go only as the last member; with others left, the lead has to pass on first.
  if (guild.RankOf(request.player.id) == Guild::master && guild.Members().size() > 1)
    throw Refusal{"GUILD_MASTER_STAYS"};
  request.changes.Set(&GuildUserData::next, request.world.clock.Now() + restAfterQuitting);
  Leave(request.world, request.changes, guild);
}

// ---------------------------------------------------------------- ranks

void Rank(Request& request) {  // user, 4 or 0
  Guild& guild = MineToLead(request);
  const int rank = request.Whole(1);
  // The master's rank can't be given here; it passes through Lead, in Trans and Reelect.
  if (rank != Guild::member && rank != Guild::deputy) throw Refusal{"WRONG_ARGUMENT"};
  guild.Set(request.world, "member/" + Below(request, guild).id + "/rank", rank);
}
void Trans(Request& request) {  // user
  Guild& guild = Mine(request, Guild::master);
  Lead(request.world, guild, Below(request, guild).id);
}
void Reelect(Request& request) {  // a master who has been away for long
  Guild& guild = Mine(request);
  const std::string leader(guild.record.at("leader").as_string());
  const Player& master = *request.world.players.At(leader);
  const int64_t away = request.world.clock.Now() - master.seen;
  // Any member may ask, but a connected master stays, and so does one away for exactly the limit:
  // the time must be exceeded.
  if (master.connection || away <= request.world.sheets.Share<int64_t>("GUILD_REELECTION_TIME"))
    throw Refusal{"NOT_YET_REELECTION"};
  Lead(request.world, guild, guild.Heir());
}

// ---------------------------------------------------------------- what it says of itself

void ChangeMessage(Request& request) {
  // The rank is checked before the text, as the object of a call is evaluated before its
  // arguments.
  MineToSet(request).Set(request.world, "msg", json::value(MessageIn(request, 0, ofMessage)));
}
void ChangeNotice(Request& request) {
  MineToSet(request).Set(request.world, "noti", json::value(MessageIn(request, 0, ofNotice)));
}
void ChangeAuto(Request& request) { MineToSet(request).Set(request.world, "auto", request.On(0)); }
void ChangeFlag(Request& request) {
  Guild& guild = MineToSet(request);
  const std::string flag = request.Text(0);
  CheckFlag(request, flag, guild.Level(request.world.sheets));
  guild.Set(request.world, "flag", json::value(flag));
  TellMembers(request.world, guild);
}
void ChangeName(Request& request) {
  Guild& guild = MineToSet(request);
  const std::string name = NameIn(request, 0);
  Pay(request.world, request.changes, {{"GUILD_TAG", 1}});
  guild.Set(request.world, "name", json::value(name));
  TellMembers(request.world, guild);
}

void AddEnemy(Request& request) {  // guild
  Guild& guild = MineToSet(request);
  const Guild& other = GuildAt(request, 0);
  if (&other == &guild) throw Refusal{"CANNOT_BE_REGISTERED"};
  json::array enemies = guild.record.at("enemy").as_array();
  if (std::ranges::count(enemies, json::value(other.key))) throw Refusal{"ALREADY_DONE"};
  enemies.emplace_back(other.key);
  guild.Set(request.world, "enemy", enemies);
}
void RemoveEnemy(Request& request) {  // guild, which may be gone
  // The key isn't looked up with GuildAt, which would refuse a guild that no longer exists and so
  // keep it from being taken off the list.
  MineToSet(request).ForgetRival(request.world, request.Text(0));
}

// ---------------------------------------------------------------- what its members give

void Donate(Request& request) {  // "D1"
  Guild& guild = Mine(request);
  const auto tiers = request.world.sheets.Share<M::Dict<std::string, DonateData>>("DONATE");
  const DonateData* tier = tiers.Find(request.Text(0));
  if (!tier) throw Refusal{"WRONG_ARGUMENT"};
  const std::string me = "member/" + request.player.id;
  // Counts this member's gifts: with a limit of 3, a count of 2 passes and becomes 3, and the next
  // gift is refused.
  if (guild.Members().at(request.player.id).at("dc").to_number<int>() >= request.world.sheets.Share<int>("DONATE_MAX"))
    throw Refusal{"DONATE_MAX"};
  Pay(request.world, request.changes, {{tier->cost, tier->val}});
  Give(request.world, request.changes, {{"GUILDWAR_COIN", tier->coin}});
  const int level = guild.Level(request.world.sheets);
  guild.Add(request.world, me + "/dc", 1);
  guild.Add(request.world, me + "/tp", tier->point);
  guild.Add(request.world, "p", tier->point);
  // A tier of 5 points gives 5 to the member's tp, 5 to the guild's p and 500 to its exp.
  guild.Add(request.world, "exp", 100 * tier->point);
  if (guild.Level(request.world.sheets) != level) TellMembers(request.world, guild);
}

void Attend(Request& request) {  // once a day
  Guild& guild = Mine(request);
  const json::value today(M::Calendar::DailyID(request.world.clock.Now()));
  // The day's id is kept with the member, so a second call on the same day finds it and is
  // refused.
  if (guild.Members().at(request.player.id).at("aID") == today) throw Refusal{"ALREADY_DONE"};
  guild.Set(request.world, "member/" + request.player.id + "/aID", today);
}

// ---------------------------------------------------------------- the war

void Regist(Request& request) {  // week, battle
  Bid(request.world, request.changes, request.Text(0), request.Text(1));
}
void CancelBid(Request& request) { Withdraw(request.world, request.changes, request.Text(0), request.Text(1)); }

}

std::span<const Address> GuildRequests() {
  // The names asked for differ from the handlers' in places: Guild.Request runs Apply, and
  // Bid.Cancel runs CancelBid, while Guild.Cancel withdraws an application.
  static constexpr Address all[] = {{"Guild.Create", Create, {someWords, aKey, someWords, aFlag, aKey}},
                                    {"Guild.Request", Apply, {aKey, someWords}},
                                    {"Guild.Cancel", Cancel},
                                    {"Guild.Accept", Accept, {aKey}},
                                    {"Guild.Refuse", Refuse, {aKey}},
                                    {"Guild.Ban", Ban, {aKey}},
                                    {"Guild.Quit", Quit},
                                    {"Guild.Rank", Rank, {aKey, aWhole}},
                                    {"Guild.Trans", Trans, {aKey}},
                                    {"Guild.Reelection", Reelect},
                                    {"Guild.ChangeMessage", ChangeMessage, {someWords}},
                                    {"Guild.ChangeNotice", ChangeNotice, {someWords}},
                                    {"Guild.ChangeAuto", ChangeAuto, {aFlag}},
                                    {"Guild.ChangeFlag", ChangeFlag, {aKey}},
                                    {"Guild.ChangeName", ChangeName, {someWords}},
                                    {"Guild.AddEnemy", AddEnemy, {aKey}},
                                    {"Guild.RemoveEnemy", RemoveEnemy, {aKey}},
                                    {"Guild.Donate", Donate, {aKey}},
                                    {"Guild.Attend", Attend},
                                    {"Bid.Regist", Regist, {aKey, aKey}},
                                    {"Bid.Cancel", CancelBid, {aKey, aKey}}};
  return all;
}

}
