// Letters: taking what lies in them.
#include "server/requests/mail.h"

#include <fmt/format.h>

#include <set>

#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/condition_asset.h"
#include "server/economy/goods.h"
#include "server/requests/request.h"

namespace server {

namespace {

using M::KeyValueData;

constexpr const char* taken = "log";
constexpr size_t mostTaken = 50;  // the latest; gifts for everybody stay, or they could be taken again

json::object& Box(Player& player, std::string_view name) {
  json::value& box = player.mail[name];
  return box.is_object() ? box.get_object() : box.emplace_object();
}

void Write(World& world, Player& player, std::string_view box, const std::string& id, const json::value& letter) {
  if (letter.is_null())
    Box(player, box).erase(id);
  else
    Box(player, box)[id] = letter;
  world.cloud.Put("mail", fmt::format("{}/{}/{}", player.id, box, id), letter);
  if (world.changed) world.changed();
}

std::string NewID(Player& player, int64_t now) {  // in the order of their coming
  std::string id;
  do id = fmt::format("m{}", now++);
  while (Box(player, letterBox).contains(id) || Box(player, shopBox).contains(id) || Box(player, taken).contains(id));
  return id;
}

int64_t TimeIn(const json::object& letter, std::string_view field) { return letter.at(field).to_number<int64_t>(); }
bool IsOver(const json::object& letter, int64_t now) { return TimeIn(letter, "e") != 0 && now >= TimeIn(letter, "e"); }

// Of a running league: what its place is worth stands fast when the letter's last days begin.
bool IsRunning(const World& world, const json::object& letter) {
  static constexpr std::string_view leagues[] = {"OL", "L", "R"};
  if (std::ranges::count(leagues, std::string_view(letter.at("k").as_string())) == 0) return false;
  const int64_t last = world.sheets.Share<M::Dict<std::string, int64_t>>("LONG_MAP").At("RANK_MAIL_EXP");
  return TimeIn(letter, "e") != 0 && TimeIn(letter, "e") - world.clock.Now() > last;
}

void Forget(World& world, Player& player) {
  M::List<std::string> letters;
  for (auto& entry : Box(player, taken))
    if (!world.sheets.Find<MailAssetData>(std::string(entry.key()))) letters.emplace_back(entry.key());
  std::ranges::sort(letters);
  for (size_t i = 0; i + mostTaken < letters.size(); ++i) Write(world, player, taken, letters[i], nullptr);
}

using Gifts = M::List<KeyValueData>;

struct Open {  // a letter about to be taken
  std::string id;
  json::object letter;
  Gifts gifts;
};
using Letters = M::List<Open>;

// Whatever can be refused comes before the first letter is moved.
void Take(Request& request, const Letters& letters, const char* box) {
  Gifts all;
  for (auto& open : letters) all.insert(all.end(), open.gifts.begin(), open.gifts.end());
  Give(request.world, request.changes, all);
  for (auto& open : letters) {
    json::object kept = open.letter;
    kept["t"] = request.world.clock.Now();
    if (Box(request.player, box).contains(open.id)) Write(request.world, request.player, box, open.id, nullptr);
    Write(request.world, request.player, taken, open.id, kept);
  }
  Forget(request.world, request.player);
  M::ToJson(M::Summed(all), request.answer.data);  // the reader is shown them one by one
}

Open Opened(const std::string& id, const json::object& letter) {
  Open open{id, letter, {}};
  M::FromJson(open.gifts, letter.at("r"));
  return open;
}

void ReceiveFrom(Request& request, const char* box) {
  const std::string id = request.Text(0);
  const json::value* letter = Box(request.player, box).if_contains(id);
  if (!letter) throw Refusal{"NOT_FOUND_DATA"};
  if (IsRunning(request.world, letter->as_object())) throw Refusal{"NOT_READY"};
  if (IsOver(letter->as_object(), request.world.clock.Now())) throw Refusal{"EXPIRED_MAIL"};
  Take(request, {Opened(id, letter->as_object())}, box);
}
void Receive(Request& request) { ReceiveFrom(request, letterBox); }
void ReceiveShop(Request& request) { ReceiveFrom(request, shopBox); }

Letters AllIn(Request& request, const char* box) {
  Letters letters;
  for (auto& entry : Box(request.player, box)) {
    const json::object& letter = entry.value().as_object();
    if (!IsOver(letter, request.world.clock.Now()) && !IsRunning(request.world, letter))
      letters.push_back(Opened(entry.key(), letter));
  }
  return letters;
}

// ---------------------------------------------------------------- letters to everybody

// The hour is the reader's own, and every hour is somewhere now.
bool MayHave(Player& player, const MailAssetData& row, int64_t now) {
  const M::DateTime moment{now * 10000};
  if (!row.end || moment >= *row.end || (row.start && moment <= *row.start)) return false;
  return std::ranges::all_of(row.conditionList, [&](const ConditionAssetData& condition) {
    return condition.key != "START" || condition.type != ConditionAssetData::MUST ||
           condition.condition.IsQualify(std::to_string(player.created));
  });
}

Open ForAll(Request& request, const std::string& key) {
  const auto row = request.world.sheets.Find<MailAssetData>(key);
  const int64_t now = request.world.clock.Now();
  if (Box(request.player, taken).contains(key)) throw Refusal{"NOT_FOUND_DATA"};
  if (!MayHave(request.player, *row, now)) throw Refusal{"EXPIRED_MAIL"};
  return {key, {{"k", key}, {"c", now}}, row->rewards};
}
void ReceiveAsset(Request& request) { Take(request, {ForAll(request, request.Text(0))}, letterBox); }

void ReceiveAll(Request& request) {
  Letters letters = AllIn(request, letterBox);
  std::set<std::string> keys;
  for (auto& key : request.Texts(0))
    if (!Box(request.player, taken).contains(key) && keys.insert(key).second) letters.push_back(ForAll(request, key));
  Take(request, letters, letterBox);
}
void ReceiveShopAll(Request& request) { Take(request, AllIn(request, shopBox), shopBox); }

}

void ThrowAwayExpired(World& world, Player& reader) {
  for (const char* box : {letterBox, shopBox}) {
    M::List<std::string> expired;
    for (auto& entry : Box(reader, box))
      if (IsOver(entry.value().as_object(), world.clock.Now())) expired.emplace_back(entry.key());
    for (auto& id : expired) Write(world, reader, box, id, nullptr);
  }
}

void SendMail(World& world, Player& reader, const Letter& letter, std::string_view box) {
  const int64_t now = world.clock.Now();
  ThrowAwayExpired(world, reader);
  json::value gifts;
  M::ToJson(letter.gifts, gifts);
  Write(world, reader, box, NewID(reader, now),
        {{"s", letter.sender},
         {"k", letter.kind},
         {"c", now},
         {"m", letter.message},
         {"r", gifts},
         {"e", letter.lives ? now + letter.lives : 0},
         {"t", 0}});
}

void PublishMail(World& world) {
  for (auto& [id, player] : world.players) world.cloud.Put("mail", id, player->mail);
}

std::span<const Address> MailRequests() {
  static constexpr Address all[] = {{"Mail.Receive", Receive, {aKey}},
                                    {"Mail.ReceiveShop", ReceiveShop, {aKey}},
                                    {"Mail.ReceiveAsset", ReceiveAsset, {aRow<MailAssetData>}},
                                    {"Mail.ReceiveAll", ReceiveAll, {Some(aRow<MailAssetData>)}},
                                    {"Mail.ReceiveShopAll", ReceiveShopAll}};
  return all;
}

}
