// What items ask of the rooms that build on them. While one is empty, its button is hidden.
#pragma once
#include "game/items/inventory/inven_item_data.h"

struct ItemNeeds {
  static List<Dict<std::string, float>> (*boxContents)(const std::string& gacha);  // tables: item → its chance
  static void (*showBoxOdds)(const std::string& gacha, bool isGacha);
  static void (*showInExchange)(const Ptr<InvenItemData>&);  // where others sell it
  static bool (*canBuy)(const std::string& product);         // not as often as its limit says
  static void (*buy)(const std::string& product, Callback<> bought);
};
