// What may be crafted, and how often at once. The server does it.
#pragma once
#include <set>

#include "engine/base/value.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/assets/sheet.h"
#include "lib/net/answer.h"

class GoodsChoice;
struct ChangeableItemData;
struct RecipeAssetData;

struct CraftResultData {
  enum RESULT : int { SUCCESS, FAIL, SPOIL };
  List<RESULT> result;  // of each try
  bool isGreat = false;
  std::string craft;  // the recipe
  int exp = 0;
  Ptr<ChangeableItemData> resultItem;
  NAMES(RESULT, SUCCESS, FAIL, SPOIL)
  FIELDS(CraftResultData, result, isGreat, craft, exp, resultItem)
};

struct CraftControl {
  static void Init();
  static void Dispose() {}
  static std::set<std::string, std::less<>> Kinds();  // that there are recipes for
  // The limit allows one more, and there is material for so many, whichever it may be made of.
  static bool IsCraftable(const RecipeAssetData&, int count = 1);
  static int GetMaxCraftCount(const RecipeAssetData&, const List<GoodsChoice>& chosen);  // at least 1
  static bool IsWithinLimit(const RecipeAssetData&, int count);
  static void Craft(const std::string& recipeKey, int count, const List<int>& indexList,
                    Callback<JSONResponse&> callback);
  static std::optional<KeyValueData> GetModAbility(const KeyValueData&, int mod);  // `mod` per cent of it
};
