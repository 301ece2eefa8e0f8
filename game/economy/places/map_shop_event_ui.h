// The one thing that a region's stand gives away or sells, a few times a day.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

class InventoryItemCell;
struct ShopAssetData;

class MapShopEventUI : public MUIItem {
 public:
  static constexpr const char* MAP = "MAP_";  // before the region: the product
  Ref<Text> tf_title, tf_cost, tf_leftTime;
  Ref<InventoryItemCell> rewardCell;
  Ref<Object> infoGO, coinGO;
  void SetData(const std::string& region), OnClickBuy(), OnClickClose();
  FIELDS(MapShopEventUI, MUIItem, tf_title, tf_cost, tf_leftTime, rewardCell, infoGO, coinGO)
  METHODS(MapShopEventUI, OnClickBuy, OnClickClose)

 private:
  void Tick();
  double settled = 0;      // when the price is one that has been seen
  Ptr<ShopAssetData> row;  // none: nothing is sold here
};
