// Conversations, written in a sheet: a list of lines for each language. One is shown at a time.
#pragma once
#include "game/game.h"
#include "lib/ui/mui_item.h"

class TalkingUI;

class TalkControl {
 public:
  using Lines = List<std::string>;
  static Lease<TalkingUI> talkingUI;  // the open one
  static Event<> OnChange;            // one has opened or ended

  static Lines Get(const std::string& id), GetOrNull(const std::string& id);  // the second logs no missing key
  static void Set(const std::string& jsonData);                               // in place of all rows
  static bool Show(const std::string& key, Callback<> complateHandler);       // false: another talk is open
  static void Close();                                                        // without a word to its handler
};
