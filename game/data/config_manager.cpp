/*
 * Fills ConfigManager's static members from the shared and the client's sheet, then derives
 * further tables. Init fixes the order: configuration, item index, gacha, experience table, shop
 * marks. An error thrown on the way ends the steps after it. ItemIndex::Build turns the items'
 * sheet into lookups by item key for tags, effects and skills.
 */
#include "game/data/config_manager.h"

#include <algorithm>

#include "game/data/experience_table.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_texts.h"
#include "lib/app/game_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"

void (*ConfigManager::PrepareGacha)() = nullptr;

namespace {

// Returns a copy of the row's text and throws if the key has no row, so callers never see a null
// row.
template <class Sheet> std::string TextOf(const char* key) {
  auto row = Sheet::GetData(key);
  if (!row) throw Error(std::string("configuration without ") + key);
  return row->value;
}

// A value is JSON, but for plain texts and the few classes that read one.
template <class T> void Take(T& value, const std::string& text) { FromText(value, text); }
// Overloads for exact types win over the template; without this one a plain text would be parsed
// as JSON.
void Take(std::string& value, const std::string& text) { value = text; }
void Take(MFormulaValue& value, const std::string& text) { value = MFormulaValue(text); }
void Take(WeekdayPeriodData& value, const std::string& text) { value = WeekdayPeriodData::Parse(text); }
void Take(UnicodeValidator& value, const std::string& text) { value = UnicodeValidator(text); }

void ReadShared() {
// The member's name is also the key in the sheet, so the two must be renamed together.
#define SHARED(name) Take(ConfigManager::name, TextOf<ShareConfigAssetData>(#name));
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
  Take(ConfigManager::COLOR_HEX_DIC, TextOf<ClientConfigAssetData>("COLOR_DIC"));
  // Emptied first, since the loop only adds or replaces names.
  ConfigManager::COLOR_DIC.clear();
  for (auto& [name, hex] : ConfigManager::COLOR_HEX_DIC) ConfigManager::COLOR_DIC[name] = MUtilColor::ToColor(hex);
#define CLIENT(name) Take(ConfigManager::name, TextOf<ClientConfigAssetData>(#name));
  M_EACH(CLIENT, TIP_LIST, CLIENT_INT_MAP, LANGUAGE, STRING_DIC, DISCONNECT_IDLE_TIME, PVP_LOG_COUNT)
  Take(ConfigManager::NAME_VALIDATOR, TextOf<ClientConfigAssetData>("UNICODE_RANGE"));
  M_EACH(CLIENT, SERVER_CCU, HP_HIDE)
}

void MarkShopSteps() {
  for (auto [key, product] : ShopAssetData::dataDic) {
    if (product->prev.empty()) continue;
    product->isStep = true;
    // Marks the predecessor too, because the first product of a chain has no prev to be recognized
    // by.
    if (auto before = ShopAssetData::dataDic.Find(product->prev)) before->isStep = true;
  }
}

}

void ConfigManager::Init() {
  Quietly("ConfigManager.Init", [] {
    ReadShared();
    ReadClient();
    ItemIndex::Build();
    if (PrepareGacha) PrepareGacha();
    ExperienceTable::Build();
    MarkShopSteps();
  });
}

void ItemIndex::Build() {
  // Needed for a second Build: effects and tags are appended and would double, and each skill
  // would already be there and count as set twice.
  ItemTagDic.clear(), ItemEffectStringDic.clear(), ItemSkillDic.clear();
  for (auto [key, item] : ItemAssetData::dataDic) {
    for (const KeyValueData& ability : item->ability) {
      // Effects keep the sheet's order and may repeat. An item without any gets no entry in this
      // table.
      if (ability.type == KeyValueData::SET_EFFECT) ItemEffectStringDic[key].push_back(ability.sub);
      if (ability.type != "SET_SKILL") continue;
      // An item holds one value for each skill, so a second one is refused rather than silently
      // replacing the first. The error leaves the index partly built.
      if (ItemSkillDic[key].Has(ability.sub)) throw Error(key + " sets " + ability.sub + " twice");
      ItemSkillDic[key][ability.sub] = ability.value;
    }
    // Each item gets an entry, its category first. With category WEAPON, type SWORD and tag "A,B"
    // the list is WEAPON, SWORD, A, B; a type equal to the category is listed once.
    List<std::string>& tags = ItemTagDic[key];
    tags.push_back(item->category);
    if (item->type != item->category) tags.push_back(item->type);
    // No tag text means no further tags, so there is nothing to split.
    if (item->tag.empty()) continue;
    for (std::string_view tag : Split(item->tag, ',')) tags.emplace_back(tag);
  }
}
