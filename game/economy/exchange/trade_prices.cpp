#include "game/economy/exchange/trade_prices.h"

#include <cmath>

float TradePrices::Each(int total, int count) { return static_cast<float>(total) / static_cast<float>(count); }
int TradePrices::Total(float each, int count) {
  return static_cast<int>(std::nearbyint(each * static_cast<float>(count)));
}
int TradePrices::Proceeds(float each, int count, float charge) {
  const float whole = each * static_cast<float>(count);
  return static_cast<int>(std::nearbyint(whole * charge));
}
int TradePrices::Commission(float charge) {  // 0.85 is a little more than that: nearest hundredth of a per cent first
  return static_cast<int>(std::round((1 - static_cast<double>(charge)) * 10000) / 100);
}
