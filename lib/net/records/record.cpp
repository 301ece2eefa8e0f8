/*
 * Turns the server's parsed JSON into lists of entries and reads values from their payloads.
 * ReadRecords copies the plain members of each entry, but its payload stays in the shared frame,
 * where the getters look things up through Find.
 */
#include "lib/net/records/record.h"

#include <boost/json.hpp>

namespace M {

namespace json = boost::json;

// Null alike for an absent payload, one that isn't an object and a missing key.
const RecordItemData::Json* RecordItemData::Find(std::string_view key) const {
  const auto* object = data ? data->if_object() : nullptr;
  return object ? object->if_contains(key) : nullptr;
}

int RecordItemData::GetValue() const {
  if (!Find("value")) ThrowNoKey();
  return GetValue<int>("value");
}

// With "args" of [5,7], index 1 gives 7 and index 2 throws.
const RecordItemData::Json& RecordItemData::Argument(size_t index) const {
  const Json* arguments = Find("args");
  const auto* list = arguments ? arguments->if_array() : nullptr;
  if (!list) ThrowNoKey();
  if (index >= list->size()) ThrowOutside(index, list->size());
  return (*list)[index];
}

std::string RecordItemData::GetArgumentWithJsonString(size_t index) const { return json::serialize(Argument(index)); }

List<RecordData> ReadRecords(const std::shared_ptr<const json::value>& lists) {
  const auto* all = lists ? lists->if_array() : nullptr;
  if (!all) throw Error("records come in lists");
  List<RecordData> records;
  for (auto& list : *all) {
    auto& record = records.emplace_back();
    const auto* object = list.if_object();
    const auto* items = object ? object->if_contains("items") : nullptr;
    if (!items || !items->is_array()) throw Error("a list of records has items");
    for (auto& entry : items->get_array())
      Quietly("RecordData", [&] {  // what can't be read costs only itself
        RecordItemData item;
        json::object head;
        // The payload's pointer shares ownership of the whole frame, so one kept entry keeps all
        // of it alive. A null payload counts as absent.
        for (auto& member : entry.as_object())
          if (member.key() != "data")
            head.insert(member);
          else if (!member.value().is_null())
            item.data = {lists, &member.value()};  // stays inside the frame it came in
        FromJson(item, head);
        // Added only once it is fully read, so a failed entry leaves nothing half filled.
        record.items.push_back(std::move(item));
      });
  }
  return records;
}

}
