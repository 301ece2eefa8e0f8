/*
 * Steps through two parallel lists with one shared index. Only goods is checked for being empty,
 * so count must be as long.
 */
#include "game/items/cells/goods_choice.h"

#include "game/items/info/item_info_control.h"

GoodsChoice::GoodsChoice(List<std::string> goods, List<int> count) : goods(std::move(goods)), count(std::move(count)) {}

const std::string& GoodsChoice::Item() const {
  // Never deleted, so the returned reference stays valid even while the program ends.
  static const std::string& none = *new std::string;
  return goods.empty() ? none : goods[index];
}
// Widened before multiplying: 50,000 times 50,000 would overflow an int.
int64_t GoodsChoice::Need(int times) const { return goods.empty() ? 0 : int64_t{count[index]} * times; }
bool GoodsChoice::IsEnough(int times) const { return ItemInfoControl::GetItemCountWithLong(Item()) >= Need(times); }
// With three goods the index runs 0, 1, 2, 0.
void GoodsChoice::Next() {
  if (!goods.empty()) index = (index + 1) % static_cast<int>(goods.size());
}
