/*
 * Writes each change into the player's state and adds the matching client call to an answer, in
 * the same order. The typed setters end in Field, Entry or At. Without an answer from outside, the
 * calls gather in one of its own, which the destructor pushes.
 */
#include "server/changes.h"

#include <boost/json/serialize.hpp>

#include "engine/base/hold.h"
#include "server/world.h"

namespace server {

void LogGone(const Player& player, const Answer& answer) {
  for (auto& thing : answer.gone) M::Log(M::Level::Info, player.id + " no longer has " + json::serialize(thing));
}

Changes::Changes(World& world, Player& player) : player(player), answer(own), pushes(&world) {}
// pushes stays null here, so the destructor does nothing and the answer's owner sends it.
Changes::Changes(World&, Player& player, Answer& answer) : player(player), answer(answer) {}

Changes::~Changes() {
  if (!pushes || answer.IsEmpty()) return;
  M::Quietly("Changes", [this] {
    pushes->Settle(player);
    LogGone(player, answer);
    player.Push(answer);
  });
}

void Changes::Field(std::string_view model, std::string_view field, json::value value) {
  player.Write(model, field, value);
  answer.Call("ModelControl.UpdateField", {model, field, std::move(value)});
}

void Changes::Entry(std::string_view model, std::string_view field, std::string_view key, json::value value) {
  // Looked up before the write, because a deleted entry is gone afterwards.
  const json::value* before = player.Model(model).at(field).as_object().if_contains(key);
  if (before && value.is_null() && field == "changeableItemDic") answer.gone.push_back(*before);
  player.WriteEntry(model, field, key, value);
  // A deletion travels as a marker object in place of null. Setting a to 1 and removing b gives
  // one call with {"a": 1, "b": {"@N": ""}}; for a repeated key the last value wins.
  PatchOf(model, field)[key] = value.is_null() ? json::object{{"@N", ""}} : std::move(value);
}

// Neighbouring changes of one list are one call: a screen follows each call with everything it shows.
json::object& Changes::PatchOf(std::string_view model, std::string_view field) {
  constexpr const char* update = "ModelControl.UpdateDictionary";
  const auto isSame = [&](const json::value& call) {
    return call.at("key") == update && call.at("args").at(0) == json::value(model) &&
           call.at("args").at(1) == json::value(field);
  };
  // Only the last call is compared, so a different call in between starts a new one and the order
  // holds. The reference returned is good only until another call is added.
  if (answer.calls.empty() || !isSame(answer.calls.back())) answer.Call(update, {model, field, json::object()});
  return answer.calls.back().at("args").at(2).as_object();
}

void Changes::At(std::string_view model, std::string_view field, size_t place, json::value value) {
  // A place outside the list throws here, before a call is added.
  player.Model(model).at(field).as_array().at(place) = value;
  answer.Call("ModelControl.UpdateListAt", {model, field, place, std::move(value)});
}

}
