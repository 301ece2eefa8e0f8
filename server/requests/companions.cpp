// Avatars, pets, weapon looks, artifacts, cards and collections.
#include <boost/json/value_from.hpp>

#include "game/data/config/companions.h"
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

struct Kind {                               // avatars and pets follow one set of rules
  std::string_view model, worn, fix, word;  // its collection; fields of the preset; pays souls, begins settings
  std::string (*grade)(const Sheets&, const std::string& key);
  const M::Dict<std::string, int>* (*soulCost)(const Sheets&, const std::string& key, const std::string& soul);
};
template <class Row> std::string GradeOf(const Sheets& sheets, const std::string& key) {
  const auto row = sheets.Find<Row>(key);
  return row ? row->grade : "";
}
template <class Row>
const M::Dict<std::string, int>* SoulCost(const Sheets& sheets, const std::string& key, const std::string& soul) {
  const auto row = sheets.Find<Row>(key);
  return row && row->soulOpen.Has(soul) ? row->soulOpenCost.Find(soul) : nullptr;
}
constexpr Kind avatars{"AvatarSetData", "ava", "fix", "AVATAR", &GradeOf<AvatarAssetData>, &SoulCost<AvatarAssetData>};
constexpr Kind pets{"PetSetData", "pet", "petFix", "PET", &GradeOf<PetAssetData>, &SoulCost<PetAssetData>};

json::object Owned(const Request& request, const Kind& kind, const std::string& key) {
  const json::object& owned = request.changes.Of(kind.model).at("data").as_object();
  if (!owned.contains(key)) throw Refusal{"NOT_FOUND_DATA"};
  return owned.at(key).as_object();
}
void Write(Request& request, const Kind& kind, const std::string& key, json::object record) {
  request.changes.Entry(kind.model, "data", key, std::move(record));
}
void TakeCopies(json::object& record, int count) {
  if (count > NumberIn(record, "count")) throw Refusal{"NOT_ENOUGH_MATERIAL"};
  record["count"] = NumberIn(record, "count") - count;
}

template <const Kind& kind> void SetWorn(Request& request) {  // its key
  const std::string key = request.Text(0);
  const json::object record = Owned(request, kind, key);
  request.changes.Field("Preset", kind.worn, json::value_from(key + "," + std::to_string(NumberIn(record, "lv"))));
}
template <const Kind& kind> void SetFix(Request& request) {  // an owned one's key, or null: as worn
  const json::value& key = request.arguments[0];
  if (!key.is_null()) Owned(request, kind, request.Text(0));
  request.changes.Field("Preset", kind.fix, key);
}

template <const Kind& kind> void Merge(Request& request) {  // its key
  const std::string key = request.Text(0);
  json::object record = Owned(request, kind, key);
  const auto all = request.world.sheets.Share<M::Dict<std::string, M::List<int>>>(std::string(kind.word) + "_MERGE");
  const M::List<int>* costs = all.Find(kind.grade(request.world.sheets, key));
  const int level = NumberIn(record, "lv");
  if (!costs || level >= static_cast<int>(costs->size())) throw Refusal{"ALREADY_MAX_LEVEL"};
  TakeCopies(record, (*costs)[level]);
  record["lv"] = level + 1;
  Write(request, kind, key, std::move(record));
  const json::value& worn = request.changes.Of("Preset").at(kind.worn);
  if (worn.is_string() && worn.get_string().starts_with(key + ","))
    request.changes.Field("Preset", kind.worn, json::value_from(key + "," + std::to_string(level + 1)));
  Happened(request.world, request.changes, "MERGE", {{"KEY", key}}, 1);
}

