/*
 * Works out how far the player is in each kind of dungeon, and lets a cell choose a map and send
 * him there. SetUp picks the map by the cell's type, Turn moves to a neighbouring one and stores
 * the choice, and both end in Refresh, which draws the map or its absence. _mapAssetData is the
 * one shared state: when it is null there is nothing to enter, and the methods check it before
 * they use it. The remaining time is counted down locally between the server's reports.
 */
#include "game/progress/dungeon/dungeon_ui.h"

#include "game/battle/combat/battle_control.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/items/inventory/inventory_control.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/ui/popups/confirm_popups.h"
#include "game/world/maps/map_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/game_control.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/widgets/cells.h"

// ---------------------------------------------------------------- progress

int DungeonControl::GetCurrentStoryLevel(const std::string& region) {
  // A region without an entry has no step done, so its first story map is number 1.
  const int* done = DataControl::MyLoadData->story.Find(region);
  return done ? *done : 0;
}
namespace {
int64_t toldAt = 0;  // what is left of the time here: on the way in, and whenever it grows
}
void DungeonControl::OnTimeChange() { toldAt = TimeControl::ServerUTCTime(); }
int64_t DungeonControl::GetRemainTime(const std::string& region) {
  const int64_t* left = DataControl::MyLoadData->time.Find(region);
  const PLACE_TYPE here = PlaceControl::Type.Current();
  const bool isInside = here == PLACE_TYPE::TIME || here == PLACE_TYPE::TIME_PVP;
  const bool runsOut = isInside && PlaceControl::CurrentRegion() == region;
  // The stored time doesn't shrink by itself while the player is inside, so the time since toldAt
  // is taken off. With 600 left, told at 1000 and the clock at 1090, the result is 510; with 60
  // left it is 0 rather than -30. Elsewhere the stored value stands.
  return left ? std::max<int64_t>(*left - (runsOut ? TimeControl::ServerUTCTime() - toldAt : 0), 0) : 0;
}
// Null when there is no map of that number, which DungeonCell takes as a story played to its end.
Ptr<MapAssetData> DungeonControl::StoryMap(const std::string& region, int number) {
  return MapAssetData::GetDataWithoutError("STORY_" + region + "_" + std::to_string(number));
}

std::span<const DungeonUI::Page> DungeonUI::Pages() {
  // Static, because the span that is returned only points at it.
  static constexpr Page all[] = {{"LEVEL", &Open<DungeonLevelUI>}};
  return all;
}

void DungeonLevelUI::Created() {
  MUIItem::Created();
  using enum PLACE_TYPE;
  // Indexed by cell->type, so the order here has to follow the order of the cell types.
  static constexpr bool (*fits[])(const MapAssetData&) = {&IsOneOf<TIME, TIME_PVP>, &IsOneOf<OPEN_BOSS, OPEN_BOSS_PVP>,
                                                          &IsOneOf<STORY>, &IsOneOf<OPEN_PVP>,
                                                          &IsOneOf<SINGLE>};  // by a cell's type
  List<MapControl::Card> cards;
  for (auto& cell : object->Below<DungeonCell>()) cards.push_back({cell->key, cell->object, fits[cell->type]});
  MapControl::FindMaps(cards);
}

// ---------------------------------------------------------------- which map

void DungeonCell::Activated() {
  MUIItem::Activated();
  TimeControl::AddSecondChangeAction(this, {this, &DungeonCell::ShowTime});
  SetUp();
}
void DungeonCell::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}

void DungeonCell::SetUp() {
  _nextStep = 1;
  _singleMaps.clear();
  if (type == STORY) {
    // With 4 steps done the cell offers step 5.
    _nextStep = DungeonControl::GetCurrentStoryLevel(key) + 1;
    _mapAssetData = DungeonControl::StoryMap(key, _nextStep);
  } else if (type == SINGLE) {
    SetUpSingle();
  } else {
    _mapAssetData = MapAssetData::GetData(key);
    if (type != PVP) SetUpLevels();
  }
  // Arrows appear where Turn has somewhere to go: single maps if there are at least two, other
  // maps if they belong to a group. Story and PVP cells have none.
  ArrowGO->SetActive(type == SINGLE ? _singleMaps.size() > 1
                                    : type != STORY && type != PVP && _mapAssetData && !_mapAssetData->group.empty());
  Refresh();
}

void DungeonCell::SetUpLevels() {  // the one chosen last
  if (!_mapAssetData || _mapAssetData->group.empty()) return;
  const int kept = GameControl::PersistantMProperty().GetInt(GROUP + _mapAssetData->group, 1);
  // A stored level whose map is gone falls back to level 1. If that is missing too, the map found
  // by the cell's key stays.
  const auto level = Level(kept);
  _nextStep = level ? kept : 1;
  // Level builds its key from _mapAssetData, so the map must not be replaced before both lookups
  // are done.
  if (auto map = level ? level : Level(1)) _mapAssetData = map;
}
Ptr<MapAssetData> DungeonCell::Level(int step) const {
  const std::string kind(NameOf(_mapAssetData->type));
  return MapAssetData::GetDataWithoutError(kind + "_" + _mapAssetData->region + "_" + std::to_string(step));
}

