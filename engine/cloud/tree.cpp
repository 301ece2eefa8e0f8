/*
 * Keeps what the database holds as trees that are never altered once built, and answers queries
 * over them in one fixed order of keys and values. ReadTree turns JSON into nodes, Below walks
 * down, and With makes a changed tree that shares its untouched branches with the old one. A query
 * becomes request parameters or picks the children itself, and SnapshotOf writes the outcome as
 * JSON text, from which the getters read typed values. Absence is a null tree throughout: a node
 * made here has either a leaf or children.
 */
#include "engine/cloud/tree.h"

#include <fmt/format.h>

#include <boost/json.hpp>
#include <charconv>

#include "engine/net/net.h"

namespace M {

namespace {

// In UTF-8 only the order of what lies beyond the first 65536 characters differs from that by UTF-16 unit.
int CompareTexts(std::string_view one, std::string_view other) {
  const auto [a, b] = std::mismatch(one.begin(), one.end(), other.begin(), other.end());
  // Where one text begins the other, the shorter comes first; equal texts give 0.
  if (a == one.end() || b == other.end()) return (a != one.end()) - (b != other.end());
  // Characters from U+E000 to U+FFFF start with EE or EF, yet in UTF-16 they sort after the
  // surrogate pairs, whose UTF-8 starts with F0 to F4. Adding 0x10 lifts them past those: EF
  // becomes FF, above F0. Continuation bytes end at BF and are untouched.
  auto rank = [](unsigned char byte) { return byte == 0xEE || byte == 0xEF ? byte + 0x10 : int{byte}; };
  return rank(*a) - rank(*b);
}

// The whole key must be a number that fits: "12a", the empty key and "2147483648" give none and
// count as texts.
std::optional<int32_t> WholeKey(std::string_view key) {
  int32_t value = 0;
  auto [end, error] = std::from_chars(key.data(), key.data() + key.size(), value);
  if (error != std::errc() || end != key.data() + key.size()) return {};
  return value;
}

int CompareKeys(std::string_view one, std::string_view other) {
  const auto a = WholeKey(one), b = WholeKey(other);
  if (a && b && *a != *b) return *a < *b ? -1 : 1;
  // Equal numbers may be spelled differently: "7" comes before "07", so the map keeps both.
  if (a && b) return static_cast<int>(one.size()) - static_cast<int>(other.size());
  if (a || b) return a ? -1 : 1;
  return CompareTexts(one, other);
}

// None, false, true, numbers, texts, objects.
int Rank(const boost::json::value* leaf) {
  // Zero is for no node at all; a node with children has a null leaf and ends up as 5.
  if (!leaf) return 0;
  if (leaf->is_bool()) return leaf->get_bool() ? 2 : 1;
  if (leaf->is_number()) return 3;
  return leaf->is_string() ? 4 : 5;
}
int CompareValues(const boost::json::value* one, const boost::json::value* other) {
  const int rank = Rank(one);
  if (rank != Rank(other)) return rank - Rank(other);
  // Whole numbers and fractions share a rank and are compared as doubles.
  if (rank == 3) {
    const double a = one->to_number<double>(), b = other->to_number<double>();
    return a < b ? -1 : a > b;
  }
  return rank == 4 ? CompareTexts(one->get_string(), other->get_string()) : 0;
}
const boost::json::value* LeafOf(const Tree& tree) { return tree ? &tree->leaf : nullptr; }

boost::json::value ToLeaf(const Scalar& scalar) {
  return std::visit(
      [](auto& value) -> boost::json::value {
        // Whole doubles become integers, 2.0 turning into 2 while 2.5 stays. Below 1e15 a double
        // holds each whole number exactly, so the cast loses nothing.
        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(value)>, double>)
          if (value == std::floor(value) && std::abs(value) < 1e15) return static_cast<int64_t>(value);
        return boost::json::value(value);
      },
      scalar);
}

// The library writes a number such as 0.5 as 5E-1, which is right but unkind to whoever reads it as text.
std::string Write(const boost::json::value& leaf) {
  return leaf.is_double() ? fmt::format("{}", leaf.get_double()) : boost::json::serialize(leaf);
}

}

