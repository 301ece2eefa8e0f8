// The player's guild: its record, what others' records say, and what is asked of it.
#pragma once
#include "engine/app/object.h"
#include "game/data/data_control.h"
#include "game/game.h"
#include "lib/core/refreshable_data.h"
#include "lib/net/request.h"

struct GuildData;
struct GuildMemberData;
struct Mino;

class GuildControl {
 public:
  using Reply = Callback<JSONResponse&>;  // comes after the answer's patches
  using Guilds = Dict<std::string, Ptr<GuildData>>;
  using Failed = Callback<const std::string&>;
  enum class FLAG_STATE { OPEN, LOCK_LEVEL, LOCK_SHOP, NONE };
  enum class USER_TYPE { MEMBER, REQUEST };  // rows of the guild's people
  NAMES(FLAG_STATE, OPEN, LOCK_LEVEL, LOCK_SHOP, NONE)
  enum RANK : int { SUB_MASTER = 4, MASTER };
  static constexpr const char *GUILD_PREFIX = "G_", *GUILD_PATH = "guild/", *GUILD_FLAG = "Prefab/Flag/",
                              *GUILD_FLAG_UI = "Prefab/Flag/UI/", *GUILD_FARM_INTERVAL = "GUILD_FARM_INTERVAL",
                              *GUILD_FARM_MAX = "GUILD_FARM_MAX", *DONATE_ALARM = "MENU/GUILD/DONATE",
                              *REQUEST_ALARM = "MENU/GUILD/GUILD_REQUEST";
  static constexpr Ptr<GuildData>& MyGuildData = DataControl::MyGuildData;

  static void RegisterRecords(), Init(), Dispose();
  static void RefreshMyGuild();  // my guild's key has changed

  static const std::string& MyGuildID();  // empty: none
  static const GuildMemberData* GetMyMemberData();
  static int GetMyRank();  // 0 member, 4 sub-master, 5 master
  static std::string GetMyIntro();
  static bool MayAccept();           // let people in, and lead them
  static bool MaySet();              // my guild's flag, words and enemies; else it says so
  static bool IsEnemy(const Mino&);  // of a guild that mine has marked
  static bool IsEnemyGuild(const std::string& guildKey);
  static int GetCurrentFarmPoint();

  static const List<int>& EXP_LIST();        // where each level begins
  static int GetLevel(int exp), GetLevel();  // mine: 0 without a guild
  static int64_t GetStartLevelExp(int64_t exp), GetNextLevelExp(int64_t exp), GetNextLevelExp();
  static float GetExpValue();  // how much of my guild's level is done
  static int GetMaxMemberCount(const GuildData&);
  static int GetStory();     // the highest step of my guild's story; 0 without a guild
  static int GetStoryMax();  // that there is

  static FLAG_STATE GetFlagState(const std::string& flagKey);
  static void SetFlag(const Ref<Object>& container, const std::string& flag);
  static void SetFlagUI(const Ref<Object>& container, const std::string& flag);

  // Read once. `failed` comes when the read does; without it nobody is called.
  static void GetGuildData(const std::string& guildKey, Callback<const Ptr<GuildData>&>, Failed = {});
  static void GetPowerGuildDataOnce(Callback<const Guilds&>, Failed = {});  // the 30 strongest
  static void FindGuildDataOnce(const std::string& nameBegins, Callback<const Guilds&>, Failed = {});
  static void GetGuildDataWithName(const std::string& name, Callback<const Guilds&>, Failed = {});
  using Word = Callback<const std::string&>;
  static void GetName(const std::string& guildKey, Word), GetFlag(const std::string& guildKey, Word);
  static void GetNameWithCache(const std::string& guildKey, Word), GetFlagWithCache(const std::string& guildKey, Word);
  static void GetNameAndFlagWithCache(const std::string& guildKey, Callback<const std::string&, const std::string&>);

  static Task<> ChangeMemberIntro(std::string msg, Callback<> = {});  // written by the member, not by the server
  static void Create(const std::string& name, const std::string& flag, const std::string& msg, bool isAuto,
                     const std::string& cost);
  static void ChangeMessage(const std::string& msg, Reply = {}), ChangeNotice(const std::string& notice, Reply = {}),
      ChangeFlag(const std::string& flag, Reply = {}), ChangeGuildName(const std::string& name, Reply = {}),
      ChangeAuto(bool isAuto, Reply = {});
  static void Request(const std::string& guildKey, const std::string& msg = {}), Cancel(Reply = {});
  static void Accept(const std::string& userID), Refuse(const std::string& userID);
  static void Rank(const std::string& userID, int rank), Trans(const std::string& userID);
  static void Ban(const std::string& userID), Quit(Reply = {});
  static void Donate(const std::string& donateKey, Reply = {}), Reelection(Reply = {});
  static void CheckAttend();  // once a day
  static void AddEnemy(const std::string& guildKey), RemoveEnemy(const std::string& guildKey);

 private:
  static void OnChange(GuildData&, const Events&), CheckMyMemberData(const GuildMemberData&), CheckRequests();
};
