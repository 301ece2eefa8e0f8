#include "lib/core/util/number_text.h"
#include "server/run.h"

namespace server {

namespace {

constexpr float reach = 4;  // from the middle of a thing to whoever uses it

json::object& SpotNear(Request& request) {
  const std::string spot = request.Text(0);
  Player& player = request.player;
  json::value* record = player.place ? player.place->spots.if_contains(spot) : nullptr;
  if (!record) throw Refusal{"NOT_FOUND_DATA"};
  json::object& found = record->as_object();
  const json::array& pos = found.at("pos").as_array();
  const M::Vec2 there(pos[0].to_number<float>(), pos[1].to_number<float>());
  const M::Vec2 here = player.At(request.world.clock.Now()), goal = player.path.empty() ? here : player.path.back();
  const float far = reach + found.at("area").to_number<float>();
  if (glm::distance(here, there) > far && glm::distance(goal, there) > far) throw Refusal{"TOO_FAR"};
  return found;
}

int CountOf(const KeyValueAssetData& row) { return M::TryNumber<int>(row.value).value_or(0); }

json::object& ItemsOf(Player& player) { return player.state.at("LoadData").at("inventoryData").at("data").as_object(); }

void Heal(Request& request, int by) {
  json::object& character = request.player.Character();
  const int hp = character.at("hp").to_number<int>();
  const int healed = std::min(by, character.at("mHP").to_number<int>() - hp);
  if (healed <= 0) return;
  character["hp"] = hp + healed;
  const json::object record{{"type", "ADD_HP"}, {"sender", request.player.id}, {"data", {{"value", healed}}}};
  request.answer.Record(record);
  request.world.Tell(*request.player.place, request.player, record);
}

void Pay(Request& request, const M::List<KeyValueAssetData>& costs) {
  for (auto& cost : costs) {
    const json::value* owned = ItemsOf(request.player).if_contains(cost.sub);
    if (cost.type == "REMOVE_ITEM" && (!owned || owned->to_number<int64_t>() < CountOf(cost)))
      throw Refusal{"NOT_ENOUGH_ITEM"};
  }
  for (auto& cost : costs)
    if (cost.type == "REMOVE_ITEM") ChangeItem(request, cost.sub, -CountOf(cost));
}

void Give(Request& request, const M::List<KeyValueAssetData>& results) {
  json::array rewards;
  for (auto& result : results) {
    if (result.type == "ADD_HP") Heal(request, CountOf(result));
    if (result.type == "CLEAR" || result.type == "FAIL") EndRun(request, result.type == "CLEAR");
    if (result.type == "STORY") StartRun(request, PLACE_TYPE::STORY, result.sub, CountOf(result));
    if (result.type != "ADD_ITEM") continue;
    ChangeItem(request, result.sub, CountOf(result));
    rewards.push_back({{"type", result.type}, {"sub", result.sub}, {"value", CountOf(result)}});
  }
  if (!rewards.empty()) request.answer.ext = {{"REWARD", rewards}};
}

// Everybody in the place sees that it rests.
void Rest(Request& request, json::object& spot, int64_t until) {
  spot["delay"] = until;
  const json::array patch{spot.at("spot"), "delay", until};
  request.answer.Call("ModelControl.UpdateField", patch);
  request.world.Tell(*request.player.place, request.player, {{"type", "IFIELD"}, {"data", {{"args", patch}}}});
}

void Process(Request& request) {  // spot, event, choice, what the choice needs
  json::object& spot = SpotNear(request);
  const std::string key = request.Text(1);
  const auto event = request.world.sheets.Find<EventAssetData>(key);
  if (!event || !spot.at("ev").as_object().contains(key)) throw Refusal{"NOT_FOUND_DATA"};
  const size_t choice = static_cast<size_t>(request.Whole(2));
  if (choice >= event->resultList.size()) throw Refusal{"WRONG_ARGUMENT"};
  const int64_t now = request.world.clock.Now();
  if (spot.at("delay").to_number<int64_t>() > now) throw Refusal{"NOT_READY"};
  Pay(request, event->resultList[choice].use);
  Give(request, event->resultList[choice].results);
  if (event->delay > 0) Rest(request, spot, now + event->delay);
  request.world.changed();
}

}

void ChangeItem(Request& request, const std::string& key, int by) {
  static const M::Dict<std::string, const char*> currencies{{"GOLD", "gold"}, {"CASH", "cash"}};
  if (const char* const* field = currencies.Find(key)) {
    json::value& owned = request.player.state.at("LoadData").at("propertyData").at(*field);
    owned = owned.to_number<int64_t>() + by;
    return request.answer.Call("ModelControl.UpdateField", {"PropertyData", *field, owned});
  }
  json::object& items = ItemsOf(request.player);
  const int64_t count = (items.contains(key) ? items.at(key).to_number<int64_t>() : 0) + by;
  json::value now = count;
  if (count > 0)
    items[key] = count;
  else
    items.erase(key), now = json::object{{"@N", ""}};
  request.answer.Call("ModelControl.UpdateDictionary", {"InventoryData", "data", json::object{{key, now}}});
}

std::span<const Address> EventRequests() {
  static constexpr Address all[] = {{"Event.Process", 4, 4, Process}};
  return all;
}

}
