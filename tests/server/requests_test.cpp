// Whoever plays here may have changed their client: the whole table of requests meets what it doesn't ask for.
#include <gtest/gtest.h>

#include "lib/core/util/number_text.h"
#include "server/economy/goods.h"
#include "server/requests/mail.h"
#include "server/requests/request.h"
#include "tests/server/servers.h"

namespace server {

namespace {

// It is kept apart from the test fixture so that a test can have a second one beside its own and
// compare the two.
struct Evening {
  Servers servers;
  World& world = servers.game->TheWorld();
  std::unique_ptr<Visitor> ben = servers.Join("u1"), mia = servers.Join("u2");
  Luck luck{1};

  // Sends the request as often as asked before polling even once, so that the copies are under way
  // together. The codes come back in the order of the answers, such as "OK NOT_READY". Frames for
  // other addresses are passed over, and a visitor who is cut off ends the waiting, which leaves
  // fewer codes or an empty text.
  std::string Ask(Visitor& visitor, std::string_view address, const json::array& arguments, int times = 1) {
    visitor.heard.clear();
    for (int i = 0; i < times; ++i) visitor.Ask(address, arguments);
    const auto answers = [&] {
      return std::ranges::count_if(visitor.heard, [&](auto& frame) { return TextIn(frame, "a") == address; });
    };
    while (visitor.IsConnected() && answers() < times) servers.game->Poll();
    std::string codes;
    for (auto& frame : visitor.heard)
      if (TextIn(frame, "a") == address)
        codes += (codes.empty() ? "" : " ") + TextIn(frame.at("b").as_object(), "code");
    return codes;
  }
  json::object All() const {  // what players own, and the places where they are
    json::object all;
    // A guild is saved along with each of its members, so a change to it shows even if the
    // player's own record stays the same.
    for (auto& [id, player] : world.players)
      all[id] = {json::parse(player->Save()), player->guild ? player->guild->Save() : json::object()};
    // The prefix keeps a place from overwriting a player with the same id.
    for (auto& [id, place] : world.places) all["at " + id] = place->Data();
    return all;
  }
  // Makes the plainest value that the table lets through: a least of 1 gives 1, a least of -1
  // gives 0. A list gets at least one element even where none is needed, and two if the fewest is
  // 2.
  static json::value Fitting(const Argument& takes) {
    const json::value one = takes.kind == Argument::text   ? json::value("x")
                            : takes.kind == Argument::flag ? json::value(true)
                                                           : json::value(std::max(takes.least, 0));
    if (takes.shape == Argument::one) return one;
    if (takes.shape == Argument::entries) return json::object{{"x", one}};
    return json::array(std::max(takes.fewest, 1), one);
  }
  // Unused slots are passed over, so the i-th value belongs to the i-th slot only as long as the
  // unused ones come last. The first test relies on this when it pairs values with slots.
  static json::array Fitting(const Address& address) {
    json::array arguments;
    for (auto& takes : address.takes)
      if (takes.kind != Argument::nothing) arguments.push_back(Fitting(takes));
    return arguments;
  }
  // Collects values that this argument must refuse. The first three are wrong for all kinds; each
  // condition after that leaves out what the argument may rightly take, such as null where
  // mayBeNull is set. A new kind or shape needs a look at each of these conditions.
  static json::array Misfits(const Argument& takes) {
    json::array misfits{json::object{{"x", json::object{{"y", 1}}}}, ListOf(json::array{nullptr}),
                        std::string(50'000, 'x')};
    const auto add = [&](const json::array& more) { misfits.insert(misfits.end(), more.begin(), more.end()); };
    const bool isOne = takes.shape == Argument::one;
    if (!takes.mayBeNull) misfits.push_back(nullptr);
    if (takes.kind != Argument::flag) misfits.push_back(false);
    if (takes.kind != Argument::text) add({"", "NaN", "1"});
    // For a text or a flag these are of the wrong kind; for a whole number they are far out of
    // range, as an int can hold neither INT64_MIN nor UINT64_MAX.
    add({1e308, -1e308, INT64_MIN, UINT64_MAX});
    if (takes.kind == Argument::whole && isOne) add({-1, 0.5, INT_MAX});
    // In a list of texts or whole numbers the elements themselves fit, so nothing but the length
    // can be the reason for a refusal.
    if (!isOne) misfits.push_back(json::array(10'000, takes.kind == Argument::text ? json::value("x") : 1));
    return misfits;
  }
  // What may mean something to these requests, or belong to somebody else.
  static M::List<std::string_view> WordsFor(std::string_view address) {
    static constexpr std::pair<std::string_view, std::string_view> all[] = {
        {"Avatar", "AVA_1 AVA_2 AVA_3 3 4 WOOD AVATAR WP_1 WP_2"},
        {"Pet", "PET_1 PET_2 3 4 WOOD PET"},
        {"Artifact", "A1 A2"},
        {"Item",
         "i1 i2 i3 i4 SWORD_1 RING_1 WAND_1 STONE_R STONE_E STONE_B POTION BOX WOOD COL1 WEAPON MATERIAL RING1"},
        {"Event", "t1 TREE b1 BONFIRE m1 MERCHANT g1 CAVE 0 1 2"},
        {"Exploration", "c1 t1 s1 FIRST_AID POTION WOOD SWORD_1"},
        {"Region", "ISLAND_WOOD FOREST_WAX"},
        {"Mino", "ACTIVE PASSIVE SLASH SLASH_2 FIRE HASTE TOUGH A0 A1 A2 STR INT P_HP C_SLIME C_WOLF 1 HAIR GENDER"},
        {"Game", "HONEY GATE"},
        {"Guild", "0 F1 F2 D1 D2 D3 Lions Tigers"},
        {"League", "DL_B QUEST_A"},
        {"Mail", "WELCOME NIGHT"},
        {"Market", "DIMENSION DIMENSION_SET"},
        {"Shop",
         "INVEN_SLOT ads SUM_AVA_1 SUM_PET_10 STEP_1 STEP_2 DAILY_WOOD MILE_WOOD GOLD_300 LETTER GUILD_SPIN TP_1"},
        {"Store", "CASH_100 STEP_1 PASS_HUNT"},
        {"Mission", "D_KILL D_POINT D_ATTEND W_POINT PASS_DAYS PASS_HUNT"},
        {"Quest", "REGION MAIN SIDE"},
        {"Place",
         "VILLIGE FOREST_1 REEF ISLAND STORY OPEN LOCK INSTANT RAID SINGLE SINGLE_GROVE TIME_CAVE_1 PVP GUILD"},
        {"Trade", "WOOD POTION SWORD_1 i1 i2 i3 u1-5 u1-6 u1-7 u2-2"},
        {"Social", "POTION CHARM_1 STONE_R"}};
    // These are mixed in for all addresses, along with an empty text, so that ids, currencies and
    // a path also turn up where they make no sense.
    M::List<std::string_view> words = M::Split("u1 u2 mia i1 GOLD CASH ../x", ' ');
    words.emplace_back();
    // A subject's own words go in three times to make them likelier. An address under "Game" gets
    // 8 common words and 2 own ones thrice, 14 in all, so 6 guesses in 14 fall on its own.
    for (auto& [subject, own] : all)
      for (int times = 0; address.starts_with(subject) && times < 3; ++times)
        for (auto& word : M::Split(own, ' ')) words.push_back(word);
    return words;
  }
  // Keeps to the shape and kind of each argument and guesses only the content, so that many
  // requests get past the table and reach the code that carries them out.
  json::array Guess(const Address& address) {
    const auto words = WordsFor(address.name);
    const auto word = [&] { return words[static_cast<size_t>(luck.Whole(static_cast<int>(words.size())))]; };
    const auto one = [&](const Argument& takes) -> json::value {
      if (takes.kind == Argument::text) return json::value(word());
      if (takes.kind == Argument::flag) return luck.Whole(2) == 1;
      // Small numbers come up most, and the edge and its half now and then. The result is then
      // held between least and most: with 1 and 5, a 0 becomes 1 and a 20 becomes 5. Where a limit
      // is set, only 0 and 1 are tried, unless the least is higher.
      const int most = takes.limit ? 1 : takes.most, numbers[] = {0, 0, 0, 1, 1, 2, 3, 20, most, most / 2};
      return std::max(takes.least, std::min(most, numbers[luck.Whole(std::size(numbers))]));
    };
    json::array arguments;
    for (auto& takes : address.takes) {
      if (takes.kind == Argument::nothing) break;
      if (takes.shape == Argument::one) {
        arguments.push_back(one(takes));
      } else if (takes.shape == Argument::entries) {
        arguments.push_back(json::object{{word(), one(takes)}});
      } else {
        json::array& list = arguments.emplace_back(json::array()).as_array();
        // Gives between none and two elements more than the fewest, so a list that may be empty
        // sometimes is.
        for (int i = takes.fewest + luck.Whole(3); i > 0; --i) list.push_back(one(takes));
      }
    }
    return arguments;
  }
  void Enrich(Player& player) {
    Answer unheard;
    Changes changes(world, player, unheard);
    Give(world, changes,
         {{"GOLD", 100'000}, {"CASH", 5000}, {"DCASH", 100}, {"MILE", 100}, {"WOOD", 300}, {"HERB", 50}});
    for (const char* item : {"STONE_R", "STONE_E", "STONE_B", "POTION", "BOX", "CHARM_1", "GUILD_TAG"})
      Give(world, changes, {{item, 30}});
    // The order matters, because the last test names these by their ids: i3 has to be the SWORD_4,
    // and i2 and i4 are used there as well.
    for (const char* item : {"SWORD_1", "SWORD_4", "SWORD_1", "RING_1", "WAND_1", "COAT_2"})
      Give(world, changes, {{item, 1}});
  }
};

// With Evening as a base, the last test can treat itself and its second evening alike through one
// pointer type.
struct Requests : testing::Test, Evening {};

TEST_F(Requests, AreRefusedUnlessTheTableAllowsThem) {
  const json::object before = All();
  for (const Address& address : AllAddresses()) {
    // Set anew for each address, since no time passes that could restore it. One address needs one
    // request and at most 15 for each argument, well below 300.
    servers.game->Of("u1")->allowed = 300;  // the clock stands
    const json::array fitting = Fitting(address);
    json::array longer = fitting;
    // Fills up with nulls. The length must stay above what any address takes, or the request would
    // no longer be too long.
    longer.resize(6);
    EXPECT_EQ(Ask(*ben, address.name, longer), "WRONG_ARGUMENT") << address.name;
    for (size_t i = 0; i < fitting.size(); ++i)
      for (auto& misfit : Misfits(address.takes[i])) {
        // Starts from fitting arguments and spoils a single one, so that the refusal can be put
        // down to that one.
        json::array arguments = fitting;
        arguments[i] = misfit;
        const std::string code = Ask(*ben, address.name, arguments);
        EXPECT_TRUE(code != "OK" && code != "SERVER_ERROR" && !code.empty())
            << address.name << " " << json::serialize(arguments).substr(0, 200) << ": " << code;
      }
  }
  // Compared with EXPECT_TRUE so that a failure doesn't print both states in full.
  EXPECT_TRUE(All() == before);
  EXPECT_EQ(Ask(*mia, "Rank.Refresh", {}), "OK") << "the others play on";
}

TEST_F(Requests, ChangeNothingWhenRefusedAndTakeNothingFromOthers) {
  // Returns a copy, since the lambda's deduced type drops the reference. What is kept in theirs
  // therefore stays as it was before the rounds.
  const auto purse = [&] { return servers.Of("u2").Model("LoadData").at("inventoryData"); };
  Enrich(servers.Of("u1"));
  Enrich(servers.Of("u2"));
  const json::value theirs = purse();
  // Done before the rounds, so that a box first made during a refused request isn't taken for a
  // change.
  Ask(*ben, "Mail.ReceiveAll", ListOf(json::array()));
  Ask(*ben, "Mail.ReceiveShopAll", {});  // makes their boxes
  M::Dict<std::string, int> done;
  for (int round = 0; round < 30; ++round) {
    servers.game->Advance(6000);  // nobody asks that much in each second
    for (const Address& address : AllAddresses()) {
      if (address.name == "User.Delete") continue;
      const json::array arguments = Guess(address);
      // Taken anew for each request, because those that succeed do change the state.
      const json::object before = All();
      const std::string code = Ask(*ben, address.name, arguments);
      const std::string request = std::string(address.name) + " " + json::serialize(arguments) + ": " + code;
      ASSERT_TRUE(code != "SERVER_ERROR" && !code.empty()) << request;
      if (code != "OK") ASSERT_TRUE(All() == before) << request;
      // Adds 1 for an OK and 0 otherwise. The entry is made either way, which is why the count at
      // the end asks for more than 0.
      done[std::string(address.name)] += code == "OK";
    }
  }
  EXPECT_EQ(purse(), theirs);
  EXPECT_GT(std::ranges::count_if(done, [](auto& entry) { return entry.second > 0; }), 60) << "else it shows little";
}

// Both evenings go through the same steps, but this one sends each request twice and the other
// once. If their states are equal afterwards, the second copy has changed nothing.
TEST_F(Requests, CountOnceWhenSentTwiceAtOnce) {
  Evening other;  // where each is sent once
  const auto letter = [](Evening& evening) {
    SendMail(evening.world, evening.servers.Of("u1"), {.kind = "GIFT", .gifts = {{"ADD_ITEM", "GOLD", 50}}});
    return evening.servers.Of("u1").mail.At("mail").begin()->first;
  };
  for (Evening* evening : {static_cast<Evening*>(this), &other}) {
    evening->Enrich(evening->servers.Of("u1"));
    evening->Enrich(evening->servers.Of("u2"));
    EXPECT_EQ(evening->Ask(*evening->mia, "Trade.Sell", {"WOOD", "", 3, 20}), "OK");
    evening->servers.Of("u1").Stand({-3, 4});
  }
  const std::string gift = letter(*this), ware(servers.Of("u2").trades.begin()->first);
  // The same id is sent to both evenings, so the comparison only works if both have given their
  // letter the same one.
  EXPECT_EQ(letter(other), gift);
  struct Case {
    const char* address;
    json::array arguments;
    const char* second;
  };
  // The cases run one after another on the same two servers, so their order counts: CollectRemove
  // takes out the i2 that CollectAdd has put in. A new case must leave alone what later ones need.
  for (auto& [address, arguments, second] :
       std::initializer_list<Case>{{"Event.Process", {"t1", "TREE", 0, ""}, "NOT_READY"},
                                   {"Mail.Receive", {gift}, "NOT_FOUND_DATA"},
                                   {"Mail.ReceiveAsset", {"WELCOME"}, "NOT_FOUND_DATA"},
                                   {"Game.RedeemCoupon", {"HONEY"}, "USED_COUPON"},
                                   {"Trade.Buy", {ware}, "NOT_FOUND_TRADE"},
                                   {"Trade.Sell", {"SWORD_4", "i3", 1, 500}, "NOT_TRADE_ITEM"},
                                   {"Item.Dismantle", ListOf(json::array{"i4"}), "NOT_ENOUGH_ITEM"},
                                   {"Item.CollectAdd", {"COL1", "WEAPON", "i2"}, "NOT_FOUND_DATA"},
                                   {"Item.CollectRemove", {"COL1", "WEAPON", "i2"}, "NOT_FOUND_DATA"},
                                   {"Avatar.OpenWeapon", {"WP_1"}, "ALREADY_OPEN"},
                                   {"Mino.LearnSkill", {"ACTIVE", "FIRE", 0, json::array{0}}, "WRONG_ARGUMENT"},
                                   {"Market.Refresh", {"DIMENSION"}, "NOT_READY"},
                                   {"Market.Buy", {"DIMENSION", 0}, "NOT_READY"},
                                   {"Market.BuySet", {"DIMENSION_SET"}, "NOT_READY"},
                                   {"Store.Buy", {"STEP_1"}, "COUNT_LIMIT"},
                                   {"League.Join", {"DL_B"}, "NOT_READY"},
                                   {"Social.Present", {"u2", "POTION"}, "BOARD_WAIT"},
                                   {"Guild.Create", {"Lions", "0", "", true, "GOLD"}, "ALREADY_DONE"},
                                   {"Guild.Attend", {}, "ALREADY_DONE"},
                                   {"Place.Move", {"VILLIGE"}, "ALREADY_IN_MAP"}}) {
    EXPECT_EQ(other.Ask(*other.ben, address, arguments), "OK") << address;
    EXPECT_EQ(Ask(*ben, address, arguments, 2), std::string("OK ") + second) << address;
    // Checked after each case, so that the message names the first address at which the two part.
    EXPECT_TRUE(All() == other.All()) << address;
  }
}

}

}
