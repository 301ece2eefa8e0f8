/*
 * Shows small marks whose look follows from a state or from the data. The ring fills in fixed
 * steps while pressed and raises its event when full. The curve is worked out at each draw from
 * what SetData kept. The tile looks for its colour again when its icon's sprite changes, the
 * button only in its first frame.
 */
#include "game/ui/widgets/marks.h"

#include "engine/app/app.h"
#include "engine/ui/paint/sprites.h"
#include "game/data/config/colors.h"
#include "lib/ui/mui_manager.h"

// ---------------------------------------------------------------- held

Lease<LongPressUI> LongPressUI::Create() { return MUIManager::AddUI<LongPressUI>(); }

void LongPressUI::Press(Vec2 screenPosition) {
  RectTrans()->pos = Vec2(Ui::ToWorld(screenPosition)) + UI_SPACING;
  state = PRESS;
  Show();
}
// Hiding is left to the next fixed step, which sees STOP.
void LongPressUI::Release() { state = STOP; }
void LongPressUI::Stop() {
  image->amount = 0;
  Hide();
  state = STOP;
}
void LongPressUI::FixedStep() {
  if (state == STOP) Stop();
  if (state != PRESS) return;
  image->amount = std::min(1.f, image->amount + Time::step);
  if (image->amount < 1) return;
  // Set before the event, so that a listener may call Press again without its new state being
  // overwritten.
  state = STOP;
  LongPressComplete();
}

// ---------------------------------------------------------------- a line

void LinkBezierLine::SetData(Vec2 start, Vec2 target, float width) {
  half = (target - start) / 2.f;
  thickness = width;
  object->SetLocalPos(Vec3(start + half, 0));
  // The target may lie to the left or below, hence the absolute value.
  object->Get<Rect>()->size = glm::abs(target - start);
}
void LinkBezierLine::Draw(Painter& painter) {
  // For a half of (50, 20) and a curve of 0.5 the level bend is (25, -20): it shares its height
  // with the start, so the line leaves and arrives level.
  const Vec2 bend = isVertical ? Vec2(-half.x, curve * half.y) : Vec2(curve * half.x, -half.y);
  const Vec2 points[] = {-half, bend, -bend, half};
  List<Vec2> line;
  constexpr int pieces = 24;
  for (int i = 0; i <= pieces; ++i) {
    const float there = static_cast<float>(i) / pieces, back = 1 - there;
    line.push_back(points[0] * back * back * back + points[1] * 3.f * back * back * there +
                   points[2] * 3.f * back * there * there + points[3] * there * there * there);
  }
  painter.Strip(line, thickness, color * tint);
}

// ---------------------------------------------------------------- a colour

void IconTile::LateFrame() {
  if (shown == icon->sprite) return;
  const Sprite* drawn = Sprite::Named(*(shown = icon->sprite));
  color = Color::Named(drawn && !drawn->row->tile.empty() ? drawn->row->tile : "plum");
}

// ---------------------------------------------------------------- from the data

void ColorButtonUI::FirstFrame() {
  const Color* found = nullptr;
  if (source == COLOR) found = ConfigManager::COLOR_DIC.Find(keyPrefix + key);
  if (const auto* set = source == CUSTOM_COLOR ? ConfigManager::CUSTOM_COLOR_DIC.Find(type) : nullptr)
    if (index >= 0 && static_cast<size_t>(index) < set->size()) found = &(*set)[index];
  if (found) image->color = *found;
}
