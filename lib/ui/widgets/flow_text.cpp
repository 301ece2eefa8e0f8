/*
 * Moves a text wider than its frame out to the left and in again from the right; a shorter one
 * rests. Refresh measures and starts, after Clear has ended the run before it.
 */
#include "lib/ui/widgets/flow_text.h"

namespace M {

void MFlowText::SetData(const std::string& text) {
  tf_text->text = text;
  Refresh();
}
void MFlowText::Activated() {
  if (_isScroll) Refresh();
}
void MFlowText::Clear() {
  if (auto running = std::exchange(_sequence, {})) running->Kill();
}

void MFlowText::Refresh() {
  Clear();
  const Ref<Rect> moved = tf_text->object->Get<Rect>();
  const float frame = object->Get<Rect>()->Size().x, width = Text::Measure(*tf_text, tf_text->text, Vec2(2000)).x;
  moved->pos = {0, 0};
  moved->size.x = width;
  _isScroll = width > frame;
  if (!_isScroll) return;
  // Width 200, frame 100, speed 50 and delay 1 give way 4 and whole 10: rest until 1, out until 5,
  // in until 9, rest until 10.
  const float way = width / speed, whole = 2 * (delay + way);
  const auto place = [=, this, end = -(width + padding)](float share) {
    const float time = share * whole - delay;
    float x = 0;
    if (time > 0 && time < way)
      x = end * time / way;
    else if (time >= way && time < 2 * way)  // in again from the other side
      x = frame * (2 - time / way);
    moved->pos = {x, 0};
  };
  _sequence = Play(object, place, {.seconds = whole, .ease = Ease::linear, .loops = 0});
}

}
