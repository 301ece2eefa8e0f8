// What a place in the database holds, and the order in which a query sees it.
#pragma once
#include <boost/json/value.hpp>
#include <map>

#include "engine/cloud/cloud.h"

namespace M {

struct KeyOrder {  // 32-bit integers ascending, then texts by UTF-16 unit
  using is_transparent = void;
  bool operator()(std::string_view one, std::string_view other) const;
};

struct Node;
using Tree = Ptr<const Node>;  // never changed in place: the same pointer, the same content. None: nothing is there
struct Node : Counted {
  boost::json::value leaf;  // a flag, number or text; null: it has children
  std::map<std::string, Tree, KeyOrder> children;
};

using Path = List<std::string>;
Path ReadPath(std::string_view text);  // empty segments are dropped; Error: one that no key may be

Tree ReadTree(const boost::json::value&);
Tree Below(Tree, std::span<const std::string> path);
Tree With(const Tree&, std::span<const std::string> path, const Tree& value);
bool Same(const Tree&, const Tree&);

struct Entry {
  std::string key;
  Tree value;
};
struct Query {
  struct Bound {
    Scalar value;
    std::string key;
    bool operator==(const Bound&) const = default;
  };
  std::string by;  // "$key", "$value" or the path of a child; empty: unordered, which means by key
  std::optional<Bound> from, to;
  int first = 0, last = 0;
  bool operator==(const Query&) const = default;

  std::string Parameters() const;                     // for a request's address; empty: all there is
  List<Entry> Select(const Tree&) const;              // the children that it lets through, in its order
  bool Moves(const Tree& before, const Tree&) const;  // such a change of a child's value puts it elsewhere
};

Snapshot SnapshotOf(std::string key, const Tree&);
Snapshot SnapshotOf(std::string key, const List<Entry>&);  // the same order

}
