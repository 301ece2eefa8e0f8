/*
 * Shows the world as isles on two pages, with a boat that sails to the chosen one and a panel that
 * tells of it. WorldMap sets up the items and files them by group, and a tapped item reports
 * through the static OnSelectMap to WorldMapUI. The panel then has the map ring the isle and move
 * the boat, and fills the channel list. The list answers by choosing a channel through
 * OnChannelClick, which completes the panel and sets what OnClickMove travels to.
 * WorldMap::SetData must run before WorldMapUI::SetData, because both read TargetMap and the
 * second empties it.
 */
#include "game/world/travel/world_map.h"

#include "engine/picture/models/figure.h"
#include "game/battle/combat/battle_control.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/items/cells/small_item_ui.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/maps/map_control.h"
#include "game/world/needs.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/scrolling.h"

constinit Dict<std::string, Ref<WorldMapItem>> WorldMap::WorldMapItems;
constinit Event<Ref<WorldMapItem>> WorldMapUI::OnSelectMap;

namespace {

constexpr float targetDelay = 0.8f, sailing = 0.9f, rising = 0.3f;
constexpr float isleHeight = 270, ribbonHeight = 70;

// An isle at (100, 50) with a berth of (30, -40) puts the boat at (130, 10).
Vec3 BerthOf(const WorldMapItem& item) { return item.object->LocalPos() + Vec3(item.berth, 0); }
void Ring(const Ref<WorldMapItem>& item, bool isChosen) {
  if (!item) return;
  for (auto& isle : item->object->Below<M::Stage>()) isle->isChosen = isChosen;
}

}

// False while visiting, so no isle is marked as the current one then. A map without a group is
// compared by its key.
bool WorldMapControl::IsSameMapOrGroup(const Ptr<MapAssetData>& map) {
  const auto& here = PlaceControl::CurrentMapAssetData;
  if (!map || !here || PlaceControl::IsVisiting()) return false;
  return here->group.empty() ? map->key == here->key : map->group == here->group;
}

// ---------------------------------------------------------------- one map

void WorldMapItem::Init() {
  _mapAssetData = MapAssetData::GetDataWithoutError(mapKey);
  if (!_mapAssetData) return;
  MapControl::ShowIsle(*_mapAssetData, isle);
  // A later item of the same group takes the place of the earlier one. Home stands on both pages,
  // so AddItems keeps it for each page in _villiges.
  WorldMap::WorldMapItems[_mapAssetData->group] = this;
}
void WorldMapItem::Activated() {
  MUIItem::Activated();
  Refresh();
}
void WorldMapItem::Refresh() {
  if (!_mapAssetData) return;
  currentGO->SetActive(WorldMapControl::IsSameMapOrGroup(_mapAssetData));
  _isLock = MapControl::IsLocked(*_mapAssetData);
  lockGO->SetActive(_isLock);
  tf_title->text = MLocaleManager::Get(mapKey);
}
void WorldMapItem::OnClickItem() { WorldMapUI::OnSelectMap(this); }
void WorldMapItem::Move() {
  // Uses the lock state of the last Refresh; a locked map leads to the one named by its limit.
  PlaceControl::Move(_isLock ? _mapAssetData->limit : mapKey, [](JSONResponse& response) {
    if (response.IsSuccess()) SubSceneControl::Back();
  });
}

// ---------------------------------------------------------------- the pages

void WorldMap::Created() {
  MUIItem::Created();
  // Comes before AddItems, because Init looks the map up by mapKey and files the item under the
  // group it finds.
  ShareLands();
  AddItems(worldMap1GO, WorldMapItem::WORLD_1);
  AddItems(worldMap2GO, WorldMapItem::WORLD_2);
}
void WorldMap::ShareLands() {
  const auto isLand = [](const MapAssetData& map) {
    return !map.group.empty() && (map.type == PLACE_TYPE::ISLAND || IsOpenLand(map.type));
  };
  List<MapControl::Card> cards;
  for (auto& item : isles->Below<WorldMapItem>()) cards.push_back({item->mapKey, item->object, isLand});
  MapControl::FindMaps(cards);
}
void WorldMap::AddItems(const Ref<Object>& page, MODE mode) {
  for (auto& item : page->Below<WorldMapItem>()) {
    item->mode = mode;
    item->Init();
    if (item->mapKey == PlaceControl::HOME) _villiges[mode] = item;
  }
}

