// Whoever and whatever moves in a place: players, monsters, objects, skills on the ground.
#pragma once
#include "game/game.h"
#include "lib/core/refreshable_data.h"
#include "lib/core/state.h"

ENUM(SIMULATE_TYPE, NONE, SKILL, OBJECT, TIME, AREA, USER, MONSTER, BOSS, STATUE)
ENUM(SIMULATE_STATE, NONE, IDLE, DETECTED, FREE_MOVE, MOVE, WAIT_FOR_MOVE, ACTION, WAIT_FOR_ACTION, MOVE_FOR_ACTION,
     HIDE, STUN, DEAD)
enum class ACTIVE_TYPE : int;  // beside the sheet of skills
ENUM(EMOTION_TYPE, NONE, SMILE, EXCIT, ANGRY, SURPRISE, SAD, WONDER)

namespace M {
class Object;
}
struct Character;
struct CharacterData;
struct EffectValueSetData;

struct IAI : Counted {  // a mover: it walks one character along its path
  virtual void SetData(CharacterData&) = 0;
  virtual void Simulate() = 0;  // one fixed step
  virtual void Dispose() = 0;   // before the character ends
  // A path that began some time ago, at `syncStart`: the character stands where it has come since.
  virtual void SetPathSync(const List<float>& syncStart, int64_t syncTime, List<Vec3> path) = 0;
  virtual void LookAt(const Lease<Object>& target) = 0;
  virtual void LookAt(float angle) = 0;
  virtual void MoveTo(Vec3 target, bool isTargetClear) = 0;
  virtual void MoveStop() = 0;
  virtual void MoveStopWithSync() = 0;
  virtual void SetScale(Vec3) = 0;  // of the body when it faces right
};

class ISimulateData {  // any of them, as the registry, movers and aims see it
 public:
  using Handle = std::weak_ptr<ISimulateData>;  // whoever owns the model may end first
  ISimulateData() = default;
  ISimulateData(const ISimulateData&) {}
  ISimulateData& operator=(const ISimulateData&) { return *this; }
  virtual ~ISimulateData() = default;
  Handle GetHandle() const { return self; }

  virtual const std::string &ID() const = 0, &Key() const = 0, &Layer() const = 0;
  virtual Lease<Object> Trans() const = 0;
  virtual Vec3 Pos() const = 0;
  virtual void SetLayer(const std::string&) = 0;
  virtual MState<SIMULATE_STATE>& State() = 0;
  virtual void UpdateSimulate() = 0;  // at each fixed step

 private:
  const std::shared_ptr<ISimulateData> self{this, [](auto*) {}};  // owns nothing: its end empties the handles
};

template <class T> struct SimulateData : RefreshableData<T>, ISimulateData {
  SIMULATE_TYPE type = SIMULATE_TYPE::NONE;
  std::string id, key;
  std::string layer;                            // who doesn't hurt whom
  SIMULATE_STATE state = SIMULATE_STATE::NONE;  // as last told by the server
  float rad = 0;
  AnyJson ext;
  int64_t posTime = 0;
  Vec2 pos{0};  // on the ground
  int hp = 0, mp = 0;
  int64_t actionTime = 0;  // busy until then

  MState<SIMULATE_STATE> mstate;   // as it is now
  Lease<Object> trans, flipTrans;  // what moves in the scene; what is mirrored to face left or right
  Event<Lease<Character>, int> OnHPChangeEvent;
  Event<> OnMPChangeEvent;

  void Init(const std::string& id, Lease<Object> trans) {
    this->id = id;
    this->trans = trans;
  }
  const std::string& ID() const override { return id; }
  const std::string& Key() const override { return key; }
  const std::string& Layer() const override { return layer; }
  Lease<Object> Trans() const override { return trans; }
  Vec3 Pos() const override;  // in the scene; without a body, where the server put it
  void SetLayer(const std::string& to) override { layer = to; }
  MState<SIMULATE_STATE>& State() override { return mstate; }
  void UpdateSimulate() override {}
  FIELDS(SimulateData, type, id, key, layer, state, rad, ext, posTime, pos, hp, mp, actionTime)

 protected:
  void TakeSimulated(const SimulateData&);  // moves the body and tells the change of state; refreshes nothing
};
struct SimulateDataOrigin : SimulateData<SimulateDataOrigin> {  // a plain object of a spot
  void SetData(Ptr<const SimulateDataOrigin>) override;
  FIELDS(SimulateDataOrigin, SimulateData)
};

struct StateData {  // a state for a time: stunned, guarded
  int64_t end = 0;  // 0: for ever
  int value = 0, tick = 0;
  FIELDS(StateData, end, value, tick)
};
struct SkillData {
  std::string source, key;
  int level = 0;
  int64_t activeTime = 0;  // ready again from then on
  float customValue = 0;
  std::string presetSlot;  // empty: from no preset
  FIELDS(SkillData, source, key, level, activeTime, customValue, presetSlot)
};
struct SkillObjectData : SimulateData<SkillObjectData> {  // a skill on its way over the ground
  SkillData skillData;
  List<float> speed;  // x, z
  void SetData(Ptr<const SkillObjectData>) override;
  FIELDS(SkillObjectData, SimulateData, skillData, speed)
};

struct CharacterData : SimulateData<CharacterData> {
  static constexpr const char* MOVE = "MOVE";
  bool auto_ = false;  // fights by itself
  float move = 0;
  int mHP = 0;  // the most hit points
  Dict<std::string, StateData> stateMap;
  Dict<std::string, SkillData> skillMap;
  FIELDS(CharacterData, SimulateData, auto_, move, mHP, stateMap, skillMap)

  using SkillRates = Dict<ACTIVE_TYPE, SortedDict<int, SkillData>>;
  SkillRates skillRateMap;  // by what sets them off, under the running sums of their frequencies
  Ptr<EffectValueSetData> effectValueSetData;
  Ptr<IAI> ai;
  Vec3 scale{1};  // of the body when it faces right
  bool isMoveable = true;
  List<Vec3> paths;              // points still to walk to, the next one first
  ISimulateData::Handle target;  // whom it faces while it acts
  ISimulateData::Handle struck;  // whom it has struck last, hit or missed, and when
  int64_t struckAt = 0;
  MState<EMOTION_TYPE> emotionState;
  Callback<> Simulated;      // after each step of the mover
  int64_t healthToldBy = 0;  // the list of records that said last how much health there is

  explicit CharacterData(SIMULATE_TYPE type = SIMULATE_TYPE::NONE);
  ~CharacterData() override;
  static void (*makeMover)(CharacterData&);         // by who it is
  void SetData(Ptr<const CharacterData>) override;  // without an id: clears it
  void ClearData();
  void UpdateSimulate() override;
  bool IsMine() const;
  bool IsMoving() const { return isMoveable && !paths.empty(); }
  void SetPath(List<Vec3> path) { paths = std::move(path); }

  int MaxHP() const, MaxMP() const;
  float GetMove() const, OriMove() const, GetDetect() const;
  int GetAgility() const, GetAgilityInternal() const, GetAgilityOri() const;
  int GetAttack() const, GetAttackInternal() const, GetAttackOri() const;
  int GetArmorP() const, GetArmorPInternal() const, GetArmorPOri() const;
  int GetArmorM() const, GetArmorMInternal() const, GetArmorMOri() const;
  int GetCrit() const, GetCritOri() const;

 private:
  float Applied(const char* stat) const, Original(const char* stat) const;
};

// Made and described in one file, not in each that includes this.
MODEL(CharacterData)
