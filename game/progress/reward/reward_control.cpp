/*
 * Collects gains between a start and an end mark, shows them in one window, and sends won items
 * flying to a character. Recorded commands drive it: REWARD_START opens the list, ADD_ITEM and
 * ADD_ITEMS fill the inventory and the list, and REWARD_END shows what has gathered. The list and
 * its flag are static, so there is one collection at a time.
 */
#include "game/progress/reward/reward_control.h"

#include "game/character/actors/character.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/items/inventory/inventory_control.h"
#include "game/items/motion/rigid_item_control.h"
#include "game/progress/reward/reward_popups.h"
#include "game/progress/reward/reward_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/net/records/record_player.h"
#include "lib/ui/mui_manager.h"

constinit List<KeyValueData> RewardControl::RewardList;
constinit bool RewardControl::IsCollectRewardList = false;

void RewardControl::RewardStart() {
  IsCollectRewardList = true;
  // The end leaves the list filled, so this is where old gains are dropped.
  RewardList.clear();
}
void RewardControl::AddReward(const std::string& sub, int count) {
  // Outside the two marks the gain is skipped here; the inventory has been told separately.
  if (IsCollectRewardList) RewardList.push_back({RewardUI::ADD_ITEM, sub, count});
}
void RewardControl::AddReward(const Dict<std::string, int>& addItems) {
  for (auto& [item, count] : addItems) AddReward(item, count);
}
void RewardControl::RewardEnd() {
  IsCollectRewardList = false;
  // A collection without gains opens no window.
  if (!RewardList.empty()) RewardUI::Create(RewardList);
}

void RewardControl::RewardItem(Character& character, const Dict<std::string, int>& itemDic) {
  // The items fly to what the character is acting on, or to the character itself when there is
  // nothing.
  const Ref<Object> target = character.ActionTarget ? character.ActionTarget : character.object;
  RigidItemControl::AddRigidItemMotion(itemDic, GetItemSpawnPosition(character), Lease<Object>(target), Vec3(0),
                                       MinoControl::IsMyCharacter(*character.characterData));
}

Vec3 RewardControl::GetItemSpawnPosition(const Character& sender) {
  constexpr float height = 1.5f;
  const auto spot = TargetControl::SelectedSpotObject();
  // Just my own character draws items from the selected spot, and just while the spot's scene is
  // current; others may be winning things elsewhere at the same moment. A spot at (2, 0, 5) gives
  // (2, 1.5, 5).
  if (spot && SubSceneControl::CurrentMode() == SCENE_MODE::SPOT_EVENT &&
      MinoControl::IsMyCharacter(*sender.characterData))
    return spot->object->Pos() + Vec3(0, height, 0);
  // The offset is in the character's own space, so it turns with the character.
  return sender.object->ToWorld({0, height, -1});  // in front of it, as the camera looks
}

void RewardControl::RegisterRecords() {
  CommandRecordPlayer::Register("REWARD_START", [](auto&, auto&) { RewardStart(); });
  CommandRecordPlayer::Register("ADD_ITEM", [](auto&, auto& item) {
    // The inventory is told whether or not a collection is running, so an item outside the marks
    // still arrives, without a window.
    InventoryControl::AddedItem(item.sub, item.GetValue());
    AddReward(item.sub, item.GetValue());
  });
  CommandRecordPlayer::Register("ADD_ITEMS", [](auto&, auto& item) {
    Dict<std::string, int> items;
    // A record without data leaves the list empty, and the two calls below then have nothing to
    // add.
    if (item.data) FromJson(items, *item.data);
    InventoryControl::AddedItems(items);
    AddReward(items);
  });
  CommandRecordPlayer::Register("COLLECT_RESULT", [](auto& player, auto& item) {
    // Without a sender there is nobody for the items to fly to, and the record is passed over.
    if (auto sender = player.template Sender<Character>())
      RewardItem(*sender, item.template GetValue<Dict<std::string, int>>("items"));
  });
  CommandRecordPlayer::Register("BOSS_REWARD", [](auto&, auto& item) {
    if (auto popup = MUIManager::ShowPopup<BossRewardUI>())
      popup->SetData(item.template GetValue<BossRewardUI::Rewards>("reward"));
  });
  CommandRecordPlayer::Register("REWARD_END", [](auto&, auto&) { RewardEnd(); });
}
