// Screens that stand over things in the world: names, chat, signs, numbers. They come in layers, one seen at a time.
#pragma once
#include "lib/core/singleton.h"
#include "lib/ui/mui_item.h"

namespace M {

// Pairs a screen that follows a point in the world with the one manager that places, sorts and
// shows such screens. The manager holds leases only, so it doesn't keep an item alive, and an item
// may vanish between two frames.
struct Camera;

class MBillboardItem : public MUIItem {
 public:
  static constexpr const char* ALLWAYS_ON = "ALLWAYS_ON";  // the layer that is never hidden
  // TARGET_TRANSFORM follows targetTrans plus targetOffset; TARGET_POSITION uses targetPosition
  // alone.
  enum FOLLOW_MODE : int { TARGET_TRANSFORM, TARGET_POSITION } followMode = TARGET_TRANSFORM;
  List<std::string> layerList{ALLWAYS_ON};
  Ref<Camera> targetCamera;  // none: the game's
  // A lease, since the target may go before its billboard does.
  Lease<Object> targetTrans;
  Vec3 targetOffset{0}, targetPosition{0};
  virtual void PositionUpdate();
  virtual Ref<Camera> GetTargetCamera();
  bool IsIn(const std::string& layer) const;
  void StateChangeHandler(State&) override;
  NAMES(FOLLOW_MODE, TARGET_TRANSFORM, TARGET_POSITION)
  FIELDS(MBillboardItem, MUIItem, followMode, layerList, targetOffset, targetPosition)
};

class MBillboardManager : public MSingletonWithComponent<MBillboardManager> {
 public:
  void Add(Lease<MBillboardItem>), Remove(const MBillboardItem&);
  void Show(const std::string& layer), Hide();
  const std::string& CurrentLayer() const { return layer; }  // empty: none is shown
  Ref<Object> Container() const { return container; }
  static void ShowBillboard(const std::string& layer), HideAllBillboard();
  // ForceUpdate needn't wait for the next frame; CloseAllImmediatly disposes the ALLWAYS_ON items
  // too.
  static void ForceUpdate(), CloseAllImmediatly();
  static Lease<MBillboardItem> CreateBillboardContainer(Ref<Object> target, Vec3 offset, const std::string& layer);
  static Lease<MBillboardItem> CreateAllwaysOnBillboardContainer(Ref<Object> target, Vec3 offset = Vec3(0));
  void InternalInit() override;
  void LateFrame() override;
  METHODS(MBillboardManager, ShowBillboard, HideAllBillboard)

 private:
  using Items = List<Lease<MBillboardItem>>;
  Items In(const std::string& layer) const;
  void PutNearestOnTop();
  // May hold expired leases, so whoever walks it tests each one.
  Items items;
  std::string layer;
  Ref<Object> container;
};

}
