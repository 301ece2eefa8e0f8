/*
 * Follows the packages offered for a limited time, opens a popup for new ones and claims the
 * missions that bring them. Offers arrive as changes of timePack in shopData: OnShopData starts a
 * short wait, after which ShowOffer is queued as a presentation. Missions go the other way: a
 * finished one is put on a request list, which Tick empties into one call each time the second
 * changes. Init needs shopData and subscribes to both sources; Dispose undoes this.
 */
#include "game/economy/shop/time_package_control.h"

#include "game/data/data_control.h"
#include "game/data/records/quest_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/economy/shop/shop_event_popup.h"
#include "game/progress/mission/mission_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/core/time_control.h"
#include "lib/presentation/ui_presentation_control.h"

constinit Event<> TimePackageControl::TimePackageEvent;
bool TimePackageControl::IsShowTimePackage = false;
constinit List<Ptr<MissionValueData>> TimePackageControl::timePackageMissionList;
constinit List<std::string> TimePackageControl::missionRewardRequestList,
    TimePackageControl::missionRewardRequestHistory;
int TimePackageControl::runningCount = 0;

namespace {

constexpr const char *TIME_PACK = "TIME_PACK", *TICK = "TimePackageRewardRequestCheck";

// Kept here so that Dispose can end a wait that is still under way.
constinit Task<> opening;  // of an offer that has just come

void ShowOffer(const std::string& package) {
  // Cleared before the check, so that an offer that ran out in the queue doesn't keep later ones
  // from opening the popup.
  TimePackageControl::IsShowTimePackage = false;
  if (!TimePackageControl::IsRunning(package)) return;  // it ran out before its turn came
  // The popup reads this when it builds its tabs, so it must be set before the scene is shown.
  ShopTimeSalePopup::OPEN_TAB = package;
  SubSceneControl::ShowScene(SCENE_MODE::TIME_PACK);
}
// Takes the name by value, since the coroutine goes on after the caller's event is gone.
Task<> ShowOffers(std::string first) {
  co_await Delay(0.5f);  // for what else comes along: one page has them all
  UIPresentationControl::AddPresentation([first] { ShowOffer(first); });
}

}

void TimePackageControl::Init() {
  IsShowTimePackage = false;
  // Counted before Tick is set, so that offers already running don't look like a change in the
  // first second.
  runningCount = GetTimePackageCount();
  DataControl::shopData->SubscribeOnlyOne(&TimePackageControl::OnShopData);
  TimeControl::AddSecondChangeAction(TICK, &TimePackageControl::Tick);
  for (auto [key, row] : MissionAssetData::dataDic) {
    const auto mission = row->category == TIME_PACK ? MissionControl::GetMissionValueData(key) : nullptr;
    if (!mission) continue;
    mission->SubscribeOnlyOne(&TimePackageControl::OnMission);
    timePackageMissionList.push_back(mission);
  }
  // Missions that were finished before the subscription send no notice of it now, so they are
  // looked for once.
  CheckRewardableMission();
}
void TimePackageControl::Dispose() {
  // The record may already be gone when this runs, unlike in Init.
  if (DataControl::shopData) DataControl::shopData->Unsubscribe(&TimePackageControl::OnShopData);
  TimeControl::RemoveSecondChangeAction(TICK);
  // The exchange leaves the member empty, so a later Init doesn't add to old entries.
  for (auto& mission : std::exchange(timePackageMissionList, {})) mission->Unsubscribe(&TimePackageControl::OnMission);
  missionRewardRequestHistory.clear();
  missionRewardRequestList.clear();
  opening.End();
}

bool TimePackageControl::IsRunning(const std::string& package) {
  const int64_t* end = DataControl::shopData->timePack.Find(package);
  return end && *end > TimeControl::ServerUTCTime();
}
int TimePackageControl::GetTimePackageCount() {
  int count = 0;
  // Adds 1 for each end still ahead; entries that have run out remain in timePack but don't count.
  for (auto& [package, end] : DataControl::shopData->timePack) count += end > TimeControl::ServerUTCTime();
  return count;
}

void TimePackageControl::OnShopData(ShopData&, const Events& events) {
  for (auto& event : events) {
    if (event.field != "timePack") continue;
    const int64_t* end = event.As<int64_t>();
    const bool isOffer = (event.type == REFRESH_TYPE::ADD || event.type == REFRESH_TYPE::CHANGE) && end && *end > 0;
    // If two packages come within the half second, the first sets the flag and starts the wait;
    // the second finds it set and only appears as a further tab. The flag stays set until
    // ShowOffer has its turn.
    if (isOffer && !std::exchange(IsShowTimePackage, true)) opening = ShowOffers(event.key);
    // Sent for removals too, so listeners also hear of an offer that was taken away.
    TimePackageEvent();
  }
}

// ---------------------------------------------------------------- what brings such offers

void TimePackageControl::CheckRewardableMission() {
  for (auto& mission : timePackageMissionList) {
    if (mission->state != MISSION_STATE::DONE) continue;
    const auto row = MissionAssetData::GetData(mission->key);
    bool isOffered = false;
    for (auto& step : row->rewards)
      for (auto& reward : step) isOffered = isOffered || IsRunning(reward.sub);
    if (!isOffered) Claim(mission->key);
  }
}
// The request list is emptied with each sending, but the history stays until Dispose; that is how
// a mission is known to have been claimed.
void TimePackageControl::Claim(const std::string& mission) {
  missionRewardRequestList.push_back(mission);
  missionRewardRequestHistory.push_back(mission);
}
void TimePackageControl::OnMission(MissionValueData& mission, const Events&) {
  const auto& known = missionRewardRequestHistory;
  // A mission can report more than once while it is DONE, and only the first time may lead to a
  // claim.
  const bool isNew = std::find(known.begin(), known.end(), mission.key) == known.end();
  if (mission.state == MISSION_STATE::DONE && isNew) Claim(mission.key);
}

void TimePackageControl::Tick() {
  // The list is swapped for an empty one as it is handed over, so the next second doesn't send the
  // same missions again.
  if (!missionRewardRequestList.empty()) MissionControl::GetRewards(std::exchange(missionRewardRequestList, {}));
  // An offer that runs out changes no data, so only this comparison notices it: with 2 told last
  // and 1 running now, the event is sent and 1 is kept for the next second.
  if (std::exchange(runningCount, GetTimePackageCount()) != GetTimePackageCount()) TimePackageEvent();
}
