/*
 * Draws names by weight and, separately, makes repeatable numbers. Table turns weights into
 * running totals once for each key, and both dictionary methods work from it. MRandom steps its
 * state with the multiplier and increment of java.util.Random.
 */
#include "lib/core/random_control.h"

#include <limits>

namespace M {

constinit Dict<std::string, RandomControl::Bounds<std::string>> RandomControl::RandomDic;

void RandomControl::Dispose() { RandomDic.clear(); }

const RandomControl::Bounds<std::string>& RandomControl::Table(const std::string& randomKey,
                                                               const Dict<std::string, int>& sourceData) {
  // A known key wins over sourceData, so changed weights under the same key have no effect on the
  // table until Dispose.
  if (auto* known = RandomDic.Find(randomKey)) return *known;
  Bounds<std::string> bounds;
  int64_t total = 0;
  for (auto& [name, weight] : sourceData) {
    if (weight <= 0) continue;
    // Weights a 2, b 0, c 3 give the bounds 2 for a and 5 for c; b is left out. The 64-bit total
    // can pass the limit of int without overflow before it is tested.
    total += weight;
    if (total >= std::numeric_limits<int>::max()) throw Error("too heavy a table of odds: " + randomKey);
    bounds[static_cast<int>(total)] = name;
  }
  return RandomDic[randomKey] = std::move(bounds);
}

Dict<std::string, float> RandomControl::GetRandomPercentFromStringIntDic(const std::string& randomKey,
                                                                         const Dict<std::string, int>& sourceData) {
  const auto total = static_cast<float>(Total(Table(randomKey, sourceData)));
  Dict<std::string, float> chances;
  // A weight of 2 in a total of 5 gives 40.
  for (auto& [name, weight] : sourceData) chances[name] = static_cast<float>(weight) / total * 100;
  return chances;
}

std::string RandomControl::GetRandomElementFromStringIntDic(const std::string& randomKey,
                                                            const Dict<std::string, int>& sourceData) {
  return GetRandomElement(Table(randomKey, sourceData));
}

int MRandom::next(int bits) {
  state = (state * 0x5DEECE66D + 11) & mask;
  // Takes the upper bits, as the low ones of such a generator repeat soonest; for 31 bits the
  // shift is 17.
  return static_cast<int>(static_cast<uint32_t>(state >> (48 - bits)));
}
int MRandom::nextInt(int n) {
  if (n <= 0) throw Error("n must be positive");
  // For a power of two the top bits are the result: n = 8 keeps the upper 3 of 31.
  if ((n & (n - 1)) == 0) return static_cast<int>((int64_t{n} * next(31)) >> 31);
  for (;;) {  // the last, incomplete round of n would favour its numbers
    const int drawn = next(31), rest = drawn % n;
    // For n = 10 a drawn 2147483645 has rest 5; 2147483640 + 9 exceeds 2147483647, so it is drawn
    // again.
    if (int64_t{drawn} - rest + n - 1 <= std::numeric_limits<int>::max()) return rest;
  }
}

}
