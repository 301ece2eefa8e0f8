#include <fmt/format.h>

#include "engine/base/hold.h"
#include "server/requests/request.h"

namespace server {

namespace {

// Seconds of their pace that somebody may be ahead: what standing restores, and what a slow line may have kept back.
constexpr float rested = 1, most = 3;
constexpr float slack = 0.5f;  // m beside it

float Walked(const Player& player, int64_t now) {  // seconds, since they were last heard of
  float way = 0;
  M::Vec2 before = player.from;
  for (M::Vec2 point : player.path) {
    way += glm::distance(before, point);
    before = point;
  }
  const auto passed = static_cast<float>(std::max<int64_t>(now - player.walkStart, 0)) / 1000;
  return player.path.empty() || player.Speed() <= 0 ? 0 : std::min(passed, way / player.Speed());
}

// Whoever comes further than their pace allows must wait that long before the next step counts.
bool HasTimeFor(Player& player, M::Vec2 said, int64_t now) {
  const float walked = Walked(player, now), pace = std::max(player.Speed(), 0.1f);
  const int64_t since = std::max(std::exchange(player.stepped, now), player.path.empty() ? 0 : player.walkStart);
  const float stood = static_cast<float>(now - since) / 1000 - walked;
  player.ahead = std::min(player.ahead, std::max(player.ahead - stood, -rested));
  const float ahead = std::max(player.ahead + glm::distance(player.from, said) / pace - walked, -most);
  if (ahead > slack / pace || player.IsStunned(now)) return false;
  player.ahead = ahead;
  return true;
}

// Where the player says they are, if they can have come there; else everybody is told where they stand.
bool TakePosition(Request& request, M::Vec2 said) {
  Player& player = request.player;
  const int64_t now = request.world.clock.Now();
  const M::Vec2 known = player.At(now);
  if (HasTimeFor(player, said, now)) {
    player.walked += glm::distance(player.from, said);
    player.Stand(player.place->Clamp(said));
    return true;
  }
  player.Stand(known);
  request.world.Tell(*player.place, {player.StopRecord()});
  return false;
}

bool MayWalk(const Request& request) {
  return !request.player.IsDead() && !request.player.IsStunned(request.world.clock.Now());
}
void Walk(Request& request, M::List<M::Vec2> path, int64_t start) {
  Player& player = request.player;
  for (M::Vec2& point : path) point = player.place->Clamp(point);
  player.Walk(player.from, std::move(path), start);
  request.world.Tell(*player.place, {player.WalkRecord()}, &player);
}

void Move(Request& request) {  // where they are, then the points of the way
  auto numbers = request.Numbers(0);
  if (numbers.size() % 2) throw Refusal{"WRONG_ARGUMENT"};
  M::List<M::Vec2> path;
  for (size_t i = 2; i < numbers.size(); i += 2) path.push_back({numbers[i], numbers[i + 1]});
  if (!MayWalk(request)) return;
  request.player.aim = request.player.next = {};  // who walks has something else in mind
  if (TakePosition(request, {numbers[0], numbers[1]}) && !path.empty())
    Walk(request, std::move(path), request.world.clock.Now());
}

void Stop(Request& request) {
  if (request.player.IsDead() || !TakePosition(request, request.Point(0))) return;
  Player& player = request.player;
  M::Log(M::Level::Info, fmt::format("{} walked {:.1f} to {:.3g},{:.3g}", player.id, std::exchange(player.walked, 0.0f),
                                     player.from.x, player.from.y));
  request.world.Tell(*player.place, {player.StopRecord()}, &player);
  request.world.changed();
}

void MoveNext(Request& request) {  // once the action under way is over
  Player& player = request.player;
  M::Vec2 goal = player.place->Clamp(request.Point(0));
  if (!MayWalk(request)) return;
  player.aim = player.next = {};
  const int64_t now = request.world.clock.Now();
  player.Stand(player.At(now));
  Walk(request, {goal}, std::max(now, player.busy));
  request.answer.Record(player.LeadRecord());
}

}

std::span<const Address> MinoRequests() {
  constexpr int mostPoints = 20;  // our client sends one
  static constexpr Argument aWay = Some(aNumber, 2 * mostPoints, 2);
  static constexpr Address all[] = {
      {"Mino.M", Move, {aWay}}, {"Mino.MT", Move, {aWay}}, {"Mino.S", Stop, {aPoint}}, {"Mino.MN", MoveNext, {aPoint}}};
  return all;
}

}
