/*
 * Fills the panel for a gained item with its name, grade, abilities and model, then lets two
 * blocks grow in one after the other. Both SetData forms meet in the one that takes an item
 * record.
 */
#include "game/items/motion/add_item_result_ui.h"

#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/info/item_info_control.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/progress/reward/reward_control.h"
#include "lib/app/locale_manager.h"

void AddItemResultUI::OnBack() { RewardControl::CloseAddItemResultUI(); }

// The shared path needs an item record, so a temporary one is built that carries just the key.
void AddItemResultUI::SetData(const ItemAssetData& row) {
  auto item = Make<ChangeableItemData>();
  item->key = row.key;
  SetData(item);
}

void AddItemResultUI::SetData(const Ptr<ChangeableItemData>& item) {
  const auto row = ItemAssetData::GetData(item->key);
  if (!row) return;
  const InvenItemData shown(item);
  tf_close->text = MLocaleManager::Get("CLOSE");
  tf_itemName->text = ItemInfoControl::GetItemName(shown);
  ItemInfoControl::SetItemGradeText(*row, tf_grade);
  ItemInfoControl::SetAbilityUI(shown, abilityContent);
  modelViewerUI->object->SetActive(true);
  modelViewerUI->SetData(*row);
  modelViewerUI->ShowImmediate();
  // The number is the delay: the abilities grow from 0.3 s to 0.5 s, the buttons from 0.6 s to 0.8
  // s.
  const std::pair<Ref<Object>, float> blocks[] = {{abilityContainer, 0.3f}, {buttonContainer, 0.6f}};
  for (auto& [block, delay] : blocks) {
    block->SetScale(Vec3(0));
    ScaleTo(block, Vec3(1), {.seconds = 0.2f, .delay = delay, .ease = Ease::outQuart});
  }
}
