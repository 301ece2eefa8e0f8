/*
 * Draws the area of a strike and lets a second shape grow over it. Create takes one from the pool
 * and SetData sizes, turns and animates it; OnRecycle stops the animation.
 */
#include "game/battle/skills/apply_shape.h"

#include "game/data/sheets/asset_skills.h"

Lease<ApplyShape> ApplyShape::Create(const ShapeData& data, int64_t motionTime, const Ref<Object>& parent,
                                     float degree) {
  auto made = MObjectPool::Spawn<ApplyShape>(PATH + std::string(NameOf(data.type)), parent, true);
  if (made) made->SetData(data, motionTime, degree);
  return made;
}

void ApplyShape::SetData(const ShapeData& data, int64_t motionTime, float degree) {
  // A shape in use may still be filling; that tween would go on changing the size set below.
  OnRecycle();
  const bool isCircle = data.type == ShapeData::CIRCLE;
  // A circle gives its radius: 3 with unit 100 becomes 600 by 600. Otherwise 3 is the length, and
  // the result is 300 by 100.
  const float length = data.size.empty() ? 0 : data.size[0] * (isCircle ? 2 : 1);
  const Vec2 whole = Vec2(length, isCircle ? length : RECT_Y_SIZE) * unit;
  shape->size = whole;
  object->SetTurn(FromAngles({0, degree, 0}));
  motionShape->object->SetActive(motionTime > 0);
  if (motionTime <= 0) return;
  // A circle grows both ways; any other shape has its full breadth at once and grows in length.
  motionShape->size = {0, isCircle ? 0 : whole.y};
  filling =
      To(motionShape, &Rect::size, whole, {.seconds = static_cast<float>(motionTime) / 1000, .ease = Ease::linear});
}

void ApplyShape::OnRecycle() {
  if (auto running = std::exchange(filling, nullptr)) running->Kill();
}
