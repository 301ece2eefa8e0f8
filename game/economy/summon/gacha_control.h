// What a random box may hold. The server draws; the client shows how likely each thing is.
#pragma once
#include "game/data/sheets/asset_economy.h"

struct ItemAssetData;

class GachaControl {
 public:
  using Group = GachaGroup;
  using Items = SortedDict<int, Ptr<ItemAssetData>>;  // by running totals of their weights
  static constexpr const char* ALL = Group::ALL;

  static void Prepare();  // the groups, then each box of the sheet
  static void GenerateGroupData();
  static const Items* GetGroupTreeMap(const Group&);  // none: nothing belongs to it
  static List<Dict<std::string, float>> GetGachaStatistics(
      const std::string& key);  // for each entry, each item's share

 private:
  static SortedDict<Group, Items> _groupTreeMap;
};
