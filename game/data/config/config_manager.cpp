/*
 * Holds the configuration variables and fills them at the start. Init reads the shared sheet, then
 * the client's own, and only then builds what is derived: the item index, the gacha, the
 * experience table and the marks on shop products. The reading macros use a variable's own name as
 * its key in the sheet, and the overloads of Take choose how its text is parsed. A required key
 * without a row throws, which ends the rest of Init's work.
 */
#include "game/data/config/config_manager.h"

#include "game/data/config/colors.h"
#include "game/data/config/companions.h"
#include "game/data/config/general.h"
#include "game/data/config/goods.h"
#include "game/data/config/hero.h"
#include "game/data/config/people.h"
#include "game/data/config/quests.h"
#include "game/data/effects/effect_value.h"
#include "game/data/experience_table.h"
#include "game/data/item_index.h"
#include "game/data/names.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_texts.h"
#include "lib/app/game_control.h"
#include "lib/assets/condition.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"

namespace ConfigManager {

Dict<std::string, int> INT_MAP;
Dict<std::string, int64_t> LONG_MAP;
Dict<std::string, int> CLIENT_INT_MAP;
Dict<std::string, std::string> STRING_DIC;
List<std::string> TIP_LIST, LANGUAGE;
// Plain numbers without an initial value are zero until Init has read them, as all static
// variables are.
float DISCONNECT_IDLE_TIME;
Dict<std::string, float> SERVER_CCU;
// The texts as the sheet gives them; COLOR_DIC holds the same names turned into colours.
Dict<std::string, std::string> COLOR_HEX_DIC;
Dict<std::string, Color> COLOR_DIC;
Dict<std::string, List<Color>> CUSTOM_COLOR_DIC;
List<std::string> SYSTEM_EFFECT_VALUE;
int STAT_STR_MAX, STAT_CON_MAX, STAT_INT_MAX;
Effects STAT_STR, STAT_CON, STAT_INT;
int STAT_GRADE, STAT_RESET_GRADE, SKILL_BUTTON;
Dict<std::string, Effects> EFFECT;
Dict<std::string, List<int>> EFFECT_COST;
Dict<std::string, float> EFFECT_VALUE_MAX;
List<std::string> EFFECT_CONST;
std::string ATTACK_P_FORMULA, ATTACK_M_FORMULA, ARMOR_FORMULA;
List<std::string> HP_HIDE;
int PVP_LOG_COUNT;
float MOVE_SYNC;
int64_t MOVE_SYNC_MIN_TIME, MOVE_SYNC_TIME;
float MOVE_SYNC_DISTANCE;
int REVIVAL_DIRECT_FREE;
float REVIVAL_HP;
int DEAD_RECORD;
float DEAD_PENALTY;
Dict<std::string, List<float>> DEAD_RESTORE;
int INVEN_SLOT_MAX, INVEN_SLOT_PLUS;
List<std::string> EQUIP_TYPE;
Dict<std::string, int> REINFORCE_GOLD, ENCHANT_GOLD;
Dict<std::string, std::string> ENCHANT_TYPE;
float TRADE_CHARGE, MILEAGE_RATE;
int SUMMON_TOP;
Dict<std::string, ArtifactAssetData> ARTIFACT;
Dict<std::string, CollectionAssetData> COLLECTION;
Dict<std::string, List<int>> AVATAR_MERGE, PET_MERGE;
Dict<std::string, Dict<std::string, int>> AVATAR_EXCHANGE, PET_EXCHANGE;
int AVATAR_LINK_MAX;
int ASCII_NICK_MAX, UNICODE_NICK_MAX;
UnicodeValidator NAME_VALIDATOR;
List<int> FRIENDS_MAX_COUNT_LIST;
int FRIENDS_MAX_REQUEST_COUNT;
SortedDict<int, std::string> RANK_REWARD_P, RANK_REWARD_LV, RANK_REWARD_PVP;
Dict<std::string, FlagData> FLAG;
Dict<std::string, DonateData> DONATE;
int DONATE_MAX, GUILD_ATTEND;
int64_t GUILD_REELECTION_TIME;
Dict<std::string, GuildBattleInfoData> GUILD_BATTLE;
WeekdayPeriodData GUILD_BATTLE_BID_PERIOD;
int TUTORIAL_STEP;
MFormulaValue SIDE_QUEST_RESET_GOLD;
List<Dict<std::string, int>> SIDE_QUEST_REWARD;

int Number(std::string_view name, int without) {
  // The shared map is asked first, so it wins where both set a name. A value of 0 counts as set:
  // with X at 0, Number("X", 5) gives 0, not 5.
  for (auto* numbers : {&INT_MAP, &CLIENT_INT_MAP})
    if (const int* number = numbers->Find(std::string(name))) return *number;
  return without;
}

}

// A null pointer is set before any code runs, so a hook assigned during another file's static
// initialization isn't overwritten.
void (*ConfigManager::PrepareGacha)() = nullptr;

