/*
 * Walks a character over the XZ plane from waypoint to waypoint and turns it by mirroring its
 * body. Simulate first ends states whose time is up, then MoveUpdate spends one time step on the
 * path kept in CharacterData. SetPathSync replaces that path and moves the character to where it
 * should be by now. SetData has to come first: Simulate does nothing without it, and Face relies
 * on it unchecked.
 */
#include "game/character/simulation/ai.h"

#include <glm/geometric.hpp>

#include "engine/app/app.h"
#include "game/character/simulation/simulate_control.h"
#include "game/character/states/exploration_state_control.h"
#include "lib/core/time_control.h"

void AIBase::SetData(CharacterData& data) {
  characterData = &data;
  forward = FORWARD_SCALE;
  backward = BACKWARD_SCALE;
}
void AIUser::SetData(CharacterData& data) {
  AIBase::SetData(data);
  SetScale(data.scale);
}
void AIBase::SetScale(Vec3 scale) {
  forward = scale;
  backward = Vec3(-scale.x, scale.y, scale.z);
}

void AIBase::Simulate() {
  if (!characterData) return;
  ExplorationStateControl::CheckAndEndState(*characterData);
  MoveUpdate();
}

ISimulateData::Handle AIBase::Detect() {
  return characterData->target = SimulateControl::GetNearestMonster(*characterData);
}

// ---------------------------------------------------------------- walking

void AIBase::MoveUpdate() {
  CharacterData& data = *characterData;
  if (!data.trans) return;
  // Until actionTime has passed the character stands and faces its target; the path is kept and
  // resumed afterwards.
  if (TimeControl::ServerUTCTime() < data.actionTime) {
    if (auto target = data.target.lock()) LookAt(target->Trans());
    return;
  }
  const float move = data.GetMove();
  // Seconds still to spend, carried over from one waypoint to the next. With a pace of 5 and 0.1
  // s, a point 0.2 away takes 0.04 s, and the other 0.06 s go 0.3 further.
  float left = Time::step;
  if (move <= 0) return;
  while (!data.paths.empty()) {
    const Vec3 here = data.trans->Pos(), next = data.paths.front();
    const Vec2 way(next.x - here.x, next.z - here.z);
    const float length = glm::length(way), needed = length / move;
    // A waypoint underfoot gives no direction, so the facing stays. It also needs no time, so the
    // division by length below isn't reached.
    if (length > 0) Face(way.x >= 0);
    if (left < needed) {
      const Vec2 step = way * (left * move / length);
      return data.trans->SetPos({here.x + step.x, 0, here.z + step.y});
    }
    data.trans->SetPos(next);
    data.paths.erase(data.paths.begin());
    left -= needed;
  }
}

// The points already passed stay in the path: the character walks on by way of them.
void AIBase::SetPathSync(const List<float>& syncStart, int64_t syncTime, List<Vec3> path) {
  CharacterData& data = *characterData;
  data.SetPath(std::move(path));
  const float elapsed = static_cast<float>(TimeControl::ServerUTCTime() - syncTime) / 1000;
  if (elapsed <= 0.1f || syncStart.size() < 2 || data.paths.empty() || !data.trans) return;
  // Distance covered since syncTime: 500 ms at a pace of 4 give 2 units. If the path is shorter
  // than that, the loop ends on its last point.
  float left = elapsed * data.GetMove();
  Vec2 here(syncStart[0], syncStart[1]);
  for (const Vec3& point : data.paths) {
    const Vec2 next(point.x, point.z);
    const float length = glm::distance(here, next);
    if (length > left) {
      here += (next - here) * (left / length);
      break;
    }
    left -= length;
    here = next;
  }
  data.trans->SetPos({here.x, 0, here.y});
}

void AIBase::MoveTo(Vec3, bool) { throw Error("only my character is sent somewhere"); }
void AIBase::MoveStopWithSync() { throw Error("only my character tells where it stops"); }
void AIBase::MoveStop() {
  if (characterData) characterData->paths.clear();
}

// ---------------------------------------------------------------- facing

void AIBase::Face(bool toTheRight) {
  if (auto& body = characterData->flipTrans) body->SetScale(toTheRight ? forward : backward);
}
void AIBase::LookAt(const Lease<Object>& target) {
  if (!target || !characterData || !characterData->trans) return;
  const Vec3 way = target->Pos() - characterData->trans->Pos();
  // The quarter turn puts right at 90 and left at 270 degrees.
  LookAt(glm::degrees(std::atan2(way.z, way.x)) + 90);
}
void AIBase::LookAt(float angle) {
  // Wraps into 0 up to 360, negative angles too: -90 becomes 270, which faces left. Exactly 0 and
  // 180 also count as left.
  const float turned = angle - std::floor(angle / 360) * 360;
  if (characterData) Face(0 < turned && turned < 180);
}
