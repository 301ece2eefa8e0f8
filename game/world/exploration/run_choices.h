// Before a run and on its way: who goes, what is in the bag, which state to take from a spot.
#pragma once
#include "game/character/actors/character_ui.h"
#include "game/character/states/stat_lines.h"
#include "game/character/states/state_icons.h"
#include "game/items/cells/inven_item_scroll_ui.h"

struct ExplorationData;
struct SpotData;
struct StateAssetData;

struct ExplorationReadyUI : MUIItem {
  static constexpr const char* RATION = "FIELD_RATION";  // the tag of what one may take along
  Ref<CharacterUI> characterUI;
  Ref<CharacterAbilityContainerUI> abilityUI;
  Ref<CharacterBattleStatusUI> stateUI;
  // Empty until the first SetData, and Refresh does nothing with it before that.
  Lease<InvenItemScrollUI> items;
  void SetData(const Ptr<MinoData>&), Refresh();
  void OnClickStart() {}
  // What has changed is not looked at: any event of the registered data fills the whole grid anew.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(ExplorationReadyUI, MUIItem, characterUI, abilityUI, stateUI)
  METHODS(ExplorationReadyUI, OnClickStart)
};

struct ExplorationBagUI : MUIItem {
  // Outlives a call of SetData; the next one replaces the rows and not the grid.
  Lease<InvenItemScrollUI> items;
  void SetData(const Ptr<ExplorationData>&);
  FIELDS(ExplorationBagUI, MUIItem)
};

struct ExplorationMoveUI : MUIItem {
  FIELDS(ExplorationMoveUI, MUIItem)
};

struct ExplorationStartStateItemUI : MUIItem {
  Ref<StateListItemUI> stateUI;
  // The duration is fixed at 0 here, while the rows of ExplorationChoiceStateUI pass on the value
  // from the character's stateMap.
  void SetData(const std::string& state) { stateUI->SetData(state, 0); }
  FIELDS(ExplorationStartStateItemUI, MUIItem, stateUI)
};

// A row knows nothing of the spot or the event. It looks up its state by key and gives the sheet
// row to the handler when tapped.
class ExplorationChoiceStateItemUI : public MUIItem {
 public:
  using Handler = Callback<const StateAssetData&>;
  Ref<StateListItemUI> stateUI;
  Ref<Text> tf_title, tf_type, tf_description;
  Ref<Object> abilityContainer;
  void SetData(const std::string& state, int64_t duration, Handler), OnClick();
  FIELDS(ExplorationChoiceStateItemUI, MUIItem, stateUI, tf_title, tf_type, tf_description, abilityContainer)
  METHODS(ExplorationChoiceStateItemUI, OnClick)

 private:
  // None if the key isn't in the sheet; OnClick then leaves the handler alone.
  Ptr<StateAssetData> _state;
  Handler _onClick;
};

class ExplorationChoiceStateUI : public MUIItem {  // one of the states that a spot's being carries becomes mine
 public:
  Ref<Object> stateContainer;
  void SetData(const Ptr<SpotData>&, const std::string& eventKey), Refresh(), OnClickCancel();
  void OnBack() override { OnClickCancel(); }
  FIELDS(ExplorationChoiceStateUI, MUIItem, stateContainer)
  METHODS(ExplorationChoiceStateUI, OnClickCancel)

 private:
  void OnClickState(const StateAssetData&);
  // Must be set before Refresh or a tap, as both read it unchecked. Refresh takes the states from
  // it anew, so rows follow what the character carries at that moment.
  Ptr<SpotData> _spot;
};
