// Where the player names the character: first in the tutorial, later as a rename.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/ui/scenes/sub_scene_control.h"

struct NickNameUI : MUIItem {
  Ref<M::Text> tf_title, tf_placeholder, tf_tip, tf_ok;
  Ref<TextField> if_nickname;
  Ref<Object> bt_cancel;

  static SubSceneControl::Screens Open();
  void SetData(), NicknameChangeHandler(const std::string& text);
  void OnClickOK(), OnClickCancel();
  void OnBack() override {}
  void Created() override;
  FIELDS(NickNameUI, MUIItem, tf_title, tf_placeholder, tf_tip, tf_ok, if_nickname, bt_cancel)
  METHODS(NickNameUI, OnClickOK, OnClickCancel)

 private:
  std::string name;             // as the field shows it
  bool isBlankPending = false;  // typed at the end: it counts once a letter follows
};
