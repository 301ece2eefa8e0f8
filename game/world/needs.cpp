#include "game/world/needs.h"

constinit void (*WorldNeeds::stopAutoBattle)() = [] {};
constinit int (*WorldNeeds::tutorialStep)() = [] { return 200; };
constinit void (*WorldNeeds::showSideMenu)(SCENE_MODE, const std::string&) = [](auto, auto&) {};
constinit void (*WorldNeeds::selectSideMenu)(SCENE_MODE, const std::string&) = [](auto, auto&) {};
constinit std::string (*WorldNeeds::selectedSideMenu)() = [] { return std::string(); };
constinit int64_t (*WorldNeeds::totalPower)() = [] { return INT64_MAX; };
constinit void (*WorldNeeds::addItemCell)(const Ref<Object>&, const std::string&) = [](auto&, auto&) {};
constinit void (*WorldNeeds::checkPower)(bool) = [](bool) {};
constinit void (*WorldNeeds::addGainCell)(const Ref<Object>&, const std::string&, int) = [](auto&, auto&, int) {};
