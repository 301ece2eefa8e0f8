/*
 * Keeps a live copy of the player's guild record and turns its changes into alarms, effects and
 * cached words; it also reads other guilds once on demand and sends the guild's commands to the
 * server. RefreshMyGuild is the centre: Init, the records of acceptance and expulsion, and the
 * answers to Create, Request and Quit lead there. It ties MyGuildData to the record named by
 * MyGuildID, and from then on changes come through OnChange. The guild key in MyMinoData must
 * therefore be right before it runs. Binding, level table and word caches share one State, which
 * Dispose empties.
 */
#include "game/social/guild/guild_control.h"

#include <boost/json/value.hpp>

#include "game/character/actors/mino.h"
#include "game/character/stats/effect_value_build_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/config/general.h"
#include "game/data/config/people.h"
#include "game/data/data_control.h"
#include "game/data/guild_levels.h"
#include "game/data/records/load_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/economy/shop/shop_control.h"
#include "game/social/guild/guild_ui.h"
#include "game/world/places/place_control.h"
#include "lib/account/db_struct.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/net/records/record_player.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/popups.h"

using Build = EffectValueBuildControl;

namespace {

// Dispose swaps the whole of it for a fresh one, so nothing of one session's guild is left for the
// next. The binding is none while the player has no guild or there is no connection.
struct State {
  Ptr<DBStruct<GuildData>> binding;  // of my guild's record
  int savedLevel = 0;                // whose effects count now
  List<int> levels;
  Dict<std::string, std::string> names, flags;  // by guild; only my own follow each change
};
State& The() {
  // Allocated once and never destroyed, so it can still be used while other statics are torn down
  // at exit.
  static State& state = *new State;
  return state;
}

const Ptr<GuildUserData>& Mine() { return DataControl::MyLoadData->guild; }
std::string PathOf(const std::string& guildKey) { return GuildControl::GUILD_PATH + guildKey; }

Ptr<DBStruct<GuildData>> AllGuilds() {
  return Make<DBStruct<GuildData>>(GuildControl::GUILD_PATH, FirebaseControl::run);
}
// With an empty key or no connection the callback never comes, so a caller should show its blank
// state beforehand.
void Read(const std::string& guildKey, const char* field, GuildControl::Word callback) {
  if (!guildKey.empty() && FirebaseControl::run)
    Make<DBStruct<std::string>>(PathOf(guildKey) + "/" + field, FirebaseControl::run)->GetValueAsync(callback);
}
// The member pointer picks the cache, names or flags. A hit calls back at once, before this
// returns; a miss calls back when the read is answered and keeps the word under its guild's key.
void ReadWithCache(Dict<std::string, std::string> State::* known, const std::string& guildKey, const char* field,
                   GuildControl::Word callback) {
  // The callback gets its own copy, because it may lead to code that changes or empties the cache
  // while the word is still in use.
  if (const std::string* there = (The().*known).Find(guildKey)) return callback(std::string(*there));
  Read(guildKey, field, [known, guildKey, callback](const std::string& word) {
    (The().*known)[guildKey] = word;
    callback(word);
  });
}

// A failed answer leaves the open screens as they are.
GuildControl::Reply ThenRefresh() {
  return [](JSONResponse& answer) {
    if (answer.IsSuccess()) GuildUI::RefreshOpen();
  };
}
void Ask(const char* address, const std::string& argument, GuildControl::Reply reply) {
  M::Ask(address, argument)->Send(std::move(reply));
}

Task<> Expelled(Ptr<CommandRecordPlayer>, RecordItemData) {
  while (PlaceControl::State == PLACE_STATE::OUT) co_await NextFrame();  // whoever stood in the hall reads it outside
  Toast("GUILD_BAN");
  GuildControl::RefreshMyGuild();
}

void Show(const Ref<Object>& container, const char* folder, const std::string& flag) {
  MUtilTransform::RecycleAllChildTransform(container);
  if (!flag.empty()) MObjectPool::Spawn(folder + flag, container);
}

}

// ---------------------------------------------------------------- my guild

