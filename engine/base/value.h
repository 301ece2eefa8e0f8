// Plain values, collections, the log.
#pragma once
#include <concepts>
#include <cstdint>
#include <functional>
#include <glm/gtc/quaternion.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

namespace M {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;

struct Error : std::runtime_error {  // every failure the rules survive
  using runtime_error::runtime_error;
};

struct Color {  // templates say honey, honey/80 (per cent) or #5B3556cc
  float r = 1, g = 1, b = 1, a = 1;
  static Color Named(std::string_view);
  bool operator==(const Color&) const = default;
};
Color operator*(Color, Color);

struct Area {
  Vec2 min{0}, size{0};
  Vec2 Max() const { return min + size; }
  bool Holds(Vec2 point) const {
    return point.x >= min.x && point.y >= min.y && point.x < min.x + size.x && point.y < min.y + size.y;
  }
};

Vec3 Angles(Quat);                              // degrees in [0, 360), turned about z, then x, then y
Quat FromAngles(Vec3), Facing(Vec3 direction);  // x right, y up, z forward

[[noreturn]] void ThrowOutside(size_t index, size_t count);
[[noreturn]] void ThrowNoKey();

struct FlagCell {  // a flag in a list, with an address of its own
  bool is = false;
  constexpr FlagCell(bool is = false) : is(is) {}
  constexpr operator bool() const { return is; }
};
template <class T> using Cell = std::conditional_t<std::is_same_v<T, bool>, FlagCell, T>;

template <class T> class List : public std::vector<Cell<T>> {  // a vector whose [] throws Error outside
  using Base = std::vector<Cell<T>>;

 public:
  using Base::Base;
  constexpr List() noexcept = default;
  decltype(auto) operator[](size_t index) {
    if (index >= this->size()) ThrowOutside(index, this->size());
    return Base::operator[](index);
  }
  decltype(auto) operator[](size_t index) const {
    if (index >= this->size()) ThrowOutside(index, this->size());
    return Base::operator[](index);
  }
};

// Keeps the order of insertion: a replaced value keeps its place. Values never move in memory while they are inside.
template <class K, class V> class Dict {
 public:
  using Entry = std::pair<const K, V>;
  template <class E> class Walk {
   public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = E;
    using difference_type = std::ptrdiff_t;
    using pointer = E*;
    using reference = E&;
    Walk() = default;
    explicit Walk(const std::unique_ptr<Entry>* at) : at(at) {}
    E& operator*() const { return **at; }
    E* operator->() const { return at->get(); }
    Walk& operator++() { return ++at, *this; }
    Walk operator++(int) { return Walk(at++); }
    bool operator==(const Walk&) const = default;

   private:
    const std::unique_ptr<Entry>* at = nullptr;
  };

  constexpr Dict() noexcept = default;
  Dict(std::initializer_list<Entry> entries) {
    for (auto& [key, value] : entries) (*this)[key] = value;
  }
  Dict(const Dict& other) {
    entries.reserve(other.size());
    for (auto& entry : other) entries.push_back(std::make_unique<Entry>(entry));
  }
  Dict(Dict&& other) noexcept { swap(other); }
  Dict& operator=(Dict other) noexcept { return swap(other), *this; }
  void swap(Dict& other) noexcept { entries.swap(other.entries), places.swap(other.places); }

  V* Find(const K& key) {
    size_t place = PlaceOf(key);
    return place == none ? nullptr : &entries[place]->second;
  }
  const V* Find(const K& key) const { return const_cast<Dict*>(this)->Find(key); }
  bool Has(const K& key) const { return Find(key); }
  V& At(const K& key) {  // throws without the key
    if (V* value = Find(key)) return *value;
    ThrowNoKey();
  }
  const V& At(const K& key) const { return const_cast<Dict*>(this)->At(key); }
  V& operator[](const K& key) {  // makes an empty value without the key
    if (V* value = Find(key)) return *value;
    entries.push_back(std::make_unique<Entry>(std::piecewise_construct, std::forward_as_tuple(key), std::tuple<>()));
    if (places) places->emplace(key, entries.size() - 1);
    return entries.back()->second;
  }
  bool Remove(const K& key) {
    size_t place = PlaceOf(key);
    if (place == none) return false;
    auto gone = std::move(entries[place]);  // destroyed last: its end may look into this very collection
    entries.erase(entries.begin() + place);
    places.reset();
    return true;
  }
  size_t size() const { return entries.size(); }
  bool empty() const { return entries.empty(); }
  void clear() { Dict().swap(*this); }
  auto begin() { return Walk<Entry>(entries.data()); }
  auto end() { return Walk<Entry>(entries.data() + entries.size()); }
  auto begin() const { return Walk<const Entry>(entries.data()); }
  auto end() const { return Walk<const Entry>(entries.data() + entries.size()); }
  Entry& Nth(size_t place) {
    if (place >= entries.size()) ThrowOutside(place, entries.size());
    return *entries[place];
  }
  const Entry& Nth(size_t place) const { return const_cast<Dict*>(this)->Nth(place); }
  List<K> Keys() const {
    List<K> keys;
    for (auto& entry : *this) keys.push_back(entry.first);
    return keys;
  }
  bool operator==(const Dict& other) const { return std::equal(begin(), end(), other.begin(), other.end()); }

 private:
  static constexpr size_t none = ~size_t{0}, few = 12;
  size_t PlaceOf(const K& key) const {
    if (entries.size() <= few) {
      for (size_t i = 0; i < entries.size(); ++i)
        if (entries[i]->first == key) return i;
      return none;
    }
    if (!places) {
      places = std::make_unique<std::unordered_map<K, size_t>>();
      for (size_t i = 0; i < entries.size(); ++i) places->emplace(entries[i]->first, i);
    }
    auto found = places->find(key);
    return found == places->end() ? none : found->second;
  }
  std::vector<std::unique_ptr<Entry>> entries;
  mutable std::unique_ptr<std::unordered_map<K, size_t>> places;  // made at the first search among many
};

template <class K, class V> class SortedDict : public std::map<K, V, std::less<>> {
  using Base = std::map<K, V, std::less<>>;

 public:
  using Base::Base;
  V* Find(const K& key) {
    auto found = this->find(key);
    return found == this->end() ? nullptr : &found->second;
  }
  const V* Find(const K& key) const { return const_cast<SortedDict*>(this)->Find(key); }
  bool Has(const K& key) const { return Find(key); }
  V& At(const K& key) {  // throws without the key
    if (V* value = Find(key)) return *value;
    ThrowNoKey();
  }
  const V& At(const K& key) const { return const_cast<SortedDict*>(this)->At(key); }
  bool Remove(const K& key) { return this->erase(key); }
};

struct DateTime {   // a moment in UTC
  int64_t utc = 0;  // 100 ns since 1970
  auto operator<=>(const DateTime&) const = default;
};

enum class Level : uint8_t { Info, Warning, Error };
void Log(Level, std::string_view text);                    // from any thread; "[ItemAssetData] error : " and so on
void LogTo(std::function<void(Level, std::string_view)>);  // tests listen in; empty: the usual output again
void LogCaught(std::string_view where);                    // inside a catch block: logs what was thrown

template <std::invocable F>
bool Quietly(std::string_view where, F&& action) {  // logs an error and drops it: the one way
  try {
    return action(), true;
  } catch (...) { return LogCaught(where), false; }
}

struct Random {  // may be seeded for tests
  static int Whole(int from, int below);
  static float Real(float from, float to);
  static void Seed(uint64_t);
};

}