// The whole screen belongs to the map.
void WorldMap::Activated() {
  MUIItem::Activated();
  MUIManager::SetActiveAbsoluteUI(false);
}
void WorldMap::Deactivated() {
  MUIItem::Deactivated();
  MUIManager::SetActiveAbsoluteUI(true);
}

void WorldMap::SetData() {
  MoveToMapCenter(TargetMap.empty() ? PlaceControl::CurrentMapAssetData : MapAssetData::GetData(TargetMap));
}

void WorldMap::MoveToMapCenter(const Ptr<MapAssetData>& map) {
  Ref<WorldMapItem> found;
  for (auto& [group, item] : WorldMapItems) {
    if (!map || !item || !item->GetMapAssetData()) continue;
    const MapAssetData& shown = *item->GetMapAssetData();
    // Any map of a group leads to the isle of that group; one without a group needs its own key.
    if (map->group.empty() ? shown.key != map->key : shown.group != map->group) continue;
    found = item;
    break;
  }
  // A map without an isle is treated like home: the first page opens, centred on its home isle.
  const bool isHome = !found || found->mapKey == PlaceControl::HOME;
  SetMode(isHome ? WorldMapItem::WORLD_1 : found->mode);
  if (isHome) found = _villiges[_mode];
  // Only sideways: an isle at x 300 moves the container to -300, and the height stays at 0.
  mapContainer->object->SetLocalPos({found ? -found->object->LocalPos().x : 0, 0, 0});
  mapContainer->object->SetScale(Vec3(1));
}

void WorldMap::SetMode(MODE mode) {
  _mode = mode;
  worldMap1GO->SetActive(mode == WorldMapItem::WORLD_1);
  worldMap2GO->SetActive(mode == WorldMapItem::WORLD_2);
  MoorAtHome();
}
void WorldMap::MoorAtHome() {
  Ref<WorldMapItem> home = _villiges[_mode];
  // Home is the fallback; an isle of this page that covers the player's map goes before it.
  for (auto& item : (_mode == WorldMapItem::WORLD_1 ? worldMap1GO : worldMap2GO)->Below<WorldMapItem>())
    if (WorldMapControl::IsSameMapOrGroup(item->GetMapAssetData())) home = item;
  // A tween still running would carry the boat off from where it is set next.
  if (_sailing) _sailing->Kill();
  if (home) boat->SetLocalPos(BerthOf(*home));
}
// Moves the ring, lifts the isles clear of the panel and sends the boat off. Without an item the
// isles sink back and the boat is left alone.
void WorldMap::Choose(const Ref<WorldMapItem>& item, float covered) {
  Ring(std::exchange(_chosen, item), false);
  Ring(item, true);
  const float lowest = covered - Ui::Size().y / 2 + isleHeight / 2;
  // Lifts only as far as needed. On a screen 1280 high with 470 covered, lowest is 470 - 640 + 135
  // = -35, so an isle at y -200 rises by 165 and one at y 100 by nothing.
  const float rise = item ? std::max(0.0f, lowest - item->object->LocalPos().y) : 0;
  if (_rising) _rising->Kill();
  _rising = LocalMoveTo(isles, {0, rise, 0}, {.seconds = rising, .ease = Ease::outQuad});
  if (!item) return;
  if (_sailing) _sailing->Kill();
  _sailing = LocalMoveTo(boat, BerthOf(*item), {.seconds = sailing, .ease = Ease::inOutQuad});
}

// ---------------------------------------------------------------- the panel

void WorldMapUI::SetData(Ref<WorldMap> worldMap) {
  _worldMap = worldMap;
  // The event is static and outlives a panel, so handlers from earlier openings are removed first.
  OnSelectMap.Clear();
  OnSelectMap.Add({this, &WorldMapUI::OnSelectMapHandler});
  infoGO->SetActive(false);
  ShowMode();
  // Taken out as they are read, so the next opening does not lead to the same target again.
  const std::string map = std::exchange(WorldMap::TargetMap, {}), group = std::exchange(WorldMap::TargetMapGroup, {});
  if (group.empty()) return;
  const auto* item = WorldMap::WorldMapItems.Find(group);
  ShowTargetMap(item ? *item : nullptr, map);
}
void WorldMapUI::ShowMode() {
  for (auto& [mode, mark] : modeButtons)
    if (mark) mark->SetActive(mode == NameOf(_worldMap->Mode()));
}

