// Life, mana and the power of a fighter. Who hits whom, the server decides; its records end here.
#pragma once
#include "game/game.h"
#include "lib/core/refreshable_data.h"
#include "lib/core/state.h"

enum class ACTIVE_TYPE : int;
struct Character;

class BattleControl {
 public:
  using ACTIVE_TYPE = ::ACTIVE_TYPE;
  enum class STATE { NONE, BATTLE };
  enum class BATTLE_RESULT { READY, DRAW, WIN, LOSE };
  using DamageRank = Dict<std::string, int>;  // by player, for the guilds' statue by guild
  using Sender = const Lease<Character>&;     // may be none
  using Target = const Lease<Character>&;     // none: nothing happens

  static void Init(), Dispose();

  // What my character's stats are worth in a fight, by the formulas of the settings.
  static int AttackPPower, AttackMPower, ArmorPower, TotalPower;
  static int TopPower;  // the best since Init, which the ranking has heard of; −1: not known yet
  static bool IsCheckPower;
  static Event<> OnPowerChange;
  static Event<int64_t> OnTopPower;  // a new best
  static void CheckBattlePower();

  static bool IsMine(Sender, const Character& target);  // I strike, or am struck
  static void SetHP(Sender, Target, int hp), AddHP(Sender, Target, int amount);
  static void RemoveHP(Sender, Target, int amount, bool isCritical, bool isBlocked);
  static void SetMP(Target, int mp), AddMP(Sender, Target, int amount), RemoveMP(Sender, Target, int amount);

  static Event<const DamageRank&> BossDamageRankUpdate, StatueDamageRankUpdate;
  static void SetBossRank(const DamageRank& rank) { BossDamageRankUpdate(rank); }
  static void SetStatueRank(const DamageRank& rank) { StatueDamageRankUpdate(rank); }

  static MState<STATE> State;
  static int64_t LastDamagedTime();
  static void SetLastDamagedTime(int64_t);  // a fight begins
  static void RecordBattleLog(const std::string& message);

  static std::string PVPTargetID;  // against whom my next duel goes
  static int64_t PVPEndTime;       // of the duel under way

  static void RegisterRecords();

 private:
  static void OnMino(RefreshableData<>&, const Events&);
};
