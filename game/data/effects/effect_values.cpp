/*
 * Keeps effects by stat and composes each stat into a cached value. Adding, removing and replacing
 * edit effectDataDic alone; the composed values follow at Refresh, so a caller with several
 * changes can pass false for refresh until the last one. Reads use the cached value and compose a
 * single stat again once its limit has passed. The overloads without a set work on mine: before
 * Begin their reads give 0, but changing or refreshing needs the set that Begin makes.
 */
#include "game/data/effects/effect_values.h"

#include "game/data/effects/effect_data.h"
#include "game/data/effects/effect_value.h"
#include "lib/core/model_control.h"
#include "lib/core/time_control.h"

namespace {

using Applied = EffectValueSetData::AppliedEffectValueData;

constinit EffectValues::Set mine;

// Halves go to the even number in the default rounding mode: 2.5 gives 2 and 3.5 gives 4. The
// range test is negated as a whole so that NaN, which fails every comparison, throws as well.
int Rounded(float value) {
  const double whole = std::nearbyint(value);
  if (!(whole >= INT32_MIN && whole <= INT32_MAX)) throw Error("no whole number: " + NumberText(value));
  return static_cast<int>(whole);
}

// The three methods read the same value differently: 0.2 multiplies by 0.2 as MUL, by 1.2 as OPMUL
// and by 0.8 as OMMUL. The floor at 0 keeps a reduction above 1 from turning the stat negative.
// Other methods leave the factor alone.
void Multiply(float& mul, const EffectValueData& effect) {
  if (effect.method == EFFECT_METHOD::MUL) mul *= effect.value;
  if (effect.method == EFFECT_METHOD::OPMUL) mul *= 1 + effect.value;
  if (effect.method == EFFECT_METHOD::OMMUL) mul *= std::max(1 - effect.value, 0.0f);
}

}

void EffectValues::Begin() {
  mine = Make<EffectValueSetData>();
  ModelControl::Regist("EffectValueSetData", mine);
}
const EffectValues::Set& EffectValues::MyEffectValueSetData() { return mine; }

// ---------------------------------------------------------------- composing

void EffectValues::Refresh(EffectValueSetData& set, const std::string& type) {
  auto* effects = set.effectDataDic.Find(type);
  // A stat without an entry keeps whatever is cached for it.
  if (!effects) return;
  const int64_t now = TimeControl::ServerUTCTime();
  Applied stat{.mul = 1};
  for (const EffectValueData& effect : *effects)
    if (effect.method == EFFECT_METHOD::ORI) stat.ori += effect.value;  // whatever its times
  // Ended effects leave the set for good, not just this result. One whose end equals now still
  // counts.
  std::erase_if(*effects, [&](const EffectValueData& effect) { return effect.end != 0 && effect.end < now; });

  // Keeps the earliest time that is not 0: after 5000, a 3000 replaces it and an 8000 does not.
  auto changesAt = [&](int64_t time) {
    if (time != 0 && (stat.limit == 0 || time < stat.limit)) stat.limit = time;
  };
  for (const EffectValueData& effect : *effects) {
    // An effect yet to start adds nothing, but its start is a moment at which the cached value
    // goes stale.
    if (effect.start > now) {
      changesAt(effect.start);
      continue;
    }
    if (effect.start != 0) changesAt(effect.end);
    if (effect.method == EFFECT_METHOD::ADD) stat.add += effect.value;
    Multiply(stat.mul, effect);
  }
  // Additions are not multiplied. ORI 100, ADD 10, OPMUL 0.2 and OPMUL 0.5 give a factor of 1.2 *
  // 1.5 = 1.8 and a value of 10 + 180 = 190.
  stat.value = stat.add + stat.ori * stat.mul;
  set.originalDic[type] = stat.ori;
  set.appliedDic[type] = stat;
}

void EffectValues::Refresh(EffectValueSetData& set) {
  // Cleared first, so stats that are no longer in effectDataDic and values put in by
  // SetAppliedEffectValue do not linger.
  set.originalDic.clear();
  set.appliedDic.clear();
  for (auto& [type, effects] : set.effectDataDic) Refresh(set, type);
  // Comes after the loop, so that listeners find every stat composed.
  set.Refresh();
}

float EffectValues::GetAppliedValue(const Set& set, const std::string& type) {
  const Applied* stat = set ? set->appliedDic.Find(type) : nullptr;
  if (!stat) return 0;
  if (stat->limit == 0 || stat->limit >= TimeControl::ServerUTCTime()) return stat->value;
  // A read can thus change the set: it drops ended effects of this stat and caches a new value and
  // limit, without telling anyone.
  Refresh(*set, type);
  return set->appliedDic.At(type).value;
}
float EffectValues::GetOriginalValue(const Set& set, const std::string& type) {
  const float* value = set ? set->originalDic.Find(type) : nullptr;
  return value ? *value : 0;
}
int EffectValues::GetAppliedValueToInt(const Set& set, const std::string& type) {
  return Rounded(GetAppliedValue(set, type));
}
int EffectValues::GetOriginalValueToInt(const Set& set, const std::string& type) {
  return Rounded(GetOriginalValue(set, type));
}

