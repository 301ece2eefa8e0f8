// Blows, as players ask for them.
#include "game/data/records/load_data.h"
#include "server/fights/blow.h"
#include "server/fights/death.h"
#include "server/requests/request.h"
#include "server/run.h"

namespace server {

namespace {

// Puts players' wishes to strike, use skills, fight on their own and rise again into effect.
// Handlers read their arguments by position and hand the work to the fight functions; the table at
// the end ties request names to them. A named foe passes through Target, which gives null for a
// dead asker or a foe who can't be struck, and the caller then strikes nobody. A skill passes
// through ReadySkill before Use. SetTarget and Auto both clear the player's aim and next before
// setting anything new.
const Fighter* Target(const Request& request, size_t place) {  // whoever can't be struck is ignored
  const Fighter* target = FighterIn(*request.player.place, request.Text(place));
  return target && !request.player.IsDead() && MayStrike(request.player, *target) ? target : nullptr;
}

void SetTarget(Request& request) {  // whom to strike until one of them is dead
  Player& player = request.player;
  const Fighter* target = Target(request, 0);
  // Cleared before the null check, so naming somebody who can't be struck still ends the earlier
  // aim.
  player.aim = player.next = {};
  if (!target) return;
  Face(request.world, player, *target);
  Pursue(request.world, player);
}

M::Ptr<SkillAssetData> ReadySkill(Request& request) {  // none: it isn't ready, and the player has been told
  Player& player = request.player;
  const std::string key = request.Text(0);
  const auto skill = request.world.sheets.Find<SkillAssetData>(key);
  // The plain attack counts as level 0 without a look at the player's skills; for the others a
  // negative level means refusal.
  const int level = key == "ATTACK" ? 0 : player.LevelOf(key);
  if (!skill || level < 0) throw Refusal{"NOT_FOUND_DATA"};
  switch (ReadinessOf(request.world, player, *skill, level)) {
    case Readiness::POOR:
      request.answer.Record({{"type", "NESC"}, {"sub", key}});
      return nullptr;
    case Readiness::WAITS:
      request.answer.Call("SkillControl.SetActiveTime", {key, player.readyAt.At(key)});
      return nullptr;
    case Readiness::READY:
      break;
  }
  return skill;
}

void UseSkillWithTarget(Request& request) {  // skill, whom
  Player& player = request.player;
  const Fighter* target = Target(request, 1);
  // Readiness is asked only once there is a target; otherwise the player would be told of a
  // shortage or a wait for a blow that can't land.
  if (const auto skill = target ? ReadySkill(request) : nullptr) Use(request.world, player, skill->key, target->id);
}

void UseSkill(Request& request) {  // skill, whereto
  // Target isn't called here, so the check for death has to stand here.
  if (request.player.IsDead()) return;
  if (const auto skill = ReadySkill(request)) Use(request.world, request.player, skill->key, "", request.Number(1));
}

void Auto(Request& request) {  // on, how far from one foe to the next; whoever lies fallen begins once risen
  Player& player = request.player;
  const float range = request.Number(1);
  player.aim = player.next = {};
  // 0 means off, so a range of 0 or less can't be stored as it came: on with 250 gives 250, on
  // with 0 gives everywhere, off gives 0.
  player.autoRange = !request.On(0) ? 0 : range > 0 ? range : Player::everywhere;
  player.alone.foe.clear();
  player.alone.pause.clear();
  player.alone.fell = 0;
  player.alone.returns = true;
}

void SetCA(Request& request) { request.changes.Set(&LoadData::CA, request.On(0)); }

void Revival(Request& request) {  // here at once, or away from here
  if (!request.player.IsDead()) throw Refusal{"NOT_READY"};
  if (request.On(0)) return Rise(request.world, request.player);
  Place& village = request.world.Home(request.player);
  if (request.player.place == &village) return Rise(request.world, request.player);
  LeaveRun(request.player, request.answer);
  request.world.Move(request.player, village, request.answer);
}

void Accept(Request&) {}  // fights by turns have no rules yet

}

std::span<const Address> FightRequests() {
  // Static, since the span returned outlives the call; the argument kinds stand in the order in
  // which a handler reads them by index.
  static constexpr Address all[] = {{"Mino.SetTarget", SetTarget, {aKey}},
                                    {"Mino.UseSkillWithTarget", UseSkillWithTarget, {aKey, aKey}},
                                    {"Mino.UseSkill", UseSkill, {aKey, aNumber}},
                                    {"Mino.Auto", Auto, {aFlag, aNumber}},
                                    {"Mino.CA", SetCA, {aFlag}},
                                    {"Mino.Revival", Revival, {aFlag}},
                                    {"Attack.Start", Accept, {ByName(aWhole)}},
                                    {"Attack.Process", Accept},
                                    {"Attack.ProcessWithChoice", Accept, {aWhole}},
                                    {"Attack.ProcessWithMatch", Accept, {Some(aWhole)}},
                                    {"Attack.Comeback", Accept}};
  return all;
}

}
