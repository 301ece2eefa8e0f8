/*
 * Holds the rules that avatars and pets share: finding and ranking owned records, testing a merge,
 * spreading draw odds and asking the server. Kind supplies the collection, the cost tables and the
 * names, and the two instantiations at the end create the code for both. Init ties changes of the
 * collection to a rebuild of the stats it gives. The requests don't edit the records here; their
 * answers go to the caller's reply.
 */
#include "game/companions/companions.h"

#include "game/character/stats/effect_value_build_control.h"
#include "game/companions/gains.h"
#include "game/data/records/companion_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/grade.h"
#include "game/economy/summon/odds_control.h"
#include "lib/core/util/number_text.h"
#include "lib/net/answer.h"

void Avatars::Rebuild() { EffectValueBuildControl::BuildAvatarSetAndEquipEffect(true, true); }
void Pets::Rebuild() { EffectValueBuildControl::BuildPetSetAndEquipEffect(true, true); }

namespace {

// One function for each Kind, with a fixed address, so Dispose can name the very handler that Init
// subscribed. Two separate lambdas wouldn't match.
template <class Kind> void OnChange(RefreshableData<>&, const Events&) { Kind::Rebuild(); }

}

template <class Kind> void CompanionControl<Kind>::Init() { Kind::Set()->SubscribeFirstOnlyOne(&OnChange<Kind>); }
template <class Kind> void CompanionControl<Kind>::Dispose() { Kind::Set()->UnsubscribeFirst(&OnChange<Kind>); }

template <class Kind> auto CompanionControl<Kind>::Find(const std::string& key) -> Ptr<Data> {
  const Ptr<Data>* found = Kind::Set()->data.Find(key);
  return found ? *found : nullptr;
}

template <class Kind> auto CompanionControl<Kind>::First() -> Ptr<Data> {
  const auto& owned = Kind::Set()->data;
  return owned.empty() ? nullptr : (*owned.begin()).second;
}
// Owned keys without a row are left out, because the ranking below reads the row's grade
// unchecked. It looks the row up by data->id, so a record's id must equal its key in the
// dictionary.
template <class Kind> auto CompanionControl<Kind>::GetList() -> List<Ptr<Data>> {
  List<Ptr<Data>> all;
  for (auto& [key, data] : Kind::Set()->data)
    if (Row::GetData(key)) all.push_back(data);
  return Ranked(all, [](const Ptr<Data>& data) { return GradeNamed(Row::GetData(data->id)->grade); });
}

template <class Kind> const List<int>& CompanionControl<Kind>::MergeCosts(const Row& row) {
  // Lives until the program ends, so the reference returned for a grade without costs stays valid.
  static const List<int>& none = *new List<int>;
  const List<int>* costs = Kind::Merges().Find(row.grade);
  return costs ? *costs : none;
}
// The cost at index lv pays for the step to lv + 1. With costs 2, 4, 8 a companion at level 1
// needs 4 copies; at level 3 the list is used up and no number of copies helps.
template <class Kind> bool CompanionControl<Kind>::IsMergeable(const Data& data) {
  const auto row = Row::GetDataWithoutError(data.id);
  if (!row) return false;
  const List<int>& costs = MergeCosts(*row);
  // Raised to 0 before the cast, since a negative level would turn into a huge index.
  const auto level = static_cast<size_t>(std::max(data.lv, 0));
  return level < costs.size() && data.count >= costs[level];
}

// A result without a colon is a companion's key and keeps its chance. Otherwise the second part is
// a grade, whose chance is split evenly: 12 per cent over 4 rows gives 3 each. Sums are used
// because a key can be reached both ways.
template <class Kind> Dict<std::string, float> CompanionControl<Kind>::GetGachaStatistics(const std::string& gachaKey) {
  Dict<std::string, float> chances;
  for (auto& [result, percent] : OddsControl::GetPercent(gachaKey)) {
    const auto parts = Split(result, ':');
    if (parts.size() < 2) {
      chances[result] += percent;
      continue;
    }
    const std::string_view grade = parts[1];  // all of a grade share it
    Keys keys;
    for (auto [key, row] : Row::dataDic)
      if (row->grade == grade) keys.push_back(key);
    // A grade without rows adds nothing, and the division isn't reached with a size of 0.
    for (auto& key : keys) chances[key] += percent / static_cast<float>(keys.size());
  }
  return chances;
}

// Must run after the draw has been added to the collection. The first copy is the companion
// itself, so three of a new one leave level 0 and count 2; had it been owned before, the count
// would be higher. Tallying first means duplicates are told once.
template <class Kind> void CompanionControl<Kind>::CheckNew(const Keys& drawn) {
  Dict<std::string, int> times;
  for (auto& key : drawn) ++times[key];
  for (auto& [key, count] : times) {
    const Ptr<Data> mine = Find(key);
    const auto row = Row::GetDataWithoutError(key);
    if (!mine || mine->lv != 0 || mine->count != count - 1 || !row || row->keep.empty()) continue;
    AnnounceGain(std::string(Kind::word) + "_KEEP_EFFECT_GET", row->keep[0]);
  }
}

template <class Kind> void CompanionControl<Kind>::Wear(const std::string& key, Reply reply) {
  Ask(Address(Kind::wear), key)->Send(std::move(reply));
}
template <class Kind> void CompanionControl<Kind>::SetFix(const std::string& key, Reply reply) {
  using Maybe = std::optional<std::string>;
  // An empty key is sent as a missing value, not as an empty string.
  Ask(Address("SetFix"), key.empty() ? Maybe() : Maybe(key))->Send(std::move(reply));
}
template <class Kind> void CompanionControl<Kind>::Merge(const std::string& key, Reply reply) {
  Ask(Address("Merge"), key)->Send([reply](JSONResponse& answer) {
    // Stats are rebuilt before the reply, so whatever the caller redraws there shows the new ones.
    // A failed answer skips this but still reaches the caller.
    if (answer.IsSuccess()) Kind::Rebuild();
    reply(answer);
  });
}
template <class Kind>
void CompanionControl<Kind>::Exchange(const std::string& key, const std::string& item, int count, Reply reply) {
  Ask(Address("Exchange"), key, item, count)->Send(std::move(reply));
}
template <class Kind> void CompanionControl<Kind>::SoulOpen(const std::string& key, const std::string& soul,
                                                            const std::string& costType, Reply reply) {
  Ask(Address("SoulOpen"), key, soul, costType)->Send(std::move(reply));
}

// The bodies are in this file, so another kind needs its own line here or its calls won't link.
template class CompanionControl<Avatars>;
template class CompanionControl<Pets>;
