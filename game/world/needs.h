// What the world asks of rooms that build on it. Whoever owns one enters it when his control begins.
#pragma once
#include "engine/app/object.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/assets/key_value_data.h"

namespace M {
class MUIItem;
}
struct SpotData;

struct WorldNeeds {
  static bool (*leavePanel)();                                      // over a full screen; false: there is none
  static void (*stopAutoBattle)();                                  // before my character leaves by request
  static int (*tutorialStep)();                                     // 200 and more: everything is open
  static bool IsFree() { return tutorialStep() >= 100; }            // the player looks about alone
  static void (*showSideMenu)(SCENE_MODE, const std::string& key);  // rebuilt only for another mode
  static void (*selectSideMenu)(SCENE_MODE, const std::string& key);
  static std::string (*selectedSideMenu)();  // empty: none
  static void (*checkPower)(bool);           // tell of its changes
  static int64_t (*totalPower)();            // of my character in a fight
  // A list of the items with one of these tags. None: there is no such list; `onBack`: nothing was picked.
  static Lease<MUIItem> (*pickItem)(const List<std::string>& tags, bool isForRun, Callback<> onBack);
  static void (*showRewards)(const List<KeyValueData>&);
  static void (*showSideTalk)(const std::string& key);
  static void (*showGuildQuest)(const SpotData&);
  static void (*addItemCell)(const Ref<Object>& parent, const std::string& item);
  static void (*addMaterialCell)(const Ref<Object>& parent, const std::string& item, int64_t need);
  static void (*addGainCell)(const Ref<Object>& parent, const std::string& item, int count);
  static void (*showUserSkills)();  // to use one at the selected spot
  static void (*sendSystemChat)(const std::string& line);
};