template <const Kind& kind> void SoulOpen(Request& request) {  // its key, "3" to "5", what pays
  const std::string key = request.Text(0), soul = request.Text(1), payment = request.Text(2);
  json::object record = Owned(request, kind, key);
  const auto* costs = kind.soulCost(request.world.sheets, key, soul);
  const int* cost = costs ? costs->Find(payment) : nullptr;
  if (!cost) throw Refusal{"WRONG_ARGUMENT"};
  json::array opened = record.at("soul").is_array() ? record.at("soul").as_array() : json::array();
  if (std::find(opened.begin(), opened.end(), json::value(soul)) != opened.end()) throw Refusal{"ALREADY_OPEN"};
  if (NumberIn(record, "lv") < soul[0] - '0' - 1) throw Refusal{"NOT_READY"};
  if (payment == kind.word)
    TakeCopies(record, *cost);
  else
    Pay(request.world, request.changes, {{payment, *cost}});
  opened.push_back(json::value(soul));
  record["soul"] = std::move(opened);
  Write(request, kind, key, std::move(record));
}

template <const Kind& kind> void Exchange(Request& request) {  // its key, for what, how many copies
  const std::string key = request.Text(0), item = request.Text(1);
  const int count = request.Whole(2);
  json::object record = Owned(request, kind, key);
  const auto all =
      request.world.sheets.Share<M::Dict<std::string, M::Dict<std::string, int>>>(std::string(kind.word) + "_EXCHANGE");
  const auto* rates = all.Find(kind.grade(request.world.sheets, key));
  const int* rate = rates ? rates->Find(item) : nullptr;
  if (!rate) throw Refusal{"WRONG_ARGUMENT"};
  TakeCopies(record, count);
  Write(request, kind, key, std::move(record));
  Give(request.world, request.changes, Goods{{item, int64_t{*rate} * count}});
}

// ---------------------------------------------------------------- links and weapon looks

void SetLinks(Request& request) {  // the keys of all that lend their strength
  const M::List<std::string> keys = request.Texts(0);
  const auto level = request.world.sheets.Find<MinoAssetData>(std::to_string(request.player.Level()));
  if (static_cast<int>(keys.size()) > (level ? level->link : 0)) throw Refusal{"NOT_ENOUGH_LINK_SLOT"};
  for (auto& key : keys) {
    Owned(request, avatars, key);
    if (std::count(keys.begin(), keys.end(), key) > 1) throw Refusal{"WRONG_ARGUMENT"};
  }
  request.changes.Field(avatars.model, "link", json::value_from(keys));
}

bool HasLook(const Request& request, const std::string& key) {
  const json::array& owned = request.changes.Of("LoadData").at("weapon").as_array();
  return std::find(owned.begin(), owned.end(), json::value(key)) != owned.end();
}
std::string OwnLook(const Request& request) {
  const std::string key = request.Text(0);
  if (!HasLook(request, key)) throw Refusal{"NOT_FOUND_DATA"};
  return key;
}
void OpenLook(Request& request) {  // its key
  const auto row = request.RowOf<WeaponAssetData>(0);
  const std::string& key = row->key;
  if (HasLook(request, key)) throw Refusal{"ALREADY_OPEN"};
  Pay(request.world, request.changes, Goods(row->cost));
  json::array owned = request.changes.Of("LoadData").at("weapon").as_array();
  owned.push_back(json::value_from(key));
  request.changes.Field("LoadData", "weapon", std::move(owned));
}
void WearLook(Request& request) { request.changes.Field("Preset", "wp", json::value_from(OwnLook(request))); }
void FixLook(Request& request) {  // an owned one's key, or null: as worn
  if (!request.arguments[0].is_null()) OwnLook(request);
  request.changes.Field("Preset", "wpFix", request.arguments[0]);
}
void HideWeapon(Request& request) { request.changes.Field("Preset", "wpHide", request.On(0)); }

// ---------------------------------------------------------------- cards

void TellKills(Request& request) {  // they are counted silently: the pages ask
  request.changes.Field("LoadData", "kill", request.changes.Of("LoadData").at("kill"));
}

