// What rows of keys and values come to for my character, in words.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"

struct ChatData;
struct EffectValueSetData;
struct KeyValueAssetData;

struct KeyValueDataControl {
  static int GetValue(std::string_view type, const List<KeyValueData>&);  // the sum of all rows of that type
  static KeyValueAssetData ToKeyValueAssetData(const KeyValueData&);
  // A line for each type, in the order of the rows: what happens, to what, by how much.
  static Dict<std::string, Ptr<ChatData>> ToChatDataDic(const List<KeyValueAssetData>&, const Ptr<EffectValueSetData>&);
  // Of an amount that may depend on a stat: "100", "STR:ORI", "STR:MOD:MUL:0.5".
  static std::string ToValueString(const KeyValueAssetData&, const Ptr<EffectValueSetData>&);
};
