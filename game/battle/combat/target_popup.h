// The players near me, to aim at one of them.
#pragma once
#include "engine/ui/draw.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/account/user_control.h"
#include "lib/ui/widgets/buttons.h"
#include "lib/ui/widgets/cells.h"

// One row for one player. It holds only the user ID, not the character, so the popup has to look
// the player up on each click and can notice that he has left. SetSelect merely switches the mark.
struct TargetCell : MUIItem {
  Ref<M::Text> tf_name;
  Ref<Object> selectGO;
  void SetData(const std::string& userID, Callback<Lease<TargetCell>> onSelect);
  void SetSelect(bool isSelect) { selectGO->SetActive(isSelect); }
  void OnClickCell();
  const std::string& UserID() const { return _userID; }
  FIELDS(TargetCell, MUIItem, tf_name, selectGO)
  METHODS(TargetCell, OnClickCell)

 private:
  std::string _userID;
  // Called with the cell itself, from which the popup reads UserID.
  Callback<Lease<TargetCell>> _onSelect;
};

// The popup around those rows. Its three flags decide who is listed, and both a filter button and
// the refresh button end in Refresh, which builds the whole list anew.
struct TargetPopup : MUIItem {
  static constexpr float maxDistance = 25;
  static constexpr size_t maxCount = 12;
  Ref<Object> targetContainer;
  Ref<MButton> bt_all, bt_enemyGuild, bt_watchh;
  Ref<Object> emptyGO;  // seen when nobody is near
  void SetData(), Refresh();
  void OnClickTarget(Lease<TargetCell>);
  void OnClickRefresh() { Refresh(); }
  void OnClickTargetType(const std::string& targetType);
  FIELDS(TargetPopup, MUIItem, targetContainer, bt_all, bt_enemyGuild, bt_watchh, emptyGO)
  METHODS(TargetPopup, OnClickRefresh, OnClickTargetType)

 private:
  void OnMode(const SCENE_MODE&), ShowTypes();
  bool IsWanted(const std::string& userID, const std::string& guild) const;
  Cells<TargetCell> cells;
  // The same state that SetData restores at each opening: everybody is listed.
  bool _allEnable = true, _enemyGuildEnable = false, _watchEnable = false;
};
