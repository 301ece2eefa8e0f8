// The root of the running client: its state, the start, the main loop, restart and quit.
#pragma once
#include <atomic>

#include "engine/app/object.h"
#include "engine/base/task.h"
#include "lib/app/control_manager.h"
#include "lib/core/singleton.h"
#include "lib/core/state.h"

namespace M {

class MProperty;

ENUM(APPLICATION_STATE, NONE = 0, INIT_START = 10, INIT_FIREBASE = 20, INIT_DATABASE = 30, INIT_TIME = 90, DONE = 100,
     RESTART = 101, ERROR = 200, UPDATE = 210, STOP = 300)
ENUM(PLATFORM, EDITOR, GOOGLE, IOS, ONESTORE)

class ApplicationManager : public MSingletonWithComponent<ApplicationManager> {
 public:
  static constexpr int order = -1;  // clock, deferred refreshes and back key come before everybody else
  static MState<APPLICATION_STATE> state;
  static bool IsPause, IsEscapeEnable;
  static std::string PauseMode;                // set by whoever sends the program to the background himself
  static Event<> FixedStepEvent, EscapeEvent;  // the back key while no popup is open

  static List<ControlType> coreControls;  // the game fills it: registered in this order once the cloud is reached

  static void Start();  // runs the start, unless it runs already
  static void Restart(), Quit(), OpenMarket();
  static bool IsQuiting();
  static bool IsAway() { return isAway; }  // in the background by the player's wish; from any thread

  static MProperty &ResourcesMProperty(), &PersistantMProperty();
  static PLATFORM Platform(), PlatformNamed(std::string_view system);
  static std::string Version(), BuildTime();
  static int64_t BuildNumber();  // the same, 0 without one
  static int TargetScreenWidth(), TargetScreenHeight();
  static void SetResolution(int width, int height), SetResolution(float shareOfDevice);

  void InternalInit() override, FixedStep() override, EachFrame() override;
  FIELDS(ApplicationManager, Component)

 private:
  static std::atomic<bool> isAway;
  static Vec2 deviceScreen;  // its own pixels
  static void SetChosenResolution();
  static Task<> InitStart(Cancel);
  static Task<> Prepare(), TellNotKept();
  static void OnState(const APPLICATION_STATE&), OnPause(), OnResume(), OnQuit(), OnNotKept();
};

}
