// Passes: missions whose steps pay, some of them only once the pass is bought.
#pragma once
#include "engine/ui/draw.h"
#include "game/ui/scenes/page_host.h"

class ItemMaterialUI;
class RewardItemUI;
struct GaugeUI;
struct MissionAssetData;
struct MissionValueData;

// Hands its own type to PageHost, so the base can reach MODE, MENU and Pages() at compile time,
// without a virtual call.
struct PassUI : PageHost<PassUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::PASS;
  static constexpr std::string_view MENU = "PASS_";
  static std::span<const Page> Pages();
  FIELDS(PassUI, PageHost)
  METHODS(PassUI, SetUI)
};

class PassPage : public MUIItem {  // all passes of one group
 public:
  Ref<Object> container;
  // Needs no argument: what a page lists depends on Group(), which its type fixes.
  void SetData() { Refresh(); }
  void Refresh();
  FIELDS(PassPage, MUIItem, container)

 protected:
  // Pure virtual, so a page exists only as one of its subclasses, which differ in nothing but this
  // key.
  virtual const char* Group() const = 0;
};
struct PassAttendUI : PassPage {
  const char* Group() const override { return "ATTEN"; }
  FIELDS(PassAttendUI, PassPage)
};
struct PassLevelUI : PassPage {
  const char* Group() const override { return "LEVEL"; }
  FIELDS(PassLevelUI, PassPage)
};
struct PassEventUI : PassPage {
  const char* Group() const override { return "EVENT"; }
  FIELDS(PassEventUI, PassPage)
};

class PassItemCell : public MUIItem {  // one step
 public:
  Ref<RewardItemUI> rewardItemUI;
  Ref<Text> tf_value;
  Ref<Object> lockGO, doneGO, rewardableGO;
  // The caller passes isOpen in, as the cell has no field to keep it; only the callback outlives
  // the call.
  void SetData(const Ptr<MissionAssetData>&, int index, bool isOpen, Callback<> onClickCell), OnClickCell();
  FIELDS(PassItemCell, MUIItem, rewardItemUI, tf_value, lockGO, doneGO, rewardableGO)
  METHODS(PassItemCell, OnClickCell)

 private:
  Callback<> _onClickCell;
};

class PassAttendCell : public MUIItem {  // one pass
 public:
  Ref<Text> tf_title, tf_description, tf_time;
  Ref<ItemMaterialUI> price;
  Ref<GaugeUI> gauge;
  Ref<Object> container, bt_recieve, bt_pass;
  Ref<PassItemCell> lastRewardCell;
  void SetData(const Ptr<MissionAssetData>&), Refresh(), OnClickRecieveAll(), OnClickOpenPass();
  void RefreshLocale() override { Refresh(); }
  // Ignores which model or field changed and redraws the whole cell. Refresh takes no arguments,
  // so it has to work from the kept fields and bear being called repeatedly, also on a change of
  // locale.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(PassAttendCell, MUIItem, tf_title, tf_description, tf_time, price, gauge, container, bt_recieve, bt_pass,
         lastRewardCell)
  METHODS(PassAttendCell, OnClickRecieveAll, OnClickOpenPass)

 private:
  bool IsOpen() const;
  std::string Days() const;  // on which one can work on it
  Ptr<MissionAssetData> _missionAssetData;
  Ptr<MissionValueData> _missionValueData;
  bool _isOpen = false;  // its rewards may be taken
};
