// What a refused request takes back: its player's state. Of single things, which may be thousands, only those that it
// changes are kept.
#pragma once
#include "server/players/player.h"

namespace server {

class Undo {
 public:
  explicit Undo(Player&);
  ~Undo();
  Undo(const Undo&) = delete;
  Undo& operator=(const Undo&) = delete;

  void Keep(std::string_view model, std::string_view field, std::string_view key);  // before this entry changes
  bool HasChanged();
  void TakeBack();

 private:
  struct Entry {
    std::string field, key;
    json::value before;  // null: there was none
  };
  Player& player;
  json::object rest;  // without the things
  M::List<Entry> things;
};

}
