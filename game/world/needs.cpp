#include "game/world/needs.h"

#include "lib/ui/mui_item.h"

constinit bool (*WorldNeeds::leavePanel)() = [] { return false; };
constinit void (*WorldNeeds::stopAutoBattle)() = [] {};
constinit int (*WorldNeeds::tutorialStep)() = [] { return 200; };
constinit void (*WorldNeeds::showSideMenu)(SCENE_MODE, const std::string&) = [](auto, auto&) {};
constinit void (*WorldNeeds::selectSideMenu)(SCENE_MODE, const std::string&) = [](auto, auto&) {};
constinit std::string (*WorldNeeds::selectedSideMenu)() = [] { return std::string(); };
constinit int64_t (*WorldNeeds::totalPower)() = [] { return INT64_MAX; };
constinit void (*WorldNeeds::addItemCell)(const Ref<Object>&, const std::string&) = [](auto&, auto&) {};
constinit void (*WorldNeeds::addMaterialCell)(const Ref<Object>&, const std::string&, int64_t) = [](auto&, auto&,
                                                                                                    auto) {};
constinit void (*WorldNeeds::showUserSkills)() = [] {};
constinit void (*WorldNeeds::sendSystemChat)(const std::string&) = [](auto&) {};
constinit void (*WorldNeeds::checkPower)(bool) = [](bool) {};
constinit void (*WorldNeeds::addGainCell)(const Ref<Object>&, const std::string&, int) = [](auto&, auto&, auto) {};
constinit Lease<MUIItem> (*WorldNeeds::pickItem)(const List<std::string>&, bool, Callback<>) = [](auto&, bool, auto) {
  return Lease<MUIItem>();
};
constinit void (*WorldNeeds::showRewards)(const List<KeyValueData>&) = [](auto&) {};
constinit void (*WorldNeeds::showSideTalk)(const std::string&) = [](auto&) {};
constinit void (*WorldNeeds::showGuildQuest)(const SpotData&) = [](auto&) {};
