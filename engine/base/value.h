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
  Cell<T>& operator[](size_t index) {
    if (index >= this->size()) ThrowOutside(index, this->size());
    return Base::operator[](index);
  }
  const Cell<T>& operator[](size_t index) const {
    if (index >= this->size()) ThrowOutside(index, this->size());
    return Base::operator[](index);
  }
};

struct Hashed;
class KeyIndex {  // finds things by their keys' hashes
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
    all = other.all;
    other.all = mine;
  }

 private:
  void Drop();
  Hashed* all = nullptr;
};

// What Dict and SortedDict are made of. A loop visits what was there when it began and skips what was removed since;
// the entry it stands on stays valid until it ends. Values never move in memory while they are inside.
// What doesn't ask for the class of the values, or of the keys, stands apart: it is compiled once for all.
class AnyEntries {
 public:
  size_t size() const { return table ? table->nodes.size() : 0; }
  bool empty() const { return size() == 0; }

 protected:
  struct Node {
    const void* key = nullptr;
    uint32_t holders = 1;  // tables
    bool inside = true;
  };
  using Drop = void (*)(Node*);
  struct Table {  // copied by a change while a loop walks it
    Drop drop;
    std::vector<Node*> nodes = {};
    uint32_t holders = 1;
    void Release();
  };
  class Place {  // where a loop stands
   public:
    Place() = default;
    explicit Place(Table* table) : table(table), at(0) {
      if (table) ++table->holders;
      Skip();
    }
    Place(const Place& other) : table(other.table), at(other.at) {
      if (table) ++table->holders;
    }
    Place& operator=(const Place& other) {
      if (other.table) ++other.table->holders;
      if (table) table->Release();
      table = other.table;
      at = other.at;
      return *this;
    }
    ~Place() {
      if (table) table->Release();
    }
    bool operator==(const Place& other) const { return at == other.at; }

   protected:
    Node* Here() const { return table->nodes[at]; }
    void Next() {
      ++at;
      Skip();
    }

   private:
    void Skip() {
      while (table && at < table->nodes.size() && !table->nodes[at]->inside) ++at;
      if (!table || at >= table->nodes.size()) at = none;
    }
    static constexpr size_t none = ~size_t{0};
    Table* table = nullptr;
    size_t at = none;
  };

  constexpr AnyEntries() noexcept = default;
  AnyEntries(AnyEntries&& other) noexcept { swap(other); }
  ~AnyEntries() {
    if (table) Leave();
  }
  void swap(AnyEntries& other) noexcept {
    Table* const mine = table;
    table = other.table;
    other.table = mine;
    byKey.swap(other.byKey);
  }
  Node* At(size_t place) const {
    if (place >= size()) ThrowOutside(place, size());
    return table->nodes[place];
  }
  std::vector<Node*>& Changeable(Drop);
  void Leave(), Erase(Node*);
  Table* table = nullptr;
  mutable KeyIndex byKey;  // filled at the first search among many
};

template <class K, bool sorted> class KeyedEntries : public AnyEntries {
 public:
  bool Has(const K& key) const { return NodeOf(key); }
  bool Remove(const K& key);
  List<K> Keys() const;
  size_t PlaceFrom(const K& key) const  // the place of the first key that is not less
    requires sorted;

 protected:
  Node* NodeOf(const K& key) const;
  void Insert(Node*, Drop);
  static const K& KeyOf(const Node* node) { return *static_cast<const K*>(node->key); }
};

