/*
 * Turns my character's stats into power figures and writes changes of life and mana into a
 * character's data. Power runs from the formulas that Init compiles through CheckBattlePower into
 * the static fields, and from there to the events. AddHP and RemoveHP show their number, let the
 * character react and end in SetHP, which clamps the value and raises the event; mana ends in
 * SetMP in the same way. CheckBattlePower does nothing until Init has compiled the formulas, nor
 * after Dispose.
 */
#include "game/battle/combat/battle_control.h"

#include <cmath>

#include "game/battle/combat/apply_battle_log.h"
#include "game/battle/skills/skill_control.h"
#include "game/character/actors/character.h"
#include "game/character/control/mino_control.h"
#include "game/character/states/exploration_state_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/config/hero.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/items/inventory/preset_control.h"
#include "game/social/chat/chat_control.h"
#include "game/ui/notices/log_message_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/core/formula.h"

constinit int BattleControl::AttackPPower = 0, BattleControl::AttackMPower = 0, BattleControl::ArmorPower = 0,
              BattleControl::TotalPower = 0, BattleControl::TopPower = 0;
constinit bool BattleControl::IsCheckPower = false;
constinit Event<> BattleControl::OnPowerChange;
constinit Event<int64_t> BattleControl::OnTopPower;
constinit Event<const BattleControl::DamageRank&> BattleControl::BossDamageRankUpdate,
    BattleControl::StatueDamageRankUpdate;
MState<BattleControl::STATE> BattleControl::State(STATE::NONE);
std::string BattleControl::PVPTargetID;
constinit int64_t BattleControl::PVPEndTime = 0;

// ---------------------------------------------------------------- power

namespace {

int64_t lastDamagedTime = 0;

struct Formulas {
  Formula attackP, attackM, armor;
};
std::optional<Formulas> formulas;  // none: before Init, or the settings have one that can't be read

// CheckBattlePower builds its values by walking EFFECT_CONST too, so a value finds its name by
// position. Both must keep to the same list in the same order.
Formula Compiled(const std::string& text) { return Formula(text, ConfigManager::EFFECT_CONST); }

// Clamping comes before the cast, because converting a double beyond the range of int is
// undefined. 12.9 gives 12, −12.9 gives −12 and 3e9 gives 2147483647, but plus infinity gives
// −2147483648.
int Whole(double power) {  // toward zero; beyond what fits its limit, but the lowest number for an infinite one
  constexpr double least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
  if (std::isnan(power)) return 0;
  return static_cast<int>(std::isinf(power) ? least : std::clamp(power, least, most));
}
// Unsigned addition has a defined overflow, signed addition has not: 2147483647 + 1 comes out as
// −2147483648.
int Sum(std::initializer_list<int> powers) {  // wraps around, like the server's
  uint32_t sum = 0;
  for (int power : powers) sum += static_cast<uint32_t>(power);
  return static_cast<int>(sum);
}

}

void BattleControl::Init() {
  SkillControl::DrawApart();
  MinoControl::MyMinoData()->SubscribeFirstOnlyOne(&BattleControl::OnMino);
  formulas.reset();
  if (!Quietly("BattleControl", [] {  // a typing error in the settings must not keep players out
        // All three are built before the assignment, so if one fails, formulas stays empty and is
        // not left half filled.
        formulas = {.attackP = Compiled(ConfigManager::ATTACK_P_FORMULA),
                    .attackM = Compiled(ConfigManager::ATTACK_M_FORMULA),
                    .armor = Compiled(ConfigManager::ARMOR_FORMULA)};
      }))
    return;
  // With −1 the check below takes the present total as the mark without raising OnTopPower.
  TopPower = -1;
  IsCheckPower = true;
  CheckBattlePower();
}
void BattleControl::Dispose() {
  formulas.reset();
  IsCheckPower = false;
}

// Each power is cut to a whole number before the sum is made: 10.6, 20.6 and 5.6 give 10 + 20 + 5
// = 35, not 36.
void BattleControl::CheckBattlePower() {
  if (!formulas || !IsCheckPower || ExplorationStateControl::IsHarmPassing) return;
  List<double> stats;
  for (auto& stat : ConfigManager::EFFECT_CONST) stats.push_back(EffectValueControl::GetAppliedValue(stat));
  AttackPPower = Whole(formulas->attackP(stats));
  AttackMPower = Whole(formulas->attackM(stats));
  ArmorPower = Whole(formulas->armor(stats));
  const auto before = std::exchange(TotalPower, Sum({AttackPPower, AttackMPower, ArmorPower}));
  const bool isNews = TotalPower != before && PlaceControl::State == PLACE_STATE::IN;  // not on the way in
  if (TopPower == -1)
    TopPower = TotalPower;
  else if (TotalPower > TopPower)
    OnTopPower(TopPower = TotalPower);
  if (isNews) LogMessageUI::ShowLatest("ICON_POWER", "P ", TotalPower);
  // Raised even if the total stayed the same, since attack and armor can shift against each other
  // and still add up alike.
  OnPowerChange();
}

