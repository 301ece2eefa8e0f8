// What is closed until the player has reached a level or a step of the tutorial.
#pragma once
#include "engine/app/object.h"

namespace M {

struct MButton;

struct LockNeeds {  // what locks must know of the game, which hands it over at start
  static int (*level)();
  static int (*tutorialStep)();
  static Event<> onLevelChange;  // the game raises it
};

struct LockControl {  // named values; a button asks for one to be high enough
  static void Init() {}
  static void Dispose();
  static void SetValue(const std::string& type, int value);
  static int GetValue(const std::string& type);  // 0: nobody has set it
  static void Regist(const std::string& type, Callback<int> onValueChange),
      Unregist(const std::string& type, const Callback<int>& onValueChange);
};

struct ContentsLocker : Component {  // a cover over a part of a screen
  enum TYPE : int { LEVEL, STEP } type = LEVEL;
  int value = 0;
  Ref<MButton> button;  // disabled meanwhile
  Ref<Object> lockGO;
  void Created() override { SetData(); }
  void Destroyed() override;
  void SetData(), Lock(), Unlock();
  bool CheckValue();  // true: it is still locked
  NAMES(TYPE, LEVEL, STEP)
  FIELDS(ContentsLocker, Component, type, value, button, lockGO)

 private:
  void OnLevelChange() { CheckValue(); }
  bool _isLock = false;
};

}