// Computes what the effects of one stat add on top of another stat's original value. MUL is a
// share here, not a factor: ADD 5 and MUL 0.1 with an original of 200 give 5 + 20 = 25. Other
// methods are left out.
float EffectValues::GetAppliedDeltaValue(const std::string& type, const std::string& refType) {
  const auto* effects = mine ? mine->effectDataDic.Find(type) : nullptr;
  if (!effects) return 0;
  const int64_t now = TimeControl::ServerUTCTime();
  float sum = 0;
  for (const EffectValueData& effect : *effects) {
    // Effects outside their times are skipped but stay in the set; the cached values are not used
    // for this stat.
    if (effect.start > now || (effect.end != 0 && effect.end < now)) continue;
    if (effect.method == EFFECT_METHOD::ADD) sum += effect.value;
    if (effect.method == EFFECT_METHOD::MUL) sum += effect.value * GetOriginalValue(refType);
  }
  return sum;
}

// ---------------------------------------------------------------- changing

void EffectValues::AddEffectValue(EffectValueSetData& set, const EffectDataMap& map, bool refresh) {
  for (auto& [type, effects] : map) {
    // Appended without a look for duplicates, so adding the same source twice counts it twice;
    // SetEffectValue removes it first.
    auto& all = set.effectDataDic[type];
    all.insert(all.end(), effects.begin(), effects.end());
  }
  if (refresh) Refresh(set);
}
void EffectValues::AddEffectValue(EffectValueSetData& set, const std::string& source, const Texts& effects,
                                  bool refresh) {
  // All texts are parsed before the set is touched, so a broken one throws and adds none of them.
  AddEffectValue(set, ParseData(source, effects), refresh);
}
void EffectValues::AddEffectValue(EffectValueSetData& set, const IEffectValue& from, bool refresh) {
  AddEffectValue(set, from.GetEffectDataMap(), refresh);
}

void EffectValues::RemoveEffectValue(EffectValueSetData& set, const std::string& source, bool refresh) {
  // Searches every stat, since one source can feed several. An emptied list keeps its key, so the
  // next Refresh composes that stat as 0.
  for (auto& [type, effects] : set.effectDataDic)
    std::erase_if(effects, [&](const EffectValueData& effect) { return effect.src == source; });
  if (refresh) Refresh(set);
}

void EffectValues::SetEffectValue(EffectValueSetData& set, const std::string& source, const EffectDataMap& map,
                                  bool refresh) {
  // Removed without a refresh, so listeners are not told of the state in between. The new entries
  // must carry this source as their src, or the next replacement will not find them and they pile
  // up.
  RemoveEffectValue(set, source, false);
  AddEffectValue(set, map, refresh);
}
void EffectValues::SetEffectValue(EffectValueSetData& set, const std::string& source, const Texts& effects,
                                  bool refresh) {
  RemoveEffectValue(set, source, false);  // a broken text leaves the source empty
  AddEffectValue(set, source, effects, refresh);
}
void EffectValues::SetEffectValue(EffectValueSetData& set, const IEffectValue& from, bool refresh) {
  RemoveEffectValue(set, from.GetEffectValueSource(), false);
  AddEffectValue(set, from, refresh);
}

// An existing entry keeps its limit, so the value put in here also gives way when that time passes
// and the stat is read. A new entry has no limit.
void EffectValues::SetAppliedEffectValue(EffectValueSetData& set, const std::string& effectKey, float value) {
  if (Applied* stat = set.appliedDic.Find(effectKey))
    stat->value = value;
  else
    set.appliedDic[effectKey] = {.mul = 1, .value = value};
}

// ---------------------------------------------------------------- my own set

float EffectValues::GetAppliedValue(const std::string& type) { return GetAppliedValue(mine, type); }
float EffectValues::GetOriginalValue(const std::string& type) { return GetOriginalValue(mine, type); }
int EffectValues::GetAppliedValueToInt(const std::string& type) { return GetAppliedValueToInt(mine, type); }
int EffectValues::GetOriginalValueToInt(const std::string& type) { return GetOriginalValueToInt(mine, type); }
void EffectValues::Refresh() { Refresh(*mine); }
void EffectValues::Refresh(const std::string& type) { Refresh(*mine, type); }
void EffectValues::AddEffectValue(const EffectDataMap& map, bool refresh) { AddEffectValue(*mine, map, refresh); }
void EffectValues::AddEffectValue(const IEffectValue& from, bool refresh) { AddEffectValue(*mine, from, refresh); }
void EffectValues::AddEffectValue(const std::string& source, const std::string& effectString, bool refresh) {
  AddEffectValue(*mine, source, Texts{effectString}, refresh);
}
void EffectValues::RemoveEffectValue(const std::string& source, bool refresh) {
  RemoveEffectValue(*mine, source, refresh);
}
void EffectValues::SetEffectValue(const IEffectValue& from, bool refresh) { SetEffectValue(*mine, from, refresh); }
