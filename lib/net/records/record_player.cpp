/*
 * Carries out the server's command records. RecordControl hands the JSON to recordFactory, which
 * must be set by then, and RecordPlayer starts one CommandRecordPlayer for each list. A list first
 * waits until the world is ready, then looks up each entry's type in the table of rows and runs
 * its function, pausing where the row or the function asks for it. All lists share one token,
 * through which Stop ends them.
 */
#include "lib/net/records/record_player.h"

#include <boost/json.hpp>

#include "lib/app/property.h"
#include "lib/net/event_bus.h"
#include "lib/net/records/publish_player.h"
#include "lib/net/socket_control.h"
#include "lib/net/surroundings.h"

namespace M {

namespace {

// Holds either a function that returns at once or one that the list awaits; Play skips the null
// one.
struct Row {
  CommandRecordPlayer::Apply apply = nullptr;
  CommandRecordPlayer::Perform perform = nullptr;
  float secondsBefore = 0;
};
// Patches of models are the server's calls of the same name, only in step with the other records.
template <const auto& method> void Patch(CommandRecordPlayer&, const RecordItemData& item) {
  // Builds the same form as a direct call, the method's name under "key" and the payload's "args"
  // beside it. Without "args" a null goes out.
  const boost::json::value call{{"key", method}, {"args", item.GetValue<boost::json::value>("args")}};
  TheSurroundings().invoke(call, "");
}
// Named arrays, because a template parameter can't refer to a string literal.
constexpr char updateModel[] = "ModelControl.UpdateModel", updateField[] = "ModelControl.UpdateField",
               updateDictionary[] = "ModelControl.UpdateDictionary", updateList[] = "ModelControl.UpdateList",
               updateListAt[] = "ModelControl.UpdateListAt";

void LogIn(CommandRecordPlayer&, const RecordItemData& item) {
  SocketControl::LogIn(item.GetValue<std::string>("session"));
}

// Created on first use, so other files can register types during static initialization, whatever
// their order.
Dict<std::string, Row>& Rows() {
  static auto& rows = *new Dict<std::string, Row>{
      {"LOGIN", {&LogIn}},
      {"IMODEL", {&Patch<updateModel>}},
      {"IFIELD", {&Patch<updateField>}},
      {"IDIC", {&Patch<updateDictionary>}},
      {"ILIST", {&Patch<updateList>}},
      {"ILIST_AT", {&Patch<updateListAt>}},
  };
  return rows;
}
Cancel& TheRun() {
  static Cancel& run = *new Cancel;
  return run;
}

bool IsLogged() {
  static const bool isLogged = MProperty::Get("ApplicationManager", MProperty::RESOURCES).GetBool("useNetworkLog");
  return isLogged;
}

// A record's error costs only the record, without a word to players: whoever it speaks of may have left.
void LogFault(const RecordItemData& item) {
  if (IsLogged()) Log(Level::Warning, "[CommandRecordPlayer] " + item.type + " failed");
}

}

Ptr<RecordFactory> RecordControl::recordFactory;
CommandRecordPlayer::World CommandRecordPlayer::world;
// leadIn is the number of the list whose "IN" entry began last. If that was list 7, lists 1 to 6
// count as from before and 7 itself doesn't.
constinit int64_t CommandRecordPlayer::last = 0, CommandRecordPlayer::leadIn = 0;

void RecordControl::Play(const std::shared_ptr<const boost::json::value>& lists) { recordFactory->PlayCommand(lists); }
void RecordControl::Play(const std::string& recordString) {
  Play(std::make_shared<const boost::json::value>(ReadJson(recordString)));
}
void RecordControl::Stop() {
  TheRun()();
  // Lists started later need a token that hasn't been used up.
  TheRun() = Cancel();
}

void CommandRecordPlayer::Register(std::string_view type, Apply apply, float secondsBefore) {
  // Replaces the type's whole row, the built-in ones included.
  Rows()[std::string(type)] = {.apply = apply, .secondsBefore = secondsBefore};
}
void CommandRecordPlayer::Register(std::string_view type, Perform perform) {
  Rows()[std::string(type)] = {.perform = perform};
}
List<std::string> CommandRecordPlayer::Types() {
  List<std::string> types;
  for (auto& [type, row] : Rows()) types.push_back(type);
  return types;
}

// A list that leads into a place must not wait until one is entered.
bool CommandRecordPlayer::MustWait() const {
  if (!world.isOut || !world.isOut()) return false;
  const bool leadsIn = std::any_of(recordData.items.begin(), recordData.items.end(),
                                   [](const RecordItemData& item) { return item.type == "IN"; });
  // A list with an "IN" entry waits only while another entering is under way. Whoever sets isOut
  // must set isEntering too, as it is called without a check.
  return !leadsIn || world.isEntering();
}

Task<> CommandRecordPlayer::Play(Cancel) {
  while (MustWait()) co_await NextFrame();
  for (auto& item : recordData.items) {
    // A function may set this through the player to hold back the next entry; it never carries
    // over to a later one.
    delay = 0;
    if (!item.sender.empty()) {
      senderID = item.sender;
      sender = world.getCharacter ? world.getCharacter(senderID) : nullptr;
    }
    if (!item.target.empty()) targetID = item.target;
    const Row* found = Rows().Find(item.type);
    if (!found) continue;
    // Copied, since the table may change while this list waits.
    const Row row = *found;
    // Set before the entry runs, so that its function and the other lists already see the older
    // ones as past.
    if (item.type == "IN") leadIn = number;
    try {
      if (row.secondsBefore > 0) co_await Delay(row.secondsBefore);
      if (row.apply) row.apply(*this, item);
      // The function gets a counted pointer and its own copy of the entry, which stay valid while
      // it is suspended.
      if (row.perform) co_await row.perform(this, item);
    } catch (const std::exception&) { LogFault(item); }
    if (delay > 0) co_await Delay(delay);
  }
}

void RecordPlayer::PlayCommand(const std::shared_ptr<const boost::json::value>& lists) {
  // Everything is read before the first list starts, so a frame of the wrong shape plays nothing.
  for (auto& record : ReadRecords(lists)) Make<CommandRecordPlayer>(std::move(record))->Play(TheRun());
}
void RecordPlayer::PlayPublishRecord(const JsonMessage& message) { PublishRecordPlayer::Play(message); }

}
