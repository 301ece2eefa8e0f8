// Where something will strike, drawn on the ground: it fills while there is time to leave.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/rect.h"
#include "game/game.h"
#include "lib/core/object_pool.h"

struct ShapeData;

class ApplyShape : public Component, public IObjectPoolItem {
 public:
  static constexpr const char* PATH = "Prefab/Blob/";
  static constexpr float RECT_Y_SIZE = 1;
  Ref<Rect> shape, motionShape;  // the whole of it; what fills it
  float unit = 100;              // of their canvas, in one of the world
  // `motionTime` in ms; 0: it is drawn and doesn't fill. `degree`: where it points.
  static Lease<ApplyShape> Create(const ShapeData&, int64_t motionTime, const Ref<Object>& parent, float degree);
  void SetData(const ShapeData&, int64_t motionTime, float degree);
  void Dispose() { MObjectPool::Recycle(Lease<ApplyShape>(this)); }
  void OnRecycle() override;
  FIELDS(ApplyShape, Component, shape, motionShape, unit)

 private:
  Ptr<Tween> filling;
};
