/*
 * Fills the blocks that describe an item or a skill, and the list of ways to get an item. A block
 * shows if the caller wants it and that kind of thing has it; abilities and sources are built only
 * when they are wanted. SetSourceUI joins the indexes of ItemInfoControl with the recipe and
 * mission tables and makes an ItemSourceCell of each find, which later leads the player there.
 * ItemSourcePopup starts from the same list and slips the foes that drop the item in behind its
 * maps.
 */
#include "game/items/info/item_information.h"

#include "game/data/config/names.h"
#include "game/data/item_index.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/economy/shop/property_item_ui.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/craft/craft_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/items/info/source_item_ui.h"
#include "game/progress/quest/quest_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/maps/info_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/transform.h"
#include "lib/ui/lock_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/scrolling.h"

using Info = ItemInfoControl;

// ---------------------------------------------------------------- blocks

void ItemInformation::ShowBlocks(int wanted, int known) {
  const std::pair<Ref<Object>, int> all[] = {{tagGO, Info::TAG},
                                             {descriptionGO, Info::DESCRIPTION},
                                             {effectGO, Info::EFFECT},
                                             {sourceGO, Info::SOURCE},
                                             {regionGO, Info::REGION}};
  // Both masks have to hold the block's bit. For a single thing `known` is 1 + 2 + 4 = 7: of a
  // wanted 15 the effect stays, as 15 & 7 & 4 = 4, and the source goes, as 15 & 7 & 8 = 0.
  for (auto& [block, type] : all) block->SetActive(wanted & known & type);
}

// Decorations all share one description; other things have their own, found by key.
void ItemInformation::ShowText(const ItemAssetData& item) {
  tf_description->text =
      MLocaleManager::Get(item.category == DECO ? DECO_DESCRIPTION : item.key + ConfigManager::DESCRIPTION);
  // Done even for an item without tags, or those of the last one would still stand there.
  MUtilTransform::RecycleAllChildTransform(tagTransform);
  if (const auto* tags = ItemIndex::ItemTagDic.Find(item.key))
    for (const std::string& word : *tags)
      if (const auto tag = MObjectPool::Spawn<Text>("Prefab/ItemInfo/ItemTag", tagTransform))
        tag->text = TAG_CHAR + MLocaleManager::Get(ConfigManager::TAG + word);
}

void ItemInformation::SetData(const InvenItemData& row, int types) {
  const auto& item = row.itemAssetData();
  if (!item) return;
  // A stack has nothing of its own to tell, so the sheet speaks for it, and that way can show
  // sources, too. A single thing hands over its row instead, for abilities that may differ from
  // the sheet's.
  if (row.itemType == ITEM_SAVE_TYPE::STACKABLE) return SetData(*item, types);
  ShowBlocks(types, Info::TAG | Info::DESCRIPTION | Info::EFFECT);
  ShowText(*item);
  if (types & Info::EFFECT) Info::SetAbilityUI(row, effectTransform);
}
void ItemInformation::SetData(const ItemAssetData& item, int types) {
  // All bits are set, so what is wanted alone decides.
  ShowBlocks(types, ~0);
  ShowText(item);
  if (types & Info::EFFECT) Info::SetAbilityUI(item, effectTransform);
  if (types & Info::SOURCE) Info::SetSourceUI(item, sourceTransform);
}
void ItemInformation::SetData(const MinoSkillAssetData& skill, int types) {
  ShowBlocks(types, Info::DESCRIPTION | Info::EFFECT);
  tf_description->text = MLocaleManager::Get(skill.key + ConfigManager::DESCRIPTION);
  if (types & Info::EFFECT) Info::SetAbilityUI(skill, effectTransform);
}

void ItemInfoControl::SetInfoContents(const ItemAssetData& item, const Ref<Object>& container, int types) {
  MUtilTransform::RecycleAllChildTransform(container);
  if (auto panel = MObjectPool::Spawn<ItemInformation>("Prefab/ItemInfo/ItemInformation", container))
    panel->SetData(item, types);
}

// ---------------------------------------------------------------- where it is found

