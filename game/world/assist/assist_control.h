// Leaves my character to the server while the game is closed, and tells afterwards what it gained.
#pragma once
#include "engine/base/task.h"
#include "game/game.h"

namespace M {
class JSONResponse;
}

struct AssistData {              // what the player had when it began
  int64_t start = 0, end = 0;    // ms of the server; end 0: until now
  Dict<std::string, int> inven;  // stackable items
  List<std::string> equip;       // ids of the others
  int64_t exp = 0, gold = 0;
  FIELDS(AssistData, start, end, inven, equip, exp, gold)
};

class AssistControl {
 public:
  static constexpr const char *ASSIST_EXT_KEY = "assist", *ASSIST_TIME_MISSION_KEY = "D_ASSIST";
  static bool AssistOn;
  static float ReturnHP;  // the share of hit points at which it comes home

  static void Init(), Dispose();

  // Kept on the device.
  static bool AlarmDead(), AlarmEnd(), CounterAttack();
  static int ReturnHPIndex();  // of the shares that the panel offers
  static void SetAlarmDead(bool), SetAlarmEnd(bool), SetCounterAttack(bool), SetReturnHPIndex(int);

  static bool IsExtended();                                  // by a purchase
  static int64_t GetMaxAssistTime(), GetRemainAssistTime();  // ms
  static void SetAssist(Callback<JSONResponse&>);
  static void Result(const AssistData&);  // called by the server
  METHODS(AssistControl, Result)

 private:
  static Task<> ShowResult(Cancel, AssistData);
};
