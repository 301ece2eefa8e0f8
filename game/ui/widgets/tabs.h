// A bar of tabs with a mark that slides to the chosen one, and a row of dots for steps.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

class TabUI;

class TabItemUI : public MUIItem {
 public:
  Ref<Image> icon;
  Ref<M::Text> tf_category;
  Color enableColor, disableColor;  // chosen or not
  std::string tabKey;               // also its word, unless there is another
  std::string word;
  Ref<TabUI> tabUI;
  void SetData(Ref<TabUI>), SetData(Ref<TabUI>, const std::string& tabKey);
  void SetSelect(bool isSelect = true), OnClickTab();
  void Activated() override, RefreshLocale() override;
  FIELDS(TabItemUI, MUIItem, icon, tf_category, enableColor, disableColor, tabKey, word)
  METHODS(TabItemUI, OnClickTab)
};

class TabUI : public MUIItem {
 public:
  bool isDynamic = false;  // its tabs are made by SetData, not by its template
  List<Ref<TabItemUI>> tabItemList;
  Ref<Rect> tapTrans;  // the mark
  Ref<Object> tabContainer;
  std::string selectedTab;  // at first
  Event<const std::string&> TabChange;
  const std::string& SelectedTab() const { return selectedTab; }
  void SetSelectedTab(const std::string& tab);
  void OnClickTab(const std::string& tab) { SetSelectedTab(tab); }
  void SetData(const List<std::string>& categoryList);
  void Created() override;
  FIELDS(TabUI, MUIItem, isDynamic, tabItemList, tapTrans, tabContainer, selectedTab, TabChange)
  METHODS(TabUI, OnClickTab)

 private:
  Ref<TabItemUI> Selected() const;
  void ShowTop();
};

struct StepperItem : MUIItem {
  Ref<Object> OnGO;  // the lit part
  void SetData(bool on) { OnGO->SetActive(on); }
  FIELDS(StepperItem, MUIItem, OnGO)
};
struct Stepper : Component {
  Ref<Object> stepperItemContainer;
  int max = 0, value = 0;
  void SetData(int maxValue, int currentValue);
  FIELDS(Stepper, Component, stepperItemContainer)
};