void PayKills(Request& request, const IllustrationAssetData& card) {
  const json::value* known = request.changes.Of("LoadData").at("kill").as_object().if_contains(card.key);
  const int count = known ? known->to_number<int>() : 0;
  if (count < card.cost1) throw Refusal{"NOT_ENOUGH_MATERIAL"};
  request.changes.Entry("LoadData", "kill", card.key, count - card.cost1);
}
void PayCopies(Request& request, const IllustrationAssetData& card) {
  json::object record = Owned(request, pets, card.key);
  TakeCopies(record, card.cost1);
  Write(request, pets, card.key, std::move(record));
}

// Its key, then 1: kills or copies, 2: a thing. Whoever completes it again keeps the better value.
template <ILLUST_TYPE type, void (*PayCount)(Request&, const IllustrationAssetData&)>
void CompleteCard(Request& request) {
  const auto card = request.RowOf<IllustrationAssetData>(0);
  const int payment = request.Whole(1);
  if (card->type != type) throw Refusal{"NOT_FOUND_DATA"};
  if (payment == 1)
    PayCount(request, *card);
  else if (!card->cost2.empty())
    Pay(request.world, request.changes, {{(*card->cost2.begin()).first, (*card->cost2.begin()).second}});
  else
    throw Refusal{"WRONG_ARGUMENT"};
  const json::value* before = request.changes.Of("LoadData").at("core").as_object().if_contains(card->key);
  const int value = M::ParseNumber<int>(DrawResult(request.world, "MONSTER_CARD"));
  request.changes.Entry("LoadData", "core", card->key, std::max(value, before ? before->to_number<int>() : 0));
}

// ---------------------------------------------------------------- collections

constexpr const char *bag = "InventoryData", *things = "changeableItemDic";

struct Slot {                  // in a book
  std::string book, type, id;  // of a single thing; a stack's key
  json::object collected;      // all that the book holds
  json::object& Things() {
    json::value& held = collected[type];
    return held.is_object() ? held.as_object() : held.emplace_object();
  }
};
Slot SlotIn(Request& request) {
  Slot slot{request.Text(0), request.Text(1), request.Text(2), {}};
  if (auto* book = request.changes.Of("LoadData").at("collect").as_object().if_contains(slot.book))
    slot.collected = book->as_object();
  return slot;
}

void Collect(Request& request) {  // a book, a kind of slot, and what goes in
  Slot slot = SlotIn(request);
  const auto books = request.world.sheets.Share<M::Dict<std::string, CollectionAssetData>>("COLLECTION");
  const CollectionAssetData* book = books.Find(slot.book);
  const int* room = book ? book->slot.Find(slot.type) : nullptr;
  const json::value* single = request.player.Things().if_contains(slot.id);
  const std::string key = single ? std::string(single->at("key").as_string()) : slot.id;
  const auto item = request.world.sheets.Find<ItemAssetData>(key);
  if (!room || !item) throw Refusal{"NOT_FOUND_DATA"};
  if (item->grade != book->grade) throw Refusal{"NOT_COLLECTION_GRADE"};
  if (item->type != slot.type || item->collectAbility.empty()) throw Refusal{"WRONG_ARGUMENT"};
  if (slot.Things().contains(slot.id) || static_cast<int>(slot.Things().size()) >= *room)
    throw Refusal{"NOT_FOUND_COLLECTION_SLOT"};
  if (single && !SlotOf(request, slot.id).empty()) throw Refusal{"LOCKED_ITEM"};
  int level = 0;
  if (single) {
    const json::object thing = single->as_object();
    level = NumberIn(thing, "lv");
    request.player.collected[slot.id] = thing;
    request.changes.Entry(bag, things, slot.id, nullptr);
  } else {
    if (IsSingle(request.world, key)) throw Refusal{"NOT_FOUND_DATA"};
    Pay(request.world, request.changes, {{key, 1}});
  }
  slot.Things()[slot.id] = {{"type", key}, {"value", level}};
  request.changes.Entry("LoadData", "collect", slot.book, std::move(slot.collected));
}

