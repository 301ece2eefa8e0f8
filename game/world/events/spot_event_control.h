// What one can do at a spot: opens the event's screen, sends the player's choice, plays what follows.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/routines/routine.h"
#include "lib/ui/mui_item.h"

namespace M {
class JSONResponse;
}
class SpotObject;

class SpotEventControl {
 public:
  using Reply = Callback<JSONResponse&>;
  enum EVENT_TYPE : int {
    COMMON,
    LOOT,
    FISHING,
    PLANT,
    WATER,
    BOARD,
    TREASURE,
    MARKET_BUY,
    MARKET_SELL,
    EXPLORATION_REGION,
    EXPLORATION_MAP,
    EXPLORATION_QUEST,
    EXPLORATION_PRIVATE,
    EXPLORATION_PUBLIC,
    EXPLORATION_RUIN,
    MARKET_DIMENSION,
    RUINS
  };
  NAMES(EVENT_TYPE, COMMON, LOOT, FISHING, PLANT, WATER, BOARD, TREASURE, MARKET_BUY, MARKET_SELL, EXPLORATION_REGION,
        EXPLORATION_MAP, EXPLORATION_QUEST, EXPLORATION_PRIVATE, EXPLORATION_PUBLIC, EXPLORATION_RUIN, MARKET_DIMENSION,
        RUINS)

  static constexpr float PROCESS_DISTANCE = 0;   // from its reach; within it a spot is used without a walk
  static Lease<MUIItem> EventUI;                 // the screen opened last
  static std::string SelectedEventPresentation;  // of the choice last sent; empty: none, or played already

  // Whoever owns the screen of a kind of event says how to open it, when his control begins. Others open nothing.
  using Opener = Lease<MUIItem> (*)(SpotObject&, const std::string& eventKey);
  static void Register(EVENT_TYPE, Opener);

  static void ShowSelectedEvent();                                           // in the place of one that is open
  static bool ShowGuildQuest(const SpotObject&, const std::string& action);  // false: another action
  static List<Lease<MUIItem>> OpenSelected();                                // my character goes there meanwhile
  static Lease<MUIItem> CreateEventUI(SpotObject&, const std::string& eventKey);
  static void CloseEventUI(), ShowEventUI(), HideEventUI(), SelectPopupClosed();

  static void CheckSpecialEventAndProcess();  // the chosen results may ask for an item first
  static void Process(int choice, const std::string& data, Reply callback, bool showLoading, bool autoPresentation);
  static void ProcessDirect(SpotObject&, const std::string& eventKey, Reply callback = {});
  static void ProcessDirectWithDuration(SpotObject&, const std::string& eventKey, int durationTime);
  static void SelectedItemWithChoiceEvent(const std::string& item);  // its key, or its id when each is its own
  static void Hold(SpotObject&), Put(SpotObject&);
  static bool HasTagWithSpotMainEvent(const SpotObject&, const std::string& tag);

  static List<KeyValueData> RewardsIn(const JSONResponse&);
  static Ptr<MCoroutine> PlayEventPresentation(Callback<> done = {});
  static void EndGesture();                 // my character's, which else goes on
  static void RepresentationEventObject();  // back to the place, but from no other screen; keeps the selection
};

struct EventData {
  SpotEventControl::EVENT_TYPE type = SpotEventControl::COMMON;
  FIELDS(EventData, type)
};
struct EventResultSetData {  // what was chosen, and what it cost and gave
  std::string choose;
  List<KeyValueData> use, results;
  FIELDS(EventResultSetData, choose, use, results)
};
