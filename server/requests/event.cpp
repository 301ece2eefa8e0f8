#include "lib/core/util/number_text.h"
#include "server/goods.h"
#include "server/happened.h"
#include "server/run.h"
#include "server/stalls.h"

namespace server {

namespace {

constexpr float reach = 4;  // from the middle of a thing to whoever uses it

json::object& SpotNear(Request& request) {
  const std::string spot = request.Text(0);
  Player& player = request.player;
  json::value* record = player.place ? player.place->spots.if_contains(spot) : nullptr;
  if (!record) throw Refusal{"NOT_FOUND_DATA"};
  if (player.IsDead()) throw Refusal{"NOT_READY"};
  json::object& found = record->as_object();
  const json::array& pos = found.at("pos").as_array();
  const M::Vec2 there(pos[0].to_number<float>(), pos[1].to_number<float>());
  const M::Vec2 here = player.At(request.world.clock.Now()), goal = player.path.empty() ? here : player.path.back();
  const float far = reach + found.at("area").to_number<float>();
  if (glm::distance(here, there) > far && glm::distance(goal, there) > far) throw Refusal{"TOO_FAR"};
  return found;
}

int CountOf(const KeyValueAssetData& row) { return M::TryNumber<int>(row.value).value_or(0); }

// What was felled or picked flies to whoever did it, and everybody sees it.
void LetFly(Request& request, const json::array& rewards) {
  json::object items;
  for (const json::value& reward : rewards) items[reward.at("sub").as_string()] = reward.at("value");
  const json::object record{
      {"type", "COLLECT_RESULT"}, {"sender", request.player.id}, {"data", {{"items", std::move(items)}}}};
  request.answer.Record(record);
  request.world.Tell(*request.player.place, {record}, &request.player);
  for (const json::value& reward : rewards)
    request.answer.Record({{"type", "ADD_ITEM"}, {"sub", reward.at("sub")}, {"data", {{"value", reward.at("value")}}}});
}

void Bring(Request& request, const M::List<KeyValueAssetData>& results, bool flies) {
  json::array rewards;
  for (auto& result : results) {
    if (result.type == "ADD_HP") Heal(request.world, request.changes, CountOf(result));
    if (result.type == "CLEAR" || result.type == "FAIL") EndRun(request, result.type == "CLEAR");
    if (result.type == "STORY") StartRun(request, PLACE_TYPE::STORY, result.sub, CountOf(result));
    if (result.type != "ADD_ITEM") continue;
    rewards.push_back({{"type", result.type}, {"sub", result.sub}, {"value", CountOf(result)}});
  }
  Give(request.world, request.changes, results);
  if (rewards.empty()) return;
  if (flies)
    LetFly(request, rewards);
  else
    request.answer.ext = {{"REWARD", rewards}};
}

// Everybody in the place sees that it rests.
void Rest(Request& request, json::object& spot, int64_t until) {
  spot["delay"] = until;
  const json::array patch{spot.at("spot"), "delay", until};
  request.answer.Call("ModelControl.UpdateField", patch);
  request.world.Tell(*request.player.place, {json::object{{"type", "IFIELD"}, {"data", {{"args", patch}}}}},
                     &request.player);
}

void Process(Request& request) {  // spot, event, choice, what the choice needs
  json::object& spot = SpotNear(request);
  const std::string key = request.Text(1);
  const auto event = request.world.sheets.Find<EventAssetData>(key);
  if (!event || !spot.at("ev").as_object().contains(key)) throw Refusal{"NOT_FOUND_DATA"};
  if (DealAtStall(request, spot, *event)) return;
  const size_t choice = static_cast<size_t>(request.Whole(2));
  if (choice >= event->resultList.size()) throw Refusal{"WRONG_ARGUMENT"};
  const int64_t now = request.world.clock.Now();
  if (spot.at("delay").to_number<int64_t>() > now) throw Refusal{"NOT_READY"};
  const std::string map = request.player.place->map->key;  // the event may lead elsewhere
  Pay(request.world, request.changes, event->resultList[choice].use);
  Bring(request, event->resultList[choice].results, event->type == "LOOT");
  if (event->delay > 0) Rest(request, spot, now + event->delay);
  Happened(request.world, request.changes, "LOOT", {{"KEY", key}, {"MAP", map}}, 1);
}

}

std::span<const Address> EventRequests() {
  static constexpr Address all[] = {{"Event.Process", 4, 4, Process}};
  return all;
}

}
