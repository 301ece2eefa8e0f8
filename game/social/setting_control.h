// What the player has asked of the servers' messages.
#pragma once
#include "game/game.h"
#include "lib/net/request.h"

struct SettingControl {
  static bool IsFCM();                                     // push messages may come
  static Task<> SetFCMToken(bool isSet, Callback<> done);  // what did not reach the server is taken back
};
