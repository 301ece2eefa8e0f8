#include "game/ui/needs.h"

#include "game/data/data_control.h"
#include "game/data/sheets/asset_progress.h"

constinit int64_t (*ScreenNeeds::itemCount)(const std::string&) = [](auto&) { return int64_t{0}; };
constinit KeyValueAssetData (*ScreenNeeds::shopCost)(const std::string&) = [](auto&) { return KeyValueAssetData(); };
constinit std::pair<int, int> (*ScreenNeeds::missionUse)(const std::string&) = [](auto& mission) {
  const auto row = MissionAssetData::GetDataWithoutError(mission);
  int value = 0;
  if (DataControl::MyLoadData)
    for (auto& [group, missions] : DataControl::MyLoadData->missionSetData->missionDataMap)
      if (auto* data = missions.dataMap.Find(mission)) value = (*data)->value;
  return std::pair(value, row ? row->limit : 0);
};
constinit void (*ScreenNeeds::addSources)(const ItemAssetData&, const Ref<Object>&) = [](auto&, auto&) {};
constinit void (*ScreenNeeds::addItemCounter)(const Ref<Object>&, const std::string&) = [](auto&, auto&) {};
