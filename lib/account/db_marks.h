// Marks the fields of a model that each follow a child of its place in the cloud database by themselves.
#pragma once
#include "engine/base/value.h"

namespace M {

struct RTDBQuery {
  enum QUERY_TYPE { ODER_BY_CHILD, START_AT, END_AT, EQUAL_TO, LIMIT_TO_LAST, LIMIT_TO_FIRST } type;
  std::string value;
};
struct RTDBField {
  enum FIELD_TYPE { AUTO, OBJECT, OBJECT_WITH_CLEAR };
  enum PLACE { NONE, END };  // END: with this field the model holds data
  std::string field, path;
  FIELD_TYPE fieldType = AUTO;
  List<std::string> tags = {};
  PLACE place = NONE;
  List<RTDBQuery> queries = {};
};
// In a model's class: RTDB_FIELDS({"preset", "preset", RTDBField::OBJECT_WITH_CLEAR, {"other"}}, …)
#define RTDB_FIELDS(...)                                                  \
  static const ::M::List<::M::RTDBField>& DatabaseFields() {              \
    static const auto& all = *new ::M::List<::M::RTDBField>{__VA_ARGS__}; \
    return all;                                                           \
  }

}
