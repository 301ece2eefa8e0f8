// What an argument of a request may be. One reader refuses all else, before the request runs.
#pragma once
#include <cstdint>
#include <string>

namespace server {

struct Request;

struct Argument {
  enum Kind : uint8_t { nothing, text, whole, number, flag };
  enum Shape : uint8_t { one, list, entries };  // entries: each under a name
  Kind kind = nothing;
  int least = 0, most = 0;      // of a number; bytes of a text
  const char* limit = nullptr;  // in place of `most`: "ITEM_USE_MAX", as clients know it too
  Shape shape = one;
  int fewest = 0, largest = 0;  // how many a list holds
  bool mayBeNull = false;
  void (*check)(const Request&, const std::string& named) = nullptr;  // refuses what isn't there, theirs or near
};

constexpr Argument aKey{Argument::text, 0, 128};        // names a row, a thing, somebody
constexpr Argument someWords{Argument::text, 0, 1000};  // that others will read; Request::Words counts their letters
constexpr Argument aWhole{Argument::whole, 0, 1'000'000'000};
constexpr Argument aNumber{Argument::number, -1'000'000, 1'000'000};
constexpr Argument aFlag{Argument::flag};

constexpr int mostThings = 1'000'000;
constexpr Argument UpTo(int most) { return {Argument::whole, 1, most}; }
constexpr Argument UpTo(const char* limit) { return {Argument::whole, 1, 0, limit}; }
constexpr Argument Below(int end) { return {Argument::whole, 0, end - 1}; }
constexpr Argument Some(Argument what, int largest = 1000, int fewest = 0) {
  what.shape = Argument::list;
  what.fewest = fewest;
  what.largest = largest;
  return what;
}
constexpr Argument ByName(Argument what) {
  what.shape = Argument::entries;
  what.largest = 1000;
  return what;
}
constexpr Argument Maybe(Argument what) {
  what.mayBeNull = true;
  return what;
}
constexpr Argument aPoint = Some(aNumber, 2, 2);

}
