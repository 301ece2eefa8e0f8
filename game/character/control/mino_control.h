// My character and the players around: who stands where, what my character is asked to do, how far it has come.
#pragma once
#include "game/data/experience_table.h"
#include "lib/core/refreshable_data.h"
#include "lib/core/routines/steps.h"
#include "lib/ui/lock_control.h"

namespace M {
class JSONResponse;
class Object;
}
class SpotObject;
enum class PLACE_TYPE : int;
enum class SIMULATE_STATE : int;
struct Character;
struct CharacterData;
struct EffectValueSetData;
struct Mino;
struct MinoAssetData;
struct MinoData;

class MinoControl : public ExperienceTable {
 public:
  using Reply = Callback<JSONResponse&>;
  static constexpr const char* MY_MINO = "MY_MINO";
  static Dict<std::string, Lease<Mino>> minoDic;  // by user, mine included; whose actor has gone reads as none
  static uint32_t groundLayer;

  static void Init(), Dispose();

  static const Ptr<MinoData>& MyMinoData();
  static Lease<Mino> MyMino();  // made when first asked for
  static Lease<Mino> RegistMino(const std::string& userId, const Ptr<MinoData>&);
  static void ReleaseMino(const std::string& userId, bool withEffect);  // never mine
  static bool IsMyCharacter(const Lease<Character>&), IsMyCharacter(const CharacterData&);
  static void MyMinoSetActive(bool isActive);

  // Levels follow from experience.
  static inline Event<>& OnLevelChange = LockNeeds::onLevelChange;  // locks hear it too
  using ExperienceTable::GetLevel, ExperienceTable::GetNextLevelExp;
  static int GetLevel();
  static int64_t GetNextLevelExp();
  static float GetExpValue();                               // the share of my level that is done
  static float GetExpPercentFromCurrentLevel(int64_t exp);  // as a share of my level
  static Ptr<MinoAssetData> GetCurrentMinoAssetData();
  static void LevelUp(), LevelDown();
  static void CelebrateLevel();  // a new one that nobody has celebrated yet: rewards bring it behind their popup

  // What leads him: the stick, right and up, at most 1 long, and the player's last tap on the ground, until he is there
  // or is told something else.
  static std::optional<Vec2> stick;
  static std::optional<Vec3> goal;
  // `isMoveTarget`: the player has tapped there, or on a thing. While my character acts such a walk waits, any other is
  // dropped.
  static void Move(Vec3 target, bool isTargetClear, bool isMoveTarget);
  static void Move(const Ref<Object>& target), Move(const SpotObject&), Move(const std::string& spotId);
  static void MoveToLoot(const std::string& lootKey);
  static Steps MoveStart(Vec3 target), MoveStart(Ref<Object> target), MoveStart(Lease<SpotObject>);
  static void Warp(Vec3 position), Warp(const Ref<Object>&);
  static void ShowMoveTarget(Vec3 position);
  static void SetGroundPos(Object&);
  static Vec3 GetGroundPos(Vec3 origin);

  static void SetNick(const std::string& nick);
  static void LearnSkill(const std::string& category, const std::string& skillName, int level,
                         const List<int>& userIndex, Reply completeHandler = {});
  static void AccelSkill(const std::string& skillName, const std::string& costType, int value, Callback<> = {});
  static void ActiveSkill(const std::string& skillName);
  static void SetCustomData(const Dict<std::string, int>& customDataDic);
  static void SetTarget(const std::string& targetId, Reply callback = {});
  static void Revival(bool isDirect, Reply callback = {});
  static void SetAuto(bool isAuto, float range, Reply callback = {});
  static void SetCA(bool CA, Reply callback = {});
  static void StatUp(const std::string& stat, int count, Reply callback = {});
  static void StatReset(Reply callback = {});
  static void EffectUp(const std::string& effectKey, Reply callback = {});
  static void RegistSkill(const std::string& skill);  // in the first empty slot
  static void RegistSkill(const std::string& skill, const std::string& slot);
  static void UnregistSkill(const std::string& slot);
  static void ActiveCore(const std::string& key, int costType, Reply callback = {});
  static void GetKill(Reply callback);
  static void DeadRestore(const std::string& type, const std::string& key, Reply callback = {});
  static void MoveNext(Vec3 target, Reply callback = {});  // once the action under way is over
  METHODS(MinoControl, MyMinoSetActive)

 private:
  static void OnMyState(const SIMULATE_STATE&), OnPlaceType(const PLACE_TYPE&);
  static void OnMinoSet(MinoData&), OnMyChange(MinoData&, const std::string& field);
  static void OnMyStats(EffectValueSetData&, const Events&), OnLevel();
  static Lease<Mino> _myMino;
};
