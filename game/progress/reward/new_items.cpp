// Things that I have for the first time, shown one after the other.
#include <deque>

#include "game/items/motion/add_item_result_ui.h"
#include "game/progress/reward/reward_control.h"
#include "lib/ui/mui_manager.h"

namespace {

std::deque<Ptr<ItemAssetData>> newItems;
constinit Lease<AddItemResultUI> newItem;

void ShowNextItem() {
  if (newItems.empty()) return;
  newItem = MUIManager::AddAbsoluteUI<AddItemResultUI>();
  if (newItem) newItem->SetData(*newItems.front());
  newItems.pop_front();
}

}

void RewardControl::ShowAddItemResultUI(const Ptr<ItemAssetData>& row) {
  if (!newItem) newItems.clear();  // of whoever played before
  newItems.push_back(row);
  if (!newItem) ShowNextItem();
}
void RewardControl::CloseAddItemResultUI() {
  if (auto open = std::exchange(newItem, nullptr)) open->Close();
  ShowNextItem();
}
