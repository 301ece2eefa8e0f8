// The recipes of one kind: choose, see what it takes, make it.
#pragma once
#include "engine/app/tween.h"
#include "engine/base/value.h"
#include "game/game.h"
#include "game/items/craft/craft_cells.h"
#include "game/items/info/gear_change.h"
#include "lib/net/answer.h"
#include "lib/ui/widgets/cells.h"

class CraftItemUI : public MUIItem {
 public:
  enum PERCENT_TYPE { FIX, PERCENT };  // several tries, or one whose chance is bought
  Ref<Object> recipeContainer, goodsContainer, effectContainer;
  Ref<Text> tf_category, tf_name, tf_timeLimit, tf_countLimit, tf_percent, tf_percent2, tf_count;
  Ref<Object> TimeLimitGO, CountLimitGO, warningGO, percentGO, countGO, stopGO;
  Ref<InventoryItemCell> resultItemCell;
  Ref<Image> processGauge, bt_craft;
  Ref<GearChange> change;
  std::string successEffect, failEffect;  // templates

  void SetData(const std::string& craftType);
  void SetData(const Ptr<RecipeAssetData>&);  // chooses it, if it is on this page
  void Refresh();
  void OnClickRecipeCellHandler(Lease<CraftRecipeCell>), OnSwapHandler(Lease<CraftGoodsCell>);
  void OnClickCountPlus(), OnClickCountMinus(), OnClickCountMin(), OnClickCountMax();
  void OnClickPercentPlus(), OnClickPercentMinus(), OnClickCraft(), OnClickStop();
  void Missed() override { Refresh(); }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { RefreshNumbers(); }
  void RefreshLocale() override {
    if (object->Active()) Refresh();  // not in the pool
  }
  void Activated() override, Deactivated() override;
  FIELDS(CraftItemUI, MUIItem, recipeContainer, goodsContainer, effectContainer, tf_category, tf_name, tf_timeLimit,
         tf_countLimit, tf_percent, tf_percent2, tf_count, TimeLimitGO, CountLimitGO, warningGO, percentGO, countGO,
         stopGO, resultItemCell, processGauge, bt_craft, change, successEffect, failEffect)
  METHODS(CraftItemUI, OnClickCountPlus, OnClickCountMinus, OnClickCountMin, OnClickCountMax, OnClickPercentPlus,
          OnClickPercentMinus, OnClickCraft, OnClickStop)

 private:
  void RefreshNumbers(), RefreshSelectedRecipeGoods(), FillGoods(const Ptr<RecipeAssetData>&);
  void RefreshGoodsCount(), SetCount(int);
  void RefreshSelectedRecipeInfo(), ShowLimit(), TimeHandler();
  void Send(), CraftHandler(JSONResponse&), EndProcess();
  std::string Limit() const;  // the mission that counts what is made
  int MaxCount() const;
  float Percent() const;
  std::string Refusal() const;  // why it can't be made now; empty: it can

  std::string _craftType;
  Cells<CraftRecipeCell> _recipes;
  List<Lease<CraftGoodsCell>> _goods;
  Ptr<RecipeAssetData> _goodsOf;  // whose alternatives were chosen there
  Ptr<RecipeAssetData> _recipe;   // the chosen one, also when the list is made anew
  int _count = 1;
  Ptr<Tween> _craftTweener;  // while it runs nothing is spent yet
};
