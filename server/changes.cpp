#include "server/changes.h"

#include "engine/base/hold.h"
#include "server/world.h"

namespace server {

Changes::Changes(World& world, Player& player) : player(player), answer(own), pushes(&world) {}
Changes::Changes(World&, Player& player, Answer& answer) : player(player), answer(answer) {}

Changes::~Changes() {
  if (!pushes || answer.IsEmpty()) return;
  M::Quietly("Changes", [this] {
    pushes->Settle(player);
    player.Push(answer);
  });
}

void Changes::Field(std::string_view model, std::string_view field, json::value value) {
  player.Model(model)[field] = value;
  answer.Call("ModelControl.UpdateField", {model, field, std::move(value)});
}

void Changes::Entry(std::string_view model, std::string_view field, std::string_view key, json::value value) {
  json::object& entries = player.Model(model).at(field).as_object();
  json::object patch;
  if (value.is_null())
    entries.erase(key), patch[key] = json::object{{"@N", ""}};
  else
    entries[key] = value, patch[key] = std::move(value);
  answer.Call("ModelControl.UpdateDictionary", {model, field, std::move(patch)});
}

void Changes::At(std::string_view model, std::string_view field, size_t place, json::value value) {
  player.Model(model).at(field).as_array().at(place) = value;
  answer.Call("ModelControl.UpdateListAt", {model, field, place, std::move(value)});
}

}