template <class K, class V, bool sorted> class Entries : public KeyedEntries<K, sorted> {
  using Node = AnyEntries::Node;

 public:
  struct Entry {
    const K first;
    V second{};
    bool operator==(const Entry&) const = default;
  };
  template <class E> class Walk : public AnyEntries::Place {
   public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = std::remove_const_t<E>;
    using difference_type = std::ptrdiff_t;
    using pointer = E*;
    using reference = E&;
    using AnyEntries::Place::Place;
    E& operator*() const { return static_cast<Held*>(this->Here())->entry; }
    E* operator->() const { return &**this; }
    Walk& operator++() {
      this->Next();
      return *this;
    }
    Walk operator++(int) {
      Walk before = *this;
      ++*this;
      return before;
    }
  };

  constexpr Entries() noexcept = default;
  Entries(std::initializer_list<Entry> entries) {
    for (auto& [key, value] : entries) (*this)[key] = value;
  }
  Entries(const Entries& other) {
    if (other.empty()) return;
    auto& nodes = this->Changeable(&Drop);
    nodes.reserve(other.size());
    for (Node* node : other.table->nodes) nodes.push_back(new Held(static_cast<Held*>(node)->entry));
  }
  Entries(Entries&& other) noexcept = default;
  Entries& operator=(Entries other) noexcept {
    swap(other);
    return *this;
  }
  void swap(Entries& other) noexcept { AnyEntries::swap(other); }

  V* Find(const K& key) {
    Node* const node = this->NodeOf(key);
    return node ? &static_cast<Held*>(node)->entry.second : nullptr;
  }
  const V* Find(const K& key) const { return const_cast<Entries*>(this)->Find(key); }
  V& At(const K& key) {  // throws without the key
    if (V* value = Find(key)) return *value;
    ThrowNoKey();
  }
  const V& At(const K& key) const { return const_cast<Entries*>(this)->At(key); }
  V& operator[](const K& key) {  // makes an empty value without the key
    if (V* value = Find(key)) return *value;
    auto* const made = new Held(key);
    this->Insert(made, &Drop);
    return made->entry.second;
  }
  void clear() { Entries().swap(*this); }
  auto begin() { return Walk<Entry>(this->table); }
  auto end() { return Walk<Entry>(); }
  auto begin() const { return Walk<const Entry>(this->table); }
  auto end() const { return Walk<const Entry>(); }
  Entry& Nth(size_t place) { return static_cast<Held*>(AnyEntries::At(place))->entry; }
  const Entry& Nth(size_t place) const { return const_cast<Entries*>(this)->Nth(place); }
  bool operator==(const Entries& other) const { return std::equal(begin(), end(), other.begin(), other.end()); }

 private:
  struct Held : Node {
    explicit Held(const K& key) : entry{key} { this->key = &entry.first; }
    explicit Held(const Entry& other) : entry(other) { this->key = &entry.first; }
    Entry entry;
  };
  static void Drop(Node* node) { delete static_cast<Held*>(node); }
};

// Outside the class: what is said below to be compiled elsewhere must not be inline.
template <class K, bool sorted> bool KeyedEntries<K, sorted>::Remove(const K& key) {
  Node* const node = NodeOf(key);
  if (!node) return false;
  if constexpr (!sorted)
    if (byKey) byKey.Remove(std::hash<K>()(key), node);
  Erase(node);
  return true;
}
template <class K, bool sorted> List<K> KeyedEntries<K, sorted>::Keys() const {
  List<K> keys;
  for (size_t i = 0; i < size(); ++i) keys.push_back(KeyOf(table->nodes[i]));
  return keys;
}
template <class K, bool sorted> size_t KeyedEntries<K, sorted>::PlaceFrom(const K& key) const
  requires sorted
{
  size_t from = 0, to = size();
  while (from < to) {
    size_t middle = (from + to) / 2;
    if (KeyOf(table->nodes[middle]) < key)
      from = middle + 1;
    else
      to = middle;
  }
  return from;
}
template <class K, bool sorted> AnyEntries::Node* KeyedEntries<K, sorted>::NodeOf(const K& key) const {
  if (!table) return nullptr;
  if constexpr (sorted) {
    const size_t place = PlaceFrom(key);
    return place < size() && !(key < KeyOf(table->nodes[place])) ? table->nodes[place] : nullptr;
  } else {
    constexpr size_t few = 12;
    if (!byKey) {
      if (size() <= few) {
        for (Node* node : table->nodes)
          if (KeyOf(node) == key) return node;
        return nullptr;
      }
      for (Node* node : table->nodes) byKey.Add(std::hash<K>()(KeyOf(node)), node);
    }
    return static_cast<Node*>(byKey.Find(std::hash<K>()(key), &key, [](const void* node, const void* key) {
      return KeyOf(static_cast<const Node*>(node)) == *static_cast<const K*>(key);
    }));
  }
}
template <class K, bool sorted> void KeyedEntries<K, sorted>::Insert(Node* node, Drop drop) {
  auto& nodes = Changeable(drop);
  if constexpr (sorted) {
    nodes.insert(nodes.begin() + PlaceFrom(KeyOf(node)), node);
  } else {
    nodes.push_back(node);
    if (byKey) byKey.Add(std::hash<K>()(KeyOf(node)), node);
  }
}
extern template class KeyedEntries<std::string, false>;
extern template class KeyedEntries<std::string, true>;
extern template class KeyedEntries<int, false>;
extern template class KeyedEntries<int, true>;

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
    action();
    return true;
  } catch (...) {
    LogCaught(where);
    return false;
  }
}

struct Random {  // may be seeded for tests
  static int Whole(int from, int below);
  static float Real(float from, float to);
  static void Seed(uint64_t);
};

}
