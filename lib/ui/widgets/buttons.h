// What is pressed, held, dragged and chosen.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/input.h"

namespace M {

struct Image;

struct MButton : Button {
  static constexpr std::string_view NONE = "[None]";  // instead of a sound
  Ref<Image> image;                                   // its tint shows the state
  Ref<Rect> rectTrans, motionTrans;                   // what gets smaller; none: the whole button
  Color normalColor, disableColor{.8f, .8f, .8f, 1}, pressColor{.6f, .6f, .6f, 1};
  float pressScale = .8f, colorMultiply = 1;  // also of the pressed colour's alpha
  std::string clickSound = "BUTTON_CLICK";
  bool selectable = false, toggleable = false, IsSelected = false;
  Event<> onSelect, onDeselect;
  List<Ref<MButton>> toggle;  // the others of its group: one of them is selected
  bool useLock = false;
  std::string lockType;  // LEVEL or STEP
  int lockValue = 0;     // opens it
  Event<> onLock, onUnlock;

  bool IsDisable() const { return isDisable; }
  void SetIsDisable(bool), SetSelect(bool isSelect), SetSelectToggle();
  void SetDragState(bool isDraged) { this->isDraged = isDraged; }  // a drag doesn't click
  void Click();                                                    // whatever its state
  void CheckLockValue(int value), Lock(), Unlock();
  void Created() override, Activated() override, Deactivated() override;
  bool Takes(Act) const override;
  void On(Act, const Pointer&) override;
  FIELDS(MButton, Button, image, motionTrans, normalColor, disableColor, pressColor, pressScale, colorMultiply,
         clickSound, selectable, toggleable, IsSelected, onSelect, onDeselect, toggle, useLock, lockType, lockValue,
         onLock, onUnlock)
  METHODS(MButton, SetIsDisable, SetSelect, SetSelectToggle, SetDragState, Click)

 private:
  void Press(), Release(), Rest(), Tap();
  void Glide(Vec3 scale), Fade(Color);
  Vec3 originScale{1};
  Ptr<Tween> scaling, fading;
  bool isDisable = false, isDraged = false, isLock = false;
};

struct MLongPress : Component, PointerUser {  // once a press; the button's own click still follows
  Ref<MButton> button;
  float pressDuration = 1;
  Event<> onLongPress;
  std::string longPressSound = "LONG_PRESS";
  bool Takes(Act act) const override { return act == Act::Down || act == Act::Up; }
  void On(Act, const Pointer&) override;
  void EachFrame() override;
  FIELDS(MLongPress, Component, button, pressDuration, onLongPress, longPressSound)

 private:
  bool isPressing = false;
  float pressTime = 0;
};

struct MDrag : Component, PointerUser {  // tells the direction again with every movement past the threshold
  Ref<MButton> button;
  float dragThreshold = 20;  // pixels
  Event<> onDragLeft, onDragRight, onDragUp, onDragDown;
  bool Takes(Act act) const override { return act == Act::Drag; }
  bool AtOnce() const override { return true; }
  void On(Act, const Pointer&) override;
  FIELDS(MDrag, Component, button, dragThreshold, onDragLeft, onDragRight, onDragUp, onDragDown)
};

struct GroupToggleContainer;
struct GroupToggleButton : Component {
  Ref<Button> button;
  Ref<Object> activeGO, enableGO;  // seen while it is chosen, and while it is not
  Ref<GroupToggleContainer> container;
  void Active() { Show(true); }
  void DeActive() { Show(false); }
  void OnClick();
  FIELDS(GroupToggleButton, Component, button, activeGO, enableGO)

 private:
  void Show(bool chosen);
};
struct GroupToggleContainer : Component {
  List<Ref<GroupToggleButton>> groupToggleButtons;
  Ref<GroupToggleButton> selectedToggleButton;
  int startSelectedIndex = -1;
  void Select(int index), OnClickHandler(Ref<GroupToggleButton>);
  void Created() override;
  FIELDS(GroupToggleContainer, Component, groupToggleButtons, startSelectedIndex)
  METHODS(GroupToggleContainer, Select)
};

}