// The page turns at once and the panel follows after the delay. Both arguments are copies, since
// they are needed after the wait.
Task<> WorldMapUI::ShowTargetMap(Ref<WorldMapItem> item, std::string targetMap) {  // a land may have no isle here
  if (item) _worldMap->SetMode(item->mode);
  ShowMode();
  const Lease<WorldMapUI> use(this);
  co_await Delay(targetDelay);
  if (!use || _selectedMapItem) co_return;  // what the player has tapped stays
  if (item) OnSelectMapHandler(item);
  // The isle stands for its whole group, so the panel is filled again with the very map that was
  // asked for.
  if (auto map = MapAssetData::GetData(targetMap)) ShowLand(map);
  takesBack = false;  // who was led here goes back to where that was
}

void WorldMapUI::OnSelectMapHandler(Ref<WorldMapItem> item) {
  _selectedMapItem = item;
  // The name ribbon counts as covered too, so that it does not end up behind the panel.
  _worldMap->Choose(item, infoGO->Get<Rect>()->size.y + ribbonHeight);
  ShowLand(item->GetMapAssetData());
  takesBack = true;
}

void WorldMapUI::ShowLand(const Ptr<MapAssetData>& map) {
  infoGO->SetActive(true);
  const bool isLock = MapControl::IsLocked(*map);
  // Has to be set before the channel list below, whose preselection calls OnChannelClick at once,
  // and that reads lockGO to decide on the button's text.
  lockGO->SetActive(isLock);
  mapChannelPopup->object->SetActive(!isLock);
  tf_move->text = MLocaleManager::Get(isLock ? "MAP_LOCK_ENTER" : "MAP_ENTER");
  // Also done for a locked map, though its list is hidden: the list then chooses the map to be
  // entered first, and the button leads there.
  mapChannelPopup->SetData(MapChannelPopup::WORLD, map, {this, &WorldMapUI::OnChannelClick});
}

void WorldMapUI::OnChannelClick(Ptr<MapChannelData> channel) {
  _selectedChannelData = channel;
  const MapAssetData& map = *channel->mapAssetData;
  tf_name->text = MLocaleManager::Get(map.key);
  const bool isHere = PlaceControl::IsHere(map.key, channel->index);
  if (!lockGO->Active()) tf_move->text = MLocaleManager::Get(isHere ? "MAP_HERE" : "MAP_ENTER");
  MapControl::ShowIsle(map, mapBG);
  // Without this the rewards of each chosen channel would pile up.
  MUtilTransform::RecycleAllChildTransform(rewardContainer);
  for (auto& item : map.root) SmallItemUI::Create(rewardContainer, Make<InvenItemData>(item, 0));
  ShowFrom(rewardContainer);
  rewardGO->SetActive(!map.root.empty());
  // A recommend of 0 shows "-", and any power that is not negative gets the strong colour.
  tf_recommand->text = map.recommend ? Format("{0:N0}", map.recommend) : "-";
  tf_recommand->color = BattleControl::TotalPower >= map.recommend ? strongColor : weakColor;
}

void WorldMapUI::OnClickMove() {
  if (!_selectedChannelData || PlaceControl::IsStunned()) return;  // the map stays open until it is over
  const std::string& map = _selectedChannelData->mapAssetData->key;
  // Until the lessons are over the chosen channel is not passed on, only the map.
  if (WorldNeeds::AreLessonsOver())
    PlaceControl::MoveWithChannel(map, _selectedChannelData->index);
  else
    PlaceControl::Move(map);
  SubSceneControl::Back();
}

void WorldMapUI::OnClickMode(const std::string& mode) {
  // Drops the choice before the page turns, and SetMode then moors the boat on the new page. A
  // name that is no mode opens the first page.
  OnClickInfoClose();
  _worldMap->SetMode(ValueNamed<MODE>(mode).value_or(WorldMapItem::WORLD_1));
  ShowMode();
}
void WorldMapUI::OnClickInfoClose() {
  infoGO->SetActive(false);
  takesBack = false;
  // Dispose comes here too, perhaps before SetData has given a map.
  if (_worldMap) _worldMap->Choose({});
  _selectedMapItem = nullptr;
  _selectedChannelData = nullptr;
}

void WorldMapUI::OnBack() {  // the key; the arrow leaves the map at once
  // The first press only closes the panel. After ShowTargetMap takesBack is false, so one press
  // leaves the map.
  if (takesBack) return OnClickInfoClose();
  SubSceneControl::Back();
}
void WorldMapUI::Dispose() {
  OnClickInfoClose();
  // Ends a waiting search and drops the callback that leads to this panel.
  mapChannelPopup->Clear();
  MUIItem::Dispose();
}
