// How much I have of a currency, always up to date, or a fixed price.
#pragma once
#include "engine/ui/draw.h"
#include "game/data/records/inventory_data.h"
#include "lib/ui/mui_item.h"

struct PropertyItemUI : MUIItem {
  PROPERTY_TYPE type = PROPERTY_TYPE::NONE;
  Ref<Image> icon;  // a template may lack it
  Ref<Text> tf_value;
  void SetData(PROPERTY_TYPE), SetData(const std::string& name), SetData(const KeyValueData& price);
  void Refresh();
  void Created() override;
  void Activated() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(PropertyItemUI, MUIItem, type, icon, tf_value)
};
