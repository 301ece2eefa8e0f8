// Products, draws, recipes and loot.
#pragma once
#include "game/data/sheets/asset_common.h"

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

struct GachaDataOption {
  std::string key, type, tag;
  std::optional<int> tier;
  std::string grade;
  int rate = 100;
  std::string count;
  FIELDS(GachaDataOption, key, type, tag, tier, grade, rate, count)
};
struct GachaData {  // one draw table
  std::string count, value;
  List<GachaDataOption> data;
  FIELDS(GachaData, count, value, data)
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
