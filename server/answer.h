// What the server says: the body of an answer or a push, put together while a request is handled.
#pragma once
#include <boost/json/array.hpp>
#include <boost/json/object.hpp>

#include "engine/base/value.h"

namespace server {

namespace json = boost::json;

// A list with one item. `json::array{list}` would be a copy of that list.
inline json::array ListOf(json::value item) {
  json::array list;
  list.push_back(std::move(item));
  return list;
}

inline std::string TextIn(const json::object& object, std::string_view name) {  // empty without one
  auto* value = object.if_contains(name);
  return value && value->is_string() ? std::string(value->get_string()) : "";
}

template <class T = int> T NumberIn(const json::object& object, std::string_view name) {  // 0 without one
  auto* value = object.if_contains(name);
  return value && value->is_number() ? value->to_number<T>() : 0;
}

// A model's change as a record, which comes in order with others: "IMODEL", "IFIELD", "IDIC", "ILIST_AT".
inline json::object Update(std::string_view type, json::array arguments) {
  return {{"type", type}, {"data", {{"args", std::move(arguments)}}}};
}

struct Refusal {  // thrown by a handler: nothing changes, the client reads the code as a text's key
  std::string code, level = "WARNING";
};

struct Answer {
  json::value data, ext;  // none: not written
  json::array calls;      // of client methods, first
  json::array records;    // one list, in order
  json::array behind;     // another that follows at once, when what the answer brings is there
  json::array gone;       // single things that left the player's bag: for the log alone
  void Call(std::string_view key, json::array arguments) {
    calls.push_back({{"key", key}, {"args", std::move(arguments)}});
  }
  void Record(json::object record) { records.push_back(std::move(record)); }
  bool IsEmpty() const { return calls.empty() && records.empty(); }

  json::object Body() const {
    json::object body{{"code", "OK"}};
    if (!data.is_null()) body["data"] = data;
    if (!ext.is_null()) body["ext"] = ext;
    AddTo(body);
    return body;
  }
  json::object Push() const {  // a frame nobody asked for
    json::object body;
    AddTo(body);
    return {{"t", 4}, {"b", std::move(body)}};
  }

 private:
  void AddTo(json::object& body) const {
    if (!calls.empty()) body["invoke"] = calls;
    if (!records.empty()) body["r"] = json::array{json::object{{"items", records}}};
  }
};

inline json::object RefusalBody(const Refusal& refusal) {
  return {{"code", refusal.code}, {"data", {{"level", refusal.level}}}};
}

}
