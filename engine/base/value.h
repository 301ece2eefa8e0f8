// Plain values, collections, the log.
#pragma once
#include <algorithm>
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

struct Hashed;
class KeyIndex {  // finds things by their keys' hashes; one class for all collections spares compiling one for each
 public:
  constexpr KeyIndex() = default;
  KeyIndex(const KeyIndex&) = delete;
  ~KeyIndex() {
    if (all) Drop();
  }
  explicit operator bool() const { return all; }  // something was added
  void Add(size_t hash, void* thing), Remove(size_t hash, void* thing);
  void* Find(size_t hash, const void* key, bool (*has)(const void* thing, const void* key)) const;
  void swap(KeyIndex& other) noexcept {
    Hashed* const mine = all;
    all = other.all, other.all = mine;
  }

 private:
  void Drop();
  Hashed* all = nullptr;
};

// What Dict and SortedDict are made of. A loop visits what was there when it began and skips what was removed since;
// the entry it stands on stays valid until it ends. Values never move in memory while they are inside.
template <class K, class V, bool sorted> class Entries {
 public:
  using Entry = std::pair<const K, V>;

 private:
  struct Node {
    template <class... A> explicit Node(A&&... values) : entry(std::forward<A>(values)...) {}
    Entry entry;
    uint32_t holders = 1;  // tables
    bool inside = true;
    void Release() {
      if (--holders == 0) delete this;
    }
  };
  struct Table {  // copied by a change while a loop walks it
    std::vector<Node*> nodes;
    uint32_t holders = 1;
    void Release() {
      if (--holders) return;
      for (Node* node : nodes) node->Release();
      delete this;
    }
  };

 public:
  template <class E> class Walk {
   public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = std::remove_const_t<E>;
    using difference_type = std::ptrdiff_t;
    using pointer = E*;
    using reference = E&;
    Walk() = default;
    explicit Walk(Table* table) : table(table), at(0) {
      if (table) ++table->holders;
      Skip();
    }
    Walk(const Walk& other) : table(other.table), at(other.at) {
      if (table) ++table->holders;
    }
    Walk& operator=(Walk other) noexcept { return std::swap(table, other.table), std::swap(at, other.at), *this; }
    ~Walk() {
      if (table) table->Release();
    }
    E& operator*() const { return table->nodes[at]->entry; }
    E* operator->() const { return &**this; }
    Walk& operator++() { return ++at, Skip(), *this; }
    Walk operator++(int) {
      Walk before = *this;
      return ++*this, before;
    }
    bool operator==(const Walk& other) const { return at == other.at; }

   private:
    void Skip() {
      while (table && at < table->nodes.size() && !table->nodes[at]->inside) ++at;
      if (!table || at >= table->nodes.size()) at = none;
    }
    Table* table = nullptr;
    size_t at = none;
  };

  constexpr Entries() noexcept = default;
  Entries(std::initializer_list<Entry> entries) {
    for (auto& [key, value] : entries) (*this)[key] = value;
  }
  Entries(const Entries& other) {
    if (other.empty()) return;
    table = new Table;
    table->nodes.reserve(other.size());
    for (Node* node : other.table->nodes) table->nodes.push_back(new Node(node->entry));
  }
  Entries(Entries&& other) noexcept { swap(other); }
  Entries& operator=(Entries other) noexcept { return swap(other), *this; }
  ~Entries() {
    if (!table) return;
    for (Node* node : table->nodes) node->inside = false;
    table->Release();
  }
  void swap(Entries& other) noexcept { std::swap(table, other.table), byKey.swap(other.byKey); }

  V* Find(const K& key) {
    if constexpr (sorted) {
      size_t place = PlaceFrom(key);
      return place < size() && !(key < KeyAt(place)) ? &table->nodes[place]->entry.second : nullptr;
    } else {
      Node* node = NodeOf(key);
      return node ? &node->entry.second : nullptr;
    }
  }
  const V* Find(const K& key) const { return const_cast<Entries*>(this)->Find(key); }
  bool Has(const K& key) const { return Find(key); }
  V& At(const K& key) {  // throws without the key
    if (V* value = Find(key)) return *value;
    ThrowNoKey();
  }
  const V& At(const K& key) const { return const_cast<Entries*>(this)->At(key); }
  V& operator[](const K& key) {  // makes an empty value without the key
    if (V* value = Find(key)) return *value;
    auto node = std::make_unique<Node>(std::piecewise_construct, std::forward_as_tuple(key), std::tuple<>());
    auto& nodes = Changeable().nodes;
    if constexpr (sorted) {
      nodes.insert(nodes.begin() + PlaceFrom(key), node.get());
    } else {
      nodes.push_back(node.get());
      if (byKey) byKey.Add(std::hash<K>()(key), node.get());
    }
    return node.release()->entry.second;
  }
  bool Remove(const K& key) {
    V* value = Find(key);
    if (!value) return false;
    auto& nodes = Changeable().nodes;
    auto place = std::find_if(nodes.begin(), nodes.end(), [&](Node* node) { return &node->entry.second == value; });
    Node* gone = *place;
    if constexpr (!sorted)
      if (byKey) byKey.Remove(std::hash<K>()(key), gone);
    nodes.erase(place);
    gone->inside = false, gone->Release();  // last: its end may look into this very collection
    return true;
  }
  size_t size() const { return table ? table->nodes.size() : 0; }
  bool empty() const { return size() == 0; }
  void clear() { Entries().swap(*this); }
  auto begin() { return Walk<Entry>(table); }
  auto end() { return Walk<Entry>(); }
  auto begin() const { return Walk<const Entry>(table); }
  auto end() const { return Walk<const Entry>(); }
  Entry& Nth(size_t place) {
    if (place >= size()) ThrowOutside(place, size());
    return table->nodes[place]->entry;
  }
  const Entry& Nth(size_t place) const { return const_cast<Entries*>(this)->Nth(place); }
  size_t PlaceFrom(const K& key) const
    requires sorted
  {  // the place of the first key that is not less
    size_t from = 0, to = size();
    while (from < to) {
      size_t middle = (from + to) / 2;
      if (KeyAt(middle) < key)
        from = middle + 1;
      else
        to = middle;
    }
    return from;
  }
  List<K> Keys() const {
    List<K> keys;
    for (auto& entry : *this) keys.push_back(entry.first);
    return keys;
  }
  bool operator==(const Entries& other) const { return std::equal(begin(), end(), other.begin(), other.end()); }

 private:
  static constexpr size_t none = ~size_t{0}, few = 12;
  const K& KeyAt(size_t place) const { return table->nodes[place]->entry.first; }
  Node* NodeOf(const K& key) const {
    if (!table) return nullptr;
    if (!byKey) {
      if (table->nodes.size() <= few) {
        for (Node* node : table->nodes)
          if (node->entry.first == key) return node;
        return nullptr;
      }
      for (Node* node : table->nodes) byKey.Add(std::hash<K>()(node->entry.first), node);
    }
    return static_cast<Node*>(byKey.Find(std::hash<K>()(key), &key, [](const void* node, const void* key) {
      return static_cast<const Node*>(node)->entry.first == *static_cast<const K*>(key);
    }));
  }
  Table& Changeable() {
    if (!table) table = new Table;
    if (table->holders == 1) return *table;
    auto* copy = new Table{table->nodes};
    for (Node* node : copy->nodes) ++node->holders;
    table->Release();
    return *(table = copy);
  }
  Table* table = nullptr;
  mutable KeyIndex byKey;  // filled at the first search among many
};

// Keeps the order of insertion: a replaced value keeps its place.
template <class K, class V> class Dict : public Entries<K, V, false> {
 public:
  using Entries<K, V, false>::Entries;
  constexpr Dict() noexcept = default;
};
template <class K, class V> class SortedDict : public Entries<K, V, true> {  // in the order of its keys
 public:
  using Entries<K, V, true>::Entries;
  constexpr SortedDict() noexcept = default;
};

struct DateTime {   // a moment in UTC
  int64_t utc = 0;  // 100 ns since 1970
  auto operator<=>(const DateTime&) const = default;
};

// The shortest decimal form that reads back as the same number: 5, 0.1, never 5E0.
std::string NumberText(double), NumberText(float);
template <std::integral T> std::string NumberText(T number) { return std::to_string(number); }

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
