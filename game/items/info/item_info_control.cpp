#include "game/items/info/item_info_control.h"

#include "engine/ui/draw.h"
#include "game/data/config/colors.h"
#include "game/data/config/names.h"
#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/economy/shop/property_control.h"
#include "game/economy/summon/gacha_control.h"
#include "game/items/inventory/equip_control.h"
#include "game/items/inventory/inventory_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/assets/sprite_control.h"
#include "lib/net/request.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

using Control = ItemInfoControl;

// The values are map keys, box keys and shop places, as each index has it. They stay empty until
// Init has run.
constinit Control::Sources Control::ItemMapSourceDic, Control::ItemDungeonSourceDic, Control::ItemBoxSourceDic,
    Control::ItemShopSourceDic;
constinit Event<> Control::OnItemPopupOpen, Control::OnItemPopupClose;
constinit Event<Control::Row> Control::OnItemSelect;
constinit Control::Row Control::SelectedInvenItemData;
constinit ITEM_SELECT_TYPE Control::CurrentItemSelectPopupType = ITEM_SELECT_TYPE::OFFER;

namespace {

// A key without a row counts as an ordinary item, so its count is looked for in the bag.
bool IsCurrency(const std::string& key) {
  const auto row = ItemAssetData::GetData(key);
  return row && row->type == Control::PROPERTY;
}

// A panel that is shown leaves by its own way back, so that whoever opened it hears of it. The
// plain close is for one that is not in the SHOW state, which LeaveItemInfoUI refuses.
void CloseWithScene(const SCENE_MODE&) {
  Control::CloseItemPopup();
  if (!Control::LeaveItemInfoUI()) Control::CloseItemInfoUI();
}

// ---------------------------------------------------------------- where things come from

void IndexMaps() {
  // Emptied first, or a second Init would list each map twice.
  Control::ItemMapSourceDic.clear();
  Control::ItemDungeonSourceDic.clear();
  for (auto [key, map] : MapAssetData::dataDic) {
    using enum PLACE_TYPE;
    // The three kinds counted as dungeons go into an index of their own, because their rows open
    // the dungeon screen instead of leading to a map.
    const bool isDungeon = map->type == STORY || map->type == TIME || map->type == TIME_PVP;
    auto& sources = isDungeon ? Control::ItemDungeonSourceDic : Control::ItemMapSourceDic;
    for (const std::string& item : map->root) sources[item].push_back(key);
  }
}
void IndexBoxes() {
  Control::ItemBoxSourceDic.clear();
  for (auto [key, row] : ItemAssetData::dataDic) {
    if (row->type != "BOX") continue;
    for (const KeyValueData& ability : row->ability)
      if (ability.type == "GACHA" || ability.type == "GACHA_NONSALE")
        Quietly("contents of " + key, [&] {  // a draw that nobody knows must not keep the player out of the game
          for (auto& table : GachaControl::GetGachaStatistics(ability.sub))
            for (auto& [item, chance] : table) Control::ItemBoxSourceDic[item].push_back(key);
        });
  }
}
void IndexShops() {
  Control::ItemShopSourceDic.clear();
  // Only the first reward makes a product a source. What is kept is the product's place, not its
  // key, and the same place may be there several times: whoever reads it looks only at how the
  // names begin.
  for (auto [key, product] : ShopAssetData::dataDic)
    if (!product->rewards.empty()) Control::ItemShopSourceDic[product->rewards[0].sub].push_back(product->place);
}

// Another server's coat looks like a coat, though nobody has drawn it, what heals like a potion, and goods like goods,
// no two of them alike.
void ShowKinds() {
  constexpr const char* goods[] = {"log",   "herb",      "ore",        "hide", "coral", "candle",
                                   "fruit", "moonwater", "stormglass", "comb", "fish",  "gem"};
  size_t next = 0;
  for (auto [key, row] : ItemAssetData::dataDic) {
    // Later lines win: the type gives the first guess, healing turns it into a potion, and a
    // material takes the next of the goods whatever was found before.
    std::string kind = "TYPE_" + row->type;
    if (InventoryControl::GetItemAbilityValueFromAssetData(key, "ADD_HP") > 0) kind = "TYPE_POTION";
    // The names are dealt out in turn and start over after the twelfth, so the thirteenth material
    // is a log again.
    if (row->category == "MATERIAL" && row->type == "MATERIAL") kind = goods[next++ % std::size(goods)];
    Sprites::StandIn(ConfigManager::THUMB_NAIL + key, kind);
  }
  for (auto [key, row] : MonsterAssetData::dataDic) Sprites::StandIn(ConfigManager::THUMB_NAIL + key, "TYPE_MONSTER");
}

}

void Control::Init() {
  ShowKinds();
  IndexMaps();
  IndexBoxes();
  IndexShops();
  SubSceneControl::state.AddStateChangeHandler(&CloseWithScene);
}
void Control::Dispose() {
  OnItemSelect.Clear();
  SelectedInvenItemData = nullptr;
  // Has to name the same function as Init did, or the handler would stay.
  SubSceneControl::state.RemoveStateChangeHandler(&CloseWithScene);
}