void DungeonCell::SetUpSingle() {
  // Inserting at the upper bound keeps the list sorted by order, and maps with equal order stay in
  // the sequence they were met in.
  for (auto [mapKey, map] : MapAssetData::dataDic)
    if (map->type == PLACE_TYPE::SINGLE)
      _singleMaps.insert(
          std::ranges::upper_bound(_singleMaps, map->order, {}, [](auto& other) { return other->order; }), map);
  const auto last = GameControl::PersistantMProperty().GetString(SINGLE_LAST_KEY).value_or("");
  const auto found = std::ranges::find(_singleMaps, last, [](auto& map) { return map->key; });
  // A last choice that is unknown or no longer there gives the first map, and an empty list gives
  // none.
  _mapAssetData = _singleMaps.empty() ? nullptr : found == _singleMaps.end() ? _singleMaps[0] : *found;
}

void DungeonCell::Turn(int by) {  // nothing lies beyond either end
  if (!_mapAssetData) return;
  auto& kept = GameControl::PersistantMProperty();
  if (type == SINGLE) {
    // A signed position, so that one step back from the first map is -1 and is turned away below.
    const auto here = std::ranges::find(_singleMaps, _mapAssetData) - _singleMaps.begin() + by;
    if (here < 0 || here >= std::ssize(_singleMaps)) return;
    _mapAssetData = _singleMaps[static_cast<size_t>(here)];
    kept.SetProperty(SINGLE_LAST_KEY, _mapAssetData->key);
  } else {
    // Levels have no stored count: the end is where no map of the next number exists.
    const auto level = Level(_nextStep + by);
    if (!level) return;
    _mapAssetData = level;
    _nextStep += by;
    // SetUpLevels reads this back under the group of the cell's own map, so the levels of a group
    // must carry the same group name.
    kept.SetProperty(GROUP + level->group, _nextStep);
  }
  Refresh();
}

// ---------------------------------------------------------------- what it shows, and the way in

void DungeonCell::Refresh() {
  timeGO->SetActive(_mapAssetData && type == TIME);
  enter->object->SetActive(bool(_mapAssetData));
  const bool isAsked = _mapAssetData && QuestControl::AsksFor(_mapAssetData->key);
  askedGO->SetActive(isAsked);
  enter->sprite = isAsked ? "key" : "soft";
  // Puts a dungeon that a quest asks for ahead of its siblings.
  if (isAsked) object->SetIndex(0);
  // Must come before ShowIsle, or the isle of the map shown before would stay under the new one.
  MUtilTransform::RecycleAllChildTransform(isle);
  FillList<RewardItemUI>(rewardContainer, _mapAssetData ? _mapAssetData->root : List<std::string>(), 0);
  if (!_mapAssetData) {
    for (auto& text : {tf_title, tf_recommand, tf_type, tf_mapName}) text->text = "";
    if (type == STORY) {
      tf_title->text = MLocaleManager::Get("STORY_" + key);
      tf_mapName->text = MLocaleManager::Get("STORY_DONE");
      // After 12 of 12 steps _nextStep is 13 and has no map, so the isle of step 12 is shown under
      // the text for a finished story.
      if (const auto last = DungeonControl::StoryMap(key, _nextStep - 1)) MapControl::ShowIsle(*last, isle);
    }
    return;
  }
  const MapAssetData& map = *_mapAssetData;
  MapControl::ShowIsle(map, isle);
  const std::string kind(NameOf(map.type));
  tf_title->text = MLocaleManager::Get(kind + "_" + map.region);
  tf_recommand->text = Format(MLocaleManager::Get("RECOMMAND_POWER"), map.recommend);
  // Power equal to the recommendation already counts as strong.
  tf_recommand->color = BattleControl::TotalPower >= map.recommend ? strongColor : weakColor;
  tf_type->text = MLocaleManager::Get("MAP_" + kind);
  tf_mapName->text = MLocaleManager::Get(map.key);
  ShowTime();
}
void DungeonCell::ShowTime() {
  if (!_mapAssetData || type != TIME) return;
  // Kept in the field because OnClickCell decides by it whether to offer more time.
  _remainTime = DungeonControl::GetRemainTime(_mapAssetData->region);
  tf_time->text = MUtilTime::ToShortTimeString(_remainTime);
}

void DungeonCell::OnClickCell() {
  if (!_mapAssetData) return;
  const MapAssetData& map = *_mapAssetData;
  // Comes before the moves, so that a dungeon without time left leads to the popup instead.
  if (type == TIME && _remainTime <= 0) return AskForTime();
  // A story is entered by region and step, a single map by its key with step 0, and the rest by
  // key alone.
  if (type == STORY) return PlaceControl::Move(PLACE_TYPE::STORY, map.region, _nextStep, true);
  if (type == SINGLE) return PlaceControl::Move(PLACE_TYPE::SINGLE, map.key, 0, true);
  PlaceControl::Move(map.key);
}
void DungeonCell::AskForTime() {
  const std::string stone = STONE_TIME + _mapAssetData->region;
  // Runs after this method has returned, so it holds copies. The cell may be gone once the server
  // answers, hence the check before Refresh, which then reads the new time.
  const auto use = [stone, cell = Lease<DungeonCell>(this)] {
    InventoryControl::UseItem(stone, 1, [cell](JSONResponse&) {
      if (cell) cell->Refresh();
    });
  };
  ConfirmUsePopup::Create(MLocaleManager::Get("DUNGEON_NEED_TIME"), stone, 1, use, {});
}
