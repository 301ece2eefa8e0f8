// Things and currencies that change hands: what something costs, what somebody gets.
#pragma once
#include "game/data/records/inventory_data.h"
#include "server/changes.h"

struct KeyValueAssetData;

namespace server {

struct Good {
  std::string key;  // "GOLD", "WOOD", "SWORD_1"; "ADD_EXP" is experience
  int64_t count;
  std::string way = {};  // none: handed over; "ADD_PET": comes along; "SUMMON_AVATAR": drawn by these odds;
                         // "TIME_PACK": offered for so many hours
};

class Goods : public M::List<Good> {  // made from whatever sheets write costs and rewards in
 public:
  Goods() = default;
  Goods(std::initializer_list<Good> goods) : M::List<Good>(goods) {}
  Goods(const M::Dict<std::string, int>&);
  Goods(const M::KeyValueData& row) { Add(row.type, row.sub, row.value); }
  Goods(const M::List<M::KeyValueData>&);
  Goods(const M::List<KeyValueAssetData>&);
  Goods operator*(int64_t times) const;

 private:
  void Add(std::string_view type, const std::string& sub, int64_t count);  // rows that are no goods add nothing
};

int64_t CountOf(const Player&, const std::string& key);  // stackable things and currencies
bool IsSingle(const World&, const std::string& key);     // each has an id, a level and a history of its own

// All or nothing: refuses with NOT_ENOUGH_PROPERTY or NOT_ENOUGH_ITEM before anything is taken. Stackable things only.
void Pay(const World&, Changes&, const Goods& costs);
void Give(World&, Changes&, const Goods& rewards);
void CheckRoom(const World&, const Player&, const Goods&);  // of what one asks for: BAG_FULL. Loot and gifts always fit
void TellGain(Answer&, const Goods&);          // by records that collect themselves in the client's reward window
void Present(World&, Changes&, const Goods&);  // gives them, shown in a window of their own
void Heal(const World&, Changes&, int by);     // up to the most; everybody in the place sees it
ChangeableItemData NewThing(const std::string& key, int level = 0);
std::string AddThing(Changes&, ChangeableItemData thing);  // a single one as it is, under an id that is new here

}