// ---------------------------------------------------------------- how many

int64_t Control::GetItemCountWithLong(const std::string& key) {
  return IsCurrency(key) ? PropertyControl::GetProperty(key) : InventoryControl::GetItemCount(key);
}
int Control::GetItemCount(const std::string& key) { return static_cast<int>(GetItemCountWithLong(key)); }

// Only looks, and takes nothing away. `refusal` is a key for the locale, not finished text; the
// notice appears here, so callers need not add one of their own.
bool Control::CheckItem(const std::string& key, int64_t need, const std::string& refusal) {
  if (GetItemCountWithLong(key) >= need) return true;
  const std::string usual = IsCurrency(key) ? "NOT_ENOUGH_PROPERTY" : "NOT_ENOUGH_ITEM";
  DisappearAlertUI::Create(MLocaleManager::Get(refusal.empty() ? usual : refusal));
  return false;
}

// ---------------------------------------------------------------- names and pictures

std::string Control::GetItemName(const InvenItemData& item) {
  // Stacks have no level and count as 0, which leaves the plus sign out.
  const int level = item.changeableItemData ? item.changeableItemData->lv : 0;
  return (level > 0 ? "+" + std::to_string(level) + " " : "") + MLocaleManager::Get(item.key);
}
std::string Control::GetIconSprite(const ItemAssetData& row) {
  // Items of the category MAP share pictures by type and tag: type A with tag B looks for A_B,
  // whatever the key is.
  const std::string name = row.category == "MAP" ? row.type + "_" + row.tag : row.key;
  return SpriteControl::GetSprite(ConfigManager::THUMB_NAIL + name);
}
void Control::SetIconSprite(const std::string& key, const Ref<Image>& image) {
  // An unknown key leaves the picture that the image already has.
  if (const auto row = ItemAssetData::GetData(key)) image->sprite = GetIconSprite(*row);
}
void Control::SetItemGradeText(const ItemAssetData& row, const Ref<Text>& text) {
  text->text = MLocaleManager::Get(row.grade);
  // Two steps back: without a colour for "L_" and the grade, the plain grade's colour is used, and
  // without that the one the text has now.
  const Color usual = ColorNamed(row.grade, text->color);
  text->color = ColorNamed("L_" + row.grade, usual);  // dark enough to be read on panels
}
void Control::SetItemGradeText(const std::string& key, const Ref<Text>& text) {
  // A key without a row leaves text and colour untouched, and without a complaint.
  if (const auto row = ItemAssetData::GetDataWithoutError(key)) SetItemGradeText(*row, text);
}
bool Control::IsChangeableItem(const ItemAssetData& row) { return row.category == EQUIP || row.category == DECO; }
const std::string& Control::LookOf(const InvenItemData& item) {
  const bool hasSkin = item.changeableItemData && !item.changeableItemData->skin.empty();
  return hasSkin ? item.changeableItemData->skin : item.key;
}
std::string Control::GetModelPath(const InvenItemData& item) { return ITEM_MODEL_PATH + LookOf(item); }

// ---------------------------------------------------------------- use

List<std::string> Control::GetUseButtonList(const ItemAssetData& row) {
  const SCENE_MODE mode = SubSceneControl::CurrentMode();
  using enum SCENE_MODE;
  // The everyday scenes share one list of buttons. If the item has no NORMAL list, the search goes
  // on under the scene's own name, as it does for the other scenes; if that fails too, there are
  // no buttons.
  for (SCENE_MODE normal : {ISLAND, OTHER_ISLAND, OPEN, EXPLORATION, INVENTORY})
    if (mode == normal)
      if (auto* buttons = row.usage.Find(NORMAL)) return *buttons;
  const auto* buttons = row.usage.Find(std::string(NameOf(mode)));
  return buttons ? *buttons : List<std::string>();
}
std::string Control::GetUseButtonWithNormal(const ItemAssetData& row) {
  // Takes no notice of the scene. Of several buttons the first one speaks for the item.
  const auto* buttons = row.usage.Find(NORMAL);
  return buttons && !buttons->empty() ? buttons->front() : "USE";
}
// Other words than these two do nothing here. USE needs just the key and takes one; UNEQUIP needs
// the single thing's id, from which the slot is found, and so ignores stacks.
void Control::Use(const InvenItemData& item, std::string_view useType) {
  if (useType == "USE") InventoryControl::UseItem(item.key, 1);
  if (useType != "UNEQUIP" || !item.changeableItemData) return;
  EquipControl::UnEquip(EquipControl::GetEquipedType(item.changeableItemData->id));
  CloseItemPopup();
}
void Control::Select(const Dict<std::string, int>& stacks, const List<std::string>& singles) {
  Ask("Item.Offer", stacks, singles)->Send();
}
