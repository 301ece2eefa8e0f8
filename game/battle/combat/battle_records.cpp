// What the server tells of a fight. A record of someone who isn't here changes nothing.
#include "engine/sound/sound.h"
#include "game/battle/combat/apply_battle_log.h"
#include "game/battle/combat/battle_control.h"
#include "game/battle/combat/drop_item.h"
#include "game/battle/skills/skill_control.h"
#include "game/battle/skills/skill_object.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/records.h"
#include "game/character/simulation/simulate_control.h"
#include "game/data/records/mino_data.h"
#include "game/ui/notices/log_message_ui.h"
#include "game/ui/settings/setting_values.h"
#include "game/world/spots/spot_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/particle_control.h"

namespace {

using Record = CommandRecordPlayer;
constexpr float HP_INTERVAL = 0.2f;  // seconds between the hits of one entry

Lease<Character> TargetOf(const Record& player) {  // none: it isn't here
  return Record::world.getCharacter(player.targetID).As<Character>();
}

// ---------------------------------------------------------------- skills

void ActByMyself(const SkillAssetData& row, const Lease<Character>& target) {
  CharacterData& me = *MinoControl::MyMinoData()->characterData;
  me.State().SetState(SIMULATE_STATE::ACTION);
  // A point on the server's clock, not a span: the present time plus the length of the action.
  me.actionTime = TimeControl::ServerUTCTime() + row.actionTime;
  SkillControl::ResetActiveTime(row.key);
  // Whoever fights by himself goes from foe to foe. But a boss's life is to be seen, also while he strikes another.
  if (target && target->characterData->type == SIMULATE_TYPE::BOSS) TargetControl::AimAt(target);
}

void PlayUse(const SkillAssetData& row, const Character& sender, const Lease<Character>& target) {
  if (row.use.empty()) return;
  ParticleOption option{.start = sender.moveTrans, .source = sender.moveTrans, .sourceID = sender.CharacterID()};
  if (target) option.target = target->object;
  // With these parents the effect starts at the target, so without a target nothing is played.
  // With others it starts at the sender, and a missing target merely stays out of the options.
  if (row.parent == "TARGET" || row.parent == "WORLD_TARGET") {
    if (!target) return;
    option.start = target->moveTrans;
    option.offset = target->center;
  }
  const std::string particle = ParticleControl::ParseOption(option, row.use);
  ParticleControl::Play(particle, option);
}

bool Aim(const SkillAssetData& row, Character& sender,
         const Lease<Character>& target) {  // false: whom it aims at is gone
  // Cleared first, so that neither a skill that aims at nobody nor one whose target is gone leaves
  // the previous target standing.
  sender.characterData->target = {};
  if (row.targetType != TARGET_TYPE::TARGET) return true;
  if (!target) return false;
  sender.characterData->target = target->characterData->GetHandle();
  sender.LookAt(Lease<Object>(target->moveTrans));
  return true;
}

// Who strikes stands, and there where the server has them. But my hero goes where the player wants: the server may not
// have heard of it yet.
void StandToStrike(Character& sender, const RecordItemData& item) {
  // Farther than 1 from the player's goal, my hero walks on to it. Otherwise the server's place
  // counts, but a gap of up to 0.2 is left alone: at 0.15 nothing moves, at 0.5 PositionSync
  // closes the gap.
  constexpr float tolerated = 0.2f, arrived = 1;
  const CharacterData& data = *sender.characterData;
  const bool isMine = MinoControl::IsMyCharacter(data);
  // Copied before Stop, so that the walk can be taken up again to the same place. Characters other
  // than mine have no goal here and go straight on to the server's place.
  const auto goal = isMine ? MinoControl::goal : std::nullopt;
  sender.Stop();
  if (goal && SimulateControl::DistanceXZ(data.Pos(), *goal) > arrived) return MinoControl::MoveNext(*goal);
  List<float> at;
  // While the stick is in use, the player steers and the server's place is ignored. An entry
  // without exactly two numbers under "at" is ignored as well; the two are x and z, and the height
  // is set to 0.
  if ((isMine && MinoControl::stick) || !item.data || !item.TryGetValue("at", at) || at.size() != 2) return;
  const Vec3 there(at[0], 0, at[1]);
  if (SimulateControl::DistanceXZ(data.Pos(), there) > tolerated)
    sender.PositionSync(there, Character::positionSyncDuration);
}

void UseSkill(Record& player, const RecordItemData& item) {
  const auto sender = player.Sender<Character>();
  const auto row = sender && sender->characterData ? SkillAssetData::GetData(item.sub) : nullptr;
  if (!row) return;
  // Standing comes before the rest, so that effects and the turn toward the target start from
  // where the sender stopped. A skill without action time lets the sender walk on.
  if (row->actionTime > 0) StandToStrike(*sender, item);
  const auto target = TargetOf(player);
  if (MinoControl::IsMyCharacter(sender)) ActByMyself(*row, target);
  PlayUse(*row, *sender, target);
  // Strike reads this name for the hits further down the list, so it is set before Aim can end the
  // method.
  if (!row->particle.empty()) player.skillEffectParticle = row->particle;
  if (!Aim(*row, *sender, target)) return;
  // The row's own animation goes first. Without one, the type ACTIVE falls back on the plain
  // attack, and other types play nothing.
  if (!row->actionAni.empty())
    sender->PlayAnimationWithParse(row->actionAni, true);
  else if (row->type == NameOf(ACTIVE_TYPE::ACTIVE))
    sender->Attack();
  // Reached only if Aim succeeded; a skill whose target is gone leaves the delay as it was.
  player.delay = row->wait;
}

void Cast(Character& sender, const RecordItemData& item) {
  const auto row = SkillAssetData::GetData(item.sub);
  if (!row) return;
  // The value comes in thousandths: 1500 is passed on as 1.5. Converting to float before dividing
  // keeps the fraction.
  sender.CastStart(row->delayAni, static_cast<float>(item.GetValue()) / 1000);
  if (MinoControl::IsMyCharacter(*sender.characterData))
    sender.characterData->State().SetState(SIMULATE_STATE::WAIT_FOR_ACTION);
}

void ApplyOnGround(Record& player, const RecordItemData& item) {  // the sender is the skill itself
  // What lies on the ground is looked up among the skill objects, not the characters. The ID may
  // be unknown or its entry empty, so both are tested before the object is used.
  const auto* skill = SpotControl::SkillObjectDic.Find(player.senderID);
  const auto row = skill && *skill ? SkillAssetData::GetData(item.sub) : nullptr;
  if (row && !row->apply.empty()) ParticleControl::Play(row->apply, {.start = (*skill)->object});
}

void RefuseForCost(Record&, const RecordItemData& item) {
  const auto row = SkillAssetData::GetData(item.sub);
  if (!row) return;
  // A row that names no kind of cost is taken to cost mana.
  const std::string cost = row->cost.type.empty() ? "MP" : row->cost.type;
  LogMessageUI::Show(Format(MLocaleManager::Get("NOT_ENOUGH_SKILL_COST"), MLocaleManager::Get(cost)));
  TargetControl::SetCurrentSpotAndEvent("", "");
}

// ---------------------------------------------------------------- hits

struct Hit {
  int amount = 0;  // less than 0: harm, more: healing
  bool isCritical = false, isBlocked = false;
  // Reads an amount and, after a colon, an optional mark: "-120:C" is a critical blow of 120,
  // "-80:B" a blocked one of 80, and "50" heals 50. There is one place for the mark, so a hit
  // can't be both critical and blocked.
  explicit Hit(std::string_view text) {
    const auto parts = Split(text, ':');
    amount = ParseNumber<int>(parts[0]);
    if (parts.size() > 1) {
      isCritical = parts[1] == "C";
      isBlocked = parts[1] == "B";
    }
  }
};

void Miss(const Lease<Character>& sender, Character& target) {
  if (!BattleControl::IsMine(sender, target)) return;
  ApplyBattleLog::Show(target, ApplyBattleLog::LOG_TYPE::MISS, "MISS", sender);
  target.PlaySound("MISS");
}

void ShakeCamera(bool isCritical) {
  const auto& settings = *CameraControl::cameraMovingSettings();
  const auto& shake = isCritical ? settings.critShake : settings.normalShake;
  if (CameraControl::MainCameraSet) CameraControl::MainCameraSet->Shake(shake.duration, shake.power, shake.vivrato);
}

void PlayBlow(const Lease<Character>& sender, const Character& target, const Hit& hit) {
  constexpr float othersVolume = 0.4f;
  const bool hurtsMe = MinoControl::IsMyCharacter(*target.characterData);
  // The name is put together from who is struck and how: a blocked blow against me asks for
  // HURT_BLOCKED, a critical one between others for HIT_CRITICAL. Each combination needs a sound
  // of that name.
  const std::string sound = std::string(hurtsMe ? "HURT" : "HIT") + (hit.isBlocked    ? "_BLOCKED"
                                                                     : hit.isCritical ? "_CRITICAL"
                                                                                      : "");
  Sound::PlayAt(sound, target.moveTrans->Pos(), BattleControl::IsMine(sender, target) ? 1 : othersVolume);
}

// A blow has weight: who strikes stops for a moment, and whoever is struck is pressed flat. They stop, too, but for
// others' blows: a boss among ten heroes would hardly move.
void LetFeel(const Lease<Character>& sender, const Character& target, const Hit& hit) {
  const float stop = hit.isCritical ? 0.12f : 0.06f;
  if (sender && sender->animator) sender->animator->Pause(stop);
  if (!target.animator) return;
  if (BattleControl::IsMine(sender, target)) target.animator->Pause(stop);
  target.animator->Add(target.characterData->type == SIMULATE_TYPE::BOSS ? "shaken" : "struck");
}

// Applies a single hit by its sign: 0 is a miss, less is harm, more is healing. The target must
// still be there on entry, which StrikeAll checks; the sender may be none.
void Strike(Record& player, const Lease<Character>& sender, const Lease<Character>& target, const Hit& hit) {
  // Held apart from the target, because RemoveHP may end with the target gone.
  const Ptr<CharacterData> data = target->characterData;
  // A miss counts as striking, too; healing does not, and so leaves the sender's last struck foe
  // unchanged.
  if (sender && sender->characterData && hit.amount <= 0) {
    sender->characterData->struck = data->GetHandle();
    sender->characterData->struckAt = TimeControl::ServerUTCTime();
  }
  if (hit.amount == 0) return Miss(sender, *target);
  if (hit.amount < 0) {
    PlayBlow(sender, *target, hit);
    LetFeel(sender, *target, hit);
    if (hit.isCritical) target->PlayParticle("CRIT");
    if (SettingValues::CameraShake() && MinoControl::IsMyCharacter(sender)) ShakeCamera(hit.isCritical);
    const int most = std::numeric_limits<int>::max();
    // The lowest int can't be negated within int, so −2147483648 becomes 2147483647; other amounts
    // just lose their minus.
    BattleControl::RemoveHP(sender, target, hit.amount < -most ? most : -hit.amount, hit.isCritical, hit.isBlocked);
    // This stays with the player, so later hits that it plays find "HIT" there unless another
    // skill replaces it.
    if (player.skillEffectParticle.empty()) player.skillEffectParticle = "HIT";
  } else {
    BattleControl::AddHP(sender, target, hit.amount);
  }
  if (!target) return;  // the blow took it away
  if (!player.skillEffectParticle.empty()) target->PlayParticle(player.skillEffectParticle);
  data->Refresh();
}

// They fall one after the other while the list goes on, and may outlive it.
Task<> StrikeAll(Ptr<Record> player, Lease<Character> sender, Lease<Character> target, List<std::string> hits) {
  // The parameters are values, because this coroutine goes on after Hits has returned; a reference
  // to the entry's list could dangle by then.
  for (size_t i = 0; i < hits.size(); ++i) {
    // The first hit falls at once and each further one 0.2 seconds later, so four hits are spread
    // over 0.6 seconds.
    if (i > 0) co_await Delay(HP_INTERVAL);
    // Asked again after every wait, since the target may have left or the list may have become
    // outdated meanwhile. The hits that remain are then dropped.
    if (!target || !target->characterData || IsPast(*player, *target)) co_return;
    // A failure stays within its own hit, and the next ones still fall.
    Quietly("HP", [&] { Strike(*player, sender, target, Hit(hits[i])); });
  }
}

void Hits(Record& player, const RecordItemData& item) {
  if (const auto target = TargetOf(player))
    StrikeAll(&player, player.Sender<Character>(), target, item.GetValue<List<std::string>>());
}

// Sets the life of the record's sender outright, without a number or a reaction. IsPast is asked
// first, as it is before each hit, so that an outdated list doesn't overwrite what is known by
// now.
void TellHealth(Record& player, const RecordItemData& item) {
  const auto sender = player.Sender<Character>();
  if (!sender || !sender->characterData || IsPast(player, *sender)) return;
  sender->characterData->healthToldBy = player.number;
  BattleControl::SetHP({}, sender, item.GetValue());
}

// Makes a handler that changes the points of the record's sender, not of its target. The function
// is a template argument because the lambda is one itself and so can't capture it.
template <void (*apply)(const Lease<Character>&, int)> constexpr Record::Apply Points =
    Of<[](Character& sender, const RecordItemData& item) { apply(&sender, item.GetValue()); }>;

}

