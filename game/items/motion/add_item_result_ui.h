// A new decoration, shown with what it gives.
#pragma once
#include "engine/ui/draw.h"
#include "game/items/inventory/inven_item_data.h"
#include "lib/ui/mui_item.h"

struct ModelViewerUI;

class AddItemResultUI : public MUIItem {
 public:
  Ref<Object> greatParticleGO, abilityContainer, abilityContent, buttonContainer;
  Ref<Text> tf_success, tf_grade, tf_itemName, tf_close;
  Ref<ModelViewerUI> modelViewerUI;
  void SetData(const ItemAssetData&), SetData(const Ptr<ChangeableItemData>&);
  void OnBack() override;  // the next one waits behind it
  FIELDS(AddItemResultUI, MUIItem, greatParticleGO, abilityContainer, abilityContent, buttonContainer, tf_success,
         tf_grade, tf_itemName, tf_close, modelViewerUI)
};
