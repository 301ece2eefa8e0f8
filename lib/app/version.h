// May this client start, and is it one that tests?
#pragma once
#include "engine/base/task.h"
#include "lib/core/state.h"

namespace M {

struct AppVersionManager {
  static MStateCommon state;  // DONE: the start may go on
  static Task<> CheckForUpdate();
};

struct QAControl {
  static constexpr const char* QA = "QA";  // the server of those who test
  static bool IsQA, IsRestart;             // the last check began a restart
  static Task<> ChcekQAAsync();            // Error: the directory can't be read
};

}
