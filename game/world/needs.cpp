#include "game/world/needs.h"

#include "engine/ui/draw.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/ui/popups.h"

namespace {

void AddPlainCell(const Ref<Object>& parent, const std::string& item, int count) {  // until the items' own are there
  const auto cell = MObjectPool::Spawn("Prefab/Common/RewardCell", parent);
  if (!cell) return;
  cell->Child("icon")->Get<Image>()->sprite = "TH_" + item;
  cell->Child("count")->Get<Text>()->text = count ? NumberText(count, "N0") : "";
}

}

constinit void (*WorldNeeds::stopAutoBattle)() = [] {};
constinit int (*WorldNeeds::tutorialStep)() = [] { return 200; };
constinit void (*WorldNeeds::showSideMenu)(SCENE_MODE, const std::string&) = [](auto, auto&) {};
constinit void (*WorldNeeds::selectSideMenu)(SCENE_MODE, const std::string&) = [](auto, auto&) {};
constinit std::string (*WorldNeeds::selectedSideMenu)() = [] { return std::string(); };
constinit int64_t (*WorldNeeds::totalPower)() = [] { return INT64_MAX; };
constinit void (*WorldNeeds::addItemCell)(const Ref<Object>&, const std::string&) = [](auto& parent, auto& item) {
  AddPlainCell(parent, item, 0);
};
constinit void (*WorldNeeds::showUserSkills)() = [] {};
constinit void (*WorldNeeds::sendSystemChat)(const std::string&) = [](auto&) {};
constinit void (*WorldNeeds::checkPower)(bool) = [](bool) {};
constinit void (*WorldNeeds::addGainCell)(const Ref<Object>&, const std::string&, int) = &AddPlainCell;
constinit Lease<MUIItem> (*WorldNeeds::pickItem)(const List<std::string>&, Callback<>) = [](auto&, auto) {
  return Lease<MUIItem>();
};
constinit void (*WorldNeeds::showRewards)(const List<KeyValueData>&) = [](auto& rewards) {
  std::string all;
  for (auto& reward : rewards)
    all += (all.empty() ? "" : ", ") + MLocaleManager::Get(reward.sub) + " +" + std::to_string(reward.value);
  DisappearAlertUI::Create(all);
};
constinit void (*WorldNeeds::showSideTalk)(const std::string&) = [](auto&) {};
constinit void (*WorldNeeds::showGuildQuest)(const SpotData&) = [](auto&) {};
