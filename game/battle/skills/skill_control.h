// Which skills a character can use and when they are ready, what can be learned, and the use of one.
#pragma once
#include "engine/ui/draw.h"
#include "game/data/records/character_data.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/ui/mui_item.h"

namespace M {
class MTreeViewDataContainer;
}
struct MinoData;
struct MinoSkillData;

struct SkillInfoData : Counted {  // a row in the list of a character's skills
  float percent = 0;              // how often it is drawn among those of its kind
  SkillData skillData;
};

struct SkillApplyData {  // what a skill did to one of those it struck
  enum REACTION : int { NONE, NORMAL, IMMUNE, BLOCK, EVASION } reaction = NONE;
  float time = 0;
  SkillData skillData;
  int value = 0;
  bool crit = false;
  NAMES(REACTION, NONE, NORMAL, IMMUNE, BLOCK, EVASION)
  FIELDS(SkillApplyData, time, skillData, reaction, value, crit)
};

struct SkillAbilityCell : MUIItem {  // now, and after it was raised
  enum MODE { NORMAL, EVOLVE };
  Ref<M::Text> tf_abillity, tf_current, tf_next;
  Ref<Object> nextGO;  // nothing, if it stays as it is
  Color betterColor, worseColor;
  void SetData(MODE, const std::string& abillity, const std::string& current, const std::string& next,
               bool isWorse = false);
  FIELDS(SkillAbilityCell, MUIItem, tf_abillity, tf_current, tf_next, nextGO, betterColor, worseColor)
};

class SkillControl {
 public:
  using Rates = CharacterData::SkillRates;

  static void DrawApart();                // another server's skills, which nobody has drawn, don't look alike
  static void BuildUserSkill(MinoData&);  // from the set of buttons in use; who was there keeps its cooldown
  static Rates CreateSkillMap(const Dict<std::string, int>& skillLevelMap);
  static MTreeViewDataContainer CreateSkillTreeViewDataContainer(const Rates&);  // of SkillInfoData, by kind
  static SkillData Parse(const std::string& skillDataString);                    // KEY:level or KEY:level:value
  static Dict<std::string, int>& MergeSkillMap(Dict<std::string, int>& originalMap,
                                               const Dict<std::string, int>& addMap);

  // The tree of skills that my character learns. Levels count from 0; −1: not learned.
  static int GetMinoSkillLevelIndex(const std::string& minoSkillKey);
  static const MinoSkillData* GetMinoSkillData(const std::string& category);  // none: nothing learned there
  static bool IsLearnable(const MinoSkillAssetData&, int level);              // I hold what it takes
  static void CheckAlarm();

  static Vec3 ButtonScale();  // five buttons fill their row, more of them share it

  // Of my character.
  static void SetActiveTime(const std::string& skillKey, int64_t activeTime);  // the server refuses: not ready
  static void ResetActiveTime(const std::string& skillKey);                    // it cools again
  static void UseUserSkill(const SkillData&);
  static float ToAngle(float yaw);  // degrees clockwise from up the map → radians counter-clockwise from the right
  METHODS(SkillControl, SetActiveTime)

  // What a skill does, a line for each thing, in place of what lies in `parent`.
  static void SetActiveSkillUI(SkillAbilityCell::MODE, const MinoSkillAssetData&, const Ref<Object>& parent);
  static void SetActiveSkillUI(SkillAbilityCell::MODE, const SkillAssetData&, int level, bool isMaxLevel,
                               const Ref<Object>& parent);
  static void SetSkillAbilityCell(SkillAbilityCell::MODE, const SkillAssetData& now, int level,
                                  const SkillAssetData& next, int nextLevel, bool isMaxLevel,
                                  const Ref<Object>& parent);

  // Its own panel, with those blocks of ItemInfoControl::INFORMATION_TYPE.
  static void SetInfoContents(const MinoSkillAssetData&, const Ref<Object>& parent, int informationTypes);

  // One line for each thing it does; −1: at its own level.
  static void SetAbilityUI(const SkillData&, const Ref<Object>& parent, int showLevel);
  static void ShowUserSkillPopup(), HideUserSkillPopup();
  static void ShowSkillPopup(const Ptr<CharacterData>&, Vec2 position), HideSkillPopup();

  static void SetSpotSkill(const Ref<Object>& source, const std::string& skillID);  // it flies to where it will lie
};
