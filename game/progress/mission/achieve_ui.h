// What is achieved once and for all, step by step.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/ui/scenes/page_host.h"

class RewardItemUI;
struct MissionAssetData;
struct MissionValueData;

struct AchieveUI : PageHost<AchieveUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::ACHIEVE;
  static std::span<const Page> Pages();
  FIELDS(AchieveUI, PageHost)
  METHODS(AchieveUI, SetUI)
};

class AchievementUI : public MUIItem {  // the page
 public:
  Ref<Text> tf_percent, tf_count;
  Ref<Object> container;
  Ref<Image> takeAll;
  void SetData() { Refresh(); }
  void Refresh(), ShowTakeAll(), OnClickRewardAll();
  void RefreshLocale() override { Refresh(); }
  FIELDS(AchievementUI, MUIItem, tf_percent, tf_count, container, takeAll)
  METHODS(AchievementUI, OnClickRewardAll)

 private:
  // Filled by Refresh. The cells hold the same records, so ShowTakeAll and OnClickRewardAll see a
  // state as soon as it changes there.
  List<Ptr<MissionValueData>> _missionDataList;
};

// One achievement, drawn from its record and its row in the sheet. It is registered with the
// record and redraws itself when that changes.
class AchievementCell : public MUIItem {
 public:
  // For the border: rewardColor while a step waits to be taken, otherwise normalColor.
  Color normalColor, rewardColor;
  Ref<Image> boarder;
  Ref<Text> tf_title, tf_description, tf_count;
  Ref<Slider> gauge;
  Ref<RewardItemUI> rewardItemUI;
  Ref<Object> rewardGO, doneGO;
  // Without a page the cell still shows and pays its reward, but no list or take-all button is
  // refreshed.
  void SetData(const Ptr<MissionValueData>&, const Lease<AchievementUI>& page = {}), Refresh(), OnClickReward();
  void RefreshLocale() override { Refresh(); }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(AchievementCell, MUIItem, normalColor, rewardColor, boarder, tf_title, tf_description, tf_count, gauge,
         rewardItemUI, rewardGO, doneGO)
  METHODS(AchievementCell, OnClickReward)

 private:
  // A lease, as the page may be gone when the answer to a request arrives.
  Lease<AchievementUI> _achievementUI;
  // This and the row are set by SetData, which has to come before any Refresh.
  Ptr<MissionValueData> _missionValueData;
  Ptr<MissionAssetData> _missionAssetData;
};
