// Choices by chance, and tables of odds.
#pragma once
#include "engine/base/value.h"

namespace M {

class RandomControl {
 public:
  template <class T> using Bounds = SortedDict<int, T>;  // the sum of the weights up to an entry → the entry

  static void Init() {}
  static void Dispose();

  // The first weights given under a key stay its table, whatever later calls bring.
  static Dict<std::string, float> GetRandomPercentFromStringIntDic(const std::string& randomKey,
                                                                   const Dict<std::string, int>& sourceData);
  static std::string GetRandomElementFromStringIntDic(const std::string& randomKey,
                                                      const Dict<std::string, int>& sourceData);
  template <class T> static T GetRandomElement(const List<T>& list) {
    return list[Random::Whole(0, static_cast<int>(list.size()))];
  }
  template <class T> static T GetRandomElement(const Bounds<T>& bounds) {
    return bounds.Nth(bounds.PlaceFrom(Random::Whole(1, Total(bounds) + 1))).second;
  }

  static bool Percent(std::integral auto percent) { return Random::Whole(0, 100) < percent; }
  static bool Percent(std::floating_point auto percent) { return percent * 100 > Random::Whole(0, 10000); }
  static bool PercentNormalized(float percent) { return percent * 10000 > Random::Whole(0, 10000); }

 private:
  template <class T> static int Total(const Bounds<T>& bounds) {
    if (bounds.empty()) throw Error("a table of odds without weights");
    return bounds.Nth(bounds.size() - 1).first;
  }
  static const Bounds<std::string>& Table(const std::string& randomKey, const Dict<std::string, int>& sourceData);
  static Dict<std::string, Bounds<std::string>> RandomDic;
};

class MRandom {  // the same numbers for the same seed, on every machine
 public:
  explicit MRandom(int64_t seed) : state(static_cast<uint64_t>(seed) & mask) {}
  int next(int bits);
  int nextInt() { return next(32); }
  int nextInt(int n);  // below n; Error: n is not positive
  bool nextBool() { return next(1) != 0; }
  float nextFloat() { return static_cast<float>(next(24)) / (1 << 24); }

 private:
  static constexpr uint64_t mask = (uint64_t{1} << 48) - 1;
  uint64_t state;
};

}
