// A guild's name and flag: where one is founded, and where they are changed.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/social/guild/guild_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/ui/widgets/buttons.h"
#include "lib/ui/widgets/cells.h"

// Besides the text fields, the choices live in _flag, _isAuto and _cost. SetData fills them all,
// and OnClickCreate sends them as they stand.
class GuildMakeUI : public MUIItem {
 public:
  enum STATE { CREATE, MODIFY } state = CREATE;
  // A key like those in ConfigManager::FLAG, used where no guild's flag can be taken over.
  static constexpr const char* DEFAULT_FLAG = "0";
  Ref<Object> flagContainer;
  Ref<TextField> if_name, if_message;
  Ref<Text> tf_auto, tf_costCash, tf_costGold;
  Ref<MButton> bt_costCash, bf_costGold;
  void Created() override;
  void SetData() { SetData(CREATE); }
  void SetData(STATE), OnSelectFlag(const std::string& flag);
  void OnClickCreate(), OnClickAutoToggle(), OnClickFlag();
  void OnClickCostCash() { SetCost("CASH"); }
  void OnClickCostGold() { SetCost("GOLD"); }
  FIELDS(GuildMakeUI, MUIItem, flagContainer, if_name, if_message, tf_auto, tf_costCash, tf_costGold, bt_costCash,
         bf_costGold)
  METHODS(GuildMakeUI, OnClickCreate, OnClickAutoToggle, OnClickFlag, OnClickCostCash, OnClickCostGold)

 private:
  void SetAuto(bool), SetCost(const std::string&);
  bool _isAuto = true;
  // _cost is "CASH" or "GOLD" and is passed on to GuildControl::Create as it is.
  std::string _cost, _flag;
};

class GuildNameUI : public MUIItem {  // a screen of its own, which a name tag opens
 public:
  Ref<Text> tf_title, tf_placeholder, tf_tip, tf_ok;
  Ref<TextField> if_guildname;
  Ref<Object> bt_cancel;
  static SubSceneControl::Screens Open();
  void Created() override;
  void SetData(), OnClickOK(), OnClickCancel();
  // Leaving by the back key and by the button take the same way.
  void OnBack() override { OnClickCancel(); }
  FIELDS(GuildNameUI, MUIItem, tf_title, tf_placeholder, tf_tip, tf_ok, if_guildname, bt_cancel)
  METHODS(GuildNameUI, OnClickOK, OnClickCancel)
};

// One flag in the popup. It reports a touch with a Lease to itself, from which the popup reads
// FlagKey().
class GuildMarkCell : public MUIItem {
 public:
  using Handler = Callback<Lease<GuildMarkCell>>;
  Ref<Object> selectGO, lockGO, flagContainer;
  Ref<MButton> bt_select;
  Ref<Text> tf_name;
  void SetData(const std::string& flagKey, Handler onSelectFlag), Refresh(), OnClickCell();
  // Remembers the mark as well as showing it, so that OnClickCell can put it back after a touch on
  // a locked flag.
  void SetSelect(bool isSelect) { bt_select->SetSelect(_isSelected = isSelect); }
  const std::string& FlagKey() const { return _flagKey; }
  FIELDS(GuildMarkCell, MUIItem, selectGO, lockGO, flagContainer, bt_select, tf_name)
  METHODS(GuildMarkCell, OnClickCell)

 private:
  std::string _flagKey;
  Handler _onSelectFlag;
  bool _isSelected = false;
  // As of the last Refresh; it doesn't follow changes by itself.
  GuildControl::FLAG_STATE _state = GuildControl::FLAG_STATE::NONE;
};
class GuildMarkPopup : public MUIItem {
 public:
  Ref<Object> container;
  void SetData(Callback<const std::string&> onSelectFlag, const std::string& selectKey), Refresh();
  void OnClickFlag(Lease<GuildMarkCell>);
  FIELDS(GuildMarkPopup, MUIItem, container)

 private:
  // Called once the popup has closed, with the chosen key.
  Callback<const std::string&> _onSelectFlag;
  // Comes from the caller at first, then holds the key last touched.
  std::string _selectKey;
  Cells<GuildMarkCell> cells;
};