void GuildControl::RegisterRecords() {
  CommandRecordPlayer::Register("GUILD_ACCEPT", [](CommandRecordPlayer&, const RecordItemData&) {
    Toast("GUILD_ACCEPT");
    RefreshMyGuild();
  });
  CommandRecordPlayer::Register("GUILD_REFUSE", [](CommandRecordPlayer&, const RecordItemData&) {
    // A refusal changes no guild, so clearing the pending request is enough and the binding stays
    // untouched.
    Mine()->request.clear();
    Toast("GUILD_REFUSE");
    GuildUI::RefreshOpen();
  });
  CommandRecordPlayer::Register("GUILD_BAN", &Expelled);
}
void GuildControl::Init() { RefreshMyGuild(); }
void GuildControl::Dispose() {
  MyGuildData = nullptr;
  // The State is taken out first, so whatever the binding's Dispose sets off already meets an
  // empty one.
  const State ended = std::exchange(The(), {});
  if (ended.binding) ended.binding->Dispose();
}

// Starts from nothing each time. The old binding ends first, so the former guild's record no
// longer feeds in, and both effects are removed because OnChange builds them anew from the new
// record's events.
void GuildControl::RefreshMyGuild() {
  if (auto before = std::exchange(The().binding, nullptr)) before->Dispose();
  // Zero makes the first exp event count as a change. Otherwise a new guild of the same level as
  // the last would get no level effect after the removal below.
  The().savedLevel = 0;
  EffectValueControl::RemoveEffectValue(Build::GUILD_LEVEL_SOURCE, false);
  EffectValueControl::RemoveEffectValue(Build::GUILD_STORY_SOURCE, true);
  if (MyGuildID().empty() || !FirebaseControl::run) {
    MyGuildData = nullptr;
    AlarmControl::RemoveAlarm(DONATE_ALARM, true);
    AlarmControl::RemoveAlarm(REQUEST_ALARM);
  } else {
    MyGuildData = Make<GuildData>();
    // OnChange has to listen before the binding is attached, or events of the first load could be
    // missed.
    MyGuildData->Subscribe(&GuildControl::OnChange);
    The().binding = Make<DBStruct<GuildData>>(PathOf(MyGuildID()), FirebaseControl::run);
    The().binding->SetRefreshableData(MyGuildData, RTDB_SYNC_TYPE::RTDB_FIELD);
  }
  GuildUI::RefreshOpen();
}

void GuildControl::OnChange(GuildData& guild, const Events& events) {
  for (auto& event : events) {
    // My own entry decides the donation alarm; other members' entries and a removal don't touch
    // it.
    if (event.field == "member" && event.key == UserControl::userID() && event.type != REFRESH_TYPE::REMOVE)
      if (const auto* mine = event.As<GuildMemberData>()) CheckMyMemberData(*mine);
    // Member changes count as well as requests, because my own rank decides whether the request
    // alarm is for me.
    if (event.field == "member" || event.field == "request") CheckRequests();
    if (event.field == "name") The().names[MyGuildID()] = guild.name;
    if (event.field == "flag") The().flags[MyGuildID()] = guild.flag;
    if (event.field == "gs") Build::BuildGuildStoryEffect(guild.gs, true);
    if (event.field != "exp") continue;
    const int level = GetLevel(guild.exp);
    // Exp can change without a new level, and the effect is rebuilt only when the level differs.
    // With levels that begin at 0, 100 and 300, going from 120 to 180 stays at level 2 and builds
    // nothing, while reaching 300 gives level 3 and builds.
    if (std::exchange(The().savedLevel, level) != level) Build::BuildGuildLevelEffect(level, true);
  }
}
void GuildControl::CheckRequests() {  // whoever may let people in hears that somebody waits
  const bool isAsked = MayAccept() && MyGuildData && !MyGuildData->request.empty();
  if (isAsked)
    AlarmControl::AddAlarm(REQUEST_ALARM);
  else
    AlarmControl::RemoveAlarm(REQUEST_ALARM);
}
void GuildControl::CheckMyMemberData(const GuildMemberData& mine) {
  // The alarm stays on while dc is below DONATE_MAX and goes once that is reached.
  if (mine.dc < ConfigManager::DONATE_MAX)
    AlarmControl::AddAlarm(DONATE_ALARM, true);
  else
    AlarmControl::RemoveAlarm(DONATE_ALARM, true);
}

const std::string& GuildControl::MyGuildID() { return DataControl::MyMinoData->guild; }
const GuildMemberData* GuildControl::GetMyMemberData() {
  return MyGuildData ? MyGuildData->member.Find(UserControl::userID()) : nullptr;
}
// Also 0 while the guild's record hasn't arrived, so the permission checks see the lowest rank
// until then.
int GuildControl::GetMyRank() {
  const auto* mine = GetMyMemberData();
  return mine ? mine->rank : 0;
}
std::string GuildControl::GetMyIntro() {
  const auto* mine = GetMyMemberData();
  return mine ? mine->msg : "";
}
bool GuildControl::MayAccept() { return GetMyRank() >= ConfigManager::Number("GUILD_ACCEPT_RANK"); }
// Shows the refusal itself, so call it when the player acts, not merely to decide whether a button
// is visible.
bool GuildControl::MaySet() {
  if (GetMyRank() >= ConfigManager::Number("GUILD_SETTING_RANK")) return true;
  Toast("PERMISSION_DENIED");
  return false;
}

