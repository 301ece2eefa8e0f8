// The bag that slides in and swallows what was gained, one thing after the other.
#pragma once
#include "game/presentation/model_viewer_ui.h"
#include "game/ui/scenes/scene_mode.h"

struct ItemMotionData;

class ItemMotionUI : public MUIItem {
 public:
  enum STATE { READY, MOTION };
  static constexpr const char* ITEM_ADD_BAG_SOUND = "ITEM_ADD_BAG";
  static constexpr Vec3 MODEL_SIZE{10}, MODEL_CONTAINER_RORATE{0};
  Ref<ModelViewerUI> modelViewerUI;  // shows the things
  Vec3 startPos{0}, targetPos{0};    // in front of its camera: where they appear, and how far they fall
  Vec2 hidePos{0}, showPos{0};
  Ease itemMoveEase = Ease::inQuad, itemScaleEase = Ease::outBack;
  float containerMoveDuration = 0.3f, itemMoveDuration = 0.5f, itemScaleDuration = 0.25f, itemInterval = 0.2f;

  static Lease<ItemMotionUI> Create();  // there is one at most
  void Created() override;
  void Deactivated() override;
  FIELDS(ItemMotionUI, MUIItem, modelViewerUI, startPos, targetPos, hidePos, showPos, itemMoveEase, itemScaleEase,
         containerMoveDuration, itemMoveDuration, itemScaleDuration, itemInterval)

 private:
  void OnMode(const SCENE_MODE&), ContainerMotionHandler(), ShowItem(const ItemMotionData&), Hidden();
  Steps ShowMotion();
  STATE _state = READY;
  Ptr<MCoroutine> _motion;
  Ptr<Tween> _slide;  // in or out
};
