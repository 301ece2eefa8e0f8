// A scene that lets many simulated players at a game host: client --scene StressTool
#pragma once
#include "lib/app/scene_manager.h"
#include "lib/net/stress/stress_user.h"
#include "lib/ui/widgets/buttons.h"

namespace M {

class StressTool : public MScene {
 public:
  enum class STATE { READY, LOGIN, PLAY, STOP, ERROR };
  Ref<MButton> loginButton, playButton, pauseButton, stopButton;
  Ref<Text> pauseButtonLabel, loginCountText, workCountText, pauseCountText, errorCountText, requestCountText,
      successCountText, failCountText, responseTimeCountText, longestCountText;

  void AwakeScene() override, DestroyScene() override, FixedStep() override;
  void OnLogIn(), OnPlay(), OnPause(), OnStop();
  void OnUserIDChanged(const std::string&), OnUserCountChanged(const std::string&);
  void OnRequestIntervalChanged(const std::string&);
  void SaveRequestData();  // as they are now, for the next run
  STATE Current() const { return state; }
  FIELDS(StressTool, MScene, loginButton, playButton, pauseButton, stopButton, pauseButtonLabel, loginCountText,
         workCountText, pauseCountText, errorCountText, requestCountText, successCountText, failCountText,
         responseTimeCountText, longestCountText)
  METHODS(StressTool, OnLogIn, OnPlay, OnPause, OnStop, OnUserIDChanged, OnUserCountChanged, OnRequestIntervalChanged,
          SaveRequestData)

 private:
  static bool ReadRequests();
  void SetState(STATE), SetPaused(bool);
  Task<> Login();
  STATE state = STATE::READY;
  bool isPaused = false;
  std::string userID = "STRESS_TEST_";
  int userCount = 100;
  List<Ptr<StressUser>> userList;
};

}
