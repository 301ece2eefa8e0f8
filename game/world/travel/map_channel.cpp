/*
 * Builds the channels for a group of maps and follows the number of players in each through a live
 * database value. MapChannelSetData looks the group up and makes one MapChannelData for each
 * channel that a map has on the current server. Each of these listens to its own path, and OnCount
 * stores the number before passing it on. GetAvailableOpenPlaceKey chooses from these stored
 * numbers.
 */
#include "game/world/travel/map_channel.h"

#include <cmath>

#include "game/data/sheets/asset_world.h"
#include "game/world/maps/map_control.h"
#include "lib/account/firebase_control.h"
#include "lib/app/game_control.h"

MapChannelData::MapChannelData(Ptr<MapAssetData> map, int index) : mapAssetData(std::move(map)), index(index) {
  const std::string path = GameControl::ServerID().value_or("") + "/placeChannel/" + mapAssetData->key + "/";
  channelDBS = Make<DBStruct<int>>(path + std::to_string(index), FirebaseControl::config);
  channelDBS->AddValueChangeListener(Weak(this, &MapChannelData::OnCount));
}
void MapChannelData::Dispose() {
  // The destructor comes here again, so the pointer is emptied first.
  if (auto place = std::exchange(channelDBS, nullptr)) place->Dispose();
}
void MapChannelData::OnCount(const std::string&, const int& newCount) {
  count = newCount;
  isLoaded = true;
  onValueChange(newCount);
}

void MapChannelSetData::SetData(const std::string& group) {
  _group = group;
  const auto* maps = MapControl::MapGroupDic.Find(group);
  if (!maps) return;
  const std::string server = GameControl::ServerID().value_or("");
  for (auto& [type, rows] : *maps) {
    auto& channels = mapChannelDataDic[type];
    for (auto& map : rows)
      for (int i = 0, count = map->channel.Has(server) ? map->channel.At(server) : 0; i < count; ++i)
        channels.push_back(Make<MapChannelData>(map, i));
  }
}
void MapChannelSetData::Dispose() {
  for (auto& [type, channels] : std::exchange(mapChannelDataDic, {}))
    for (auto& channel : channels) channel->Dispose();
}

Ptr<MapChannelData> MapChannelControl::GetAvailableOpenPlaceKey(const MapChannelSetData& set, const MapAssetData& map) {
  const auto* channels = set.mapChannelDataDic.Find(map.type);
  if (!channels) return nullptr;
  const auto half = std::nearbyint(map.maxUser * 0.5);  // halves to the even number
  Ptr<MapChannelData> emptiest;
  for (auto& channel : *channels) {
    // A channel that has not reported yet has count 0 and would pass for an empty one.
    if (channel->mapAssetData->key != map.key || !channel->isLoaded) continue;
    // With maxUser 20, half is 10: counts 12, 9, 0 give the channel with 9, while 12, 15, 20 give
    // the one with 12.
    if (channel->count < half) return channel;
    if (channel->count < map.maxUser && (!emptiest || channel->count < emptiest->count)) emptiest = channel;
  }
  return emptiest;
}
