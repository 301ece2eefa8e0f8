// What a trade comes to, step by step in single precision: client and server must agree to the last piece of gold.
#pragma once
#include "engine/base/value.h"

struct TradePrices {
  static constexpr int least = 10;                           // for the whole of a trade
  static float Each(int total, int count);                   // the price of a piece
  static int Total(float each, int count);                   // halves to the even number
  static int Proceeds(float each, int count, float charge);  // what the seller's share comes to
  static int Commission(float charge);                       // per cent
};
