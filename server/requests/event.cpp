/*
 * Lets players use the things of a place. Process finds the event of a spot, checks it, takes its
 * price and brings its results; Hold and Put carry a spot elsewhere. Spots are JSON objects that
 * belong to the place, so whoever is there shares them. Patch changes a field of one and tells
 * both the player, by the answer, and the others. CheckNear is tied to the argument that names the
 * spot, and so comes before the functions that rely on it.
 */
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/key_value_asset.h"
#include "game/data/sheets/place_type.h"
#include "lib/core/util/number_text.h"
#include "server/economy/goods.h"
#include "server/economy/odds.h"
#include "server/economy/stalls.h"
#include "server/happened.h"
#include "server/players/garden.h"
#include "server/run.h"

namespace server {

namespace {

constexpr float reach = 4;  // from the middle of a thing to whoever uses it

void CheckNear(const Request& request, const std::string& id) {
  const Player& player = request.player;
  const json::value* spot = player.place->spots.if_contains(id);
  // A spot without a position can't be near anybody and counts as not found.
  if (!spot || !spot->as_object().contains("pos")) throw Refusal{"NOT_FOUND_DATA"};
  if (player.IsDead()) throw Refusal{"NOT_READY"};
  const json::object& found = spot->as_object();
  const json::array& pos = found.at("pos").as_array();
  const M::Vec2 there(pos[0].to_number<float>(), pos[1].to_number<float>());
  // Measured to the rim: a thing with an area of 2 can be used from 6 away.
  const float far = reach + found.at("area").to_number<float>();
  const int64_t now = request.world.clock.Now(), soon = now + 1000;  // on their screen they may be there
  // Refused only if both points are too far, where the player is now and where they will be 1,000
  // later by the clock.
  if (glm::distance(player.At(now), there) > far && glm::distance(player.At(soon), there) > far)
    throw Refusal{"TOO_FAR"};
}
// As long as aKey may be, but with the check for distance attached.
constexpr Argument aSpotNear{.kind = Argument::text, .most = aKey.most, .check = CheckNear};
// `at` needs the spot to exist, which CheckNear has made sure of. Put takes a plain key instead
// and looks for itself.
json::object& SpotOf(Request& request) { return request.player.place->spots.at(request.Text(0)).as_object(); }

int CountOf(const KeyValueAssetData& row) { return M::TryNumber<int>(row.value).value_or(0); }

// What was felled or picked flies to whoever did it, and everybody sees it.
void LetFly(Request& request, const json::array& rewards) {
  // One record for everybody holds the items by key. The ADD_ITEM records after it go into the
  // player's own answer alone.
  json::object items;
  for (const json::value& reward : rewards) items[reward.at("sub").as_string()] = reward.at("value");
  const json::object record{
      {"type", "COLLECT_RESULT"}, {"sender", request.player.id}, {"data", {{"items", std::move(items)}}}};
  request.answer.Record(record);
  request.world.Tell(*request.player.place, {record}, &request.player);
  for (const json::value& reward : rewards)
    request.answer.Record({{"type", "ADD_ITEM"}, {"sub", reward.at("sub")}, {"data", {{"value", reward.at("value")}}}});
}

// What the choice needs: something of the bag with the right tag.
void UseGiven(Request& request, const std::string& tag) {
  const std::string key = request.Text(3);
  const auto row = request.world.sheets.Find<ItemAssetData>(key);
  // Tags are compared whole, between commas: "FOOD" isn't found in "SEAFOOD".
  if (!row || std::ranges::count(M::Split(row->tag, ','), tag) == 0) throw Refusal{"WRONG_ARGUMENT"};
  UseThings(request, key, 1);
}

void Find(Request& request, const std::string& odds, json::array& rewards) {
  const Goods found = DrawGacha(request.world, odds);
  // What is drawn is given at once; `rewards` only gathers what will be shown.
  Give(request.world, request.changes, found);
  for (auto& [key, count, way] : found) rewards.push_back({{"type", "ADD_ITEM"}, {"sub", key}, {"value", count}});
}

// Goes through the results in their order and acts on each by its type. `flies` decides whether
// the rewards are shown to everybody or to the player alone.
void Bring(Request& request, const M::List<KeyValueAssetData>& results, bool flies) {
  json::array rewards;
  for (auto& result : results) {
    if (result.type == "ADD_HP") Heal(request.world, request.changes, CountOf(result));
    // A run can't be cleared while foes are left. This must stand before EndRun on the next line.
    if (result.type == "CLEAR" && HasFoes(*request.player.place)) throw Refusal{"NOT_READY"};
    if (result.type == "CLEAR" || result.type == "FAIL") EndRun(request.world, request.changes, result.type == "CLEAR");
    if (result.type == "STORY") StartRun(request, PLACE_TYPE::STORY, result.sub, CountOf(result));
    if (result.type == "MEAL") UseGiven(request, "FOOD");
    if (result.type == "USE_ITEM_WITH_TAG") UseGiven(request, result.sub);
    if (result.type == "GACHA") Find(request, result.sub, rewards);
    // Find has added its own rewards; of the rest, items alone are shown.
    if (result.type != "ADD_ITEM") continue;
    rewards.push_back({{"type", result.type}, {"sub", result.sub}, {"value", CountOf(result)}});
  }
  // Once, for the whole list. Finds of a GACHA aren't in it, as Find gave them already.
  Give(request.world, request.changes, results);
  if (rewards.empty()) return;
  if (flies)
    LetFly(request, rewards);
  else
    request.answer.ext = {{"REWARD", rewards}};
}

void Patch(Request& request, json::object& spot, const char* field, json::value value) {  // for everybody there
  // Copied here first, because the next line moves the value away.
  spot[field] = value;
  const json::array patch{spot.at("spot"), field, std::move(value)};
  request.answer.Call("ModelControl.UpdateField", patch);
  request.world.Tell(*request.player.place, {Update("IFIELD", patch)}, &request.player);
}

// Told by ids: an island has the id of its owner, a guild's place that of the guild. Whoever
// matches neither is a guest.
PERMISSION RightsOf(const Player& player) {  // a lower value means more
  const Place& place = *player.place;
  if (place.map->type == PLACE_TYPE::ISLAND && place.id == player.id) return PERMISSION::OWN;
  if (place.map->type == PLACE_TYPE::GUILD && player.Get(&MinoData::guild) == place.id) return PERMISSION::MEMBER;
  return PERMISSION::GUEST;
}

int UsesOf(const Request& request, const json::object& spot, const std::string& event) {
  // Uses are noted in the spot, by event and player, so one player's uses don't count for another.
  // Nobody's entry exists before the first use, which reads as 0.
  const json::value* uses = spot.at("ev").at(event).at("limit").as_object().if_contains(request.player.id);
  return uses ? uses->to_number<int>() : 0;
}
void CountUse(Request& request, json::object& spot, const std::string& event) {  // some can be used so many times only
  const int uses = UsesOf(request, spot, event) + 1;
  spot.at("ev").at(event).at("limit").as_object()[request.player.id] = uses;
  request.answer.Record({{"type", "LIMIT"}, {"sub", spot.at("spot")}, {"source", event}, {"data", {{"value", uses}}}});
}

void CheckUse(const Request& request, const json::object& spot, const EventAssetData& event) {
  const PERMISSION* needed = event.permission.Find(request.player.place->map->type);
  // A type of map that the event doesn't name is open to everybody.
  if (needed && RightsOf(request.player) > *needed) throw Refusal{"PERMISSION_DENIED"};
  // With a limit of 3, uses 0 to 2 pass. A limit of 0 means there is none.
  if (event.limit > 0 && UsesOf(request, spot, event.key) >= event.limit) throw Refusal{"ALREADY_DONE"};
  // `delay` of a spot is the time from which it can be used again, as Rest writes it, not a length
  // of time.
  if (spot.at("delay").to_number<int64_t>() > request.world.clock.Now()) throw Refusal{"NOT_READY"};
}

// A wheel says how often its find counts. It turns once a run, and so many times a day.
void SpinWheel(Request& request, json::object& spot, const EventAssetData& ruin) {
  constexpr const char* counter = "D_E_RUIN";
  const auto mission = request.world.sheets.Find<MissionAssetData>(counter);
  const auto spun = MissionOf(request.world, request.player, *mission).value;
  // The limit of the day is asked before the draw, so a refused turn finds nothing.
  if (spun >= mission->limit) throw Refusal{"OUT_OF_LIMIT"};
  // The wheel draws a number. The same results are then given that many times: 5 pieces drawn with
  // 3 are given as 5, 5 and 5, and shown as 15.
  const int times = M::ParseNumber<int>(DrawResult(request.world, ruin.key));
  for (int i = 0; i < times; ++i) Give(request.world, request.changes, ruin.resultList[0].results);
  json::array finds;
  for (auto& result : ruin.resultList[0].results)
    finds.push_back({{"type", result.type}, {"sub", result.sub}, {"value", CountOf(result) * times}});
  request.answer.data = times;
  request.answer.ext = {{"REWARD", finds}};
  // Two counts go up: the spot's own, which CheckUse reads, and the mission's, which was read
  // above.
  CountUse(request, spot, ruin.key);
  CountMission(request.world, request.changes, counter, 1);
}

void Rest(Request& request, json::object& spot, int delay) {  // also while nobody is there
  const int64_t end = request.world.clock.Now() + delay;
  // Only ever moved later, so a short delay can't cut off a longer one that another spot of this
  // place still needs.
  request.player.place->keptUntil = std::max(request.player.place->keptUntil, end);
  Patch(request, spot, "delay", end);
}

// Checks come first, then the price, then the results. What the use leaves behind on the spot
// follows last.
void Process(Request& request) {  // spot, event, choice, what the choice needs
  json::object& spot = SpotOf(request);
  const std::string key = request.Text(1);
  const auto event = request.world.sheets.Find<EventAssetData>(key);
  if (!event || !spot.at("ev").as_object().contains(key)) throw Refusal{"NOT_FOUND_DATA"};
  // A stall reads the arguments its own way, so it is asked before the choice is looked at.
  if (DealAtStall(request, spot, *event)) return;
  const size_t choice = static_cast<size_t>(request.Whole(2));
  if (choice >= event->resultList.size()) throw Refusal{"WRONG_ARGUMENT"};
  CheckUse(request, spot, *event);
  // Leaves before Pay: a wheel takes no price from its row here, and it counts its use itself.
  if (event->action == "EXPLORATION_RUIN") return SpinWheel(request, spot, *event);
  // Read before Bring, which may start or end a run; Happened needs the map where the thing was
  // found.
  const std::string map = request.player.place->map->key;  // the event may lead elsewhere
  Pay(request.world, request.changes, event->resultList[choice].use);
  const bool isPlant = event->type == "PLANT", isFound = isPlant || event->type == "LOOT";
  Bring(request, event->resultList[choice].results, isFound);
  if (event->limit > 0) CountUse(request, spot, key);
  // A plant doesn't rest: its bed is cleared on the next line.
  if (event->delay > 0 && !isPlant) Rest(request, spot, event->delay);
  if (isPlant) ClearBed(request, request.Text(0));
  // The action, not the type: this event puts a seed into a bed, while one of type PLANT picks
  // what grew.
  if (event->action == "PLANT") Sow(request, request.Text(0), request.Text(3));
  if (isFound) Happened(request.world, request.changes, "LOOT", {{"KEY", key}, {"MAP", map}}, 1);
}

void ProcessWithStructure(Request& request) {  // spot, event: its screen asks for the rest
  // Changes nothing; it only confirms that the spot has this event.
  if (!SpotOf(request).at("ev").as_object().contains(request.Text(1))) throw Refusal{"NOT_FOUND_DATA"};
}

std::string HolderOf(const json::object& spot) {
  const json::value* holder = spot.if_contains("holderid");
  // No holder, one that isn't text and the empty text that Put leaves all mean that nobody carries
  // it.
  return holder && holder->is_string() ? std::string(holder->get_string()) : "";
}
void Hold(Request& request) {  // spot
  json::object& spot = SpotOf(request);
  // The spot itself doesn't say so: one of its events must have a row with the action HOLD.
  const bool mayBeCarried = std::ranges::any_of(spot.at("ev").as_object(), [&](auto& event) {
    const auto row = request.world.sheets.Find<EventAssetData>(std::string(event.key()));
    return row && row->action == "HOLD";
  });
  if (!mayBeCarried) throw Refusal{"NOT_FOUND_DATA"};
  // Also refuses whoever holds it already.
  if (!HolderOf(spot).empty()) throw Refusal{"NOT_READY"};
  Patch(request, spot, "holderid", json::value(request.player.id));
}
void Put(Request& request) {  // spot, where its holder stands
  json::value* record = request.player.place->spots.if_contains(request.Text(0));
  // Being its holder takes the place of being near: `pos` still tells where it was picked up.
  if (!record || HolderOf(record->as_object()) != request.player.id) throw Refusal{"NOT_FOUND_DATA"};
  const M::Vec2 there = request.player.place->Beside(request.player.At(request.world.clock.Now()));
  // The new position goes out before the holder is cleared, so nobody sees it free at the old one.
  Patch(request, record->as_object(), "pos", json::array{there.x, there.y});
  Patch(request, record->as_object(), "holderid", json::value(""));
}

}

std::span<const Address> EventRequests() {
  static constexpr Address all[] = {{"Event.Process", Process, {aSpotNear, aKey, aWhole, aKey}},
                                    {"Event.ProcessWithStructure", ProcessWithStructure, {aSpotNear, aKey}},
                                    {"Event.Hold", Hold, {aSpotNear}},
                                    {"Event.Put", Put, {aKey}}};
  return all;
}

}
