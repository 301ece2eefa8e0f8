/*
 * Draws companions by weighted odds and writes them into the player's sets. Draw gathers the rows
 * of one odds type, counts each draw towards the guaranteed one, lets DrawOne pick a key and has
 * Own store it. The count is saved under a counter's name and carries over to later calls. One
 * record at the end lists what was drawn.
 */
#include "server/economy/draws.h"

#include "game/data/records/companion_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_texts.h"
#include "game/data/sheets/grade.h"
#include "lib/core/util/number_text.h"
#include "server/economy/odds.h"
#include "server/happened.h"
#include "server/social/chat.h"
#include "server/world.h"

namespace server {

namespace {

struct Companion {
  std::string key, grade;
};
using Companions = M::List<Companion>;
using Odds = M::List<M::Ptr<OddsAssetData>>;

template <class Row> Companions All(const World& world) {
  Companions all;
  for (auto& row : world.sheets.All<Row>()) all.push_back({row->key, row->grade});
  return all;
}

// A result with a colon is any companion of the grade behind it.
std::string GradeOf(const std::string& result, const Companions& all) {
  // "x:LEGEND" gives "LEGEND" without a search; a plain key must belong to a known companion, or
  // this throws.
  if (const size_t colon = result.find(':'); colon != result.npos) return result.substr(colon + 1);
  for (auto& one : all)
    if (one.key == result) return one.grade;
  throw M::Error("nobody to draw: " + result);
}

// What is promised for so many draws: a legend or better, where there are some.
Odds OnlyTheBest(const Odds& odds, const Companions& all) {
  const auto height = [&](auto& row) {
    // A grade whose name isn't in GRADE counts as COMMON.
    return M::ValueNamed<GRADE>(GradeOf(row->result, all)).value_or(GRADE::COMMON);
  };
  GRADE best = GRADE::COMMON;
  for (auto& row : odds) best = std::max(best, height(row));
  Odds found;
  // The bar is LEGEND, or the best grade there is if that is lower, so something is left whenever
  // odds has rows. This relies on GRADE running from low to high.
  for (auto& row : odds)
    if (height(row) >= std::min(best, GRADE::LEGEND)) found.push_back(row);
  return found;
}

std::string DrawOne(World& world, const Odds& odds, const Companions& all) {
  M::List<int> weights;
  // One weight for each row in the same order, so the place drawn is also the row's index.
  for (auto& row : odds) weights.push_back(row->frequency);
  const std::string& result = odds[DrawPlace(world.luck, weights)]->result;
  if (result.find(':') == result.npos) return result;
  M::List<std::string> alike;
  for (auto& one : all)
    if (one.grade == GradeOf(result, all)) alike.push_back(one.key);
  if (alike.empty()) throw M::Error("nothing to draw");
  // A result that names a grade takes one more number from world.luck than a plain key does, which
  // matters when draws are named beforehand. Everybody of that grade is equally likely.
  return alike[static_cast<size_t>(world.luck.Whole(static_cast<int>(alike.size())))];
}

// The first copy leaves count as Make set it, and each further one adds 1. The whole entry is
// written back, not just the count.
template <class Set, class One>  // of avatars, of pets
void Own(Changes& changes, M::Dict<std::string, M::Ptr<One>> Set::* all, const std::string& key) {
  const auto held = changes.player.Get(all, key);
  const auto one = held ? held : M::Make<One>();
  one->id = key;
  one->count += bool(held);  // a spare copy
  changes.Set(all, key, *one);
}

// The first product with such a reward and a filled ext decides; without one, the odds type is its
// own counter. Odds whose products share an ext therefore share one count.
std::string CounterOf(const World& world, const std::string& odds) {  // the products that draw from it name it
  for (auto& product : world.sheets.All<ShopAssetData>())
    for (auto& reward : product->rewards)
      if (reward.sub == odds && !product->ext.empty()) return product->ext;
  return odds;
}

}

// A pet becomes the preset one only if none is set, as "key,level". Its level is read after Own,
// when even a new pet has an entry. Draw calls Own directly and leaves the preset alone.
void Adopt(Changes& changes, const std::string& pet) {
  Own(changes, &PetSetData::data, pet);
  if (!changes.player.Get(&PresetData::pet).empty()) return;
  const int level = changes.player.Get(&PetSetData::data, pet)->lv;
  changes.Set(&PresetData::pet, pet + "," + std::to_string(level));
}

void Draw(World& world, Changes& changes, std::string_view what, const std::string& oddsType, int64_t times,
          std::string counter) {
  const bool isAvatar = what == drawsAvatars;
  const Companions all = isAvatar ? All<AvatarAssetData>(world) : All<PetAssetData>(world);
  Odds odds;
  for (auto& row : world.sheets.All<OddsAssetData>())
    if (row->type == oddsType) odds.push_back(row);
  const int top = M::ParseNumber<int>(world.sheets.Find<ShareConfigAssetData>("SUMMON_TOP")->value);
  if (counter.empty()) counter = CounterOf(world, oddsType);
  int drawn = changes.player.Get(&LoadData::gacha, counter);
  std::string keys;
  for (; times > 0; --times) {
    // With top 10 and 8 drawn before, three draws count 9, 10 and 1: the second is the guaranteed
    // one, and 1 is saved. A legend that comes by ordinary luck doesn't reset the count.
    const bool isTop = ++drawn >= top;
    if (isTop) drawn = 0;
    const std::string key = DrawOne(world, isTop ? OnlyTheBest(odds, all) : odds, all);
    if (isAvatar)
      Own(changes, &AvatarSetData::data, key);
    else
      Own(changes, &PetSetData::data, key);
    Happened(world, changes, "AVATAR", {{"KEY", key}}, 1);
    const auto avatar = isAvatar ? world.sheets.Find<AvatarAssetData>(key) : nullptr;
    if (avatar && avatar->grade == "LEGEND") Announce(world, changes.player, {{"TYPE", "AVATAR"}, {"KEY", key}});
    // Keys stay in the order drawn, repeats included, such as "a,b,a".
    keys += (keys.empty() ? "" : ",") + key;
  }
  changes.Set(&LoadData::gacha, counter, drawn);
  changes.answer.Record({{"type", what}, {"sub", keys}});
}

}