namespace {

template <class Sheet> std::string TextOf(const char* key) {
  auto row = Sheet::GetData(key);
  // Names the key, so that a gap in the sheet can be found from the message.
  if (!row) throw Error(std::string("configuration without ") + key);
  return row->value;
}

// A value is JSON, but for plain texts and the few classes that read one.
template <class T> void Take(T& value, const std::string& text) { FromText(value, text); }
// For these exact types a plain function is preferred to the template, so their text never goes
// through FromText. A further overload must stand above ReadShared to be found there.
void Take(std::string& value, const std::string& text) { value = text; }
void Take(MFormulaValue& value, const std::string& text) { value = MFormulaValue(text); }
void Take(WeekdayPeriodData& value, const std::string& text) { value = WeekdayPeriodData::Parse(text); }
void Take(UnicodeValidator& value, const std::string& text) { value = UnicodeValidator(text); }

// Each key in the list must exist. Only MERGED_SERVERS_MAP may be missing, and then the map keeps
// what it had.
void ReadShared() {
// The name serves twice: DONATE_MAX becomes Take(ConfigManager::DONATE_MAX,
// TextOf<ShareConfigAssetData>("DONATE_MAX")). Renaming a variable therefore changes the key that
// is looked for.
#define SHARED(name) Take(ConfigManager::name, TextOf<ShareConfigAssetData>(#name));
  // Read in the order written. When one fails, those after it keep their former values.
  M_EACH(SHARED, ASCII_NICK_MAX, UNICODE_NICK_MAX, TUTORIAL_STEP, FRIENDS_MAX_COUNT_LIST, FRIENDS_MAX_REQUEST_COUNT,
         SYSTEM_EFFECT_VALUE, REVIVAL_DIRECT_FREE, REVIVAL_HP, DEAD_RECORD, DEAD_PENALTY, DEAD_RESTORE, MOVE_SYNC,
         MOVE_SYNC_MIN_TIME, MOVE_SYNC_TIME, MOVE_SYNC_DISTANCE, TRADE_CHARGE, INT_MAP, LONG_MAP, STAT_STR_MAX,
         STAT_CON_MAX, STAT_INT_MAX, STAT_STR, STAT_CON, STAT_INT, STAT_GRADE, STAT_RESET_GRADE, SKILL_BUTTON, EFFECT,
         EFFECT_COST, INVEN_SLOT_MAX, INVEN_SLOT_PLUS, REINFORCE_GOLD, ENCHANT_GOLD, ENCHANT_TYPE, AVATAR_MERGE,
         AVATAR_LINK_MAX, EQUIP_TYPE, EFFECT_CONST, ATTACK_P_FORMULA, ATTACK_M_FORMULA, ARMOR_FORMULA, RANK_REWARD_P,
         RANK_REWARD_LV, RANK_REWARD_PVP, ARTIFACT, COLLECTION, FLAG, DONATE, DONATE_MAX, GUILD_ATTEND,
         SIDE_QUEST_RESET_GOLD, SIDE_QUEST_REWARD, MILEAGE_RATE, EFFECT_VALUE_MAX, AVATAR_EXCHANGE, SUMMON_TOP,
         GUILD_REELECTION_TIME, GUILD_BATTLE, GUILD_BATTLE_BID_PERIOD, PET_MERGE, PET_EXCHANGE)
  if (auto merged = ShareConfigAssetData::GetDataWithoutError("MERGED_SERVERS_MAP"))
    FromText(GameControl::MERGED_SERVERS_MAP, merged->value);
}

void ReadClient() {
  // Written out because the key differs from the variable's name, which the macro can't express;
  // the same goes for NAME_VALIDATOR below.
  Take(ConfigManager::COLOR_HEX_DIC, TextOf<ClientConfigAssetData>("COLOR_DIC"));
  // A colour that is no longer in the sheet would otherwise survive a second reading.
  ConfigManager::COLOR_DIC.clear();
  for (auto& [name, hex] : ConfigManager::COLOR_HEX_DIC) ConfigManager::COLOR_DIC[name] = MUtilColor::ToColor(hex);
#define CLIENT(name) Take(ConfigManager::name, TextOf<ClientConfigAssetData>(#name));
  M_EACH(CLIENT, TIP_LIST, CLIENT_INT_MAP, LANGUAGE, STRING_DIC, DISCONNECT_IDLE_TIME, PVP_LOG_COUNT)
  Take(ConfigManager::NAME_VALIDATOR, TextOf<ClientConfigAssetData>("UNICODE_RANGE"));
  M_EACH(CLIENT, SERVER_CCU, HP_HIDE)
}

// Marks each product that belongs to a chain. If B follows A and C follows B, all three are
// marked; a product that follows none and is followed by none is left as it was.
void MarkShopSteps() {
  for (auto [key, product] : ShopAssetData::dataDic) {
    if (product->prev.empty()) continue;
    product->isStep = true;
    // The first of a chain has no prev of its own, so it is marked through its successor. A prev
    // that names no product is passed over.
    if (auto before = ShopAssetData::dataDic.Find(product->prev)) before->isStep = true;
  }
}

}

void ConfigManager::Init() {
  Quietly("ConfigManager.Init", [] {
    // Both sheets come before the derived tables, so a failed reading leaves those unbuilt as
    // well.
    ReadShared();
    ReadClient();
    ItemIndex::Build();
    // The hook is optional; it runs once the configuration and the item index are ready.
    if (PrepareGacha) PrepareGacha();
    ExperienceTable::Build();
    MarkShopSteps();
  });
}

Color ColorNamed(const std::string& name, const Color& otherwise) {
  const Color* color = ConfigManager::COLOR_DIC.Find(name);
  // An unknown name isn't an error: the caller's colour is returned, or a default Color if he gave
  // none.
  return color ? *color : otherwise;
}
