/*
 * Turns records from the server into acts of the characters in this place.
 * RegisterCharacterRecords enters a handler under each record's name and has to run before the
 * first such record arrives. Handlers wrapped in `Of` work on the sending character; those that
 * need the record's target, number or age take the whole record instead. Walks either start now
 * through SetPath or are caught up with from a past moment through CatchUp. Since records can
 * arrive late, FollowServer compares server times and Die asks IsPast before acting.
 */
#include "game/character/records.h"

#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/simulation/ai.h"
#include "game/character/simulation/simulate_control.h"
#include "game/character/states/exploration_state_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/net/records/publish_player.h"
#include "lib/presentation/presentation_control.h"

namespace {

using Floats = List<float>;

// Needs both numbers: [3, 7] becomes (3, 0, 7).
Vec3 OnGround(const Floats& xz) { return {xz[0], 0, xz[1]}; }

// What is told now counts: who wakes a phone hears minutes at once, and a glide from one of them would lead back.
void SetPath(Character& sender, const RecordItemData& item) {
  sender.EndCorrection();
  sender.characterData->SetPath(MUtilEngine::ToVectorListWithoutY(item.GetValue<Floats>()));
}
void CatchUp(Character& sender, const RecordItemData& item, List<Vec3> path) {  // "s": where it began, "t": when
  sender.EndCorrection();
  // MakeMover gives some types no mover; for such a character the path is ignored.
  if (auto& mover = sender.characterData->ai)
    mover->SetPathSync(item.GetValue<Floats>("s"), item.GetValue<int64_t>("t"), std::move(path));
}
void FollowServer(Character& sender, const RecordItemData& item) {
  int64_t begun = 0;
  if (!item.TryGetValue("t", begun)) return SetPath(sender, item);  // whatever was tapped: it knows the way
  constexpr float same = 0.5f;
  constexpr int64_t unseen = 500;  // ms: my hero would jump at each walk
  auto path = MUtilEngine::ToVectorListWithoutY(item.GetValue<Floats>());
  // Only my own character, and only while a tapped goal is set, can turn a path down.
  const bool isTapped = MinoControl::goal && MinoControl::IsMyCharacter(*sender.characterData);
  // With the goal at (10, 4), a path ending at (10, 4.3) is followed, while one ending at (12, 4)
  // is dropped. An empty path has no end to compare and passes.
  if (isTapped && !path.empty() && SimulateControl::DistanceXZ(path.back(), *MinoControl::goal) > same)
    return;  // it hadn't heard of the tap yet
  int64_t& busy = sender.characterData->actionTime;
  // Can only shorten the action: 9000 with a walk begun at 8600 becomes 8600, while 8000 stays. It
  // follows the test above, so a dropped path leaves the action alone.
  busy = std::min(busy, begun);  // his blow was over by then
  // A walk begun 400 ms ago starts from now; one begun 900 ms ago is caught up with from where it
  // began.
  if (TimeControl::ServerUTCTime() - begun <= unseen) return SetPath(sender, item);
  CatchUp(sender, item, std::move(path));
}
void SetPathSync(Character& sender, const RecordItemData& item) {
  List<Floats> path;
  // Without a readable list of points the character is left as it is.
  if (item.TryGetValue("value", path)) CatchUp(sender, item, MUtilEngine::ToVectorXZList(path));
}
void WarpAndGo(Character& sender, const RecordItemData& item) {
  const auto path = MUtilEngine::ToVectorXZList(item.GetValue<List<Floats>>());
  // Needs at least one point. The warp comes first, so that the walk starts from there.
  sender.Warp(path[0]);
  sender.characterData->SetPath(path);
}

void Look(CommandRecordPlayer& player, const RecordItemData&) {
  const auto sender = player.Sender<Character>(), target = PlaceControl::GetCharacter(player.targetID);
  if (!sender || !target) return;
  sender->LookAt(Lease<Object>(target->moveTrans));
  // Only my own character's look moves the player's aim, and AimAt still leaves a chosen foe who
  // is near.
  if (MinoControl::IsMyCharacter(sender)) TargetControl::AimAt(target);
}

void Die(CommandRecordPlayer& player, const RecordItemData&) {
  const auto sender = player.Sender<Character>();
  if (!sender || !sender->characterData) {
    // No actor stands here to fall, so the death is only noted for the spot, unless the record is
    // from before. IsPast can't be asked in this case, as it reads characterData.
    if (!player.IsFromBefore()) SpotControl::AddDeadSpot(player.senderID);
  } else if (!IsPast(player, *sender)) {  // else risen long since
    sender->Death();
  }
}
void Revive(Character& sender) {
  // Leaving DEAD is what lets IsFoe count this character again.
  sender.characterData->State().SetState(SIMULATE_STATE::NONE);
  sender.PlayAnimation(IAnimationMoveable::IDLE);
  ExplorationStateControl::DeleteStateType(*sender.characterData, "DEAD");
}

void SetStat(Character& sender, const RecordItemData& item) {
  // My character is left out: MakePlayerMover gives it the set from EffectValues, not one that is
  // filled from this record.
  if (!MinoControl::IsMyCharacter(*sender.characterData))
    EffectValueControl::SetAppliedEffectValue(*sender.characterData->effectValueSetData, item.sub,
                                              item.GetValue<float>("v"));
}

void SetLayer(Character& sender, const RecordItemData& item) {
  SimulateControl::ResetSimulateData(sender.characterData->id, *sender.characterData, item.sub);
}

void SetState(Character& sender, const RecordItemData& item) {
  int64_t end = 0;
  // The result isn't needed: without "end" the 0 from above stays and is passed on.
  item.TryGetValue("end", end);
  const bool holds = ExplorationStateControl::SetState(*sender.characterData, item.sub, end);
  if (holds && item.sub == ExplorationStateControl::STUN) sender.Stun();  // each time, also when it is prolonged
}

void ShowEffect(Character& sender, const RecordItemData& item) {
  // `sub` names the prefab: "Spark" would load "Prefab/Particle/Spark". If none can be made,
  // nothing is shown.
  if (auto effect = AutoRecycleParticle::Create("Prefab/Particle/" + item.sub)) effect->SetPosition(sender.moveTrans);
}

void PlayGesture(const JsonMessage& message) {  // "COLLECT"; "COLLECT:2" leaves more urgent ones alone
  const auto actor = PlaceControl::GetCharacter(message.GetHeader("id"));
  const auto gesture = message.BodyText("d");
  if (!actor || !gesture) return;
  // "COLLECT" gives one part and plays unconditionally; "COLLECT:2" gives two, and the 2 goes
  // along as the urgency.
  const auto parts = Split(*gesture, ':');
  if (parts.size() == 1)
    actor->PlayAnimation(*gesture);
  else
    actor->PlayAnimation(std::string(parts[0]), ParseNumber<int>(parts[1]));
}

// Makes a handler out of a function without arguments, which is called only if the record's sender
// is my character; level changes of others end here.
template <void (*apply)()> void OfMine(CommandRecordPlayer& player, const RecordItemData&) {
  if (MinoControl::IsMyCharacter(player.Sender<Character>())) apply();
}

}

