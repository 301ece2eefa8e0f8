/*
 * Shows a long list with objects only for the rows in sight. Fill drops rows that left the window,
 * asks the row function for those that came in, and measures and places them; given-back objects
 * wait by pattern until Row hands them out again. A height below 0 is not measured yet, and tops
 * is a sum over the heights that must be cleared whenever one changes.
 */
#include "engine/app/frame.h"
#include "engine/ui/input.h"

namespace M {

void Rows::Init(int count, std::function<Lease<Object>(int)> makesRow) {
  Drop([](int) { return true; });
  row = std::move(makesRow);
  heights.assign(std::max(count, 0), -1.f);
  tops.clear();
  if (content) {
    content->at.min.y = content->at.max.y = content->at.pivot.y = 1;
    content->pos.y = 0;
  }
  Fill();
}

// Rows that stay keep their objects and heights; Refresh is what makes them anew.
void Rows::SetCount(int count, bool toStart) {
  heights.resize(std::max(count, 0), -1.f);
  tops.clear();
  Drop([&](int index) { return index >= count; });
  if (toStart && content) {
    content->pos.y = 0;
    speed = Vec2(0);
  }
  Fill();
}

void Rows::Refresh() {
  Drop([](int) { return true; });
  Fill();
}

void Rows::Resized(int index) {
  // Measure looks the row up with [], which would add one that was not made.
  if (made.count(index)) Measure(index);
}

Lease<Object> Rows::Row(std::string_view pattern) {
  auto& unused = spare[std::string(pattern)];
  // An object may have been destroyed while it waited, so empty references are skipped.
  while (!unused.empty()) {
    const Ref<Object> object = unused.back();
    unused.pop_back();
    if (!object) continue;
    object->SetActive(true);
    return object;
  }
  const Ref<Object>* copied = patterns.Find(std::string(pattern));
  if (!copied || !*copied) {
    Log(Level::Error, "[Rows] no pattern " + std::string(pattern) + " in " + object->name);
    return {};
  }
  const Ref<Object> made = Object::Copy(*copied, content->object);
  patternOf[made.Get()] = pattern;
  return made;
}

void Rows::GiveBack(const Made& one) {
  if (!one.object) return;
  Object& object = *one.object;
  object.SetActive(false);
  object.Recycled();
  // Objects that did not come from Row have no pattern and are only switched off.
  if (auto pattern = patternOf.find(&object); pattern != patternOf.end()) spare[pattern->second].push_back(&object);
}

// Unmeasured rows are taken to be as high as the first one measured, and at least 1, so that a
// window does not hold endlessly many.
float Rows::Height(int index) const { return heights[index] < 0 ? std::max(usual, 1.f) : heights[index]; }

const std::vector<float>& Rows::Tops() const {  // one more than there are rows: the last is the end
  if (tops.empty()) {
    tops.reserve(heights.size() + 1);
    tops.push_back(0);
    for (size_t i = 0; i < heights.size(); ++i) tops.push_back(tops.back() + Height(i));
  }
  return tops;
}

float Rows::Scrolled() const {
  const Span span = Spans();
  return span.high.y - span.window.Max().y;
}

void Rows::Measure(int index) {
  const Lease<Object> object = made[index].object;
  auto rect = object ? object->Get<Rect>() : Ref<Rect>();
  if (!rect || index >= static_cast<int>(heights.size())) return;
  rect->at.min.y = rect->at.max.y = rect->at.pivot.y = 1;
  rect->Arrange();
  const float before = Height(index), height = rect->Size().y;
  // Asked before the new height goes in, as that moves the tops: a row above taken for 80 and
  // measured at 100 shifts the content by 20.
  const bool above = Tops()[index] < Scrolled();
  if (heights[index] == height) return;
  heights[index] = height;
  tops.clear();
  // Set before Tops adds up again, since it stands in for all unmeasured rows.
  if (usual == 0) usual = height;
  content->size.y = Tops().back();
  if (above) content->pos.y += height - before;  // what is seen stays where it is
}

bool Rows::InSight(int index) const {
  return index < static_cast<int>(heights.size()) && Tops()[index + 1] > Scrolled() &&
         Tops()[index] < Scrolled() + Window()->Size().y;
}

void Rows::Drop(const std::function<bool(int)>& goes) {  // whoever is given back may call this list again
  // All are out of the map before the first is given back, so such a call finds it settled.
  std::vector<Made> gone;
  for (auto one = made.begin(); one != made.end();) {
    const bool stays = !goes(one->first);
    if (!stays) gone.push_back(one->second);
    one = stays ? std::next(one) : made.erase(one);
  }
  for (const Made& one : gone) GiveBack(one);
}

bool Rows::Fill() {
  // Making or giving back a row may lead here again; the flag ends that call at once.
  if (filling || !row || !content || !Window()) return false;
  filling = true;
  content->size.y = Tops().back();
  // A row for which nothing was made stays noted as none, so it is not asked for each frame; one
  // whose object has died is made again.
  Drop([&](int index) { return !InSight(index) || !(made[index].none || made[index].object); });
  bool anyNew = false;
  for (bool more = true; std::exchange(more, false);) {  // a row's height may bring others into sight
    const auto& tops = Tops();
    // The first row that ends below the window's upper edge: with tops 0, 50, 100, 130 and 60
    // scrolled, that is row 1.
    const int first = static_cast<int>(std::upper_bound(tops.begin() + 1, tops.end(), Scrolled()) - tops.begin()) - 1;
    for (int i = std::max(first, 0); i < static_cast<int>(heights.size()) && InSight(i); ++i) {
      if (made.count(i)) continue;
      Lease<Object> object;
      Quietly("Rows", [&] { object = row(i); });
      // Stored first, because Measure finds the object through the map.
      made[i] = {object.Get(), !object};
      anyNew = more = true;
      if (object) Measure(i);
    }
  }
  // Placed last, when all heights are known; y is up, so rows go down from 0.
  for (auto& [index, one] : made)
    if (auto rect = one.object ? one.object->Get<Rect>() : Ref<Rect>()) rect->pos.y = -Tops()[index];
  filling = false;
  return anyNew;
}

List<Rows::Shown> Rows::OnScreen() const {
  List<Shown> shown;
  if (!content || !Window()) return shown;
  const float scrolled = Scrolled();
  // Counted downwards from the window's upper edge: a row from 100 to 150 with 120 scrolled gives
  // −20 and 30.
  for (auto& [index, one] : made)
    if (one.object) shown.push_back({index, Tops()[index] - scrolled, Tops()[index + 1] - scrolled});
  return shown;
}

void Rows::LateFrame() {
  // Scrolling comes first, so that rows are made for where the list now stands.
  Scroll::LateFrame();
  if (Fill()) CallFirstFrames();  // they are drawn in this frame
}

}
