// Letters: taking what lies in them.
#include "server/requests/mail.h"

#include <fmt/format.h>

#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/condition_asset.h"
#include "server/economy/goods.h"
#include "server/requests/request.h"

namespace server {

namespace {

using Letters = M::Dict<std::string, M::Ptr<MailData>>;  // by their ids

// A box like the others in the player's mail. An id found here is what refuses a gift for
// everybody the second time.
constexpr const char* taken = "log";
constexpr size_t mostTaken = 50;  // the latest; gifts for everybody stay, or they could be taken again

// Changes the player's box and the cloud's copy together; a box altered past it would differ from
// what the client watches.
void Write(World& world, Player& player, const std::string& box, const std::string& id,
           const M::Ptr<MailData>& letter) {  // none: it's thrown away
  json::value told;
  M::ToJson(letter, told);
  if (letter)
    player.mail[box][id] = letter;
  else
    player.mail[box].Remove(id);
  world.cloud.Put("mail", fmt::format("{}/{}/{}", player.id, box, id), told);
  if (world.changed) world.changed();
}

// Counts up from the hour until no box, the log among them, has the id: with m500 in use, a second
// letter at 500 becomes m501.
std::string NewID(Player& player, int64_t now) {  // in the order of their coming
  std::string id;
  do id = fmt::format("m{}", now++);
  while (std::ranges::any_of(player.mail, [&](auto& box) { return box.second.Has(id); }));
  return id;
}

// An e of 0 never runs out; at the very moment of e the letter is over.
bool IsOver(const MailData& letter, int64_t now) { return letter.e != 0 && now >= letter.e; }

// Of a running league: what its place is worth stands fast when the letter's last days begin.
bool IsRunning(const World& world, const MailData& letter) {
  static constexpr std::string_view leagues[] = {"OL", "L", "R"};
  if (std::ranges::count(leagues, letter.k) == 0) return false;
  const int64_t last = world.sheets.Share<M::Dict<std::string, int64_t>>("LONG_MAP").At("RANK_MAIL_EXP");
  // With e at 100 and last at 30, the letter runs up to 69, can be taken from 70 and is over at
  // 100.
  return letter.e != 0 && letter.e - world.clock.Now() > last;
}

void Forget(World& world, Player& player) {
  // Collected first, because Write removes from the very box that is walked through here.
  M::List<std::string> letters;
  for (auto& [id, letter] : player.mail[taken])
    if (!world.sheets.Find<MailAssetData>(id)) letters.push_back(id);
  std::ranges::sort(letters);
  // Ids made by NewID carry their hour, so with equally many digits the oldest come first: of 53
  // the first three go. Adding on the left keeps the unsigned size from wrapping when there are
  // fewer than fifty.
  for (size_t i = 0; i + mostTaken < letters.size(); ++i) Write(world, player, taken, letters[i], nullptr);
}

// Whatever can be refused comes before the first letter is moved.
void Take(Request& request, const Letters& letters, const char* box) {
  M::List<M::KeyValueData> all;
  for (auto& [id, letter] : letters) all.insert(all.end(), letter->r.begin(), letter->r.end());
  Give(request.world, request.changes, all);
  for (auto& [id, letter] : letters) {
    letter->t = request.world.clock.Now();
    // A letter for everybody doesn't lie in the box, so there is nothing to remove. The others
    // leave it here, while letters still holds them for the next line.
    if (request.player.mail[box].Has(id)) Write(request.world, request.player, box, id, nullptr);
    Write(request.world, request.player, taken, id, letter);
  }
  Forget(request.world, request.player);
  M::ToJson(M::Summed(all), request.answer.data);  // the reader is shown them one by one
}

void ReceiveFrom(Request& request, const char* box) {
  const std::string id = request.Text(0);
  const auto* letter = request.player.mail[box].Find(id);
  if (!letter) throw Refusal{"NOT_FOUND_DATA"};
  if (IsRunning(request.world, **letter)) throw Refusal{"NOT_READY"};
  if (IsOver(**letter, request.world.clock.Now())) throw Refusal{"EXPIRED_MAIL"};
  Take(request, {{id, *letter}}, box);
}
void Receive(Request& request) { ReceiveFrom(request, letterBox); }
void ReceiveShop(Request& request) { ReceiveFrom(request, shopBox); }

// Letters that are over or still running are passed by, not refused, so one of them doesn't keep
// back the rest.
Letters AllIn(Request& request, const char* box) {
  Letters letters;
  for (auto& [id, letter] : request.player.mail[box])
    if (!IsOver(*letter, request.world.clock.Now()) && !IsRunning(request.world, *letter)) letters[id] = letter;
  return letters;
}

// ---------------------------------------------------------------- letters to everybody

// The hour is the reader's own, and every hour is somewhere now.
bool MayHave(Player& player, const MailAssetData& row, int64_t now) {
  const M::DateTime moment{now * 10000};
  // A row without an end is never given; one without a start has no earliest hour. The moments of
  // start and end themselves are shut out.
  if (!row.end || moment >= *row.end || (row.start && moment <= *row.start)) return false;
  return std::ranges::all_of(row.conditionList, [&](const ConditionAssetData& condition) {
    return condition.key != "START" || condition.type != ConditionAssetData::MUST ||
           condition.condition.IsQualify(std::to_string(player.created));
  });
}

// Makes a letter that lies in no box yet; Take files it under the row's key. The row is used
// unchecked, so the key must name one, as aRow in the address table asks.
M::Ptr<MailData> ForAll(Request& request, const std::string& key) {
  const auto row = request.world.sheets.Find<MailAssetData>(key);
  const int64_t now = request.world.clock.Now();
  if (request.player.mail[taken].Has(key)) throw Refusal{"NOT_FOUND_DATA"};
  if (!MayHave(request.player, *row, now)) throw Refusal{"EXPIRED_MAIL"};
  const auto letter = M::Make<MailData>();
  letter->k = key;
  letter->c = now;
  letter->r = row->rewards;
  return letter;
}
void ReceiveAsset(Request& request) {
  const std::string key = request.Text(0);
  Take(request, {{key, ForAll(request, key)}}, letterBox);
}

void ReceiveAll(Request& request) {
  Letters letters = AllIn(request, letterBox);
  // Keys already taken are skipped, but one outside its time refuses the whole request before
  // anything is given. A key named twice still makes one letter, since letters holds each id once.
  for (auto& key : request.Texts(0))
    if (!request.player.mail[taken].Has(key)) letters[key] = ForAll(request, key);
  Take(request, letters, letterBox);
}
void ReceiveShopAll(Request& request) { Take(request, AllIn(request, shopBox), shopBox); }

}

void ThrowAwayExpired(World& world, Player& reader) {
  for (const char* box : {letterBox, shopBox}) {
    // Walks through a copy, as Write removes from the box itself.
    for (auto& [id, letter] : Letters(reader.mail[box]))
      if (IsOver(*letter, world.clock.Now())) Write(world, reader, box, id, nullptr);
  }
}

void SendMail(World& world, Player& reader, const Letter& letter, const std::string& box) {
  const int64_t now = world.clock.Now();
  ThrowAwayExpired(world, reader);
  const auto written = M::Make<MailData>();
  written->s = letter.sender;
  written->k = letter.kind;
  written->c = now;
  written->m = letter.message;
  written->r = letter.gifts;
  // Lives of 500 at the hour 1000 give an e of 1500; 0 stays 0, which IsOver takes for no end.
  written->e = letter.lives ? now + letter.lives : 0;
  Write(world, reader, box, NewID(reader, now), written);
}

void PublishMail(World& world) {
  for (auto& [id, player] : world.players) {
    json::value told;
    M::ToJson(player->mail, told);
    // All boxes of the player in one value, the log too; Write puts single letters below the same
    // path.
    world.cloud.Put("mail", id, told);
  }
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
