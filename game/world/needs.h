// What the world asks of rooms that build on it. Whoever owns one enters it when his control begins.
#pragma once
#include "engine/app/object.h"
#include "game/world/places/scene_mode.h"

struct WorldNeeds {
  static void (*stopAutoBattle)();                                  // before my character leaves by request
  static int (*tutorialStep)();                                     // 200 and more: everything is open
  static void (*showSideMenu)(SCENE_MODE, const std::string& key);  // rebuilt only for another mode
  static void (*selectSideMenu)(SCENE_MODE, const std::string& key);
  static std::string (*selectedSideMenu)();  // empty: none
  static void (*checkPower)(bool);           // tell of its changes
  static int64_t (*totalPower)();            // of my character in a fight
  static void (*addItemCell)(const Ref<Object>& parent, const std::string& item);
  static void (*addGainCell)(const Ref<Object>& parent, const std::string& item, int count);
};
