/*
 * Fills a popup with the channels of a map's group, or with a single cell for a locked map, and
 * turns a tap into a choice. SetData makes a fresh channel set, Refresh spawns the cells, and each
 * choice, tapped or automatic, ends in OnClickChannel. In MAIN that moves the player and closes
 * the popup; in WORLD it marks the cell and hands the channel to the callback. WORLD also
 * preselects a cell, and a second later a search may replace it. Cells listen to their channels,
 * so they are recycled before those are disposed.
 */
#include "game/world/travel/map_channel_popup.h"

#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/world/maps/map_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/scrolling.h"

namespace {

constexpr float searchSeconds = 1;

struct Label {
  std::string name;
  // Never null: the cell reads its first character to see whether there is a text at all.
  const char* state = "";  // the name of its text
};
Label LabelOf(PLACE_TYPE type) {
  switch (type) {
    case PLACE_TYPE::OPEN:
      return {"CH", "CHANNEL_PEACE"};
    case PLACE_TYPE::OPEN_PVP:
    case PLACE_TYPE::PVP:
    case PLACE_TYPE::PVP_TEST:
      return {"CH", "CHANNEL_DUELS"};
    case PLACE_TYPE::OPEN_BOSS:
      return {"BOSS", "CHANNEL_PEACE"};
    case PLACE_TYPE::OPEN_BOSS_PVP:
      return {"BOSS", "CHANNEL_DUELS"};
    case PLACE_TYPE::LOCK:
      return {"LOCK"};
    case PLACE_TYPE::TIME:
      return {"", "CHANNEL_PEACE"};
    case PLACE_TYPE::TIME_PVP:
      return {"", "CHANNEL_DUELS"};
    default:
      return {};
  }
}

}

// ---------------------------------------------------------------- the list

void MapChannelPopup::SetData(TYPE type, Ptr<MapAssetData> map, Callback<Ptr<MapChannelData>> onClickChannel) {
  _type = type;
  _mapAssetData = std::move(map);
  _onClickChannel = std::move(onClickChannel);
  // A search still waiting from the last map would otherwise choose among the new cells.
  StopSearch();
  if (tf_title) tf_title->text = MLocaleManager::Get(_mapAssetData->key);
  if (_mapAssetData->group.empty()) {
    MUtilTransform::RecycleAllChildTransform(mapChannelContainer);
    DisappearAlertUI::Create("Not found MapAssetData group");
    return;
  }
  const auto before = std::exchange(_mapChannelSetData, Make<MapChannelSetData>());
  _mapChannelSetData->SetData(_mapAssetData->group);
  // AddCells preselects only while this is empty, so it has to be cleared before Refresh.
  _selectedChannelCell = nullptr;
  Refresh();
  if (before) before->Dispose();  // its cells have gone by now
}

// A map of type LOCK stands for itself; another locked map gives the one that its limit names.
Ptr<MapAssetData> MapChannelPopup::UnlockingMap() const {
  if (_mapAssetData->type == PLACE_TYPE::LOCK) return _mapAssetData;
  return MapControl::IsLocked(*_mapAssetData) ? MapAssetData::GetData(_mapAssetData->limit) : nullptr;
}

void MapChannelPopup::Refresh() {
  _mapChannelCells.clear();
  MUtilTransform::RecycleAllChildTransform(mapChannelContainer);
  if (auto open = std::exchange(lockedChannel, nullptr)) open->Dispose();
  if (auto locked = UnlockingMap())
    AddLockedCell(locked);
  else
    AddCells();
}

Ref<MapChannelCell> MapChannelPopup::AddCell(const Ptr<MapChannelData>& channel) {
  const Lease<MapChannelCell> cell = MUIManager::Spawn<MapChannelCell>(mapChannelContainer);
  if (!cell) return {};
  cell->SetData(this, channel);
  if (_type == WORLD) cell->SetSelect(false);
  _mapChannelCells.push_back(cell.Get());
  return cell.Get();
}

// Shows one channel, index 0, of the map that has to be entered first. It is made here and not
// taken from the set, and no search follows.
void MapChannelPopup::AddLockedCell(const Ptr<MapAssetData>& map) {
  lockedChannel = Make<MapChannelData>(map, 0);
  if (auto cell = AddCell(lockedChannel); cell && _type == WORLD) OnClickChannel(cell);
}

void MapChannelPopup::AddCells() {
  // Sorts the types by the order of their first channel's map: 3, 1, 3 puts the 1 first and leaves
  // the two 3s as they were. The pointers lead into the set, which must not change during the
  // loop.
  std::multimap<int, const List<Ptr<MapChannelData>>*> lists;  // equals keep their order
  for (auto& [type, channels] : _mapChannelSetData->mapChannelDataDic)
    if (!channels.empty()) lists.emplace(channels.front()->mapAssetData->order, &channels);
  for (auto& [order, channels] : lists)
    for (auto& channel : *channels) {
      auto cell = AddCell(channel);
      const bool isWanted = channel->mapAssetData->key == _mapAssetData->key;
      // Takes the first channel of the wanted map. MAIN must not preselect, because OnClickChannel
      // would move the player there at once.
      if (cell && _type == WORLD && !_selectedChannelCell && isWanted) OnClickChannel(cell);
    }
  if (_type != WORLD) return;
  // StopSearch has used up the old one, so each search gets its own.
  search = Cancel();
  if (_mapChannelCells.size() > 1) Search(search);
  // The group may have no channel of the wanted map itself; the first cell stands in then.
  if (!_selectedChannelCell && !_mapChannelCells.empty()) OnClickChannel(_mapChannelCells[0]);
}

