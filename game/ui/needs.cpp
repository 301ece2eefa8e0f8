#include "game/ui/needs.h"

#include "game/data/data_control.h"
#include "game/data/sheets/asset_progress.h"

namespace {

int64_t CountInSave(const std::string& key) {
  const auto& save = DataControl::MyLoadData;
  if (!save) return 0;
  const auto item = ItemAssetData::GetData(key);
  if (!item || item->type != "PROPERTY") {
    const int* count = save->inventoryData->data.Find(key);
    return count ? *count : 0;
  }
  const PropertyData& owned = *save->propertyData;
  const std::pair<std::string_view, int64_t> all[] = {
      {"GOLD", owned.gold}, {"CASH", owned.cash}, {"DCASH", owned.dcash}, {"MILE", owned.mile}};
  for (auto& [name, count] : all)
    if (key == name) return count;
  return 0;
}

}

constinit int64_t (*ScreenNeeds::itemCount)(const std::string&) = &CountInSave;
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
