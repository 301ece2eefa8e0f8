// Products that the server offers to me for some hours. A new one opens by itself once I am free to look.
#pragma once
#include "game/game.h"
#include "lib/core/refreshable_data.h"

struct MissionValueData;
struct ShopData;

class TimePackageControl {
 public:
  static Event<> TimePackageEvent;  // an offer has come, or gone
  static bool IsShowTimePackage;    // one waits to be seen
  static List<Ptr<MissionValueData>> timePackageMissionList;
  static List<std::string> missionRewardRequestList, missionRewardRequestHistory;  // to be claimed; claimed already

  static void Init(), Dispose();
  static int GetTimePackageCount();  // that run now
  static bool IsRunning(const std::string& package);

 private:
  static void OnShopData(ShopData&, const Events&), OnMission(MissionValueData&, const Events&);
  static void CheckRewardableMission(), Claim(const std::string& mission), Tick();
  static int runningCount;  // as told last
};
