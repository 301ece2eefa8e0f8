/*
 * Works out where a fighter is from the start of the walk, its time, the path and the speed,
 * without storing a position that moves. Walk and Stand set these values, At and Walks read them
 * for any given time, and the records tell them to clients. A change of speed therefore has to go
 * through SetSpeed during a walk.
 */
#include "server/fights/fighter.h"

#include "server/answer.h"

namespace server {

using M::Vec2;

json::array Pair(Vec2 point) { return {point.x, point.y}; }

namespace {

struct Progress {
  Vec2 here;
  size_t passed = 0;  // points that lie behind
};
// From (0, 0) over (3, 0) to (3, 4) with 5 to go, the first point takes 3 and the other 2 lead to
// (3, 2), with one point passed. A way longer than the path ends exactly on its last point, which
// Walks relies on when it compares.
Progress After(Vec2 here, const M::List<Vec2>& path, float left) {  // so long a way
  for (size_t passed = 0; passed < path.size(); ++passed) {
    const Vec2 next = path[passed];
    const float distance = glm::distance(here, next);
    if (distance > left) return {here + (next - here) * (left / distance), passed};
    left -= distance;
    here = next;
  }
  return {here, path.size()};
}

}

int Fighter::Number(std::string_view field) const { return NumberIn(Character(), field); }
float Fighter::Speed() const { return Character().at("move").to_number<float>(); }
void Fighter::SetSpeed(float speed, int64_t now) {
  if (speed == Speed()) return;
  // The way walked so far is settled at the old speed before the new one is set. Otherwise At
  // would apply the new speed to the whole walk and the fighter would jump.
  const Progress walked = After(from, path, Way(now));
  from = walked.here;
  path.erase(path.begin(), path.begin() + walked.passed);
  walkStart = std::max(now, walkStart);
  Character()["move"] = speed;
}
std::string Fighter::Side() const { return std::string(Character().at("layer").as_string()); }

bool Fighter::Has(std::string_view state, int64_t now) const {
  const json::value* states = Character().if_contains("stateMap");
  const json::value* carried = states && states->is_object() ? states->get_object().if_contains(state) : nullptr;
  if (!carried) return false;
  // An end of 0 means that the state doesn't run out.
  const auto end = carried->at("end").to_number<int64_t>();
  return end == 0 || end > now;
}

float Fighter::Way(int64_t now) const {
  return Speed() * static_cast<float>(std::max<int64_t>(now - walkStart, 0)) / 1000;
}
Vec2 Fighter::At(int64_t now) const { return After(from, path, Way(now)).here; }
bool Fighter::Walks(int64_t now) const { return !path.empty() && At(now) != path.back(); }
json::object Fighter::WalkRecord() const {
  json::array points;
  for (Vec2 point : path) points.push_back(Pair(point));
  return {{"type", "MP"}, {"sender", id}, {"data", {{"value", points}, {"s", Pair(from)}, {"t", walkStart}}}};
}
json::object Fighter::StopRecord() const {
  return {{"type", "DASH"}, {"sender", id}, {"data", {{"value", Pair(from)}}}};
}
// Needs a path that isn't empty, so it is called after Walk and not after Stand.
json::object Fighter::LeadRecord() const {
  return {
      {"type", "MN"}, {"sender", id}, {"data", {{"value", Pair(path.back())}, {"s", Pair(from)}, {"t", walkStart}}}};
}
void Fighter::Stand(Vec2 point) {
  from = point;
  path.clear();
}
void Fighter::Walk(Vec2 start, M::List<Vec2> points, int64_t now) {
  from = start;
  path = std::move(points);
  walkStart = now;
}
void Fighter::KeepPosition(int64_t now) {
  Vec2 here = At(now);
  Character()["pos"] = {{"x", here.x}, {"y", here.y}};
}

}