bool GuildControl::IsEnemy(const Mino& character) {
  const auto& theirs = character.MinoData();
  // A character whose data isn't there counts as no enemy.
  return theirs && IsEnemyGuild(theirs->guild);
}
bool GuildControl::IsEnemyGuild(const std::string& guildKey) {
  if (!MyGuildData || guildKey.empty()) return false;
  return std::ranges::count(MyGuildData->enemy, guildKey) > 0;
}

// Points come back with time. farmMax is the moment when all are back, and each interval left
// until then costs one point, a begun interval counting whole. With a maximum of 10, an interval
// of 100 and 250 left, 250 / 100 = 2.5 rounds up to 3, which leaves 7.
int GuildControl::GetCurrentFarmPoint() {
  const int most = ConfigManager::Number(GUILD_FARM_MAX) + Mine()->farmBonus;
  const int64_t rest = Mine()->farmMax - TimeControl::ServerUTCTime();
  if (rest <= 0) return most;
  const auto interval = static_cast<float>(ConfigManager::Number(GUILD_FARM_INTERVAL));
  return most - static_cast<int>(std::ceil(static_cast<float>(rest) / interval));
}

// ---------------------------------------------------------------- levels

const List<int>& GuildControl::EXP_LIST() {
  // Built from the sheet on the first ask and then kept. It is sorted because the binary searches
  // below need ascending order. The reference points into State, so don't hold it across Dispose.
  List<int>& levels = The().levels;
  if (!levels.empty()) return levels;
  for (auto [key, row] : MinoAssetData::dataDic)
    if (IsGuildLevel(*row)) levels.push_back(row->g_exp);
  std::sort(levels.begin(), levels.end());
  return levels;
}
// Counts the levels that begin at or below exp. With beginnings 0, 100 and 300, exp 99 gives 1,
// 100 gives 2 and 300 gives 3; an empty table gives 0.
int GuildControl::GetLevel(int exp) {
  const auto& levels = EXP_LIST();
  return static_cast<int>(std::upper_bound(levels.begin(), levels.end(), exp) - levels.begin());
}
int GuildControl::GetLevel() { return MyGuildData ? GetLevel(MyGuildData->exp) : 0; }

// 0 means that no further level exists, so test for it before dividing.
int64_t GuildControl::GetNextLevelExp(int64_t exp) {
  const auto& levels = EXP_LIST();
  const auto next = std::upper_bound(levels.begin(), levels.end(), exp);
  return next == levels.end() ? 0 : *next;
}
int64_t GuildControl::GetNextLevelExp() { return MyGuildData ? GetNextLevelExp(MyGuildData->exp) : 0; }
// The last beginning at or below exp. It is also 0 on the highest level, where GetExpValue doesn't
// use it because GetNextLevelExp gives 0 there too.
int64_t GuildControl::GetStartLevelExp(int64_t exp) {
  const auto& levels = EXP_LIST();
  const auto next = std::upper_bound(levels.begin(), levels.end(), exp);
  return next == levels.begin() || next == levels.end() ? 0 : *std::prev(next);
}
// With beginnings 0, 100 and 300, exp 150 lies between 100 and 300, so (150 - 100) / (300 - 100) =
// 0.25. On the highest level next is 0, so the division is skipped and the result is a full 1.
float GuildControl::GetExpValue() {
  if (!MyGuildData) return 0;
  const int64_t exp = MyGuildData->exp, start = GetStartLevelExp(exp), next = GetNextLevelExp(exp);
  return next ? static_cast<float>(exp - start) / static_cast<float>(next - start) : 1;
}

