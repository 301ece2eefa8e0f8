// What a player's record is made of: the client's classes say what each field is called and holds.
#pragma once
#include <boost/json/value.hpp>

#include "engine/base/type.h"

struct PresetData;

namespace server {

namespace json = boost::json;

template <class Model> constexpr std::string_view modelName = M::TypeName<Model>();  // as the client registers it
template <> inline constexpr std::string_view modelName<PresetData> = "Preset";

template <class Model, class Value> std::string_view FieldName(Value Model::* field) {
  static Model& any = *new Model;
  for (const M::Field& one : M::TypeOf<Model>().fields)
    if (one.of(&any) == &(any.*field)) return one.name;
  throw M::Error(std::string(modelName<Model>) + " doesn't name this field");
}

template <class Items> using ItemOf = typename M::ItemsOf<Items>::Item;  // of a list, of entries by key

template <class T> struct Bare {
  using Type = T;
};
template <class T> struct Bare<M::Ptr<T>> {
  using Type = T;
};
template <class Items> using BareItemOf = typename Bare<ItemOf<Items>>::Type;

json::value Written(const void* value, const M::Type&);  // as the record has it: none for an empty text
template <class T> json::value Written(const T& value) { return Written(&value, M::TypeOf<T>()); }

}
