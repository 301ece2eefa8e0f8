// What the common screens ask of rooms that build on them. Whoever owns one enters it when his control begins.
#pragma once
#include "engine/app/object.h"
#include "game/data/sheets/asset_items.h"

namespace M {
class MUIItem;
}

struct ScreenNeeds {
  static int64_t (*itemCount)(const std::string& item);                               // that I own
  static void (*addItemCounter)(const Ref<Object>& parent, const std::string& item);  // it shows how many, and follows
  static KeyValueAssetData (*shopCost)(const std::string& product);                   // sub: the item, value: how many
  static std::pair<int, int> (*missionUse)(const std::string& mission);               // its value now, and its limit
  static Lease<MUIItem> (*makeChat)();                                                // its window, hidden
  static Lease<MUIItem> (*makeDuel)();                                                // the display of duels, hidden
  static void (*showQuests)();                                                        // on the head-up display
  static void (*addSources)(const ItemAssetData&, const Ref<Object>& container);  // rows that tell where it is found
};
