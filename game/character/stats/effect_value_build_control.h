// Turns what a character owns and has learned into effects, one source at a time. Whoever's inputs change runs the
// builder again. A row that is missing or broken is logged once and costs only itself.
#pragma once
#include "game/data/effects/effect_source.h"
#include "game/data/records/mino_data.h"

struct ChangeableItemData;

class EffectValueBuildControl : public EffectSources {
 public:
  // `withBuildStat`: then the stat points, which every other source may change.
  static void Build(MinoData&);  // all of it: mine; of others only what everybody has
  static void BuildSystemEffect(MinoData&, bool isRefresh);
  static void BuildMinoEffect(MinoData&, bool isRefresh);
  static void BuildMinoStateEffect(MinoData&, bool isRefresh);
  static void BuildMinoSkillEffect(MinoData&, bool isRefresh);
  static void BuildMinoSkillEffect(MinoData&, const std::string& category, bool isRefresh);
  static void BuildEquipEffect(MinoData&, bool withBuildStat, bool isRefresh);
  static void BuildChangeableItemEffect(MinoData&, ChangeableItemData&);
  static void BuildStatEffect(MinoData&, bool isRefresh);
  static void BuildMonsterEffect(CharacterData&);

  // What the models tell.
  static void OnMinoSet(MinoData&), OnMinoChange(MinoData&, const std::string& field);

  // Of my character.
  static void OnSaveChange(const std::string& field);  // of my save: rebuilds what comes from it
  static void BuildEffect(bool isRefresh);
  static void BuildCoreEffect(bool withBuildStat, bool isRefresh), BuildCharmEffect(bool withBuildStat, bool isRefresh);
  static void BuildAvatarSetAndEquipEffect(bool withBuildStat, bool isRefresh);
  static void BuildAvatarLinkEffect(bool withBuildStat, bool isRefresh);
  static void BuildAvatarEquipEffect(bool withBuildStat, bool isRefresh);
  static void BuildPetSetAndEquipEffect(bool withBuildStat, bool isRefresh);
  static void BuildPetEquipEffect(bool withBuildStat, bool isRefresh);
  static void BuildWeaponEffect(bool withBuildStat, bool isRefresh);
  static void BuildArtifactEffect(bool withBuildStat, bool isRefresh);
  static void BuildCollectionEffect(bool withBuildStat, bool isRefresh);
  static void BuildGuildLevelEffect(int level, bool isRefresh), BuildGuildStoryEffect(int level, bool isRefresh);
};