namespace {

// Rewards lie in steps, and one find in any step is enough.
bool Gives(const MissionAssetData& mission, const std::string& item) {
  for (auto& step : mission.rewards)
    for (const KeyValueData& reward : step)
      if (reward.sub == item) return true;
  return false;
}

constexpr size_t mostFoes = 4;  // nobody needs to know of more

// Keys without a map are dropped. Maps that sort alike keep the order in which they came, as a
// multimap adds equals at the end.
List<std::string> FromTheNearestOn(const List<std::string>& maps) {
  // This one first, then the world map's lands, which stand in groups, then by the strength one needs there.
  std::multimap<std::tuple<bool, bool, int>, std::string> sorted;
  const auto& here = PlaceControl::CurrentMapAssetData;
  for (auto& key : maps)
    if (const auto map = MapAssetData::GetData(key))
      sorted.emplace(std::tuple(map != here, map->group.empty(), map->recommend), key);
  List<std::string> nearest;
  for (auto& [distance, key] : sorted) nearest.push_back(key);
  return nearest;
}

List<std::string> FoesWith(const std::string& item) {  // those of this place first
  List<std::string> foes;
  const auto add = [&](const std::string& foe) {
    // The cheap questions come first: once four foes are found, no more loot is looked up. The
    // check for doubles is needed because the search through all monsters meets those of this
    // place again.
    if (foes.size() < mostFoes && !std::ranges::count(foes, foe) && InfoControl::GetLootableItemDic(foe).Has(item))
      foes.push_back(foe);
  };
  const auto& here = PlaceControl::CurrentMapAssetData;
  if (const auto* near = here ? InfoControl::GetMonsterListFromMap(*here) : nullptr)
    for (auto& spot : *near)
      if (MonsterAssetData::GetDataWithoutError(spot)) add(spot);  // rocks stand there, too
  for (auto [key, monster] : MonsterAssetData::dataDic) add(key);
  return foes;
}

std::string ShopPageOf(const List<std::string>& places) {  // that sells it, the one for gold first
  // The order of the pairs is the order of preference, not that of the places: with CASH_1 and
  // PRODUCT_2 the page is PRODUCT. It is also the answer when no beginning fits.
  for (auto& [place, page] : {std::pair("PRODUCT_", "PRODUCT"), {"CASH_", "RECHARGE"}, {"PREMIUM_", "PREMIUM"}})
    if (std::ranges::any_of(places, [&](auto& name) { return name.starts_with(place); })) return page;
  return "PRODUCT";
}

}

void ItemInfoControl::SetSourceUI(const ItemAssetData& item, const Ref<Object>& parent) {  // the nearest ways first
  MUtilTransform::RecycleAllChildTransform(parent);
  const auto add = [&](SOURCE_TYPE type, const std::string& sub, const std::string& key = {}) {
    if (auto row = MUIManager::Spawn<ItemSourceCell>(parent)) row->SetData(type, sub, key);
  };
  const auto addAll = [&](SOURCE_TYPE type, const Sources& sources) {
    if (const auto* found = sources.Find(item.key))
      for (const std::string& sub : *found) add(type, sub);
  };
  // Map rows carry the item's key as well, so that a tap can tell what is looked for on that map.
  if (const auto* found = ItemMapSourceDic.Find(item.key))
    for (auto& map : FromTheNearestOn(*found)) add(SOURCE_TYPE::MAP, map, item.key);
  addAll(SOURCE_TYPE::DUNGEON, ItemDungeonSourceDic);
  // One row, however many products hold the item.
  if (const auto* places = ItemShopSourceDic.Find(item.key)) add(SOURCE_TYPE::SHOP, ShopPageOf(*places));
  // Recipes are found by the key of what they make.
  if (const auto recipe = RecipeAssetData::GetDataWithoutError(item.key))
    add(SOURCE_TYPE::RECIPE, recipe->category, recipe->key);
  bool isDaily = false;
  for (auto [key, mission] : MissionAssetData::dataDic) {
    // Achievements get a row each, while daily missions only raise a flag. Their one row waits
    // until the boxes are listed, and so ends the list.
    if (!Gives(*mission, item.key)) continue;
    if (mission->type == "ACHIEVEMENT") add(SOURCE_TYPE::ACHIEVEMENT, key);
    isDaily |= mission->type == "DAILY";
  }
  addAll(SOURCE_TYPE::BOX, ItemBoxSourceDic);
  if (isDaily) add(SOURCE_TYPE::MISSION, "DAILY");  // one row tells of all
}

std::string ItemSourceCell::GetMapName(const std::string& mapKey) {
  const auto map = MapAssetData::GetData(mapKey);
  using enum PLACE_TYPE;
  // These kinds of map add the name of their channel after a space. A key without a map gives just
  // its own text.
  const bool isNamed = map && (map->type == OPEN_PVP || map->type == OPEN_BOSS_PVP || map->type == TIME_PVP);
  return MLocaleManager::Get(mapKey) + (isNamed ? " " + MLocaleManager::Get(map->channelName) : "");
}

