/*
 * Moves a column of slots down and lifts those that leave below to the top again, so that a few
 * slots make an endless reel. StopSpin chooses the slot that is to land and gives it the target
 * picture. EachFrame then slows down until that slot reaches zero, where Land ends the spin.
 */
#include "game/ui/widgets/spot_reel.h"

#include "engine/app/app.h"
#include "lib/core/random_control.h"

void SlotScrollerUI::SetPicture(size_t slot, const std::string& key) {
  if (auto image = slots[slot]->object->Get<Image>()) image->sprite = IMAGE_PREFIX + key;
}

void SlotScrollerUI::StartSpin() {
  if (isSpinning || slots.empty() || slotKeys.empty()) return;
  for (size_t i = 0; i < slots.size(); ++i) {
    SetPicture(i, RandomControl::GetRandomElement(slotKeys));
    slots[i]->pos = {0, slotHeight * static_cast<float>(i)};
    slots[i]->size = normalSlotSize;
  }
  topSlotIndex = slots.size() - 1;
  isSpinning = true;
  isStop = false;
  currentSlotSpeed = initialSlotSpeed;
}

void SlotScrollerUI::StopSpin(const std::string& key) {
  targetKey = key;
  StopSpin();
}
void SlotScrollerUI::StopSpin() {
  if (!isSpinning) return;
  // The top slot has the longest way down, which leaves room for slowing.
  targetIndex = topSlotIndex;
  SetPicture(targetIndex, targetKey);
  isStop = true;
}

void SlotScrollerUI::EachFrame() {
  if (!isSpinning) return;
  for (size_t i = 0; i < slots.size(); ++i) {
    slots[i]->pos.y -= currentSlotSpeed * Time::Frame();
    // The target is never lifted, or a long frame could carry it past its landing.
    if (slots[i]->pos.y >= -scrollHeight || (isStop && i == targetIndex)) continue;
    slots[i]->pos = {0, slots[topSlotIndex]->pos.y + slotHeight};
    topSlotIndex = i;
  }
  if (!isStop) return;
  if (slots[targetIndex]->pos.y <= 0) return Land();
  currentSlotSpeed = std::max(minSlotSpeed, currentSlotSpeed - acceleration * Time::Frame());
}

void SlotScrollerUI::Land() {
  isSpinning = false;
  currentSlotSpeed = 0;
  const float past = slots[targetIndex]->pos.y;
  // If the target overshot to -3, all slots rise by 3 and keep their spacing.
  for (auto& slot : slots) slot->pos.y -= past;
  To(slots[targetIndex], &Rect::size, Vec2(80),
     {.seconds = .3f, .delay = .2f, .ease = Ease::outBack, .done = {this, &SlotScrollerUI::OnLanded}});
}
void SlotScrollerUI::OnLanded() { OnSpinComplete(); }
