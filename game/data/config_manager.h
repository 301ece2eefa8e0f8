// The game's numbers and rules, read from the two configuration sheets at each start.
#pragma once
#include "game/data/effects/effect_value.h"
#include "game/data/names.h"
#include "game/data/sheets/asset_common.h"
#include "lib/assets/weekday_period_data.h"

struct ArtifactAssetData {
  GRADE grade = GRADE::COMMON;
  Dict<std::string, int> open;        // cost of unlocking it
  Dict<std::string, List<int>> cost;  // of the next slot, by slots opened
  FIELDS(ArtifactAssetData, grade, open, cost)
};
struct CollectionAssetData {
  int tab = 0;
  std::string grade;
  Dict<std::string, int> slot;  // how many items of each type fill it
  FIELDS(CollectionAssetData, tab, grade, slot)
};
struct FlagData {  // of a guild
  int level = 0;
  std::string shop;  // a product that must have been bought
  FIELDS(FlagData, level, shop)
};
struct DonateData {
  int point = 0, coin = 0;
  std::string cost;
  int val = 0;
  FIELDS(DonateData, point, coin, cost, val)
};
struct GuildBattleInfoData {
  int cost = 0;
  Dict<std::string, int> win, join;
  float pos1 = 0, pos2 = 0;
  WeekdayPeriodData time;
  FIELDS(GuildBattleInfoData, cost, win, join, pos1, pos2, time)
};

struct ConfigManager {
  using Effects = List<EffectValueData>;
  template <class T> using By = Dict<std::string, T>;  // by name

  // Beginnings and ends of keys and names of pictures.
  static constexpr const char *TAG = "TAG_", *THUMB_NAIL = "TH_", *LOG = "LOG_", *ICON = "ICON_",
                              *ICON_STATE = "ICON_STATE_", *ICON_SKILL = "ICON_SKILL_", *CATEGORY = "CATEGORY_",
                              *ABILITY = "ABILITY_", *STATE = "STATE_", *ACTIVE_TYPE = "ACTIVE_TYPE_",
                              *DESCRIPTION = "_D", *QUEST = "Q_", *ALARM = "_ALARM", *CONDITION = "C_",
                              *ILLUST_PATH = "Illust/ILLUST_";
  static constexpr float START_GAGE_FILL = 0.145f, END_GAGE_FILL = 0.855f;  // of a round gauge

  // Shared with the server.
  static inline int ASCII_NICK_MAX, UNICODE_NICK_MAX, TUTORIAL_STEP;
  static inline List<int> FRIENDS_MAX_COUNT_LIST;
  static inline int FRIENDS_MAX_REQUEST_COUNT;
  static inline List<std::string> SYSTEM_EFFECT_VALUE;  // MOVE:ORI:4: what everybody has
  static inline int REVIVAL_DIRECT_FREE;
  static inline float REVIVAL_HP;
  static inline int DEAD_RECORD;
  static inline float DEAD_PENALTY;
  static inline By<List<float>> DEAD_RESTORE;  // by currency: its cost, the share of lost experience
  static inline float MOVE_SYNC;               // how far ahead the stick aims, in seconds of walking
  static inline int64_t MOVE_SYNC_MIN_TIME, MOVE_SYNC_TIME;
  static inline float MOVE_SYNC_DISTANCE, TRADE_CHARGE;
  static inline By<int> INT_MAP;
  static inline By<int64_t> LONG_MAP;
  static inline int STAT_STR_MAX, STAT_CON_MAX, STAT_INT_MAX;
  static inline Effects STAT_STR, STAT_CON, STAT_INT;  // what a point gives
  static inline int STAT_GRADE, STAT_RESET_GRADE, SKILL_BUTTON;
  static inline By<Effects> EFFECT;  // what can be bought for good
  static inline By<List<int>> EFFECT_COST;
  static inline int INVEN_SLOT_MAX, INVEN_SLOT_PLUS;
  static inline By<int> REINFORCE_GOLD, ENCHANT_GOLD;
  static inline By<std::string> ENCHANT_TYPE;
  static inline By<List<int>> AVATAR_MERGE;
  static inline int AVATAR_LINK_MAX;
  static inline List<std::string> EQUIP_TYPE, EFFECT_CONST;
  static inline std::string ATTACK_P_FORMULA, ATTACK_M_FORMULA, ARMOR_FORMULA;
  static inline SortedDict<int, std::string> RANK_REWARD_P, RANK_REWARD_LV, RANK_REWARD_PVP;
  static inline By<ArtifactAssetData> ARTIFACT;
  static inline By<CollectionAssetData> COLLECTION;
  static inline By<FlagData> FLAG;
  static inline By<DonateData> DONATE;
  static inline int DONATE_MAX, GUILD_ATTEND;
  static inline MFormulaValue SIDE_QUEST_RESET_GOLD;
  static inline List<By<int>> SIDE_QUEST_REWARD;
  static inline float MILEAGE_RATE;
  static inline By<float> EFFECT_VALUE_MAX;
  static inline By<By<int>> AVATAR_EXCHANGE;
  static inline int SUMMON_TOP;
  static inline int64_t GUILD_REELECTION_TIME;
  static inline By<GuildBattleInfoData> GUILD_BATTLE;
  static inline WeekdayPeriodData GUILD_BATTLE_BID_PERIOD;
  static inline By<List<int>> PET_MERGE;
  static inline By<By<int>> PET_EXCHANGE;

  // The client's own.
  static inline By<std::string> COLOR_HEX_DIC;
  static inline By<Color> COLOR_DIC;
  static inline By<List<Color>> CUSTOM_COLOR_DIC;  // by what they are for; the sheets name none
  static inline List<std::string> TIP_LIST;
  static inline By<int> CLIENT_INT_MAP;
  static inline List<std::string> LANGUAGE;
  static inline By<std::string> STRING_DIC;
  static inline float DISCONNECT_IDLE_TIME;
  static inline int PVP_LOG_COUNT;
  static inline UnicodeValidator NAME_VALIDATOR;
  static inline By<float> SERVER_CCU;
  static inline List<std::string> HP_HIDE;

  static void Init();  // stops at the first missing or broken value; what was read before it counts
  static void Dispose() {}
  static void (*PrepareGacha)();  // by whoever draws
};

struct ItemIndex {  // of the items' sheet
  static inline Dict<std::string, List<std::string>> ItemTagDic, ItemEffectStringDic;
  static inline Dict<std::string, Dict<std::string, int>> ItemSkillDic;
  static void Build();
};
