#include "tests/play/veteran.h"

#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_items.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/happened.h"
#include "server/requests/mail.h"
#include "server/requests/people.h"
#include "server/social/guilds.h"

namespace M {

namespace {

using server::Changes, server::Player, server::World;

void FillBag(World& world, Changes& changes) {
  server::Goods goods;
  for (auto& row : world.sheets.All<ItemAssetData>())
    goods.push_back({row->key, server::IsSingle(world, row->key) ? 2 : 500});
  goods.push_back({"GOLD", 12345678}), goods.push_back({"CASH", 54321});
  goods.push_back({"ADD_EXP", 40000});
  goods.push_back({"TP_1", 24, "TIME_PACK"});
  server::Give(world, changes, goods);
  for (const int level : {3, 6})
    server::AddThing(changes, {{"key", "SWORD_1"},
                               {"skin", nullptr},
                               {"addition", server::json::object()},
                               {"lv", level},
                               {"l", level == 6},
                               {"s", true}});
  changes.Entry("InventoryData", "broken", "b1",
                {{"id", "b1"},
                 {"key", "SWORD_1"},
                 {"skin", nullptr},
                 {"addition", server::json::object()},
                 {"lv", 4},
                 {"l", false},
                 {"s", true}});
}

void CallCompanions(const World& world, Changes& changes) {
  const auto own = [&](const char* model, const auto& rows) {
    for (auto& row : rows)
      changes.Entry(model, "data", row->key,
                    {{"id", row->key}, {"count", 5}, {"lv", 1}, {"soul", server::json::array()}});
  };
  own("AvatarSetData", world.sheets.All<AvatarAssetData>());
  own("PetSetData", world.sheets.All<PetAssetData>());
}

void Achieve(World& world, Changes& changes) {
  for (const char* word : {"F_KILL", "LOOT", "CRAFT", "ATTEND", "STORY", "TRADE", "REINFORCE"})
    server::Happened(world, changes, word, {{"KEY", "SLIME"}}, 12);
  for (auto& card : world.sheets.All<IllustrationAssetData>()) changes.Entry("LoadData", "kill", card->key, 25);
  const int64_t now = world.clock.Now();
  for (const int hour : {1, 2})
    changes.Entry("LoadData", "dead", std::to_string(now - hour * Calendar::HOUR), {{"from", "WOLF"}, {"exp", 120}});
}

Player& Neighbour(World& world, const Player& like, int number) {
  const std::string id = "r" + std::to_string(number);
  auto& player = world.players[id];
  if (player) return *player;
  player = std::make_unique<Player>(Player::New(id, like.state, "Rival" + std::to_string(number), world.clock.Now()));
  player->power = 10000 - number, player->duelsWon = 30 - number, player->Mino()["level"] = 1 + number % 10;
  player->Mino()["guild"] = nullptr;
  world.WriteUser(*player, number % 2 == 0);
  return *player;
}

void MeetPeople(World& world, Changes& changes) {
  const std::string words =  // as many as a board takes
      "Your apricots look ripe! I have taken two of them and left a jar of honey by the door. The slimes behind your "
      "house are getting bold, so keep the fire burning. See you at the well on Sunday!";
  Player& me = changes.player;
  for (int i = 1; i <= 23; ++i) {
    const std::string id = Neighbour(world, me, i).id;
    if (i <= 8) changes.Entry("FriendsData", "friends", id, {{"s", "f"}, {"p", 0}});
    if (i > 8 && i <= 12) changes.Entry("FriendsData", "request", id, {{"s", "r1"}, {"p", 0}});
    if (i <= 6)
      me.board["p17000000000" + std::to_string(10 + i)] = {
          {"s", id}, {"k", 1}, {"t", world.clock.Now() - i * Calendar::HOUR}, {"p", 0}, {"m", words.substr(0, 33 * i)}};
    const int64_t then = world.clock.Now() - i * Calendar::HOUR;
    if (i <= 9)
      world.cloud.Put("log", "log/" + me.id + "/battle/" + std::to_string(then),
                      server::json::object{{"r", i % 3 ? "w" : "l"}, {"id", id}, {"t", then}});
  }
  server::PublishBoards(world);
}

void SendLetters(World& world, Player& me) {
  SendMail(world, me, {.kind = "GIFT", .gifts = {{"ADD_ITEM", "WOOD", 3}}, .sender = "r1"});
  SendMail(world, me,
           {.kind = "GIFT",
            .gifts = {{"ADD_ITEM", "GOLD", 3000}, {"ADD_ITEM", "SWORD_1", 1}, {"ADD_ITEM", "POTION", 5}},
            .sender = "r2",
            .lives = Calendar::HOUR});
  SendMail(world, me,
           {.kind = "OL",
            .gifts = {{"ADD_ITEM", "GOLD", 100}},
            .sender = "QUEST_A",
            .message = R"({"id":20260105,"ol":"g1"})",
            .lives = 7 * Calendar::DAY});
}

void JoinIn(World& world, Changes& changes, Standing standing) {
  if (standing == Standing::STRANGER || changes.player.guild) return;
  Changes masters(world, *world.players.At("r1"));
  Changes& leads = standing == Standing::MASTER ? changes : masters;
  server::Guild* guild = leads.player.guild;
  if (!guild) guild = &Found(world, leads, "Tidewardens", "F1", "We keep the lamps lit.", false);
  for (int i = 1; i <= 5; ++i) {
    Player& other = *world.players.At("r" + std::to_string(i));
    if (other.guild) continue;
    Changes theirs(world, other);
    Join(world, theirs, *guild, i == 2 ? server::Guild::deputy : server::Guild::member);
  }
  for (int i = 20; i <= 22; ++i)
    guild->Set(world, "request/r" + std::to_string(i), {{"t", world.clock.Now()}, {"msg", "I bring my own oil."}});
  if (standing == Standing::MEMBER) Join(world, changes, *guild);
}

}

void MakeVeteran(Evening& evening, Standing standing) {
  World& world = evening.Server().TheWorld();
  Player& me = evening.Me();
  Changes changes(world, me);
  MeetPeople(world, changes);
  FillBag(world, changes), CallCompanions(world, changes), Achieve(world, changes);
  JoinIn(world, changes, standing);
  SendLetters(world, me);
}

void Grow(World& world, Player& player, int level, int gear) {
  Changes changes(world, player);
  const int64_t exp = world.sheets.Find<MinoAssetData>(std::to_string(level))->exp;
  Give(world, changes, {{"ADD_EXP", exp - player.Mino().at("exp").to_number<int64_t>()}, {"GOLD", 20'000}});
  for (const char* points : {"STR", "CON"}) changes.Field("MinoData", points, 4 * level);
  Give(world, changes, {{"POTION", 99}, {"STONE_R", 20}, {"STONE_E", 5}});
  for (const char* kind : {"SWORD_", "COAT_", "HAT_"})
    AddThing(changes, {{"key", kind + std::to_string(gear)},
                       {"skin", nullptr},
                       {"addition", server::json::object()},
                       {"lv", 4},
                       {"l", false},
                       {"s", true}});
}

}
