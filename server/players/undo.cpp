/*
 * Puts a player's state back after a refused request. The state is copied without two large fields
 * of the bag; entries of those are noted one by one before they change. Taking back plays the
 * notes in reverse, then assigns the copy.
 */
#include "server/players/undo.h"

namespace server {

namespace {

constexpr const char* bag = "InventoryData";
constexpr std::string_view fields[] = {"changeableItemDic", "broken"};

// Both fields are null while `work` runs, so it must not read them.
template <class F> auto WithoutThings(Player& player, F work) {
  json::value held[std::size(fields)];
  for (size_t i = 0; i < std::size(fields); ++i) held[i] = std::exchange(player.Model(bag).at(fields[i]), nullptr);
  auto result = work();
  for (size_t i = 0; i < std::size(fields); ++i) player.Model(bag).at(fields[i]) = std::move(held[i]);
  return result;
}

}

Undo::Undo(Player& player) : player(player), rest(WithoutThings(player, [&] { return player.state; })) {
  player.undo = this;
}
Undo::~Undo() { player.undo = nullptr; }

void Undo::Keep(std::string_view model, std::string_view field, std::string_view key) {
  if (model != bag || std::ranges::count(fields, field) == 0) return;
  const json::value* before = player.Model(bag).at(field).as_object().if_contains(key);
  things.push_back({std::string(field), std::string(key), before ? *before : json::value()});
}

bool Undo::HasChanged() {
  return !things.empty() || WithoutThings(player, [&] { return player.state != rest; });
}

void Undo::TakeBack() {
  // Newest first: if one entry was kept as 7 and later as 5, it ends as 7 again.
  for (; !things.empty(); things.pop_back()) {
    auto& [field, key, before] = things.back();
    json::object& held = player.Model(bag).at(field).as_object();
    if (before.is_null())
      held.erase(key);
    else
      held[key] = std::move(before);
  }
  WithoutThings(player, [&] {
    player.state = rest;
    return true;
  });
}

}
