/*
 * Stores named numbers that tell their listeners when they are set, and covers parts of a screen
 * until the player has come far enough. The two halves share no data: the numbers live in a table
 * here, while the covers ask the game through the function pointers in LockNeeds. A level cover
 * also listens to the level event and takes itself off.
 */
#include "lib/ui/lock_control.h"

#include "lib/core/util/utils.h"
#include "lib/ui/widgets/buttons.h"

namespace M {

constinit int (*LockNeeds::level)() = nullptr;
constinit int (*LockNeeds::tutorialStep)() = nullptr;
constinit Event<> LockNeeds::onLevelChange;

namespace {
struct LockData {
  int value = 0;
  Event<int> OnValueChange;
};
constinit Dict<std::string, LockData> locks;
}

void LockControl::Dispose() { locks.clear(); }
void LockControl::SetValue(const std::string& type, int value) {
  LockData& lock = locks[type];
  lock.value = value;
  // Listeners are called even if the value is the same as before.
  lock.OnValueChange(value);
}
int LockControl::GetValue(const std::string& type) {
  const LockData* lock = locks.Find(type);
  return lock ? lock->value : 0;
}
void LockControl::Regist(const std::string& type, Callback<int> onValueChange) {
  // Creates the entry if need be, with value 0, so one can listen before the value is first set.
  MUtils::AddOnlyOne(locks[type].OnValueChange, onValueChange);
}
void LockControl::Unregist(const std::string& type, const Callback<int>& onValueChange) {
  if (LockData* lock = locks.Find(type)) lock->OnValueChange.Remove(onValueChange);
}

void ContentsLocker::SetData() {
  if (!CheckValue()) return;
  if (type == LEVEL) MUtils::AddOnlyOne(LockNeeds::onLevelChange, {this, &ContentsLocker::OnLevelChange});
  Lock();
}
bool ContentsLocker::CheckValue() {
  const auto reached = type == LEVEL ? LockNeeds::level : LockNeeds::tutorialStep;
  // Reaching the value is enough: with 5, level 4 is locked and level 5 is open. A function not
  // yet handed over counts as 0.
  const bool isLocked = (reached ? reached() : 0) < value;
  if (type == LEVEL && _isLock && !isLocked) {
    Unlock();
    LockNeeds::onLevelChange.Remove({this, &ContentsLocker::OnLevelChange});
  }
  return isLocked;
}
void ContentsLocker::Lock() {
  _isLock = true;
  if (lockGO) lockGO->SetActive(true);
  if (button) button->SetIsDisable(true);
}
void ContentsLocker::Unlock() {
  _isLock = false;
  if (lockGO) lockGO->SetActive(false);
  if (button) button->SetIsDisable(false);
}
void ContentsLocker::Destroyed() { LockNeeds::onLevelChange.Remove({this, &ContentsLocker::OnLevelChange}); }

}