// Waits so that the counts can come in, as channels without one are passed over. If none
// qualifies, the preselected cell stays. It goes through a copy of the cells because
// OnClickChannel calls out to other code.
Task<> MapChannelPopup::Search(Cancel) {
  if (channelSearchGO) channelSearchGO->SetActive(true);
  co_await Delay(searchSeconds);
  if (auto best = MapChannelControl::GetAvailableOpenPlaceKey(*_mapChannelSetData, *_mapAssetData))
    for (auto& cell : List<Ref<MapChannelCell>>(_mapChannelCells))
      if (cell && cell->GetMapChannelData() == best) OnClickChannel(cell);
  if (channelSearchGO) channelSearchGO->SetActive(false);
}
void MapChannelPopup::StopSearch() {
  search();
  if (channelSearchGO) channelSearchGO->SetActive(false);
}

void MapChannelPopup::OnClickChannel(Ref<MapChannelCell> cell) {
  const Ptr<MapChannelData> channel = cell->GetMapChannelData();
  if (_type == MAIN) {
    PlaceControl::MoveWithChannel(channel->mapAssetData->key, channel->index);
    return OnBack();
  }
  // The old mark goes first, so choosing the same cell again leaves it marked.
  if (_selectedChannelCell) _selectedChannelCell->SetSelect(false);
  _selectedChannelCell = cell;
  cell->SetSelect(true);
  ShowWhole(*cell->RectTrans());
  _onClickChannel(channel);
}

// Also drops the callback, so nothing here holds on to the screen that gave it.
void MapChannelPopup::Clear() {
  StopSearch();
  _mapChannelCells.clear();
  _selectedChannelCell = nullptr;
  MUtilTransform::RecycleAllChildTransform(mapChannelContainer);  // before what they listen to
  if (auto set = std::exchange(_mapChannelSetData, nullptr)) set->Dispose();
  if (auto open = std::exchange(lockedChannel, nullptr)) open->Dispose();
  _onClickChannel = {};
}
void MapChannelPopup::Dispose() {
  Clear();
  MUIItem::Dispose();
}

// ---------------------------------------------------------------- one channel

void MapChannelCell::SetData(Ref<MapChannelPopup> popup, Ptr<MapChannelData> channel) {
  _mapChannelPopup = popup;
  _mapChannelData = std::move(channel);
  _mapChannelData->onValueChange.Add({Lease<MapChannelCell>(this), &MapChannelCell::OnCount});
  const MapAssetData& map = *_mapChannelData->mapAssetData;
  Label label = LabelOf(map.type);
  // A name in the map's own data goes before the one by type.
  if (!map.channelName.empty()) label.name = MLocaleManager::Get(map.channelName);
  // Index 0 is shown as "1. CH".
  tf_channel->text = std::to_string(_mapChannelData->index + 1) + ". " + label.name;
  tf_state->text = *label.state ? MLocaleManager::Get(label.state) : "";
  // In WORLD the mark comes from OnClickChannel instead.
  if (popup->Type() == MapChannelPopup::MAIN)
    SetSelect(PlaceControl::CurrentMapAssetData->key == map.key &&
              PlaceControl::CurrentChannel() == _mapChannelData->index);
  // The count may have arrived before this cell began to listen.
  Refresh();
}

void MapChannelCell::Refresh() {
  const int count = _mapChannelData->count, room = _mapChannelData->mapAssetData->maxUser;
  // With room for 20, up to 9 is green, 10 to 19 yellow and 20 or more red. Zero is tested first,
  // so an empty channel is green whatever its room, also while its count is still unknown.
  _state = count == 0 ? GREEN : count >= room ? RED : count < room * 0.5f ? GREEN : YELLOW;
  tf_channel->color = tf_state->color = _state == RED ? disableColor : enableColor;
  greenGO->SetActive(_state == GREEN);
  yellowGO->SetActive(_state == YELLOW);
  redGO->SetActive(_state == RED);
  go_lock->SetActive(_state == RED);
  go_unlock->SetActive(_state != RED);
}

void MapChannelCell::OnClickItem() {
  if (_state == RED) return Toast("CHANNEL_IS_FULL");
  _mapChannelPopup->StopSearch();  // what the player has chosen stays
  _mapChannelPopup->OnClickChannel(this);
}
void MapChannelCell::SetSelect(bool isSelect) { iconSelect->SetActive(isSelect); }
