// What changes for a player: in their state here, and by the same stroke on their screen.
#pragma once
#include "server/answer.h"
#include "server/players/player.h"

namespace server {

struct World;

void LogGone(const Player&, const Answer&);  // so that somebody can tell, weeks later, what became of a sword

class Changes {
 public:
  Changes(World&, Player&);           // goes out as a push of its own when it ends, if the player is there
  Changes(World&, Player&, Answer&);  // part of an answer
  ~Changes();
  Changes(const Changes&) = delete;
  Changes& operator=(const Changes&) = delete;

  // The value of a field, of one entry by its key, of one in a list: see Player::Get.
  template <class T, class Value> void Set(Value T::* field, const typename Bare<Value>::Type& value) {
    Field(modelName<T>, FieldName(field), Written(value));
  }
  template <class T, class Entries>
  void Set(Entries T::* field, std::string_view key, const BareItemOf<Entries>& value) {
    Entry(modelName<T>, FieldName(field), key, Written(value));
  }
  template <class T, class List> void SetAt(List T::* field, size_t place, const BareItemOf<List>& value) {
    At(modelName<T>, FieldName(field), place, Written(value));
  }
  template <class T, class Entries> void Remove(Entries T::* field, std::string_view key) {
    Entry(modelName<T>, FieldName(field), key, nullptr);
  }

  // The same by names: those under which the client registers models, and those of their fields.
  void Field(std::string_view model, std::string_view field, json::value);
  void Entry(std::string_view model, std::string_view field, std::string_view key, json::value);  // null: deleted
  void At(std::string_view model, std::string_view field, size_t place,
          json::value);  // into the list that stands there

  Player& player;
  Answer& answer;  // records, and calls of other kinds

 private:
  json::object& PatchOf(std::string_view model, std::string_view field);
  Answer own;
  World* pushes = nullptr;
};

}
