// Avatars, pets, weapon looks, artifacts, cards and collections.
#include "game/data/config/companions.h"
#include "game/data/records/companion_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "lib/core/util/number_text.h"
#include "server/economy/goods.h"
#include "server/economy/odds.h"
#include "server/happened.h"
#include "server/requests/request.h"

namespace server {

namespace {

// What the templates below need to know at compile time: the row type, where owned ones are held,
// which preset fields name the worn and the fixed one, and a word. With `_MERGE` or `_EXCHANGE`
// after it, the word names a setting, such as "AVATAR_MERGE"; alone it is the payment that stands
// for copies.
struct Avatars {  // avatars and pets follow one set of rules
  using Row = AvatarAssetData;
  static constexpr auto all = &AvatarSetData::data;
  static constexpr auto worn = &PresetData::ava, fix = &PresetData::fix;
  static constexpr const char* word = "AVATAR";  // pays souls, begins settings
};
struct Pets {
  using Row = PetAssetData;
  static constexpr auto all = &PetSetData::data;
  static constexpr auto worn = &PresetData::pet, fix = &PresetData::petFix;
  static constexpr const char* word = "PET";
};

// Refuses a key the player doesn't own. Callers that change what they get must hand it to
// `changes.Set` afterwards.
template <class Kind> auto Owned(const Request& request, const std::string& key) {
  const auto one = request.player.Get(Kind::all, key);
  return one ? one : throw Refusal{"NOT_FOUND_DATA"};
}
// A key without a row gives an empty grade instead of a refusal. Merge and Exchange look the grade
// up in their settings and refuse if nothing is found there.
template <class Kind> std::string GradeOf(const Request& request, const std::string& key) {
  const auto row = request.world.sheets.Find<typename Kind::Row>(key);
  return row ? row->grade : "";
}
// Checks before it subtracts, so the count can't fall below zero: 3 of 3 leaves 0, 4 of 3 is
// refused. It changes `one` alone; storing that is left to the caller.
template <class One> void TakeCopies(One& one, int count) {
  if (count > one.count) throw Refusal{"NOT_ENOUGH_MATERIAL"};
  one.count -= count;
}

// How a preset notes what is worn: key "a" at level 3 becomes "a,3". The level is part of the
// text, so Merge has to write it anew when the level rises.
std::string Worn(const std::string& key, int level) { return key + "," + std::to_string(level); }

template <class Kind> void SetWorn(Request& request) {  // its key
  const std::string key = request.Text(0);
  // Asking for the level also refuses a key that isn't owned.
  request.changes.Set(Kind::worn, Worn(key, Owned<Kind>(request, key)->lv));
}
template <class Kind> void SetFix(Request& request) {  // an owned one's key, or null: as worn
  const std::string key = request.Text(0);
  if (!request.arguments[0].is_null()) Owned<Kind>(request, key);
  request.changes.Set(Kind::fix, key);
}

// Raises the level by one and pays with copies. The setting lists, for a grade, the price of each
// step: with {2, 4}, going from level 0 to 1 takes 2 copies, from 1 to 2 takes 4, and level 2 is
// the highest.
template <class Kind> void Merge(Request& request) {  // its key
  const std::string key = request.Text(0);
  const auto one = Owned<Kind>(request, key);
  const auto all = request.world.sheets.Share<M::Dict<std::string, M::List<int>>>(std::string(Kind::word) + "_MERGE");
  const M::List<int>* costs = all.Find(GradeOf<Kind>(request, key));
  // This also keeps the index of the next line within the list. A grade without prices counts as
  // fully raised.
  if (!costs || one->lv >= static_cast<int>(costs->size())) throw Refusal{"ALREADY_MAX_LEVEL"};
  TakeCopies(*one, (*costs)[one->lv]);
  // The comma belongs to the comparison: without it, key "1" would match a worn "12,3".
  const bool isWorn = request.player.Get(Kind::worn).starts_with(key + ",");
  ++one->lv;
  request.changes.Set(Kind::all, key, *one);
  // Must follow the increment, or the preset would keep the old level.
  if (isWorn) request.changes.Set(Kind::worn, Worn(key, one->lv));
  Happened(request.world, request.changes, "MERGE", {{"KEY", key}}, 1);
}

template <class Kind> void SoulOpen(Request& request) {  // its key, "3" to "5", what pays
  const std::string key = request.Text(0), soul = request.Text(1), payment = request.Text(2);
  const auto one = Owned<Kind>(request, key);
  const auto row = request.world.sheets.Find<typename Kind::Row>(key);
  // Prices are found in two steps, by soul and then by payment. A missing row, a soul that the row
  // doesn't open or an unknown payment leaves `cost` null, and one refusal covers them.
  const auto* costs = row && row->soulOpen.Has(soul) ? row->soulOpenCost.Find(soul) : nullptr;
  const int* cost = costs ? costs->Find(payment) : nullptr;
  if (!cost) throw Refusal{"WRONG_ARGUMENT"};
  if (std::ranges::count(one->soul, soul) > 0) throw Refusal{"ALREADY_OPEN"};
  // A soul needs a level one below its digit: "3" needs level 2, "5" needs level 4. The digit can
  // be read here because the soul was found in the row above.
  if (one->lv < soul[0] - '0' - 1) throw Refusal{"NOT_READY"};
  // Copies come off the same `one` that gains the soul, so the single Set below stores both. Any
  // other payment goes through Pay as goods.
  if (payment == Kind::word)
    TakeCopies(*one, *cost);
  else
    Pay(request.world, request.changes, {{payment, *cost}});
  one->soul.push_back(soul);
  request.changes.Set(Kind::all, key, *one);
}

template <class Kind> void Exchange(Request& request) {  // its key, for what, how many copies
  const std::string key = request.Text(0), item = request.Text(1);
  const int count = request.Whole(2);
  const auto one = Owned<Kind>(request, key);
  const auto all = request.world.sheets.Share<M::Dict<std::string, M::Dict<std::string, int>>>(std::string(Kind::word) +
                                                                                               "_EXCHANGE");
  // Rates are found by grade, then by the item wanted; a gap in either is refused before copies
  // are taken.
  const auto* rates = all.Find(GradeOf<Kind>(request, key));
  const int* rate = rates ? rates->Find(item) : nullptr;
  if (!rate) throw Refusal{"WRONG_ARGUMENT"};
  TakeCopies(*one, count);
  request.changes.Set(Kind::all, key, *one);
  // Widened before the product: a rate of 3,000 for 1,000,000 copies is 3,000,000,000, more than
  // an int of 32 bits holds.
  Give(request.world, request.changes, Goods{{item, int64_t{*rate} * count}});
}

// ---------------------------------------------------------------- links and weapon looks

void SetLinks(Request& request) {  // the keys of all that lend their strength
  const M::List<std::string> keys = request.Texts(0);
  const auto level = request.world.sheets.Find<MinoAssetData>(std::to_string(request.player.Level()));
  // The row for the player's level says how many links there may be. Without such a row there are
  // none, and only an empty list passes.
  if (static_cast<int>(keys.size()) > (level ? level->link : 0)) throw Refusal{"NOT_ENOUGH_LINK_SLOT"};
  for (auto& key : keys) {
    Owned<Avatars>(request, key);
    // One key may not fill two slots: a, b, a is refused at the first a.
    if (std::count(keys.begin(), keys.end(), key) > 1) throw Refusal{"WRONG_ARGUMENT"};
  }
  request.changes.Set(&AvatarSetData::link, keys);
}

bool HasLook(const Request& request, const std::string& key) {
  return std::ranges::count(request.player.Get(&LoadData::weapon), key) > 0;
}
// Reads argument 0, so it suits only requests that begin with a look's key.
std::string OwnLook(const Request& request) {
  const std::string key = request.Text(0);
  if (!HasLook(request, key)) throw Refusal{"NOT_FOUND_DATA"};
  return key;
}
void OpenLook(Request& request) {  // its key
  const auto row = request.RowOf<WeaponAssetData>(0);
  const std::string& key = row->key;
  // Asked before Pay, so that nobody pays for a look twice and the list holds no key two times.
  if (HasLook(request, key)) throw Refusal{"ALREADY_OPEN"};
  Pay(request.world, request.changes, Goods(row->cost));
  // Looks are kept as one list: it is read, gets the new key at its end and is written back whole.
  auto owned = request.player.Get(&LoadData::weapon);
  owned.push_back(key);
  request.changes.Set(&LoadData::weapon, owned);
}
void WearLook(Request& request) { request.changes.Set(&PresetData::wp, OwnLook(request)); }
void FixLook(Request& request) {  // an owned one's key, or null: as worn
  // Null must not reach OwnLook, which checks ownership; it stores an empty key instead.
  request.changes.Set(&PresetData::wpFix, request.arguments[0].is_null() ? "" : OwnLook(request));
}
void HideWeapon(Request& request) { request.changes.Set(&PresetData::wpHide, request.On(0)); }

// ---------------------------------------------------------------- cards

void TellKills(Request& request) {  // they are counted silently: the pages ask
  // The value stays as it is. Writing it puts it among the changes of this request.
  request.changes.Set(&LoadData::kill, request.player.Get(&LoadData::kill));
}

// Takes kills of the card's own key. PayCopies has the same parameters, so that CompleteCard can
// be given either one at compile time.
void PayKills(Request& request, const IllustrationAssetData& card) {
  const int count = request.player.Get(&LoadData::kill, card.key);
  if (count < card.cost1) throw Refusal{"NOT_ENOUGH_MATERIAL"};
  request.changes.Set(&LoadData::kill, card.key, count - card.cost1);
}
void PayCopies(Request& request, const IllustrationAssetData& card) {
  // A pet's card bears the key of the pet itself, so the copies come from there.
  const auto pet = Owned<Pets>(request, card.key);
  TakeCopies(*pet, card.cost1);
  request.changes.Set(Pets::all, card.key, *pet);
}

// Its key, then 1: kills or copies, 2: a thing. Whoever completes it again keeps the better value.
template <ILLUST_TYPE type, void (*PayCount)(Request&, const IllustrationAssetData&)>
void CompleteCard(Request& request) {
  const auto card = request.RowOf<IllustrationAssetData>(0);
  const int payment = request.Whole(1);
  // Each address serves one type of card. Without this, a pet's card could be sent to the address
  // that takes kills.
  if (card->type != type) throw Refusal{"NOT_FOUND_DATA"};
  // The argument is limited to 1 or 2, so what isn't 1 is 2. Of `cost2` the first entry alone is
  // the price; a card that has none can't be completed this way.
  if (payment == 1)
    PayCount(request, *card);
  else if (!card->cost2.empty())
    Pay(request.world, request.changes, {{(*card->cost2.begin()).first, (*card->cost2.begin()).second}});
  else
    throw Refusal{"WRONG_ARGUMENT"};
  const int value = M::ParseNumber<int>(DrawResult(request.world, "MONSTER_CARD"));
  // The price is gone whatever is drawn: with 7 held, a draw of 4 keeps 7, a draw of 9 replaces
  // it.
  request.changes.Set(&LoadData::core, card->key, std::max(value, request.player.Get(&LoadData::core, card->key)));
}

// ---------------------------------------------------------------- collections

constexpr auto things = &InventoryData::changeableItemDic;

struct Slot {                                                             // in a book
  std::string book, type, id;                                             // of a single thing; a stack's key
  // By kind of slot, then by `id`. Collect and TakeOut change this and write the whole book back.
  M::Dict<std::string, M::Dict<std::string, M::KeyValueData>> collected;  // all that the book holds
};
Slot SlotIn(Request& request) {
  const std::string book = request.Text(0);
  return {book, request.Text(1), request.Text(2), request.player.Get(&LoadData::collect, book)};
}

// Moves one thing from the bag into a book. A single thing is named by its id and kept with its
// own values; of a stack, named by its key, one piece is paid.
void Collect(Request& request) {  // a book, a kind of slot, and what goes in
  Slot slot = SlotIn(request);
  const auto books = request.world.sheets.Share<M::Dict<std::string, CollectionAssetData>>("COLLECTION");
  const CollectionAssetData* book = books.Find(slot.book);
  // How many of this kind the book takes; null if the book is unknown or has no such slots.
  const int* room = book ? book->slot.Find(slot.type) : nullptr;
  const auto single = request.player.Get(things, slot.id);
  // For a stack nothing is found under `id`, which then is the item's key already.
  const std::string key = single ? single->key : slot.id;
  const auto item = request.world.sheets.Find<ItemAssetData>(key);
  if (!room || !item) throw Refusal{"NOT_FOUND_DATA"};
  if (item->grade != book->grade) throw Refusal{"NOT_COLLECTION_GRADE"};
  if (item->type != slot.type || item->collectAbility.empty()) throw Refusal{"WRONG_ARGUMENT"};
  auto& held = slot.collected[slot.type];
  // An id goes in once, and a kind that is full takes no more: with room for 3, the fourth is
  // refused.
  if (held.Has(slot.id) || static_cast<int>(held.size()) >= *room) throw Refusal{"NOT_FOUND_COLLECTION_SLOT"};
  if (single && !SlotOf(request, slot.id).empty()) throw Refusal{"LOCKED_ITEM"};
  if (single) {
    // Kept aside before it leaves the bag, so that TakeOut can return this very thing and not a
    // new one.
    request.player.collected[slot.id] = single;
    request.changes.Remove(things, slot.id);
  } else {
    // Here no thing of the bag has this id. The key of an item that exists only as single things
    // must not pass for a stack.
    if (IsSingle(request.world, key)) throw Refusal{"NOT_FOUND_DATA"};
    Pay(request.world, request.changes, {{key, 1}});
  }
  // The level goes into the book's entry; a piece of a stack has 0.
  held[slot.id] = {key, "", single ? single->lv : 0};
  request.changes.Set(&LoadData::collect, slot.book, slot.collected);
}

void TakeOut(Request& request) {  // as above
  Slot slot = SlotIn(request);
  // Remove tells whether the entry was there, so an empty slot is refused before anything is given
  // back.
  if (!slot.collected[slot.type].Remove(slot.id)) throw Refusal{"NOT_FOUND_DATA"};
  request.changes.Set(&LoadData::collect, slot.book, slot.collected);
  if (const auto* thing = request.player.collected.Find(slot.id)) {
    // `thing` points into `collected`, so it must be read before the entry is removed on the next
    // line.
    request.changes.Set(things, slot.id, **thing);
    request.player.collected.Remove(slot.id);
  } else {
    // Nothing was set aside under this id: it is the key of a stack, and one piece goes back.
    Give(request.world, request.changes, {{slot.id, 1}});
  }
}

// ---------------------------------------------------------------- artifacts

const ArtifactAssetData& RowOf(const M::Dict<std::string, ArtifactAssetData>& rows, const std::string& key) {
  const ArtifactAssetData* row = rows.Find(key);
  if (!row) throw Refusal{"NOT_FOUND_DATA"};
  return *row;
}

M::KeyValueData DrawOption(World& world, const ArtifactAssetData& row) {
  // The grade picks the odds: its name follows "ARTIFACT_". What is drawn becomes the effect and
  // its amount.
  const auto drawn = DrawOdds(world, "ARTIFACT_" + std::string(M::NameOf(row.grade)));
  return {std::string(M::KeyValueData::SET_EFFECT), drawn->result, drawn->count};
}

void ChangeArtifact(Request& request) {  // opens it, or rolls what isn't locked anew
  const std::string key = request.Text(0);
  const auto rows = request.world.sheets.Share<M::Dict<std::string, ArtifactAssetData>>("ARTIFACT");
  const ArtifactAssetData& row = RowOf(rows, key);
  const bool isOpen = request.player.Holds(&LoadData::artifact, key);
  ArtifactData artifact = request.player.Get(&LoadData::artifact, key);
  const size_t locked = std::ranges::count(artifact.loc, true, &M::FlagCell::is);
  // The first time costs what opening costs. Later the price depends on the number of locks, found
  // in the loop below.
  Goods price = isOpen ? Goods() : Goods(row.open);
  size_t options = 1;
  for (auto& [item, amounts] : row.cost) {
    // There are as many options as the longest list of amounts has entries, and at least one.
    options = std::max(options, amounts.size());
    // With amounts {10, 20, 40}, a roll costs 10 without a lock, 20 with one and 40 with two. An
    // item whose list is too short for the locks isn't asked for.
    if (isOpen && locked < amounts.size()) price.push_back({item, amounts[locked]});
  }
  // With every option locked there is nothing to roll, so it is refused before anything is paid.
  if (isOpen && locked >= artifact.effect.size()) throw Refusal{"NOT_READY"};
  Pay(request.world, request.changes, price);
  // Both lists get the full length first, since the loop reads and writes them by index. Effects
  // of locked options stay as they are.
  artifact.loc.resize(options);
  artifact.effect.resize(options);
  for (size_t i = 0; i < options; ++i)
    if (!artifact.loc[i]) artifact.effect[i] = DrawOption(request.world, row);
  request.changes.Set(&LoadData::artifact, key, artifact);
  Happened(request.world, request.changes, "ARTIFACT", {{"KEY", key}}, 1);
}

void LockArtifact(Request& request) {  // its key, a flag for each option
  const std::string key = request.Text(0);
  if (!request.player.Holds(&LoadData::artifact, key)) throw Refusal{"NOT_FOUND_DATA"};
  ArtifactData artifact = request.player.Get(&LoadData::artifact, key);
  artifact.loc = request.As<M::List<bool>>(1);
  // Each option needs exactly one flag, or ChangeArtifact would count locks that belong to none.
  // `artifact` is a local value, so a refusal here leaves the stored one unchanged.
  if (artifact.loc.size() != artifact.effect.size()) throw Refusal{"WRONG_ARGUMENT"};
  request.changes.Set(&LoadData::artifact, key, artifact);
}

}

std::span<const Address> CompanionRequests() {
  // Static, because the span that is returned points into it. The limits given here matter to the
  // functions: CompleteCard counts on 1 or 2, and TakeCopies on a count that isn't negative.
  static constexpr Address all[] = {
      {"Avatar.SetAvatar", SetWorn<Avatars>, {aKey}},
      {"Pet.SetPet", SetWorn<Pets>, {aKey}},
      {"Avatar.SetFix", SetFix<Avatars>, {Maybe(aKey)}},
      {"Pet.SetFix", SetFix<Pets>, {Maybe(aKey)}},
      {"Avatar.Merge", Merge<Avatars>, {aKey}},
      {"Pet.Merge", Merge<Pets>, {aKey}},
      {"Avatar.SoulOpen", SoulOpen<Avatars>, {aKey, aKey, aKey}},
      {"Pet.SoulOpen", SoulOpen<Pets>, {aKey, aKey, aKey}},
      {"Avatar.Exchange", Exchange<Avatars>, {aKey, aKey, UpTo(mostThings)}},
      {"Pet.Exchange", Exchange<Pets>, {aKey, aKey, UpTo(mostThings)}},
      {"Avatar.Links", SetLinks, {Some(aKey)}},
      {"Avatar.OpenWeapon", OpenLook, {aRow<WeaponAssetData>}},
      {"Avatar.SetWeapon", WearLook, {aKey}},
      {"Avatar.FixWeapon", FixLook, {Maybe(aKey)}},
      {"Avatar.HideWeapon", HideWeapon, {aFlag}},
      {"Mino.GetKill", TellKills},
      {"Mino.ActiveCore", CompleteCard<ILLUST_TYPE::MON, PayKills>, {aRow<IllustrationAssetData>, UpTo(2)}},
      {"Pet.ActiveCore", CompleteCard<ILLUST_TYPE::PET, PayCopies>, {aRow<IllustrationAssetData>, UpTo(2)}},
      {"Item.CollectAdd", Collect, {aKey, aKey, aKey}},
      {"Item.CollectRemove", TakeOut, {aKey, aKey, aKey}},
      {"Artifact.Change", ChangeArtifact, {aKey}},
      {"Artifact.Lock", LockArtifact, {aKey, Some(aFlag)}}};
  return all;
}

}
