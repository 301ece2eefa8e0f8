// A bag with its preset and stats, without the game around them. Its things are those of this file.
#pragma once
#include <boost/json.hpp>

#include "game/character/stats/effect_value_control.h"
#include "game/data/data_control.h"
#include "game/data/item_index.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/inventory/inventory_control.h"
#include "game/items/inventory/preset_control.h"
#include "lib/core/model_control.h"
#include "lib/ui/alarm_control.h"
#include "tests/game/ui/screens.h"

// Derived tests change the models through the static helpers below, which send the same kind of
// JSON patch to a named field, and then read the outcome from the controls, from Stat or from
// logged.
class Bag : public ScreensOfGame {
 protected:
  // Filled only after the constructor has run its Init calls, so what those log isn't in here. The
  // level is dropped.
  List<std::string> logged;

  Bag() {
    // The rows differ in what they lack: GOLD and AIR have no grade, HERB has no tag, and POTION
    // has two tags in one text. They are set before the index and the controls are started.
    ItemAssetData::SetData(boost::json::parse(R"([
{"key":"GOLD","category":"PROPERTY","type":"PROPERTY"},
{"key":"WOOD","category":"MATERIAL","type":"MATERIAL","grade":"COMMON","tag":"FUEL"},
{"key":"POTION","category":"ITEM","type":"POTION","grade":"RARE","tag":"USE,FOOD","ability":[{"type":"ADD_HP","value":50}]},
{"key":"BOX","category":"ITEM","type":"BOX","grade":"COMMON","tag":"USE"},
{"key":"HERB","category":"ITEM","type":"HERB","grade":"COMMON"},
{"key":"AIR","category":"UNLIMIT","type":"AIR","tag":"FOOD"},
{"key":"SWORD","category":"EQUIP","type":"WEAPON","grade":"COMMON","ability":[{"type":"SET_EFFECT","sub":"ATTACK:ADD"}],
 "reinforce":[[10,12,15]],"reinforceAbilityLevel":[2],"reinforceAbility":["CRIT:ADD:1"]},
{"key":"WAND","category":"EQUIP","type":"WEAPON","grade":"RARE","ability":[{"type":"SET_SKILL","sub":"SLASH","value":1},
 {"type":"SET_EFFECT","sub":"ATTACK:ADD"}],"reinforce":[[8,9]]},
{"key":"RING","category":"EQUIP","type":"RING","grade":"COMMON","ability":[{"type":"SET_EFFECT","sub":"MAX_HP:ADD:10"}]},
{"key":"CROWN","category":"EQUIP","type":"RING","grade":"LEGEND","ability":[{"type":"SET_EFFECT","sub":"ARMOR:ADD:1"}]},
{"key":"CHAIR","category":"DECO","type":"CHAIR","grade":"COMMON"}])")
                               .as_array(),
                           1);
    ItemIndex::Build();
    AlarmControl::Init();
    EffectValueControl::Init();
    DataControl::Init();
    InventoryControl::Init();
    PresetControl::Init();
    // The sink holds a pointer to this object, so the destructor has to take it back.
    LogTo([this](Level, std::string_view line) { logged.emplace_back(line); });
  }
  ~Bag() override {
    // Comes first, so that nothing logged while the controls are disposed of, or later, reaches a
    // list about to vanish.
    LogTo({});
    PresetControl::Dispose();
    DataControl::Dispose();
    AlarmControl::Dispose();
  }

  static boost::json::value Json(std::string_view text) { return boost::json::parse(text); }
  static void Patch(const char* model, const char* field, std::string_view entries) {
    Dict<std::string, boost::json::value> all;
    FromText(all, entries);
    ModelControl::UpdateDictionary(model, field, all);
  }
  static void Stacks(std::string_view entries) { Patch("InventoryData", "data", entries); }
  // The id is written twice, as the key of the entry and as a field within it. All arguments are
  // pasted in unescaped, so addition has to be valid JSON and the others free of quotes.
  static void Gear(const std::string& id, const std::string& key, int lv = 0, const std::string& addition = "{}") {
    Patch("InventoryData", "changeableItemDic",
          R"({")" + id + R"(":{"id":")" + id + R"(","key":")" + key + R"(","lv":)" + std::to_string(lv) +
              R"(,"addition":)" + addition + "}}");
  }
  // The object with @N takes the place of the item and marks the entry as gone.
  static void Lose(const std::string& id) {
    Patch("InventoryData", "changeableItemDic", "{\"" + id + "\":{\"@N\":\"\"}}");
  }
  // An empty id empties the slot, with the same mark that Lose uses.
  static void Wear(const std::string& slot, const std::string& id) {
    Patch("Preset", "equip", "{\"" + slot + "\":" + (id.empty() ? "{\"@N\":\"\"}" : "\"" + id + "\"") + "}");
  }
  static int Stat(const char* stat) { return EffectValueControl::GetAppliedValueToInt(stat); }
};