bool KeyOrder::operator()(std::string_view one, std::string_view other) const { return CompareKeys(one, other) < 0; }

Path ReadPath(std::string_view text) {
  Path path;
  while (!text.empty()) {
    std::string_view segment = text.substr(0, text.find('/'));
    // The last segment has no slash after it, hence the minimum: "a/b" loses two characters, then
    // one.
    text.remove_prefix(std::min(text.size(), segment.size() + 1));
    // Unsigned, or the bytes of UTF-8 beyond ASCII could be negative and be refused as control
    // characters.
    for (unsigned char c : segment)
      if (c < 0x20 || c == 0x7F || std::string_view(".$#[]").find(static_cast<char>(c)) != std::string_view::npos)
        throw Error("a database path may not hold . $ # [ ] or control characters");
    if (!segment.empty()) path.emplace_back(segment);
  }
  return path;
}

// Nulls and empty containers vanish on the way up: {"a": {"b": null}} leaves "a" without children,
// so the whole gives null.
Tree ReadTree(const boost::json::value& json) {
  if (json.is_null()) return nullptr;
  auto node = Make<Node>();
  auto add = [&](std::string_view key, const boost::json::value& value) {
    if (Tree child = ReadTree(value)) node->children.emplace(key, child);
  };
  if (auto* object = json.if_object()) {
    for (auto& [key, value] : *object) add(key, value);
  } else if (auto* array = json.if_array()) {  // children with small integer keys may come so
    // The index stays the key even when a null is skipped: [null, "x"] has the single child "1".
    for (size_t i = 0; i < array->size(); ++i) add(std::to_string(i), (*array)[i]);
  } else {
    node->leaf = json;
    return node;
  }
  return node->children.empty() ? nullptr : Tree(node);
}

// An empty path gives the tree itself, and any step below a leaf gives null.
Tree Below(Tree tree, std::span<const std::string> path) {
  for (auto& key : path) {
    if (!tree) return nullptr;
    auto found = tree->children.find(key);
    tree = found == tree->children.end() ? nullptr : found->second;
  }
  return tree;
}

// Copies only the nodes along the path; siblings are shared by pointer. A null value removes the
// place, and a tree that lacks the path grows it.
Tree With(const Tree& tree, std::span<const std::string> path, const Tree& value) {
  if (path.empty()) return value;
  Tree child = With(Below(tree, path.first(1)), path.subspan(1), value);
  auto changed = Make<Node>();
  if (tree) changed->children = tree->children;
  if (child)
    changed->children.insert_or_assign(path.front(), child);
  else
    changed->children.erase(path.front());
  // The old leaf is not copied, so writing below a leaf replaces it with children.
  if (!changed->children.empty()) return changed;
  // Removing something below a leaf leaves that leaf as it was. Otherwise the last child has gone,
  // and the null makes the caller erase this node in turn.
  return tree && tree->children.empty() ? tree : nullptr;
}

bool Same(const Tree& one, const Tree& other) {
  // Branches shared through With end here, so comparing an old tree with its changed copy descends
  // mainly where they differ.
  if (one == other) return true;
  if (!one || !other || one->leaf != other->leaf) return false;
  return std::equal(one->children.begin(), one->children.end(), other->children.begin(), other->children.end(),
                    [](auto& a, auto& b) { return a.first == b.first && Same(a.second, b.second); });
}

std::string Query::Parameters() const {
  std::string parameters;
  auto add = [&](std::string_view name, const std::string& json) {
    parameters += "&" + std::string(name) + "=" + Escaped(json);
  };
  auto bound = [&](std::string_view name, const std::optional<Bound>& bound) {
    if (!bound) return;
    auto json = Write(ToLeaf(bound->value));
    // The key after the comma settles ties: a bound of 10 and "bob" is written 10,"bob" before
    // escaping.
    if (!bound->key.empty()) json += "," + Write(boost::json::string(bound->key));
    add(name, json);
  };
  // A default query adds no parameters, while a bound or limit alone still brings orderBy "$key"
  // with it.
  if (*this == Query()) return parameters;
  add("orderBy", Write(boost::json::string(by.empty() ? "$key" : by)));
  bound("startAt", from);
  bound("endAt", to);
  if (first) add("limitToFirst", std::to_string(first));
  if (last) add("limitToLast", std::to_string(last));
  return parameters;
}

