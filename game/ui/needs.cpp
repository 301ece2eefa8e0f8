#include "game/ui/needs.h"

#include "game/data/data_control.h"
#include "lib/ui/mui_item.h"

constinit int64_t (*ScreenNeeds::itemCount)(const std::string&) = [](auto&) { return int64_t{0}; };
constinit KeyValueAssetData (*ScreenNeeds::shopCost)(const std::string&) = [](auto&) { return KeyValueAssetData(); };
constinit std::pair<int, int> (*ScreenNeeds::missionUse)(const std::string&) = [](auto&) { return std::pair(0, 0); };
constinit void (*ScreenNeeds::showQuests)() = [] {};
constinit Lease<MUIItem> (*ScreenNeeds::makeChat)() = [] { return Lease<MUIItem>(); };
constinit Lease<MUIItem> (*ScreenNeeds::makeDuel)() = [] { return Lease<MUIItem>(); };
constinit void (*ScreenNeeds::addSources)(const ItemAssetData&, const Ref<Object>&) = [](auto&, auto&) {};
constinit void (*ScreenNeeds::addItemCounter)(const Ref<Object>&, const std::string&) = [](auto&, auto&) {};
