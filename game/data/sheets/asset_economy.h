// Products, draws, recipes and loot.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"
#include "lib/assets/condition.h"
#include "lib/assets/key_value_data.h"
#include "lib/assets/sheet.h"

ENUM(SHOP_REFRESH, NEVER, DAILY, WEEKLY, MONTHLY)
struct ShopAssetData : AssetData<ShopAssetData> {
  std::string place, ext, image, group;
  SHOP_REFRESH refresh = SHOP_REFRESH::NEVER;
  int count = 0;  // purchase limit; 0: none
  std::string level;
  List<int> raise;  // added to the price by purchases made
  KeyValueData cost;
  int cash = 0;  // price of each missing unit of the cost
  std::string rewardType;
  List<KeyValueData> rewards;
  std::optional<DateTime> start, end;
  std::string prev;     // a product that must have been bought before
  bool isStep = false;  // worked out by the configuration: part of such a chain
  FIELDS(ShopAssetData, AssetData, place, ext, image, group, refresh, count, level, raise, cost, cash, rewardType,
         rewards, start, end, prev)
};

struct GachaGroup {  // the items of one kind; ALL, or a tier of -1: any
  static constexpr const char* ALL = "ALL";
  std::string type, grade, tag;
  int tier = -1;
  GachaGroup(const std::string& type, int tier, std::string grade, const std::string& tag)
      : type(type.empty() ? ALL : type), grade(std::move(grade)), tag(tag.empty() ? ALL : tag), tier(tier) {}
  GachaGroup() : GachaGroup({}, -1, ALL, {}) {}
  auto operator<=>(const GachaGroup&) const = default;
  std::string ToString() const;
};
struct GachaDataOption {
  enum GACHA_TYPE : int { KEY, GROUP };  // a fixed list of items, or whatever belongs to some groups
  NAMES(GACHA_TYPE, KEY, GROUP)
  std::string key, type, tag;
  std::optional<int> tier;
  std::string grade;
  int rate = 100;
  std::string count;
  FIELDS(GachaDataOption, key, type, tag, tier, grade, rate, count)

  // Worked out when its entry is prepared. A tree's keys are running totals of weights.
  GACHA_TYPE gachaType = KEY;
  List<std::string> keyList, typeList;
  SortedDict<int, GachaGroup> treeMap;
  std::string ToString() const;
};
struct GachaData {  // one draw table
  static constexpr int DEFAULT_RATE = 100;
  static constexpr const char* EMPTY = "EMPTY";
  std::string count, value;
  List<GachaDataOption> data;
  FIELDS(GachaData, count, value, data)

  MFormulaValue _countFormula, _valueFormula;
  SortedDict<int, GachaDataOption> _optionTreeMap;
  void Init();                                     // once the groups stand: see GachaControl
  Dict<std::string, float> GetStatistics() const;  // each item's share
};
struct GachaAssetData : AssetData<GachaAssetData> {
  List<GachaData> gachaList;
  FIELDS(GachaAssetData, AssetData, gachaList)
};

struct OddsAssetData : AssetData<OddsAssetData> {
  std::string type, result;
  int count = 0, frequency = 0;
  FIELDS(OddsAssetData, AssetData, type, result, count, frequency)
};

struct RecipeAssetData : AssetData<RecipeAssetData> {
  std::string source;
  int open = 0;
  std::string category, limit;
  List<List<std::string>> goods;  // slots of alternative items
  List<List<int>> count;
  List<List<float>> percent;
  float fixP = 0;
  List<KeyValueData> enrollEvent;  // how it is learned
  FIELDS(RecipeAssetData, AssetData, source, open, category, limit, goods, count, percent, fixP, enrollEvent)
};

struct LootAssetData : AssetData<LootAssetData> {
  Dict<std::string, int> skillMap;
  std::string fix;
  Dict<std::string, int> resultMap;  // drop weights
  std::string anim, plant, source, map;
  FIELDS(LootAssetData, AssetData, skillMap, fix, resultMap, anim, plant, source, map)
};