void BattleControl::RegisterRecords() {
  Record::Register("US", &UseSkill);  // the sender uses the skill `sub`; the rest of the list is what comes of it
  Record::Register("CAST_SKILL", Of<Cast>);
  Record::Register("AS", &ApplyOnGround);  // one that lies on the ground, the sender, takes effect
  Record::Register("SKILL_S", [](Record& player, const RecordItemData&) {
    if (const auto sender = player.Sender<Character>()) SkillControl::SetSpotSkill(sender->moveTrans, player.targetID);
  });
  Record::Register("NESC", &RefuseForCost);  // I lack what the skill `sub` costs

  // "HP" brings a list of changes for the target, whereas "FHP" brings the life that the sender
  // now has.
  Record::Register("HP", &Hits);
  Record::Register("FHP", &TellHealth);
  Record::Register("ADD_HP", Points<[](Target who, int value) { AddHP({}, who, value); }>);
  Record::Register("REMOVE_HP", Points<[](Target who, int value) { RemoveHP({}, who, value, false, false); }>);
  Record::Register("FMP", Points<[](Target who, int value) { SetMP(who, value); }>);
  Record::Register("ADD_MP", Points<[](Target who, int value) { AddMP({}, who, value); }>);
  Record::Register("REMOVE_MP", Points<[](Target who, int value) { RemoveMP({}, who, value); }>);

  Record::Register("DROP", Of<[](Character& sender, const RecordItemData& item) {
                     // The loot flies to my hero, so without one neither the drop nor its message
                     // appears.
                     if (const auto& me = MinoControl::MyMino())
                       DropItem::Create(&sender, Lease<Object>(me->moveTrans), item.sub, item.GetValue(), 0.3f);
                   }>);

  Record::Register("BOSS_RANK", [](Record&, const RecordItemData& item) { SetBossRank(item.GetValue<DamageRank>()); });
  Record::Register("STATUE_RANK",
                   [](Record&, const RecordItemData& item) { SetStatueRank(item.GetValue<DamageRank>()); });
  Record::Register("PVP_TIME", [](Record&, const RecordItemData& item) { PVPEndTime = item.GetValue<int64_t>("end"); });
}
