/*
 * Fills one row that tells where a thing comes from, and acts on a tap. SetData has to run first:
 * it keeps the kind, the key and, for loot, the map, and OnClick picks its way from these alone. A
 * monster leads to its info popup, while loot, regions and shops ask NavControl for a move and
 * bring up the base scene if that succeeds.
 */
#include "game/items/info/source_item_ui.h"

#include "game/data/config/names.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/items/info/item_info_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/travel/nav_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"

// A COLLECT key may belong to a monster or to loot. Being in the monster sheet decides it, and
// SetData and OnClick both ask here so that label and action agree.
bool SourceItemUI::IsMonster() const { return bool(MonsterAssetData::GetDataWithoutError(_sourceKey)); }

void SourceItemUI::SetData(SOURCE_TYPE type, const std::string& key) {
  _type = type;
  _sourceKey = key;
  // Otherwise a second SetData would keep the map of the loot shown before, and OnClick would go
  // there.
  _mapKey.clear();
  const auto show = [&](const std::string& sprite, const char* title, const char* label, bool canMove = true) {
    thumbnail->sprite = sprite;
    tf_name->text = (*title ? MLocaleManager::Get(title) : "") + MLocaleManager::Get(key);
    tf_move->text = MLocaleManager::Get(label);
    bt_move->SetActive(canMove);
  };
  switch (type) {
    case SOURCE_TYPE::COLLECT:
      if (IsMonster()) return show(ConfigManager::THUMB_NAIL + key, "SOURCE_LOOT", "SOURCE_LOOK");
      if (const auto loot = LootAssetData::GetDataWithoutError(key)) _mapKey = loot->map;
      // Loot without a map has nowhere to go, so its button is hidden.
      return show("ICON_LOOT", "SOURCE_LOOT", "MOVE", !_mapKey.empty());
    case SOURCE_TYPE::RECIPE:
      return show("ICON_RECIPE", "SOURCE_RECIPE", "MOVE");
    case SOURCE_TYPE::REGION:
      // The key "cave:3" gives the icon of "cave"; with no colon, find returns npos and substr
      // takes the whole key.
      return show(ConfigManager::ICON + key.substr(0, key.find(':')), "", "MOVE");
    case SOURCE_TYPE::SHOP:
      return show("ICON_COLLECT_FARM", "", "MOVE");
    default:
      return;
  }
}

void SourceItemUI::OnClick() {
  bool isThere = false;
  if (_type == SOURCE_TYPE::COLLECT && IsMonster()) {
    MUIManager::ClosePopup("MonsterInfoPopupUI");
    OpenByName("MonsterInfoPopupUI.Open(" + _sourceKey + ")");
    return ItemInfoControl::CloseItemPopup();
  }
  if (_type == SOURCE_TYPE::COLLECT && !_mapKey.empty()) {
    const auto map = MapAssetData::GetData(_mapKey);
    isThere = map && NavControl::MoveTo(map->type, _mapKey, NAV_TARGET_TYPE::LOOT, _sourceKey);
  } else if (_type == SOURCE_TYPE::REGION) {
    // "cave:0" splits at 4 into "cave" and "0", a region entered without a target; any other
    // ending aims at an event. With no colon both cuts are held to the size, as substr throws
    // beyond it, and the empty ending counts as an event.
    const size_t colon = std::min(_sourceKey.find(':'), _sourceKey.size());
    const bool isOpen = _sourceKey.substr(std::min(colon + 1, _sourceKey.size())) == "0";
    isThere =
        NavControl::MoveTo(PLACE_TYPE::OPEN, _sourceKey.substr(0, colon),
                           isOpen ? NAV_TARGET_TYPE::NONE : NAV_TARGET_TYPE::EVENT, isOpen ? "" : EXPLORATION_PUBLIC);
  } else if (_type == SOURCE_TYPE::SHOP) {
    isThere = NavControl::MoveTo(PLACE_TYPE::ISLAND, "", NAV_TARGET_TYPE::STRUCTURE, _sourceKey);
  }
  if (isThere) SubSceneControl::ShowBaseScene(true);
}
