// The phone's own back key and keyboard. The application follows the back key itself, see ApplicationManager; whoever
// takes it over here must not leave both on.
#pragma once
#include "lib/core/routines/routine.h"

namespace M {

class AndroidControl {
 public:
  static void Init();  // only on such a phone
  static Steps CheckInputStart();
  static void OnClickBackButton();
  static void AddBackButtonEvent(Callback<> action), RemoveBackButtonEvent(const Callback<>& action);

 private:
  static List<Callback<>> _backButtonList;  // the last one is next
  static Ptr<MCoroutiner> polling;
};

struct MNativeManager {
  static bool GetKeyboardHeight(int& height);  // in pixels; always true
};

}
