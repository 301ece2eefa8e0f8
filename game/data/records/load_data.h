// The player's save, as the server keeps it. Its models are registered under their own names and never replaced.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/refreshable_data.h"

struct ArtifactData;
struct AvatarSetData;
struct ExplorationData;
struct ExplorationSetData;
struct GuildUserData;
struct InventoryData;
struct LeagueData;
struct MissionSetData;
struct PeriodMissionData;
struct PetSetData;
struct PropertyData;
struct QuestSetData;

struct DeadData {  // one death
  std::string from;
  int64_t exp = 0;  // what it took
  FIELDS(DeadData, from, exp)
};

struct LoadData : RefreshableData<LoadData> {
  enum TYPE { MY, CLONE, OTHER } type = OTHER;
  Ptr<PropertyData> propertyData;
  Ptr<InventoryData> inventoryData;
  Ptr<AvatarSetData> avatar;
  Ptr<PetSetData> pet;
  List<std::string> weapon;       // looks of weapons
  Dict<std::string, int> effect;  // levels
  Dict<std::string, int> story;   // by region
  List<std::string> clear;        // maps
  Dict<std::string, int64_t> time;
  Ptr<ExplorationSetData> explorationSetData;
  SortedDict<std::string, DeadData> dead;  // by time
  Dict<std::string, int> kill;             // by monster
  Dict<std::string, int> core;             // levels
  Dict<std::string, ArtifactData> artifact;
  Dict<std::string, Dict<std::string, Dict<std::string, KeyValueData>>> collect;
  List<std::string> charm;
  Dict<std::string, int> gacha;
  Ptr<MissionSetData> missionSetData;
  Ptr<QuestSetData> questSetData;
  Dict<std::string, Ptr<PeriodMissionData>> period;
  std::string dailyLeague;
  Dict<std::string, Ptr<LeagueData>> league, ol;
  Ptr<GuildUserData> guild;
  bool CA = false;  // a switch of the action bar
  Ptr<ExplorationData> explorationData;

  Event<> DeadChangeEvent;
  // The stats that come from this field are to be rebuilt: avatar, pet, weapon, charm, core, effect, artifact, collect.
  static Event<const std::string&> OnEffectChange;

  explicit LoadData(TYPE type = OTHER);
  void SetData(Ptr<const LoadData> data) override;
  int GetEffect(const std::string& key) const;
  FIELDS(LoadData, propertyData, inventoryData, avatar, pet, weapon, effect, story, clear, time, explorationSetData,
         dead, kill, core, artifact, collect, charm, gacha, missionSetData, questSetData, period, dailyLeague, league,
         ol, guild, CA, explorationData)

 private:
  void FirstRefreshDataHandler(RefreshableData<>&, const Events&);
};

// Made and described in one file, not in each that includes this.
MODEL(LoadData)
