// Fights by turns, with a guessing game now and then. So far they can only be asked for: no screen plays one.
#pragma once
#include "game/game.h"
#include "lib/ui/mui_item.h"

namespace M {
struct Text;
}

struct MatchGameData : Counted {  // which symbols are hidden, and how the last guess did
  enum RESULT : int { O, B, S };
  std::string type;
  int answerSize = 0, maxCount = 0;
  List<std::string> kindArray, hint;
  int tryCount = 0;
  List<int> answer;
  bool isMatch = false;
  List<RESULT> result;  // place by place
  NAMES(RESULT, O, B, S)
  FIELDS(MatchGameData, type, answerSize, maxCount, kindArray, hint, tryCount, answer, isMatch, result)
};

struct AttackControl {
  static void Start(const Dict<std::string, int>& foods);  // that are taken along
  static void Process(), ProcessWithChoice(int choice), ProcessWithMatch(const List<int>& answers), Comeback();
};

struct TurnChangeUI : MUIItem {
  Ref<Text> tf_turnValue;
  void SetData(int turn);
  FIELDS(TurnChangeUI, MUIItem, tf_turnValue)
};
