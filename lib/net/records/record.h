// Command records: the server's ordered account of what happened in the world.
#pragma once
#include "engine/base/type.h"

namespace M {

struct RecordItemData {  // one entry; `type` says which of the members below mean something
  using Json = boost::json::value;
  std::string type, sub, sender, target, source;
  float time = 0;                    // nobody reads it: entries are played in their order
  std::shared_ptr<const Json> data;  // the payload; none: absent

  int GetValue() const;                                                  // "value"; Error: there is none
  template <class T> T GetValue(std::string_view key = "value") const {  // the empty value when absent
    T value{};
    if (const Json* found = Find(key)) FromJson(value, *found);
    return value;
  }
  template <class T> bool TryGetValue(std::string_view key, T& value) const {  // Error: no payload at all
    const Json* found = data ? Find(key) : (ThrowEmpty(), nullptr);
    value = T{};
    if (found) FromJson(value, *found);
    return found;
  }
  const Json& Argument(size_t index) const;  // of "args"; Error: it is missing
  template <class T> T GetArgument(size_t index) const {
    T value{};
    FromJson(value, Argument(index));
    return value;
  }
  std::string GetArgumentWithJsonString(size_t index) const;
  FIELDS(RecordItemData, type, sub, sender, target, source, time)

 private:
  const Json* Find(std::string_view key) const;
};

struct RecordData {  // one list, played in order
  List<RecordItemData> items;
};
List<RecordData> ReadRecords(const std::shared_ptr<const boost::json::value>& lists);  // Error: no lists

}
