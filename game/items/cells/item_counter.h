// How many I own of something, always up to date.
#pragma once
#include "engine/base/value.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct ItemAssetData;

class ItemCounter : public MUIItem {
 public:
  Ref<Image> icon;
  Ref<Text> tf_value;
  std::string itemKey;  // a template may name it
  bool setItemSize = false;
  Vec2 itemSize{0};  // of the icon
  void SetData(const std::string& itemKey), Refresh();
  void Created() override;
  void Activated() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(ItemCounter, MUIItem, icon, tf_value, itemKey, setItemSize, itemSize)

 private:
  Ptr<ItemAssetData> _itemAssetData;
};

struct ItemCountCell : MUIItem {
  Ref<ItemCounter> itemCounter;
  void SetData(const std::string& itemKey) { itemCounter->SetData(itemKey); }
  FIELDS(ItemCountCell, MUIItem, itemCounter)
};