int GuildControl::GetMaxMemberCount(const GuildData& guild) {
  // The sheet's row is looked up by the level written as text, such as "3"; a level without a row
  // allows no members.
  const auto row = MinoAssetData::GetDataWithoutError(std::to_string(GetLevel(guild.exp)));
  return row ? row->g_member : 0;
}
int GuildControl::GetStory() { return MyGuildData ? MyGuildData->gs : 0; }
// Takes the number behind the last underscore of each story map's key, so a key ending in "_12"
// counts as 12. A key without a number there counts as 0 and can't raise the result.
int GuildControl::GetStoryMax() {
  int most = 0;
  for (auto [key, map] : MapAssetData::dataDic)
    if (map->type == PLACE_TYPE::GUILD_STORY)
      most = std::max(most, TryNumber<int>(key.substr(key.rfind('_') + 1)).value_or(0));
  return most;
}

// ---------------------------------------------------------------- flags

GuildControl::FLAG_STATE GuildControl::GetFlagState(const std::string& flagKey) {
  const FlagData* flag = ConfigManager::FLAG.Find(flagKey);
  if (!flag) return FLAG_STATE::NONE;
  // The level is tested before the shop, so a flag that lacks both shows LOCK_LEVEL. A flag
  // without a shop key opens by level alone.
  if (GetLevel() < flag->level) return FLAG_STATE::LOCK_LEVEL;
  const bool isOpen = flag->shop.empty() || ShopControl::GetBuyCount(flag->shop) > 0;
  return isOpen ? FLAG_STATE::OPEN : FLAG_STATE::LOCK_SHOP;
}
void GuildControl::SetFlag(const Ref<Object>& container, const std::string& flag) { Show(container, GUILD_FLAG, flag); }
void GuildControl::SetFlagUI(const Ref<Object>& container, const std::string& flag) {
  Show(container, GUILD_FLAG_UI, flag);
}

// ---------------------------------------------------------------- other guilds, read once

void GuildControl::GetGuildData(const std::string& guildKey, Callback<const Ptr<GuildData>&> callback, Failed failed) {
  // Here neither callback comes, not even the one for failure.
  if (guildKey.empty() || !FirebaseControl::run) return;
  Make<DBStruct<GuildData>>(PathOf(guildKey), FirebaseControl::run)
      ->GetValueAsync(std::move(callback), std::move(failed));
}
void GuildControl::GetPowerGuildDataOnce(Callback<const Guilds&> callback, Failed failed) {
  // The database sorts by power upwards, so the strongest are the last 30.
  if (callback && FirebaseControl::run)
    AllGuilds()->SetOrderByChild("power")->SetLimitToLast(30)->GetValueAsyncAsDictionary(std::move(callback),
                                                                                         std::move(failed));
}
// The text "ab" asks for the names from "ab" up to "ab" followed by lastLetter, and takes the
// first 30 of them in order of name.
void GuildControl::FindGuildDataOnce(const std::string& begins, Callback<const Guilds&> callback, Failed failed) {
  constexpr const char* lastLetter = "\xEF\xA3\xBF";  // behind every name that begins with the text
  if (callback && FirebaseControl::run)
    AllGuilds()
        ->SetOrderByChild("name")
        ->SetStartAt(begins)
        ->SetEndAt(begins + lastLetter)
        ->SetLimitToFirst(30)
        ->GetValueAsyncAsDictionary(std::move(callback), std::move(failed));
}
void GuildControl::GetGuildDataWithName(const std::string& name, Callback<const Guilds&> callback, Failed failed) {
  if (callback && FirebaseControl::run)
    AllGuilds()->SetOrderByChild("name")->SetEqualTo(name)->GetValueAsyncAsDictionary(std::move(callback),
                                                                                      std::move(failed));
}

void GuildControl::GetName(const std::string& guildKey, Word callback) { Read(guildKey, "name", std::move(callback)); }
void GuildControl::GetFlag(const std::string& guildKey, Word callback) { Read(guildKey, "flag", std::move(callback)); }
void GuildControl::GetNameWithCache(const std::string& guildKey, Word callback) {
  ReadWithCache(&State::names, guildKey, "name", std::move(callback));
}
void GuildControl::GetFlagWithCache(const std::string& guildKey, Word callback) {
  ReadWithCache(&State::flags, guildKey, "flag", std::move(callback));
}
// Fetches the flag only after the name, so the callback comes once and with both words. If both
// are cached, it comes before this returns.
void GuildControl::GetNameAndFlagWithCache(const std::string& guildKey,
                                           Callback<const std::string&, const std::string&> callback) {
  GetNameWithCache(guildKey, [guildKey, callback](const std::string& name) {
    GetFlagWithCache(guildKey, [name, callback](const std::string& flag) { callback(name, flag); });
  });
}

// ---------------------------------------------------------------- what is asked of it

