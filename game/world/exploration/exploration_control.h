// Runs: maps that the server plays for one player, from the title at their start to the screen at their end.
#pragma once
#include "engine/app/object.h"
#include "game/game.h"
#include "lib/core/routines/routine.h"
#include "lib/core/state.h"

class ExplorationScene;
class SpotObject;
enum class PLACE_TYPE : int;
struct ExplorationAssetData;
struct ExplorationData;

class ExplorationControl {
 public:
  enum STATE { NONE, START, LOADING, READY, COMEBACK };
  enum EXPLORATION_RUIN_STATE { ENABLE, COMPLETE, DONE, DISABLE };  // COMPLETE: I have used it; DONE: no more today
  static constexpr const char *EXPLORATION_RUIN = "EXPLORATION_RUIN", *EXPLORATION_RUIN_MISSION_KEY = "D_E_RUIN";
  static MState<STATE> state;
  static Ref<ExplorationScene> explorationScene;
  static int64_t ExplorationDuration;  // ms that the finished run took
  static bool IsPaid;                  // this part of the story gave its finds: not when it was won "again"
  static std::string UnlockMap;        // to be told when the world is shown next; empty: none
  static Ptr<ExplorationAssetData> selectedExplorationAssetData;  // the region picked last

  static void Init(), Dispose();
  static const Ptr<ExplorationData>& explorationData();  // the run under way; empty between two runs
  static EXPLORATION_RUIN_STATE GetExplorationRuinAndState(Lease<SpotObject>& ruin);

  static Lease<SpotObject> NextSpot();  // the nearest foe, then what ends the run. None: it's no run, or all is done

  static void QuitExploration();  // asks first
  static void Comeback(), ClearExploration();
  static void ShowEnd(), ShowUnlockedMap();

  // What a run's event asks of the player, at the selected spot.
  static void ProcessWithMatch(const List<int>& answers), UseSkill(const std::string& skill);
  static void UseItem(const std::string& item);  // its key, or its id when each is its own
  static void UseBagItem(const std::string& item, int count), RestWithAD(), RestWithStamina();
  static List<std::string> GetCurrentEventTagList();  // which items can be chosen for it
  METHODS(ExplorationControl, QuitExploration)

  static Steps ExplorationStart(), ExitArea();
  static Vec3 GetGroundPosition(Vec3 above);

 private:
  static void OnPlaceType(const PLACE_TYPE&);
  static void End();
};
