// What a recipe makes, and what it takes.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "game/items/cells/goods_choice.h"
#include "lib/ui/mui_item.h"

class InventoryItemCell;
struct RecipeAssetData;

class CraftRecipeCell : public MUIItem {
 public:
  using Handler = Callback<Lease<CraftRecipeCell>>;
  Ref<InventoryItemCell> itemCell;
  Ref<Text> tf_name, tf_limit;
  Ref<Object> alarmGO, selectGO;
  void SetData(const Ptr<RecipeAssetData>&, Handler onClickCell), Refresh(), SetSelect(bool), OnClickCell();
  const Ptr<RecipeAssetData>& recipeAssetData() const { return _recipe; }
  FIELDS(CraftRecipeCell, MUIItem, itemCell, tf_name, tf_limit, alarmGO, selectGO)
  METHODS(CraftRecipeCell, OnClickCell)

 private:
  void OnClickItem(Lease<InventoryItemCell>) { OnClickCell(); }
  Ptr<RecipeAssetData> _recipe;
  Handler _onClickCell;
};

class CraftGoodsCell : public MUIItem {  // one material, which may have alternatives
 public:
  using Handler = Callback<Lease<CraftGoodsCell>>;
  Ref<InventoryItemCell> inventoryItemCell;
  Ref<Text> tf_name, tf_save, tf_other;  // how many I own; what would do, too
  Ref<Object> swapGO;
  Color lessColor, enoughColor;
  void SetData(const RecipeAssetData&, int recipeIndex, Handler onSwap);  // then SetCount
  void SetCount(int count), Refresh(), OnClickSwap();
  const GoodsChoice& Choice() const { return _goods; }
  float SelectedPercent() const;  // that it adds to the chance of all tries
  bool IsEnable() const { return _goods.IsEnough(_count); }
  FIELDS(CraftGoodsCell, MUIItem, inventoryItemCell, tf_name, tf_save, tf_other, swapGO, lessColor, enoughColor)
  METHODS(CraftGoodsCell, OnClickSwap)

 private:
  GoodsChoice _goods;
  List<float> _percents;
  int _count = 1;
  Handler _onSwap;
};
