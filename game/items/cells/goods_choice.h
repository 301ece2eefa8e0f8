// One of several materials that a recipe or a skill level takes: `goods` and, beside them, how many of each.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

class GoodsChoice {
 public:
  GoodsChoice() = default;
  GoodsChoice(List<std::string> goods, List<int> count);
  const std::string& Item() const;  // the chosen one; empty: there is none
  int64_t Need(int times = 1) const;
  bool IsEnough(int times = 1) const;
  void Next();  // after the last comes the first
  int Index() const { return index; }
  size_t Count() const { return goods.size(); }

 private:
  List<std::string> goods;
  List<int> count;
  int index = 0;
};