// A level that was learned is on the buttons at once.
void BattleControl::OnMino(RefreshableData<>&, const Events& events) {
  if (std::none_of(events.begin(), events.end(), [](auto& event) { return event.field == "skill"; })) return;
  SkillControl::BuildUserSkill(*MinoControl::MyMinoData());
  PresetControl::OnSkillChange();
}

// ---------------------------------------------------------------- life and mana

namespace {

// The sum is made in 64 bits and clamped afterwards: 2147483600 + 100 gives 2147483647.
int Add(int value, int64_t amount) {  // without going round
  constexpr int64_t least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
  return static_cast<int>(std::clamp(value + amount, least, most));
}

// The amount is shown as it was asked for, before SetHP clamps it: healing 50 when 10 are missing
// still shows 50.
void ShowNumber(const Lease<Character>& sender, Character& target, ApplyBattleLog::LOG_TYPE type, int amount) {
  if (!SubSceneControl::IsBaseMode(SubSceneControl::state.Current())) return;
  if (BattleControl::IsMine(sender, target))
    ApplyBattleLog::Show(target, type, amount, type == ApplyBattleLog::LOG_TYPE::HEAL ? nullptr : sender);
}

}

bool BattleControl::IsMine(Sender sender, const Character& target) {
  return MinoControl::IsMyCharacter(sender) || MinoControl::IsMyCharacter(*target.characterData);
}
void BattleControl::SetHP(Sender sender, Target target, int hp) {
  if (!target) return;
  const Ptr<CharacterData> data = target->characterData;
  // Raising a negative maximum to 0 keeps the bounds in order, which std::clamp requires. With a
  // maximum of 120, 150 is stored as 120 and −5 as 0.
  data->hp = std::clamp(hp, 0, std::max(data->MaxHP(), 0));
  data->OnHPChangeEvent(sender, data->hp);
}
void BattleControl::AddHP(Sender sender, Target target, int amount) {
  if (!target) return;
  ShowNumber(sender, *target, ApplyBattleLog::LOG_TYPE::HEAL, amount);
  target->GetHeal();
  SetHP(sender, target, Add(target->characterData->hp, amount));
}
void BattleControl::RemoveHP(Sender sender, Target target, int amount, bool isCritical, bool isBlocked) {
  if (!target || amount < 0) return;
  using enum ApplyBattleLog::LOG_TYPE;
  const bool isMe = MinoControl::IsMyCharacter(*target->characterData);
  // The first label that fits wins, so a critical blow against me shows as HURT and a blocked one
  // as BLOCK.
  ShowNumber(sender, *target, isBlocked ? BLOCK : isMe ? HURT : isCritical ? CRITICAL : DAMAGE, amount);
  const Ptr<CharacterData> data = target->characterData;
  // Asked before SetHP lowers the life: the killing blow still gets its reaction, a blow to
  // someone already at 0 does not.
  if (data->hp > 0) target->GetHit(amount);
  SetHP(sender, target, Add(data->hp, -int64_t{amount}));
}

void BattleControl::SetMP(Target target, int mp) {
  if (!target) return;
  const Ptr<CharacterData> data = target->characterData;
  data->mp = std::clamp(mp, 0, std::max(data->MaxMP(), 0));
  data->OnMPChangeEvent();
}
void BattleControl::AddMP(Sender, Target target, int amount) {
  if (target) SetMP(target, Add(target->characterData->mp, amount));
}
void BattleControl::RemoveMP(Sender, Target target, int amount) {
  // Widened before the minus, because the lowest int has no positive counterpart among ints.
  if (target) SetMP(target, Add(target->characterData->mp, -int64_t{amount}));
}

// ---------------------------------------------------------------- the fight as such

int64_t BattleControl::LastDamagedTime() { return lastDamagedTime; }
void BattleControl::SetLastDamagedTime(int64_t time) {
  State.SetState(STATE::BATTLE);
  lastDamagedTime = time;
}
void BattleControl::RecordBattleLog(const std::string& message) { ChatControl::SendSystemChat(message); }
