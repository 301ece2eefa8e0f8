// The player's guild: its record, its level, and what is asked of it.
#pragma once
#include "game/data/social_data.h"

struct Mino;

class GuildControl {
 public:
  static constexpr const char *GUILD_PREFIX = "G_", *GUILD_PATH = "guild/", *GUILD_FLAG = "Prefab/Flag/",
                              *GUILD_FLAG_UI = "Prefab/Flag/UI/";
  static Ptr<GuildData> MyGuildData;  // none without a guild

  static void Init() {}
  static void Dispose() { MyGuildData = nullptr; }

  static const std::string& MyGuildID();  // empty: none
  static const GuildMemberData* GetMyMemberData();
  static int GetMyRank();                    // 0 member, 4 sub-master, 5 master
  static bool IsEnemy(const Mino&);          // of a guild that mine has marked
  static bool IsEnemyGuild(const std::string& guildKey);
  static const List<int>& EXP_LIST();        // where each level begins
  static int GetLevel(int exp), GetLevel();  // mine: 0 without a guild
  static int GetStory();                     // the highest step of my guild's story; 0 without a guild
};
