/*
 * Turns pointer acts into the look of a button and its click, with helpers for long presses, drags
 * and groups of toggles. Down shrinks and tints, Up brings both back, and Click passes the checks
 * in Tap before it selects and calls onClick. The helpers act on a button from outside: a long
 * press calls Click directly, past those checks, while a drag sets the flag that makes Tap ignore
 * the click.
 */
#include "lib/ui/widgets/buttons.h"

#include "engine/app/app.h"
#include "engine/sound/sound.h"
#include "engine/ui/draw.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/ui/lock_control.h"
#include "lib/ui/popups.h"

namespace M {

namespace {
constexpr float fadeSeconds = .2f, scaleSeconds = .25f;
void PlayUnlessNone(const std::string& sound) {
  if (sound != MButton::NONE) Sound::Play(sound);
}
void Stop(Ptr<Tween>& tween) {
  // Emptied before Kill, so a second Stop finds nothing.
  if (auto running = std::exchange(tween, {})) running->Kill();
}
}

// ---------------------------------------------------------------- how it looks

void MButton::Created() {
  rectTrans = object->Get<Rect>();
  if (!motionTrans) motionTrans = rectTrans;
  // Read once, before any press; later scales are multiples of it, so presses don't add up.
  if (motionTrans) originScale = motionTrans->object->Scale();
}

void MButton::Activated() {
  Rest();
  // The value may have changed while the button was inactive.
  if (useLock) CheckLockValue(LockControl::GetValue(lockType));
}
void MButton::Deactivated() { Rest(); }  // its next use must not begin half pressed

void MButton::SetIsDisable(bool disable) {
  if (std::exchange(isDisable, disable) == disable) return;
  // A fade still running would overwrite the tint set here.
  Stop(fading);
  if (image) image->tint = disable ? disableColor : normalColor;
}

void MButton::Rest() {  // at once
  Stop(scaling);
  Stop(fading);
  if (motionTrans) motionTrans->object->SetScale(originScale);
  if (image) image->tint = isDisable ? disableColor : normalColor;
}
void MButton::Glide(Vec3 scale) {
  // Two tweens on one scale would pull against each other.
  Stop(scaling);
  if (motionTrans) scaling = ScaleTo(motionTrans->object, scale, {.seconds = scaleSeconds, .ease = Ease::outBack});
}
void MButton::Fade(Color color) {
  Stop(fading);
  const Motion motion{.seconds = fadeSeconds, .ease = Ease::linear, .pace = Pace::Real};
  if (image) fading = To(image, &Image::tint, color, motion);
}

// ---------------------------------------------------------------- what fingers do

bool MButton::Takes(Act act) const { return act == Act::Down || act == Act::Up || act == Act::Click; }

void MButton::On(Act act, const Pointer& pointer) {
  if (act == Act::Down) return Press();
  // A cancelled press jumps back at once instead of gliding.
  if (act == Act::Up) return pointer.cancelled ? Rest() : Release();
  if (act == Act::Click) Tap();
}

void MButton::Press() {
  if (isDisable) return;
  // A drag of the last press must not swallow this click.
  isDraged = false;
  // With colorMultiply .5 the default .6 becomes .3, and alpha 1 becomes .5.
  Fade(pressColor * Color{colorMultiply, colorMultiply, colorMultiply, colorMultiply});
  Glide(originScale * pressScale);
}
void MButton::Release() {
  Glide(originScale);  // also when it was disabled meanwhile
  if (!isDisable) Fade(normalColor);
}

void MButton::Tap() {
  if (isDisable || isDraged) return;
  if (useLock && isLock)
    return (void)DisappearAlertUI::Create(Format(MLocaleManager::Get("LOCK_" + lockType), lockValue));
  // Listeners of the selection may destroy this button, so Click follows only if it still lives.
  const Lease<Component> self(this);
  SetSelectToggle();
  if (self) Click();
}
void MButton::Click() {
  // The sound comes first, because onClick may end the button.
  PlayUnlessNone(clickSound);
  onClick();
}

// ---------------------------------------------------------------- chosen, locked

void MButton::SetSelectToggle() { SetSelect(!toggleable || !IsSelected); }
// Selecting again calls onSelect again. The others are told even if they weren't selected; their
// call returns before the loop, so it goes no further.
void MButton::SetSelect(bool isSelect) {
  if (!selectable) return;
  IsSelected = isSelect;
  if (!isSelect) return onDeselect();
  onSelect();
  for (auto& other : List(toggle))
    if (other && other.Get() != this) other->SetSelect(false);
}

void MButton::CheckLockValue(int value) {
  // With lockValue 5, a value of 4 locks and 5 opens.
  isLock = value < lockValue;
  if (isLock)
    Lock();
  else
    Unlock();
}
// Runs at each check that finds it locked, not just at a change. The registration lets a later
// value open the button; Unlock takes it back.
void MButton::Lock() {
  onLock();
  LockControl::Regist(lockType, {this, &MButton::CheckLockValue});
}
void MButton::Unlock() {
  onUnlock();
  LockControl::Unregist(lockType, {this, &MButton::CheckLockValue});
}

// ---------------------------------------------------------------- beside a button

void MLongPress::On(Act act, const Pointer&) {
  isPressing = act == Act::Down;
  pressTime = 0;
}
void MLongPress::EachFrame() {
  // Adds up frame time: with a duration of 1 and frames of .25 it fires on the fourth.
  if (!isPressing || (pressTime += Time::Frame()) < pressDuration) return;
  // Cleared before the callbacks, so one press fires once.
  isPressing = false;
  // Click and onLongPress may each destroy this component, hence the test after both.
  const Lease<Component> self(this);
  if (button) button->Click();
  if (self) onLongPress();
  if (self) PlayUnlessNone(longPressSound);
}

void MDrag::On(Act act, const Pointer& pointer) {
  // Measured from where the press began, not from the last movement.
  const Vec2 way = pointer.pos - pointer.press;
  if (act != Act::Drag || pointer.cancelled || glm::length(way) <= dragThreshold) return;
  if (button) button->SetDragState(true);
  // At threshold 20, (15, 10) is too short, and (15, -20) with length 25 counts as down. Equal
  // parts count as vertical.
  if (std::abs(way.x) > std::abs(way.y)) return way.x > 0 ? onDragRight() : onDragLeft();
  return way.y > 0 ? onDragUp() : onDragDown();
}

void GroupToggleButton::Show(bool chosen) {
  if (activeGO) activeGO->SetActive(chosen);
  if (enableGO) enableGO->SetActive(!chosen);
}
void GroupToggleButton::OnClick() {
  if (container) container->OnClickHandler(this);
}

void GroupToggleContainer::Created() {
  for (auto& member : groupToggleButtons) {
    // Not among the button's FIELDS, so the link is made here, before a click can need it.
    member->container = this;
    member->button->onClick.Add({member.Get(), &GroupToggleButton::OnClick});
    // All start unlit, whatever the template showed; then the start button, if its index is valid,
    // is lit without a click.
    member->DeActive();
  }
  if (startSelectedIndex < 0 || startSelectedIndex >= static_cast<int>(groupToggleButtons.size())) return;
  selectedToggleButton = groupToggleButtons[startSelectedIndex];
  selectedToggleButton->Active();
}
void GroupToggleContainer::Select(int index) {  // what has no button here lights none
  const bool isHere = index >= 0 && index < static_cast<int>(groupToggleButtons.size());
  OnClickHandler(isHere ? groupToggleButtons[index] : Ref<GroupToggleButton>());
}
void GroupToggleContainer::OnClickHandler(Ref<GroupToggleButton> chosen) {
  // A second click on the chosen one changes nothing, so clicks alone can't leave the group
  // without a choice once it has one.
  if (chosen == selectedToggleButton) return;
  if (selectedToggleButton) selectedToggleButton->DeActive();
  selectedToggleButton = chosen;
  if (chosen) chosen->Active();
}

}
