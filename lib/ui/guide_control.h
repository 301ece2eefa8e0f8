// The finger that points at something on the screen or in the world and waits until it is tapped, or dragged.
#pragma once
#include "engine/ui/draw.h"
#include "lib/core/routines/routine.h"
#include "lib/ui/mui_item.h"

namespace M {

struct Camera;
struct Clips;

ENUM(GUIDE_DIMENTION, THREE_D, TWO_D)
ENUM(GUIDE_DRAG, UP, DOWN, LEFT, RIGHT)

struct MGuideSource : Component, IGuideTarget {  // makes any object a target
  GUIDE_DIMENTION dimention = GUIDE_DIMENTION::THREE_D;
  GUIDE_TYPE guideType = GUIDE_TYPE::NONE;
  std::string guidePrefix, guideKey;
  Vec2 guideOffset{0};  // in pixels
  M::Event<> guideEvent;
  Ref<Camera> sourceCamera;  // none: the place's own
  void SetGuide(const std::string& key);
  void Activated() override;
  Vec2 GuideSourcePosition() const override;
  M::Event<>& GuideEvent() override { return guideEvent; }
  FIELDS(MGuideSource, Component, dimention, guideType, guidePrefix, guideKey, guideOffset, guideEvent, sourceCamera)
};
struct GuideData : Counted, IGuideTarget {  // a thing in the world that knows nothing of guides
  Lease<Object> transform;
  Event<> guideEvent;
  GuideData(Lease<Object> transform, Event<> guideEvent) : transform(transform), guideEvent(guideEvent) {}
  Vec2 GuideSourcePosition() const override;
  Event<>& GuideEvent() override { return guideEvent; }
};

struct GuideControl {
  // By a tap on a card, say. The finger on a thing in the world may else come between two strokes, and stays a while.
  static bool isWayAskedFor;
  using Target = std::function<IGuideTarget*()>;  // none: it is gone, or lies in the pool
  // Each replaces an earlier target with that key.
  static void SetGuide(const std::string& key, Lease<MUIItem>);
  static void SetGuide(const std::string& key, Lease<MGuideSource>);
  static void SetGuide(const std::string& key, Ptr<GuideData>);
  static IGuideTarget* GetGuide(const std::string& key);
  // False: there is nothing to point at, and the callback won't come.
  static bool ShowGuide(const std::string& key, const std::string& tip, Callback<> callback, float delay = 0);
  static bool ShowGuide(const std::string& key, const std::string& tip, GUIDE_DRAG, Callback<> callback,
                        float delay = 0);
};

class MGuide : public MUIItem {
 public:
  Ref<Text> tf_tip;
  Ref<Object> tipGO;
  Ref<Rect> guideTrans;
  Ref<Object> guideImage;
  Ref<Canvas> canvas;
  Ref<Clips> answer;
  std::string key;
  void SetData(const std::string& key, const std::string& tip, GuideControl::Target, Callback<>, float delay);
  void OnClickGuide(), OnClickElsewhere();
  void OnBack() override {}  // it stays until it is done
  void LateFrame() override {
    Layer();
    Point();
  }
  void OnRecycle() override;
  FIELDS(MGuide, MUIItem, tf_tip, tipGO, guideTrans, guideImage, canvas, answer)
  METHODS(MGuide, OnClickGuide, OnClickElsewhere)

 private:
  Steps ShowLater(float delay);
  void Place(), Layer(), Point();
  std::string _tip;
  bool isWay = false;  // to a thing in the world, which may go, and nobody has to take
  double since = 0;    // it is seen
  GuideControl::Target guideableItem;
  Callback<> callback;
  Ptr<MCoroutiner> showing;
};

class MGuideDrag : public MGuide {
 public:
  void SetDrag(GUIDE_DRAG);
  void OnDragGuide(const std::string& drag);
  FIELDS(MGuideDrag, MGuide)
  METHODS(MGuideDrag, OnDragGuide)

 private:
  GUIDE_DRAG _drag = GUIDE_DRAG::UP;
};

}
