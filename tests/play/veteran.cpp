/*
 * Turns a player of the test server into one who has played for long, and fills the world around
 * with neighbours, letters and a guild. Where the game has a request for something it goes through
 * Ask(), under the server's own rules; the rest is written through Changes. MakeVeteran() runs the
 * parts in an order that matters, because later ones use the goods, people and companions of
 * earlier ones. ComeHomeAsVeteran() wraps this in a restart, so that the client meets the finished
 * state, and Grow() is a smaller step for a given player.
 */
#include "tests/play/veteran.h"

#include <boost/json/serialize.hpp>

#include "game/data/config/companions.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_items.h"
#include "lib/app/application_manager.h"
#include "lib/core/util/calendar.h"
#include "server/economy/goods.h"
#include "server/fights/stats.h"
#include "server/happened.h"
#include "server/players/looks.h"
#include "server/requests/mail.h"
#include "server/requests/people.h"
#include "server/requests/request.h"
#include "server/social/guilds.h"

namespace M {

namespace {

using server::Changes, server::Player, server::World;

// Sends a request in the player's name without a connection. A refusal becomes an Error that holds
// the address, the arguments and the code, so a failed preparation tells which request it was;
// other exceptions pass through unchanged.
void Ask(World& world, Player& me, std::string_view address, const server::json::array& arguments) {
  try {
    server::AskFor(world, me, address, arguments);
  } catch (const server::Refusal& refusal) {
    throw Error(std::string(address) + server::json::serialize(arguments) + ": " + refusal.code);
  }
}

// Returns the ID of the new thing, which the requests for enchanting, wearing and collecting need.
// The flag l is set above level 6, so among the worn gear only the sword of level 7 has it.
std::string AddGear(Changes& changes, const std::string& key, int level) {
  ChangeableItemData thing = server::NewThing(key, level);
  thing.l = level > 6;
  return AddThing(changes, thing);
}

void FillBag(World& world, Changes& changes) {
  server::Goods goods;
  // Gives varied but repeatable amounts between 120 and 690. From 500 the first is 120 + 3500 %
  // 571 = 194, the next 120 + 1358 % 571 = 336. A thing that can't be stacked comes once and
  // doesn't move the series on.
  for (int count = 500; auto& row : world.sheets.All<ItemAssetData>())
    goods.push_back({row->key, server::IsSingle(world, row->key) ? 1 : count = 120 + count * 7 % 571});
  goods.push_back({"GOLD", 1'284'350});
  goods.push_back({"CASH", 5'250});
  goods.push_back({"TP_1", 24, "TIME_PACK"});
  server::Give(world, changes, goods);
  // Broken gear starts as ordinary gear: it is made, read, taken out of the bag's things and
  // entered under the same ID among the broken ones, so it is listed in one place only.
  for (const char* key : {"SWORD_3", "COAT_4", "RING_3"}) {
    const std::string id = AddGear(changes, key, 4);
    const auto thing = changes.player.Get(&InventoryData::changeableItemDic, id);
    changes.Remove(&InventoryData::changeableItemDic, id);
    changes.Set(&InventoryData::broken, id, *thing);
  }
}

// Runs after FillBag, as each piece is enchanted with a STONE_E. The pieces are then put on by
// request, one at a time.
void Dress(World& world, Changes& changes) {
  const std::pair<const char*, int> worn[] = {
      {"SWORD_6", 7}, {"COAT_6", 5}, {"HAT_5", 6}, {"RING_5", 4}, {"RING_4", 3}};
  for (auto& [key, level] : worn) {
    const std::string id = AddGear(changes, key, level);
    Ask(world, changes.player, "Item.Enchant", {id, "STONE_E"});
    // The weapon slot is emptied before the sword goes in; the other pieces are put on without
    // that.
    if (key == std::string_view("SWORD_6")) Ask(world, changes.player, "Item.UnEquip", {"WEAPON"});
    Ask(world, changes.player, "Item.Equip", {id});
  }
}

void Learn(World& world, Player& me) {
  using Lesson = std::tuple<const char*, const char*, int, server::json::array>;  // a level, and what pays for it
  // Levels count from 0, and a skill's levels are listed in rising order because each is a request
  // of its own: FIRE 0 has to come before FIRE 1. SLASH begins at 1, so its first level is taken
  // as known.
  for (auto& [category, skill, level, paid] : {Lesson{"ACTIVE", "SLASH", 1, {0}},
                                               {"ACTIVE", "SLASH_2", 0, {0}},
                                               {"ACTIVE", "FIRE", 0, {0}},
                                               {"ACTIVE", "FIRE", 1, {0, 0}},
                                               {"ACTIVE", "HASTE", 0, {0}},
                                               {"ACTIVE", "VOLLEY", 0, {0}},
                                               {"ACTIVE", "VOLLEY", 1, {0}},
                                               {"ACTIVE", "FROST", 0, {0}},
                                               {"ACTIVE", "FIRST_AID", 0, {0}},
                                               {"PASSIVE", "TOUGH", 0, {}},
                                               {"PASSIVE", "TOUGH", 1, {0}},
                                               {"PASSIVE", "THICK_SKIN", 0, {0}},
                                               {"PASSIVE", "KEEN_EYE", 0, {0}}})
    Ask(world, me, "Mino.LearnSkill", {category, skill, level, paid});
  // The three skills go to A1, A2 and A3 in this order. FIRE is then put into A0 as well, with 1
  // as its second argument, so it fills two slots.
  for (int slot = 1; const char* skill : {"FIRE", "HASTE", "FIRST_AID"})
    Ask(world, me, "Mino.RegistSkill", {skill, 0, "A" + std::to_string(slot++)});
  Ask(world, me, "Mino.RegistSkill", {"FIRE", 1, "A0"});
  Ask(world, me, "Mino.EffectUp", {"P_HP"});
}

// Most of them, some often: a page has those that one lacks, too.
template <class Row> void Call(const World& world, Changes& changes, const char* model) {
  // Each fifth row is left out. The others get mixed values from their number: row 1 has count 3
  // and level 1, row 3 has 9 % 7 = 2 and level 3, row 4 has 5 and level 0, and row 7 has a count
  // of 0.
  for (int i = 0; auto& row : world.sheets.All<Row>()) {
    if (++i % 5 == 0) continue;
    changes.Entry(model, "data", row->key,
                  {{"id", row->key}, {"count", i * 3 % 7}, {"lv", i % 4}, {"soul", server::json::array()}});
  }
}
// The entries are written first, since the requests after them choose among companions by key.
void CallCompanions(World& world, Changes& changes) {
  Player& me = changes.player;
  Call<AvatarAssetData>(world, changes, "AvatarSetData");
  Call<PetAssetData>(world, changes, "PetSetData");
  Ask(world, me, "Avatar.Links", server::ListOf(server::json::array{"AVA_2", "AVA_4", "AVA_7"}));
  Ask(world, me, "Avatar.SetAvatar", {"AVA_1"});
  Ask(world, me, "Pet.SetPet", {"PET_2"});
  // Opens the looks of weapons 3, 6, 9 and so on, so that a list shows open and closed ones side
  // by side.
  for (int i = 0; auto& look : world.sheets.All<WeaponAssetData>())
    if (++i % 3 == 0) Ask(world, me, "Avatar.OpenWeapon", {look->key});
}

void FillBooks(World& world, Changes& changes) {  // one is complete, the next begun, the third empty
  const auto items = world.sheets.All<ItemAssetData>();
  const auto books = world.sheets.Share<Dict<std::string, CollectionAssetData>>("COLLECTION");
  for (int number = 0; auto& [key, book] : books) {
    // The remainder by 3 decides: books 1 and 4 are filled, 2 and 5 begun, 3 and 6 passed over.
    if (++number % 3 == 0) continue;
    for (auto& [type, room] : book.slot) {
      int left = number % 3 == 1 ? room : 1;
      for (auto& item : items) {
        // The countdown stands last, so only items that fit in type, grade and ability use up
        // room. With room for 2, the first fitting item leaves 1, the second 0, and the third
        // finds nothing left.
        if (item->type != type || item->grade != book.grade || item->collectAbility.empty() || left-- <= 0) continue;
        const bool isSingle = server::IsSingle(world, item->key);
        // A thing that can't be stacked is made on the spot and handed over by its ID, with what
        // is left of the room as its level; others are named by key and come out of the bag.
        Ask(world, changes.player, "Item.CollectAdd",
            {key, type, isSingle ? AddGear(changes, item->key, left) : item->key});
      }
      // A begun book gets a single item in its first type of slot.
      if (number % 3 == 2) break;
    }
  }
  for (const char* artifact : {"A1", "A2", "A3", "A4"}) Ask(world, changes.player, "Artifact.Change", {artifact});
}

void Achieve(World& world, Changes& changes) {
  for (const char* word : {"F_KILL", "LOOT", "CRAFT", "ATTEND", "STORY", "TRADE", "REINFORCE"})
    server::Happened(world, changes, word, {{"KEY", "SLIME"}}, 12);
  for (int times = 1; auto& card : world.sheets.All<IllustrationAssetData>()) {
    if (card->type != ILLUST_TYPE::MON) continue;
    // The factor runs 2, 3, 4, 1 and round again. With a cost of 10 the kills are 18, 28, 38 and
    // 8, so the fourth card is two short of its cost. Cores are asked for at factors 3 and 4 only,
    // which leaves the first card paid for but not activated. The kills are entered before the
    // request that relies on them.
    changes.Entry("LoadData", "kill", card->key, card->cost1 * (times = times % 4 + 1) - 2);
    if (times > 2) Ask(world, changes.player, "Mino.ActiveCore", {card->key, 1});
  }
  const int64_t now = world.clock.Now();
  // The time of a death is its key, so the two need different hours to stand side by side.
  for (const int hour : {1, 2})
    changes.Entry("LoadData", "dead", std::to_string(now - hour * Calendar::HOUR), {{"from", "WOLF"}, {"exp", 120}});
}

// Neighbour() reads the name at number - 1, so numbers run from 1 to 23. JoinIn() relies on r20 to
// r22 being among them.
constexpr const char* names[] = {"Clover", "Otto", "Robin", "Suri",  "Finn", "Isla", "Moss", "Tova",
                                 "Kai",    "Nell", "Rufus", "Dara",  "Hugo", "Lark", "Ines", "Bo",
                                 "Sage",   "Timo", "Vera",  "Quill", "Ada",  "Jori", "Fern"};

// Somebody who exists already is returned untouched, so a second veteran in the same world meets
// the same people. A new one begins as a copy of the given player's state, and what must differ is
// overwritten below.
Player& Neighbour(World& world, const Player& like, int number) {
  const std::string id = "r" + std::to_string(number);
  auto& player = world.players[id];
  if (player) return *player;
  player = std::make_unique<Player>(Player::New(id, like.state, names[number - 1], world.clock.Now()));
  // Strength falls with the number: r1 has 740, r12 has 520 and r23 has 300.
  for (const char* stat : {"STR", "CON"}) player->Mino()[stat] = 760 - 20 * number;  // twelve are stronger than I
  player->duelsWon = 30 - number;
  // Runs from 9 to 20: r1 is at 19, r11 at 9, r12 at 20 again.
  player->Mino()["level"] = 20 - number % 12;
  // The copied state may name the guild of the player it came from, which the newcomer hasn't
  // joined.
  player->Mino()["guild"] = nullptr;
  player->Set(&MinoData::customData, DrawLook(world.luck, world.sheets));
  player->Mino().at("preset").at("ava") = "AVA_" + std::to_string(1 + number % 12) + ",1";
  // Follows the fields set above and comes before the two writes, so that what is stored is the
  // finished player.
  Compose(*player, world.sheets, world.clock.Now());
  world.WriteMino(*player);
  world.WriteUser(*player, number % 2 == 0);
  return *player;
}

void MeetPeople(World& world, Changes& changes) {
  // The last is as long as a board takes it.
  constexpr const char* words[] = {
      "Nice fence!",
      "I have watered your apricots.",
      "Race you to the pier?",
      "The slimes behind your house are getting bold, so keep the fire burning.",
      "I have taken two apricots and left a jar of honey by the door.",
      ("Your apricots look ripe! I have taken two of them and left a jar of honey by the door. The slimes behind your "
       "house are getting bold, so keep the fire burning. See you at the well on Sunday!")};
  Player& me = changes.player;
  for (int i = 1; i <= static_cast<int>(std::size(names)); ++i) {
    const std::string id = Neighbour(world, me, i).id;
    // The number decides what somebody is to me: 1 to 8 are friends, 9 to 12 have a request open,
    // and the rest merely exist.
    if (i <= 8) changes.Entry("FriendsData", "friends", id, {{"s", "f"}, {"p", 0}});
    if (i > 8 && i <= 12) changes.Entry("FriendsData", "request", id, {{"s", "r1"}, {"p", 0}});
    // There are six texts, which sets the limit here. Adding 10 gives the keys two last digits, 11
    // to 16, so they are equally long and sort as numbers would.
    if (i <= 6)
      me.board["p17000000000" + std::to_string(10 + i)] = {
          {"s", id}, {"k", 1}, {"t", world.clock.Now() - i * Calendar::HOUR}, {"p", 0}, {"m", words[i - 1]}};
    // Each fight lies an hour further back, and as the time is part of the stored name, none
    // overwrites another. Numbers 3, 6 and 9 are entered as "l", the other six as "w".
    const int64_t then = world.clock.Now() - i * Calendar::HOUR;
    if (i <= 9)
      world.cloud.Put("log", "log/" + me.id + "/battle/" + std::to_string(then),
                      server::json::object{{"r", i % 3 ? "w" : "l"}, {"id", id}, {"t", then}});
  }
  // Comes after the loop, once the messages are on the board.
  server::PublishBoards(world);
}

// Three letters of different kinds: a single gift, several gifts that last for an hour, and one
// from a quest figure with a message of its own for seven days. The first two name neighbours that
// MeetPeople has made.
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

void JoinIn(World& world, Changes& changes, Membership membership) {
  // Somebody who already has a guild keeps it, so calling this again changes nothing for them.
  if (membership == Membership::STRANGER || changes.player.guild) return;
  Changes masters(world, *world.players.At("r1"));
  // The leader is either the veteran or r1, and the founding is written through the changes of
  // whoever it is.
  Changes& leads = membership == Membership::MASTER ? changes : masters;
  server::Guild* guild = leads.player.guild;
  // If r1 already leads a guild from an earlier veteran it is used again, so two members made in
  // the same world end up together.
  if (!guild) guild = &Found(world, leads, "Tidewardens", "F1", "We keep the lamps lit.", false);
  guild->Set(world, "exp", 5200);
  guild->Set(world, "noti", "Sunday at eight: Granny Pincer. Bring potions!");
  constexpr const char* words[] = {"Ask me anything.",       "Up before the gulls", "Looking for honey",
                                   "Bakes for everybody",    "New here!",           "Trades wax for wood",
                                   "Only here for the lamps"};
  for (int i = 1; i <= static_cast<int>(std::size(words)); ++i) {
    Player& other = *world.players.At("r" + std::to_string(i));
    // Passes over those already in a guild, among them r1 when he is the founder; his line in the
    // list of words is then left out.
    if (other.guild) continue;
    Changes theirs(world, other);
    Join(world, theirs, *guild, i == 2 ? server::Guild::deputy : server::Guild::member);
    const std::string entry = "member/" + other.id;
    // Whole-number division lets the points fall off quickly: 1900, 950, 633 and so on.
    guild->Set(world, entry + "/tp", 1900 / i);
    guild->Set(world, entry + "/wp", 1700 / i);
    world.cloud.Put("run", "guild/" + guild->key + "/" + entry + "/msg", words[i - 1]);
    world.WriteUser(other, i % 2 == 0);
  }
  for (int i = 20; i <= 22; ++i)
    guild->Set(world, "request/r" + std::to_string(i), {{"t", world.clock.Now()}, {"msg", "I bring my own oil."}});
  // Only a member still has to join here, as a master belongs to the guild since its founding.
  if (membership == Membership::MEMBER) Join(world, changes, *guild);
}

}

void MakeVeteran(Evening& evening, Membership membership) {
  World& world = evening.Server().TheWorld();
  Player& me = evening.Me();
  Changes changes(world, me);
  changes.Field("MinoData", "customData", {{"GENDER", 0}});
  // Experience and points come first, before the requests for gear and skills that the server
  // checks against its rules.
  Give(world, changes, {{"ADD_EXP", 455'000}});
  for (auto& [stat, points] : {std::pair("STR", 262), {"CON", 287}, {"INT", 118}})
    changes.Field("MinoData", stat, points);
  OpenStep(world.sheets, me, 2070);
  FillBag(world, changes);
  Dress(world, changes);
  Learn(world, me);
  // With a Marigold already in the world, as after an earlier veteran, the player keeps the
  // present name instead of asking for a taken one.
  if (!world.Named("Marigold")) Ask(world, me, "User.ChangeName", {"Marigold"});
  MeetPeople(world, changes);
  CallCompanions(world, changes);
  FillBooks(world, changes);
  Achieve(world, changes);
  // Has to follow MeetPeople: r1 to r7 are looked up as leader and members.
  JoinIn(world, changes, membership);
  SendLetters(world, me);
  // Read at the very end, when points, gear and skills that may raise the maximum are in place.
  me.Character()["hp"] = me.MostHealth();  // else a tap on the potion drinks it
}

void ComeHomeAsVeteran(Evening& evening, Membership membership) {
  evening.ComeHome();
  MakeVeteran(evening, membership);
  // The server's data has changed behind the client's back; starting again makes it load
  // everything anew.
  ApplicationManager::Restart();
  if (!UntilShown("bt_start")) throw Error("no way back to the title");
  TapOn("bt_start");
  if (!Driver::Until(HasArrived) || !UntilShown("GameMenuUI/bt_menu")) throw Error("the display doesn't show");
  Driver::Frames(120);
}

void Grow(World& world, Player& player, int level, int gear) {
  Changes changes(world, player);
  const int64_t exp = world.sheets.Find<MinoAssetData>(std::to_string(level))->exp;
  // Gives the difference to what the level asks for, not the whole: at 300 of 1,000 that is 700.
  // It is meant for players below the level, as the difference turns negative beyond it.
  Give(world, changes, {{"ADD_EXP", exp - player.Mino().at("exp").to_number<int64_t>()}, {"GOLD", 20'000}});
  // Level 10 means 40 points in both.
  for (const char* points : {"STR", "CON"}) changes.Field("MinoData", points, 4 * level);
  Give(world, changes, {{"POTION", 99}, {"STONE_R", 20}, {"STONE_E", 5}});
  // The number becomes the end of the key, so gear 3 adds SWORD_3, COAT_3 and HAT_3. They go into
  // the bag and are not put on.
  for (const char* kind : {"SWORD_", "COAT_", "HAT_"}) AddGear(changes, kind + std::to_string(gear), 4);
}

}