void TakeOut(Request& request) {  // as above
  Slot slot = SlotIn(request);
  if (!slot.Things().erase(slot.id)) throw Refusal{"NOT_FOUND_DATA"};
  request.changes.Entry("LoadData", "collect", slot.book, std::move(slot.collected));
  json::object& kept = request.player.collected;
  if (const auto thing = kept.find(slot.id); thing != kept.end()) {
    request.changes.Entry(bag, things, slot.id, thing->value());
    kept.erase(thing);
  } else {
    Give(request.world, request.changes, {{slot.id, 1}});
  }
}

// ---------------------------------------------------------------- artifacts

const ArtifactAssetData& RowOf(const M::Dict<std::string, ArtifactAssetData>& rows, const std::string& key) {
  const ArtifactAssetData* row = rows.Find(key);
  if (!row) throw Refusal{"NOT_FOUND_DATA"};
  return *row;
}

json::object DrawOption(World& world, const std::string& grade) {
  const auto drawn = DrawOdds(world, "ARTIFACT_" + grade);
  return {{"type", "SET_EFFECT"}, {"sub", drawn->result}, {"value", drawn->count}};
}

void ChangeArtifact(Request& request) {  // opens it, or rolls what isn't locked anew
  const std::string key = request.Text(0);
  const auto rows = request.world.sheets.Share<M::Dict<std::string, ArtifactAssetData>>("ARTIFACT");
  const ArtifactAssetData& row = RowOf(rows, key);
  const json::value* owned = request.changes.Of("LoadData").at("artifact").as_object().if_contains(key);
  json::array locks = owned ? owned->at("loc").as_array() : json::array();
  json::array effects = owned ? owned->at("effect").as_array() : json::array();
  const auto locked = static_cast<size_t>(std::count(locks.begin(), locks.end(), json::value(true)));
  Goods price = owned ? Goods() : Goods(row.open);
  size_t options = 1;
  for (auto& [item, amounts] : row.cost) {
    options = std::max(options, amounts.size());
    if (owned && locked < amounts.size()) price.push_back({item, amounts[locked]});
  }
  if (owned && locked >= effects.size()) throw Refusal{"NOT_READY"};
  Pay(request.world, request.changes, price);
  locks.resize(options, json::value(false));
  effects.resize(options);
  for (size_t i = 0; i < options; ++i)
    if (locks[i] != json::value(true)) effects[i] = DrawOption(request.world, std::string(M::NameOf(row.grade)));
  request.changes.Entry("LoadData", "artifact", key, json::object{{"loc", locks}, {"effect", effects}});
  Happened(request.world, request.changes, "ARTIFACT", {{"KEY", key}}, 1);
}

void LockArtifact(Request& request) {  // its key, a flag for each option
  const std::string key = request.Text(0);
  const json::value* owned = request.changes.Of("LoadData").at("artifact").as_object().if_contains(key);
  if (!owned) throw Refusal{"NOT_FOUND_DATA"};
  json::object artifact = owned->as_object();
  const json::array& locks = request.arguments[1].as_array();
  if (locks.size() != artifact.at("effect").as_array().size()) throw Refusal{"WRONG_ARGUMENT"};
  artifact["loc"] = locks;
  request.changes.Entry("LoadData", "artifact", key, std::move(artifact));
}

}

std::span<const Address> CompanionRequests() {
  static constexpr Address all[] = {
      {"Avatar.SetAvatar", SetWorn<avatars>, {aKey}},
      {"Pet.SetPet", SetWorn<pets>, {aKey}},
      {"Avatar.SetFix", SetFix<avatars>, {Maybe(aKey)}},
      {"Pet.SetFix", SetFix<pets>, {Maybe(aKey)}},
      {"Avatar.Merge", Merge<avatars>, {aKey}},
      {"Pet.Merge", Merge<pets>, {aKey}},
      {"Avatar.SoulOpen", SoulOpen<avatars>, {aKey, aKey, aKey}},
      {"Pet.SoulOpen", SoulOpen<pets>, {aKey, aKey, aKey}},
      {"Avatar.Exchange", Exchange<avatars>, {aKey, aKey, UpTo(mostThings)}},
      {"Pet.Exchange", Exchange<pets>, {aKey, aKey, UpTo(mostThings)}},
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
