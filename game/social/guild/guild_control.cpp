#include "game/social/guild/guild_control.h"

#include "game/character/actors/mino.h"
#include "game/data/data_control.h"
#include "game/data/sheets/asset_characters.h"
#include "lib/account/user_control.h"

constinit Ptr<GuildData> GuildControl::MyGuildData;

const std::string& GuildControl::MyGuildID() { return DataControl::MyMinoData->guild; }

const GuildMemberData* GuildControl::GetMyMemberData() {
  return MyGuildData ? MyGuildData->member.Find(UserControl::userID()) : nullptr;
}
int GuildControl::GetMyRank() {
  const auto* mine = GetMyMemberData();
  return mine ? mine->rank : 0;
}

bool GuildControl::IsEnemy(const Mino& character) {
  const auto& theirs = character.MinoData();
  return theirs && IsEnemyGuild(theirs->guild);
}
bool GuildControl::IsEnemyGuild(const std::string& guildKey) {
  if (!MyGuildData || guildKey.empty()) return false;
  const auto& enemies = MyGuildData->enemy;
  return std::find(enemies.begin(), enemies.end(), guildKey) != enemies.end();
}

const List<int>& GuildControl::EXP_LIST() {
  static auto& levels = *new List<int>;
  if (!levels.empty()) return levels;
  for (auto [key, row] : MinoAssetData::dataDic) {
    if (row->g_exp == 0 && key != "1") break;
    levels.push_back(row->g_exp);
  }
  std::sort(levels.begin(), levels.end());
  return levels;
}
int GuildControl::GetLevel(int exp) {
  const auto& levels = EXP_LIST();
  return static_cast<int>(std::upper_bound(levels.begin(), levels.end(), exp) - levels.begin());
}
int GuildControl::GetLevel() { return MyGuildData ? GetLevel(MyGuildData->exp) : 0; }
int GuildControl::GetStory() { return MyGuildData ? MyGuildData->gs : 0; }
