// What happens on maps for a day or a week: private regions, totems, raids.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct MissionAssetData;

// One entry of the popup's lists. It shows its row and hands itself to the popup when tapped, so
// SetData has to run before it can be used.
class MapEventItemUI : public MUIItem {
 public:
  Ref<Image> BG;
  Ref<Text> tf_title;
  Ref<Object> selectGO;
  Color enableColor, disableColor;  // chosen or not
  // The popup reads texts, limit and destination from here as soon as the cell is selected.
  Ptr<MissionAssetData> row;
  void SetData(const Ptr<MissionAssetData>&, Callback<Lease<MapEventItemUI>> OnSelect), SetSelect(bool), OnClickItem();
  FIELDS(MapEventItemUI, MUIItem, BG, tf_title, selectGO, enableColor, disableColor)
  METHODS(MapEventItemUI, OnClickItem)

 private:
  Callback<Lease<MapEventItemUI>> OnSelect;
};

class MapEventPopup : public MUIItem {
 public:
  // Compared as text with the mission and group of the rows, so the spelling has to match the
  // data.
  static constexpr const char *PRIVATE = "PRIVATE", *TOTEM = "TOTEM", *INSTANT = "INSTANT", *MAP_EVENT = "MAP_EVENT";
  Ref<Object> eventContainer, raidContainer, rewardGO, rewardContainer, entryGO, rewardInfoGO, bt_move;
  Ref<Text> tf_title, tf_description, tf_entry, tf_reward, tf_time;
  static void Create();
  void SetData(), OnSelect(Lease<MapEventItemUI>), OnClickMove();
  void Activated() override, Deactivated() override;
  FIELDS(MapEventPopup, MUIItem, eventContainer, raidContainer, rewardGO, rewardContainer, entryGO, rewardInfoGO,
         bt_move, tf_title, tf_description, tf_entry, tf_reward, tf_time)
  METHODS(MapEventPopup, OnClickMove)

 private:
  void Refresh(), Tick();
  // Empty while no event is listed; the move button is hidden then.
  Lease<MapEventItemUI> selected;
};
