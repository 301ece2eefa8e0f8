/*
 * Puts timed states on characters, prolongs them and takes them away. The stateMap is kept for
 * every character, while effect values are changed only for my own. Adding and removing raise a
 * refresh event, prolonging doesn't. CheckAndEndState removes what has run out, but IsState
 * compares the time itself and so doesn't depend on that having happened yet.
 */
#include "game/character/states/exploration_state_control.h"

#include "game/data/data_control.h"
#include "game/data/effects/effect_rows.h"
#include "game/data/effects/effect_source.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/core/time_control.h"
#include "lib/core/util/transform.h"

namespace {

// Names the source of a state's effects. SetEffect and DeleteState must build the same name, or
// the effects would outlast the state.
std::string SourceOf(const std::string& stateKey) { return EffectSources::STATE_SOURCE + stateKey; }
// Strictly later than the end: with an end of 1000, at 1000 IsState already says no, but the state
// is removed only from 1001 on.
bool IsOver(const StateData& state) { return state.end != 0 && state.end < TimeControl::ServerUTCTime(); }

bool IsHarm(const std::string& stateKey) {
  const auto row = StateAssetData::GetDataWithoutError(stateKey);
  return row && row->type == ExplorationStateControl::NEGATIVE;
}
bool IsHarmed(const CharacterData& data) {
  return std::ranges::any_of(data.stateMap, [](auto& state) { return IsHarm(state.first); });
}

struct PassingHarm {  // does not count as lost power
  explicit PassingHarm(bool isHarm) { ExplorationStateControl::IsHarmPassing = isHarm; }
  ~PassingHarm() { ExplorationStateControl::IsHarmPassing = false; }
};

}

constinit bool ExplorationStateControl::IsHarmPassing = false;

bool ExplorationStateControl::SetState(CharacterData& data, const std::string& key, int64_t end) {
  if (end != 0 && TimeControl::ServerUTCTime() >= end) return false;
  if (StateData* held = data.stateMap.Find(key)) {
    // Only the end is replaced, be it later or earlier. The effects are in force already and
    // aren't set again.
    held->end = end;
    return true;
  }
  data.stateMap[key] = {.end = end};
  // Before the refresh, so that whoever hears of the state finds its effects in place.
  if (data.IsMine()) SetEffect(data, key, true);
  data.Refresh({REFRESH_TYPE::ADD, "stateMap", key, EventObject::Of(data.stateMap.At(key))});
  return true;
}

void ExplorationStateControl::DeleteState(CharacterData& data, const std::string& key) {
  // Removed first, so that IsHarmed below sees only what remains. Of two harms, ending the first
  // raises IsHarmPassing and ending the second doesn't.
  data.stateMap.Remove(key);
  if (data.IsMine()) {
    const PassingHarm unchecked(IsHarm(key) && IsHarmed(data));  // the last one's end shows what came meanwhile
    EffectValues::RemoveEffectValue(*data.effectValueSetData, SourceOf(key), true);
  }
  data.Refresh({REFRESH_TYPE::REMOVE, "stateMap", key});
}

void ExplorationStateControl::DeleteStateType(CharacterData& data, const std::string& type) {
  for (auto& key : data.stateMap.Keys()) {
    auto row = StateAssetData::GetDataWithoutError(key);
    // A state without a row has no list of occasions and stays.
    if (!row) continue;
    const auto& occasions = row->removeTypeList;
    if (std::find(occasions.begin(), occasions.end(), type) != occasions.end()) DeleteState(data, key);
  }
}

void ExplorationStateControl::CheckAndEndState(CharacterData& data) {
  List<std::string> over;  // its own list: what ends a state may come here again
  for (auto& [key, state] : data.stateMap)
    if (IsOver(state)) over.push_back(key);
  for (auto& key : over) DeleteState(data, key);
}

void ExplorationStateControl::SetEffect(CharacterData& data, const std::string& key, bool isRefresh) {
  const auto row = StateAssetData::GetDataWithoutError(key);
  EffectRows effects(SourceOf(key));
  if (row) effects.AddSetEffects(row->abilityList);
  // A state without a row or abilities has nothing to set.
  if (effects.map.empty()) return;
  const PassingHarm unchecked(IsHarm(key));
  EffectValues::SetEffectValue(*data.effectValueSetData, effects.source, effects.map, isRefresh);
}

// Also finds a state that has run out but isn't removed yet; IsState is the one that checks the
// time. The pointer leads into the stateMap and is good only while the state stays there.
const StateData* ExplorationStateControl::GetState(const CharacterData& data, const std::string& key) {
  return data.stateMap.Find(key);
}
bool ExplorationStateControl::IsState(const CharacterData& data, const std::string& key) {
  const StateData* state = GetState(data, key);
  return state && (state->end == 0 || state->end > TimeControl::ServerUTCTime());
}
bool ExplorationStateControl::IsState(const std::string& key) {
  return IsState(*DataControl::MyMinoData->characterData, key);
}

void ExplorationStateControl::SetAbilityUI(const Ptr<StateAssetData>&, const Ref<Object>& container) {
  MUtilTransform::RecycleAllChildTransform(container);
}