// What names the row differs: some kinds by what `_sub` refers to, others by the kind alone, so a
// shop row reads the text of SOURCE_SHOP whatever its page. A daily row asks for EVENT_DAILY.
std::string ItemSourceCell::Title() const {
  const std::string type(NameOf(_type));
  switch (_type) {
    case SOURCE_TYPE::MAP:
      return GetMapName(_sub);
    case SOURCE_TYPE::DUNGEON:
    case SOURCE_TYPE::BOX:
      return MLocaleManager::Get(_sub);
    case SOURCE_TYPE::ACHIEVEMENT:
      return MLocaleManager::Get(type) + " : " + MLocaleManager::Get(_sub);
    case SOURCE_TYPE::MISSION:
      return MLocaleManager::Get("EVENT_" + _sub);
    case SOURCE_TYPE::RECIPE:
    case SOURCE_TYPE::SHOP:
      return MLocaleManager::Get("SOURCE_" + type);
    case SOURCE_TYPE::COLLECT:
    case SOURCE_TYPE::REGION:
      return MLocaleManager::Get("SOURCE_" + _sub);
  }
  return {};
}

void ItemSourceCell::SetData(SOURCE_TYPE type, const std::string& sub, const std::string& key) {
  _type = type;
  _sub = sub;
  _key = key;
  // A box shows its own picture and has no way to go; the other kinds show the icon of their kind
  // and a button.
  const bool isBox = type == SOURCE_TYPE::BOX;
  icon->sprite = isBox ? ConfigManager::THUMB_NAIL + sub : ConfigManager::ICON + std::string(NameOf(type));
  bt_move->SetActive(!isBox);
  // Comes after the three fields are set, because Title reads them.
  tf_source->text = Title();
}

void ItemSourceCell::OnClickMove() {
  // Kinds without an entry are open to everybody. The level itself is enough: with 20 in the list,
  // 19 is refused and 20 goes through.
  const int* level = lockDic.Find(std::string(NameOf(_type)));
  if (level && LockControl::GetValue("LEVEL") < *level)
    return void(DisappearAlertUI::Create(Format(MLocaleManager::Get("LOCK_LEVEL"), *level)));
  const std::string sub = _sub, key = _key;  // what opens may close the popup that holds this row
  const SOURCE_TYPE type = _type;
  Info::LeavePopups();
  switch (type) {
    case SOURCE_TYPE::MAP:
      return QuestControl::ShowSource(sub, key);
    case SOURCE_TYPE::DUNGEON:
      return OpenByName("DungeonUI.SetUI(LEVEL)");
    case SOURCE_TYPE::ACHIEVEMENT:
      return OpenByName("AchieveUI.SetUI(ACHIEVE)");
    case SOURCE_TYPE::MISSION:
      return SubSceneControl::ShowScene(SCENE_MODE::MISSION);
    case SOURCE_TYPE::SHOP:
      return OpenByName("ShopUI.SetUI(" + sub + ")");
    case SOURCE_TYPE::RECIPE:
      return CraftUI::ShowRecipe(key);
    // Boxes have no button, and COLLECT and REGION have nowhere to go from here.
    default:
      return;
  }
}

void ItemSourcePopup::SetData(const ItemAssetData& item) {
  // Has to come first, since it empties the container before filling it.
  Info::SetSourceUI(item, sourceContainer);
  const auto* maps = Info::ItemMapSourceDic.Find(item.key);
  // With three maps the foes get the places 3, 4 and so on, and push dungeons, shops and the rest
  // down. Without maps they start at the top.
  int place = maps ? static_cast<int>(maps->size()) : 0;  // foes come after the places
  for (auto& foe : FoesWith(item.key))
    if (auto row = MObjectPool::Spawn<SourceItemUI>("Prefab/ItemInfo/SourceItemUI", sourceContainer)) {
      row->SetData(SOURCE_TYPE::COLLECT, foe);
      row->object->SetIndex(place++);
    }
  // Asked of the container at the end, so that a list of foes alone does not count as empty.
  emptyGO->SetActive(sourceContainer->Children().empty());
  ShowFrom(sourceContainer);
}

// ---------------------------------------------------------------- one thing alone

void Info::SetItemUI(const KeyValueData& row, const Ref<Object>& container) {
  // Types other than those below leave the container empty.
  MUtilTransform::RecycleAllChildTransform(container);
  if (row.type == ADD_PROPERTY || row.type == REMOVE_PROPERTY) {
    auto item = MObjectPool::Spawn<PropertyItemUI>("Prefab/GameScene/PropertyItemUI", container);
    if (!item) return;
    // A pooled object may still have the place it was given in its last use.
    item->RectTrans()->pos = Vec2(0);
    item->SetData(row);
    item->Show();
  } else if (row.type == ADD_ITEM) {
    if (auto item = MObjectPool::Spawn<SmallItemUI>("Prefab/ItemInfo/SmallItemUI", container)) {
      item->SetData(row);
      item->Show();
    }
  }
}
