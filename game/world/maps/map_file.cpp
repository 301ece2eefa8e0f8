/*
 * Turns a map back into the text of a map file and lists the choices for editing one. Write first
 * converts the whole record to JSON, then replaces the parts that authors read differently: enum
 * values become names, spots lose what equals the default, and events lose a spot that their kind
 * doesn't use. The lists are drawn from the event sheet, the editor's settings and the map itself.
 */
#include "game/world/maps/map_file.h"

#include <boost/json.hpp>

#include "engine/app/resources.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/condition_asset.h"

namespace json = boost::json;

namespace {

using Kind = LogicInvokeData::EVENT_TYPE;

// The kinds of event whose `spot` is kept in the file; Quest drops the field from the others.
bool NamesASpot(Kind type) {
  static constexpr Kind kinds[] = {Kind::CLONE_SPOT, Kind::REMOVE_SPOT,  Kind::SPOT_STATE,
                                   Kind::MOVE,       Kind::ADD_STATE_TO, Kind::REMOVE_STATE_TO};
  return std::find(std::begin(kinds), std::end(kinds), type) != std::end(kinds);
}

json::value AsJson(const auto& record) {
  json::value value;
  ToJson(record, value);
  return value;
}

// Compares with a default SpotInfoData, converted once. A spot that differs in `count` alone is
// written as pos and count; pos stays even where it equals the default, so a spot at the origin
// still tells its place.
json::object Spot(const SpotInfoData& info) {
  static const json::object usual = AsJson(SpotInfoData()).as_object();
  json::object all = AsJson(info).as_object(), told;
  for (auto& [key, value] : all)
    if (key == "pos" || value != usual.at(key)) told[key] = value;
  return told;
}

template <class E> json::value ByName(E value) {  // what a newer server knows stays a number
  const auto name = NameOf(value);
  return name.empty() ? json::value(static_cast<int>(value)) : json::value(name);
}

// Walks the records and their JSON side by side: entry i of one must be entry i of the other,
// because the enum is read from the record and its name written to the JSON.
json::object Quest(const QuestLogicData& quest) {
  json::object told = AsJson(quest).as_object();
  json::array& conditions = told.at("condition").at("conditions").as_array();
  for (size_t i = 0; i < conditions.size(); ++i)
    conditions[i].as_object()["type"] = ByName(quest.condition.conditions[i].type);
  for (size_t i = 0; i < quest.events.size(); ++i) {
    json::object& event = told["events"].as_array()[i].as_object();
    event["type"] = ByName(quest.events[i].type);
    if (!NamesASpot(quest.events[i].type)) event.erase("spot");
  }
  return told;
}

}

// The first conversion already holds quests and spots in full; both are built anew in short form
// and put in its place at the end.
std::string MapFile::Write(const MapRawData& map) {
  json::object told = AsJson(map).as_object();
  told.erase("startVector");
  told["startType"] = ByName(map.startType);
  json::array quests;
  for (auto& quest : map.questLogic) quests.push_back(Quest(quest));
  json::object spots;
  for (auto& [id, info] : map.spotDataMap) spots[id] = Spot(info);
  told["questLogic"] = std::move(quests);
  told["spotDataMap"] = std::move(spots);
  return PlainText(told);
}

// The two general choices come first, then the sheet's types in the order they first appear. Rows
// of MONSTER, AREA, MONSTER give SELECT, EVENT, MONSTER, AREA.
List<std::string> MapFile::EventTypes() {
  List<std::string> types{"SELECT", "EVENT"};
  for (auto [key, row] : EventAssetData::dataDic)
    if (std::find(types.begin(), types.end(), row->type) == types.end()) types.push_back(row->type);
  return types;
}
List<std::string> MapFile::EventsOf(const std::string& type) {
  List<std::string> events;
  for (auto [key, row] : EventAssetData::dataDic)
    if (row->type == type) events.push_back(key);
  return events;
}
List<std::string> MapFile::StateValues(const std::string& state) {
  const auto known = Resources::Load<MapEditorData>("Setting/MapEditorData");
  // Points into what `known` holds, so the values are copied out while it is still alive. An
  // unknown state or missing settings give an empty list.
  const SpotStateData* data = known ? known->spotStateDataList.Find(state) : nullptr;
  return data ? data->values : List<std::string>();
}
List<std::string> MapFile::InvokeTargets(const MapRawData& map) {
  List<std::string> targets{"MAP"};
  for (auto& [id, info] : map.spotDataMap) targets.push_back(id);
  return targets;
}
