// A reel of places that spins, slows down and stops on one.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

class SlotScrollerUI : public MUIItem {
 public:
  static constexpr const char* IMAGE_PREFIX = "SPOT_";
  List<Ref<Rect>> slots;  // each with an image
  List<std::string> slotKeys;
  float initialSlotSpeed = 200, minSlotSpeed = 50, acceleration = 1;  // units a second
  float slotHeight = 80, scrollHeight = 80;                           // a slot below −scrollHeight goes to the top
  Vec2 normalSlotSize{60};
  Event<> OnSpinComplete;
  bool IsSpinning() const { return isSpinning; }
  void StartSpin(), StopSpin(), StopSpin(const std::string& targetKey);
  void EachFrame() override;
  FIELDS(SlotScrollerUI, MUIItem, slots, slotKeys, initialSlotSpeed, minSlotSpeed, acceleration, slotHeight,
         scrollHeight, normalSlotSize, OnSpinComplete)

 private:
  void Land(), OnLanded();
  void SetPicture(size_t slot, const std::string& key);
  std::string targetKey;
  bool isSpinning = false, isStop = false;
  float currentSlotSpeed = 0;
  size_t targetIndex = 0, topSlotIndex = 0;
};
