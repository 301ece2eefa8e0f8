// Levels, looks, companions and cards.
#pragma once
#include "game/data/sheets/grade.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/assets/sheet.h"

struct MinoAssetData : AssetData<MinoAssetData> {  // one number, read as character, guild or guild-story level
  int64_t exp = 0;
  int maxHP = 0, maxMP = 0, attack = 0, attackMin = 0;
  int statGold = 0, statPer = 0, link = 0;
  std::string statR1, statR2;
  int statR3 = 0, statR4 = 0;
  int g_exp = 0, g_member = 0, g_maxHP = 0, g_attack = 0, g_armor = 0, g_accuracy = 0;
  float g_expA = 0;
  int g_mpP = 0;
  int gs_maxHP = 0, gs_attack = 0, gs_armor = 0, gs_critRes = 0;
  float gs_expA = 0;
  FIELDS(MinoAssetData, AssetData, exp, maxHP, maxMP, attack, attackMin, statGold, statPer, link, statR1, statR2,
         statR3, statR4, g_exp, g_member, g_maxHP, g_attack, g_armor, g_accuracy, g_expA, g_mpP, gs_maxHP, gs_attack,
         gs_armor, gs_critRes, gs_expA)
};

struct MinoCustomAssetData : AssetData<MinoCustomAssetData> {
  bool isEmpty = false;
  std::string sex, type;
  Dict<std::string, std::string> resourceDic;
  std::string bone, icon;
  FIELDS(MinoCustomAssetData, AssetData, isEmpty, sex, type, resourceDic, bone, icon)
};

struct AvatarAssetData : AssetData<AvatarAssetData> {
  std::string prefab, grade;
  List<KeyValueData> keep;  // effects while owned, one more for each level
  List<KeyValueData> link;  // effects in a link slot, completed from `linkValue` by level
  List<List<float>> linkValue;
  List<KeyValueData> ability;  // effects while worn, completed from `abilityValue` by level
  List<List<float>> abilityValue;
  Dict<std::string, Dict<std::string, int>> soulOpenCost;
  Dict<std::string, std::string> soulOpen;
  FIELDS(AvatarAssetData, AssetData, prefab, grade, keep, link, linkValue, ability, abilityValue, soulOpenCost,
         soulOpen)
};

struct PetAssetData : AssetData<PetAssetData> {
  std::string name, prefab, grade;
  List<KeyValueData> keep, ability;  // as for avatars
  List<List<float>> abilityValue;
  Dict<std::string, Dict<std::string, int>> soulOpenCost;
  Dict<std::string, std::string> soulOpen;
  FIELDS(PetAssetData, AssetData, name, prefab, grade, keep, ability, abilityValue, soulOpenCost, soulOpen)
};

struct DragonAssetData : AssetData<DragonAssetData> {
  List<int> skillMax;
  List<std::string> skill;
  FIELDS(DragonAssetData, AssetData, skillMax, skill)
};

ENUM(ILLUST_TYPE, MON, PET)
struct IllustrationAssetData : AssetData<IllustrationAssetData> {  // a card of the monster or pet book
  ILLUST_TYPE type = ILLUST_TYPE::MON;
  int chapter = 0;
  GRADE grade = GRADE::COMMON;
  std::string name;
  int cost1 = 0;  // monsters killed or pets held to complete it
  Dict<std::string, int> cost2;
  std::string effect;
  List<float> effectValue;  // by card level
  FIELDS(IllustrationAssetData, AssetData, type, chapter, grade, name, cost1, cost2, effect, effectValue)
};