bool IsPast(const CommandRecordPlayer& player, const Character& struck) {
  const CharacterData& data = *struck.characterData;
  // With health last told by record 40, number 39 is past and 40 itself isn't. For others, a
  // record from before is past whatever its number; for mine the number alone decides.
  return player.number < data.healthToldBy || (!data.IsMine() && player.IsFromBefore());
}

void RegisterCharacterRecords() {
  using Record = CommandRecordPlayer;
  // Walks, to the points in `value`: of others (M), or of whoever it is, from `s` since `t` (MN, MP), or at once from
  // the first point on (MF).
  Record::Register("M", Of<[](Character& sender, const RecordItemData& item) {
                     // My own character ignores this one and takes its walks from the records
                     // below.
                     if (!MinoControl::IsMyCharacter(*sender.characterData)) SetPath(sender, item);
                   }>);
  Record::Register("MN", Of<FollowServer>);
  Record::Register("MF", Of<WarpAndGo>);
  Record::Register("MP", Of<SetPathSync>);
  Record::Register("STOP", Of<[](Character& sender, const RecordItemData&) { sender.Stop(); }>);
  Record::Register("DASH", Of<[](Character& sender, const RecordItemData& item) {
                     sender.StopWithCorrection(OnGround(item.GetValue<Floats>()));
                   }>);
  Record::Register("LOOK", &Look);
  Record::Register("SET_LAYER", Of<SetLayer>);
  Record::Register("AE", Of<SetStat>);
  Record::Register("EFFECT", Of<ShowEffect>);
  Record::Register("STATE", Of<SetState>);
  Record::Register("STATE_DEL", Of<[](Character& sender, const RecordItemData& item) {
                     ExplorationStateControl::DeleteState(*sender.characterData, item.sub);
                   }>);
  Record::Register("LEVEL_UP", OfMine<MinoControl::LevelUp>);
  Record::Register("LEVEL_DOWN", OfMine<MinoControl::LevelDown>);
  Record::Register("DEAD", &Die);
  Record::Register("RIVIVAL", Of<[](Character& sender, const RecordItemData&) { Revive(sender); }>);
  Record::Register("REVIVAL_DIRECT", Of<[](Character& sender, const RecordItemData&) {
                     // The actor is shown first, so that the effect and the idle animation have
                     // somebody visible to play on.
                     sender.Appear();
                     PresentationControl::PlayWorldObject("teleport_down", sender.characterData->id);
                     Revive(sender);
                   }>);
  // Gestures arrive as a published message, not as a command record, so PlayGesture looks up the
  // actor by the "id" header itself.
  PublishRecordPlayer::Register("ANIM", &PlayGesture);
}