List<Entry> Query::Select(const Tree& tree) const {
  List<Entry> chosen;
  if (!tree) return chosen;
  const bool byKey = by.empty() || by == "$key";
  const Path child = byKey || by == "$value" ? Path() : ReadPath(by);
  auto compare = [&](const std::string& key, const Tree& value, const Bound& bound) {
    if (byKey) {
      auto* text = std::get_if<std::string>(&bound.value);
      // By key only a text can bound; other values compare as equal and so shut nothing out.
      return text ? CompareKeys(key, *text) : 0;
    }
    const auto limit = ToLeaf(bound.value);
    const int order = CompareValues(LeafOf(Below(value, child)), &limit);
    // A bound without a key includes every child of equal value, at either end.
    return order || bound.key.empty() ? order : CompareKeys(key, bound.key);
  };
  for (auto& [key, value] : tree->children)
    if (!(from && compare(key, value, *from) < 0) && !(to && compare(key, value, *to) > 0))
      chosen.push_back({key, value});
  // By key the map's own order already serves.
  if (!byKey)
    std::sort(chosen.begin(), chosen.end(), [&](const Entry& one, const Entry& other) {
      const int order = CompareValues(LeafOf(Below(one.value, child)), LeafOf(Below(other.value, child)));
      return order ? order < 0 : CompareKeys(one.key, other.key) < 0;
    });
  // With both limits set, the second cuts what the first left: of ten children, first 5 and last 2
  // keep the fourth and fifth.
  if (first && chosen.size() > size_t(first)) chosen.erase(chosen.begin() + first, chosen.end());
  if (last && chosen.size() > size_t(last)) chosen.erase(chosen.begin(), chosen.end() - last);
  return chosen;
}

bool Query::Moves(const Tree& before, const Tree& after) const {
  // A child keeps its key whatever its value becomes, so its place by key stands.
  if (by.empty() || by == "$key") return false;
  const Path child = by == "$value" ? Path() : ReadPath(by);
  return CompareValues(LeafOf(Below(before, child)), LeafOf(Below(after, child))) != 0;
}

Snapshot SnapshotOf(std::string key, const Tree& tree) {
  // A null tree passes on to Select, which finds no entries, and its snapshot has empty JSON.
  if (tree && tree->children.empty()) return {std::move(key), Write(tree->leaf), {}};
  return SnapshotOf(std::move(key), Query().Select(tree));
}

Snapshot SnapshotOf(std::string key, const List<Entry>& entries) {
  Snapshot snapshot{std::move(key), "", {}};
  for (auto& [name, child] : entries) {
    auto& below = snapshot.children.emplace_back(SnapshotOf(name, child));
    // Entries keep their order in the text: {"a":1 is followed by ,"b":2 and the brace is closed
    // after the loop.
    snapshot.json += (snapshot.json.empty() ? "{" : ",") + Write(boost::json::string(name)) + ":" + below.json;
  }
  if (!entries.empty()) snapshot.json += "}";
  return snapshot;
}

std::optional<std::string> Snapshot::Text() const {
  if (!json.starts_with('"')) return {};
  // Parsing removes the quotes and undoes the escapes.
  return std::string(boost::json::parse(json).get_string());
}
std::optional<double> Snapshot::Real() const {
  double value = 0;
  auto [end, error] = std::from_chars(json.data(), json.data() + json.size(), value);
  if (json.empty() || error != std::errc() || end != json.data() + json.size()) return {};
  return value;
}
std::optional<int64_t> Snapshot::Whole() const {
  int64_t value = 0;
  auto [end, error] = std::from_chars(json.data(), json.data() + json.size(), value);
  // Integers are read directly first, since a detour through double would round large ones.
  if (!json.empty() && error == std::errc() && end == json.data() + json.size()) return value;
  const auto real = Real();
  // Fractions are cut toward zero, 2.7 to 2. The bound stays below the end of int64, about
  // 9.22e18, past which the cast is undefined.
  if (!real || std::abs(*real) >= 9.2e18) return {};
  return static_cast<int64_t>(*real);
}

}
