// Where monsters live and what they leave, read from all map files.
#pragma once
#include "engine/base/value.h"
#include "game/game.h"
#include "lib/assets/sheet.h"

struct EffectValueSetData;
struct MapAssetData;
struct ShopAssetData;

class InfoControl {
 public:
  static Dict<std::string, List<Ptr<MapAssetData>>> MonsterDicFromRegion;  // by monster
  static Dict<std::string, List<std::string>> MonsterDicFromMap;           // by map

  static void Init();
  static void Dispose() {}
  static void AddMonstersToRegionList(const Ptr<MapAssetData>&);
  // None: it lives nowhere; nothing lives there.
  static const List<Ptr<MapAssetData>>* GetRegionListFromMonster(const std::string& monsterKey);
  static const List<std::string>* GetMonsterListFromMap(const MapAssetData&);
  static const List<std::string>& GetItemListFromMap(const MapAssetData&);         // what its monsters leave
  static Dict<std::string, float> GetLootableItemDic(const std::string& lootKey);  // chances in per cent
  static Ptr<EffectValueSetData> GetEffectValueSetData(const std::string& monsterKey);
  static List<Ptr<ShopAssetData>> GetCollectableList(const std::string& structureKey);
  static bool IsEnableSkill(const std::string& text);  // "STAT:5"; empty: met
};
