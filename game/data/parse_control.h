// Puts live values into texts: "You strike for ${EFFECT:ATTACK}."
#pragma once
#include "engine/base/value.h"
#include "game/game.h"

class ParseControl {
 public:
  static Dict<std::string, std::string (*)()> ParseDic;  // by the whole mark: ${EVENT_TAG}
  static List<std::string> (*GetCurrentEventTagList)();  // of the event that is looked at; its owner enters it

  static void Init(), Dispose();
  static std::string Parse(const std::string& localeKey);  // a mark that nobody knows vanishes
  static void ShowHelp(const std::string& helpID);
  static std::string EVENT_TAG();  // #Forest#Night
};
