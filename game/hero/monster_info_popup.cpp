/*
 * Fills a popup about one kind of monster. Open checks the key and shows the popup, SetData fills
 * what depends on the kind alone, and Refresh fills skills, abilities and loot, again whenever the
 * exploration data reports a change. Refresh reads monsterAssetData, so SetData has to store it
 * first.
 */
#include "game/hero/monster_info_popup.h"

#include "game/battle/skills/skill_popups.h"
#include "game/character/actors/character_ui.h"
#include "game/character/states/state_icons.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_skills.h"
#include "game/items/cells/small_item_ui.h"
#include "game/world/maps/info_control.h"
#include "lib/app/locale_manager.h"

void MonsterInfoPopupUI::Open(const std::string& monsterKey) {
  // A key without a record opens nothing. SetData relies on this, as it uses the record without a
  // check.
  if (!MonsterAssetData::GetData(monsterKey)) return;
  if (auto popup = MUIManager::ShowPopup<MonsterInfoPopupUI>("Prefab/Common/MonsterInfoPopupUI"))
    popup->SetData(monsterKey);
}

void MonsterInfoPopupUI::SetData(const std::string& monsterKey) {
  monsterAssetData = MonsterAssetData::GetData(monsterKey);
  tf_name->text = MLocaleManager::Get(monsterKey);
  RegistRefreshableData(DataControl::MyLoadData->explorationSetData);
  // Without this, the tags of the monster shown before would stay beside the new ones.
  MUtilTransform::RecycleAllChildTransform(tagContainer);
  // For a tag "ICE" the text is "#" followed by the translation of "TAG_ICE".
  for (auto& tag : monsterAssetData->tag)
    if (auto made = MObjectPool::Spawn<Text>("Prefab/ItemInfo/ItemTag", tagContainer))
      made->text = TAG_CHAR + MLocaleManager::Get("TAG_" + tag);
  characterViewerUI->SetData(CharacterUI::MONSTER, monsterKey);
  characterViewerUI->object->SetScale(Vec3(monsterAssetData->type == "BOSS" ? bossSize : figureSize));
  MUtilTransform::RecycleAllChildTransform(stateContainer);
  for (auto& state : monsterAssetData->stateList) StateListItemUI::Create(stateContainer, state, 0);
  Refresh();
  scrollRect->SetShare({0, 1});
}

void MonsterInfoPopupUI::Refresh() {
  CharacterSkillInfoUI::List(SkillControl::CreateSkillMap(monsterAssetData->skillMap), skillContainer);
  characterAbilityContainerUI->SetData(nullptr);  // nobody has measured it
  // Refresh may run many times for one monster, so the old cells go before the loot is listed
  // again.
  MUtilTransform::RecycleAllChildTransform(collectableContainer);
  for (auto& [item, chance] : InfoControl::GetLootableItemDic(monsterAssetData->key))
    if (auto cell = MObjectPool::Spawn<SmallItemUI>("Prefab/ItemInfo/SmallItemUI", collectableContainer))
      cell->SetData(item, 0);
}