Task<> GuildControl::ChangeMemberIntro(std::string msg, Callback<> callback) {
  // The text is taken by value because the coroutine can outlive the caller's string. Without a
  // guild or a connection it ends here and the callback doesn't come.
  if (MyGuildID().empty() || !FirebaseControl::run) co_return;
  co_await FirebaseControl::run->Child(PathOf(MyGuildID()) + "/member/" + UserControl::userID() + "/msg")
      .Set(ToText(msg));
  callback();
}

void GuildControl::Create(const std::string& name, const std::string& flag, const std::string& msg, bool isAuto,
                          const std::string& cost) {
  M::Ask("Guild.Create", name, flag, msg, isAuto, cost)->Send([](JSONResponse& answer) {
    if (!answer.IsSuccess()) return;
    // The answer's data is the new guild's key. RefreshMyGuild reads it from here, so it has to be
    // stored first.
    DataControl::MyMinoData->guild = answer.DataAs<std::string>();
    RefreshMyGuild();
  });
}
void GuildControl::ChangeMessage(const std::string& msg, Reply reply) { Ask("Guild.ChangeMessage", msg, reply); }
void GuildControl::ChangeNotice(const std::string& notice, Reply reply) { Ask("Guild.ChangeNotice", notice, reply); }
void GuildControl::ChangeFlag(const std::string& flag, Reply reply) { Ask("Guild.ChangeFlag", flag, reply); }
void GuildControl::ChangeGuildName(const std::string& name, Reply reply) { Ask("Guild.ChangeName", name, reply); }
void GuildControl::ChangeAuto(bool isAuto, Reply reply) { M::Ask("Guild.ChangeAuto", isAuto)->Send(std::move(reply)); }

void GuildControl::Request(const std::string& guildKey, const std::string& msg) {
  // Before the moment in next, the player gets a toast and nothing is sent.
  if (TimeControl::ServerUTCTime() < Mine()->next) return Toast("GUILD_TIME_LIMIT");
  M::Ask("Guild.Request", guildKey, msg)->Send([](JSONResponse& answer) {
    if (!answer.IsSuccess()) return;
    Dict<std::string, std::string> outcome;
    FromJson(outcome, answer.Extention());
    // Only "JOIN" means that the player is in at once, and then GUILD holds the key to store
    // before the refresh. With another state the key stays as it is and the open screens are just
    // redrawn.
    if (outcome["STATE"] != "JOIN") return GuildUI::RefreshOpen();
    DataControl::MyMinoData->guild = outcome["GUILD"];
    RefreshMyGuild();
  });
}
void GuildControl::Cancel(Reply reply) { M::Ask("Guild.Cancel")->Send(std::move(reply)); }
void GuildControl::Accept(const std::string& userID) { Ask("Guild.Accept", userID, ThenRefresh()); }
void GuildControl::Refuse(const std::string& userID) { Ask("Guild.Refuse", userID, ThenRefresh()); }
void GuildControl::Rank(const std::string& userID, int rank) {
  M::Ask("Guild.Rank", userID, rank)->Send(ThenRefresh());
}
void GuildControl::Trans(const std::string& userID) { Ask("Guild.Trans", userID, ThenRefresh()); }
void GuildControl::Ban(const std::string& userID) { Ask("Guild.Ban", userID, {}); }
void GuildControl::Quit(Reply reply) {
  M::Ask("Guild.Quit")->Send([reply](JSONResponse& answer) {
    // The reply comes first, and on failure too; MyGuildData is still the guild being left at this
    // point.
    reply(answer);
    if (answer.IsSuccess()) RefreshMyGuild();
  });
}
void GuildControl::Donate(const std::string& donateKey, Reply reply) { Ask("Guild.Donate", donateKey, reply); }
void GuildControl::Reelection(Reply reply) { M::Ask("Guild.Reelection")->Send(std::move(reply)); }
void GuildControl::CheckAttend() {
  const auto* mine = GetMyMemberData();
  // Nothing is sent when the member's entry already carries today's id, or when there is no entry
  // yet, so this can be called again freely.
  if (!mine || mine->aID == TimeControl::GetDailyID()) return;
  M::Ask("Guild.Attend")->Send([](JSONResponse& answer) {
    if (answer.IsSuccess()) Toast("GUILD_ATTEND_DONE");
  });
}
void GuildControl::AddEnemy(const std::string& guildKey) { Ask("Guild.AddEnemy", guildKey, {}); }
void GuildControl::RemoveEnemy(const std::string& guildKey) { Ask("Guild.RemoveEnemy", guildKey, {}); }
