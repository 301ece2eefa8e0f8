// Plays what the server tells, list by list, at the pace that the presentation needs.
#pragma once
#include "engine/app/object.h"
#include "engine/base/task.h"
#include "lib/net/records/record.h"

namespace M {

struct JsonMessage;

struct RecordFactory : Counted {
  virtual void PlayCommand(const std::shared_ptr<const boost::json::value>& lists) = 0;
  virtual void PlayPublishRecord(const JsonMessage&) = 0;
};
struct RecordControl {
  static Ptr<RecordFactory> recordFactory;  // set when the start scene shows
  static void Play(const std::shared_ptr<const boost::json::value>& lists);
  static void Play(const std::string& recordString);
  static void Stop();  // ends every list: another player may log in next

  using MethodsClass = RecordControl;
  static std::span<const Method> Methods() {  // the server calls the one that takes a text
    constexpr auto play = static_cast<void (*)(const std::string&)>(&RecordControl::Play);
    static constexpr Method all[] = {MethodOf<RecordControl, play>("Play")};
    return all;
  }
};

// One list under way. Lists run side by side and meet only at their waits.
class CommandRecordPlayer : public Counted {
 public:
  explicit CommandRecordPlayer(RecordData recordData) : number(++last), recordData(std::move(recordData)) {}
  Task<> Play(Cancel);
  // Who wakes a phone hears many lists at once, and what one of them shows late may be long past.
  const int64_t number;                                  // in the order in which they came
  bool IsFromBefore() const { return number < leadIn; }  // the place that I am in

  // Kept from entry to entry, until one names another.
  std::string senderID, targetID;
  Lease<Component> sender;  // in the current place; none: absent, or gone since
  template <class T> Lease<T> Sender() const { return sender.As<T>(); }
  std::string skillEffectParticle;  // on whoever is struck
  float delay = 0;                  // seconds of game time after the current entry

  // Each type is carried out by the owner of what it calls. A type without a row has no effect.
  using Apply = void (*)(CommandRecordPlayer&, const RecordItemData&);
  using Perform = Task<> (*)(Ptr<CommandRecordPlayer>, RecordItemData);  // the list waits for it
  static void Register(std::string_view type, Apply, float secondsBefore = 0);
  static void Register(std::string_view type, Perform);
  static List<std::string> Types();  // all that have a row

  struct World {                // what the game knows about the current place
    bool (*isOut)() = nullptr;  // between two places: lists wait
    bool (*isEntering)() = nullptr;
    Lease<Component> (*getCharacter)(const std::string& id) = nullptr;
  };
  static World world;

 private:
  bool MustWait() const;
  static int64_t last, leadIn;
  RecordData recordData;
};

class RecordPlayer : public RecordFactory {
 public:
  void PlayCommand(const std::shared_ptr<const boost::json::value>& lists) override;
  void PlayPublishRecord(const JsonMessage&) override;
};

}
