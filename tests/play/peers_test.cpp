// What other servers may say, and ours never does: each is understood.
#include <gmock/gmock.h>

#include <boost/json.hpp>

#include "engine/net/net.h"
#include "game/battle/skills/skill_control.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/states/exploration_state_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_texts.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/economy/exchange/exchange_buy_ui.h"
#include "game/economy/places/d_crystal_shop_ui.h"
#include "game/economy/shop/shop_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/nav_control.h"
#include "lib/account/user_control.h"
#include "lib/core/model_control.h"
#include "lib/core/time_control.h"
#include "lib/net/records/record_player.h"
#include "lib/ui/mui_manager.h"
#include "server/changes.h"
#include "server/village/visitor.h"
#include "tests/play/evening.h"

namespace {

using namespace M;
namespace json = boost::json;

// The helpers put the client before words and data that our server would not send. Say plays a
// record straight into the client, so the server knows nothing of it, SetRun overwrites the
// client's exploration data, and Put changes the configuration in the cloud.
struct Peers : testing::Test {
  Evening evening;

  // Returns once the cloud has nothing left to do, so what the client reads next is already the
  // new value. No frames pass meanwhile, so the loop has to poll the server itself.
  void Put(const std::string& path, const json::value& value) {
    server::Cloud& cloud = evening.Server().TheWorld().cloud;
    cloud.Put("config", path, value);
    while (!cloud.Idle()) evening.PollServer();
  }
  // The members are pasted right behind the sender, so they are either empty or begin with a
  // comma. Say("STATE_DEL", R"(,"sub":"SWIFT")") becomes one item with type, sender and sub. One
  // frame passes afterwards, so a test can look at the effect at once.
  static void Say(const std::string& type, const std::string& members) {
    RecordControl::Play(R"([{"items":[{"type":")" + type + R"(","sender":")" + UserControl::userID() + "\"" + members +
                        "}]}]");
    Driver::Frames(1);
  }
  // Leaves the present place and enters the first one of the map: "VILLIGE" leads to the place
  // "VILLIGE_0". A failed assertion in here ends the helper but not the test that called it.
  static void GoTo(const std::string& map) {
    Say("OUT", "");
    Say("IN", R"(,"data":{"map":")" + map + R"(","place":")" + map + R"(_0","load":""})");
    ASSERT_TRUE(Driver::Until([&] { return HasArrived() && PlaceControl::PlaceID() == map + "_0"; }));
    Driver::Frames(90);
  }
  static void SetRun(const std::string& state) {
    ModelControl::UpdateModel("ExplorationData", json::parse(R"({"type":"STORY","region":"ISLAND","step":1,
      "map":"STORY_ISLAND_1","state":")" + state + "\"}"));
  }
};

TEST_F(Peers, SayInWhichStateTheHeroIs) {
  evening.ComeHome();
  const auto isIn = [](const char* state) { return ExplorationStateControl::IsState(state); };
  // This state comes with empty data and so without an end; time alone must not remove it, however
  // much of it passes below.
  Say("STATE", R"(,"sub":"SWIFT","data":{})");
  evening.Pass(3'600'000);
  Driver::Frames(60);
  EXPECT_TRUE(isIn("SWIFT")) << "until it is taken away";
  Say("STATE_DEL", R"(,"sub":"SWIFT")");
  EXPECT_FALSE(isIn("SWIFT"));

  CharacterData& hero = *MinoControl::MyMinoData()->characterData;
  // The second stun arrives while the first still lasts, so a later end for a state the hero
  // already has must stop him too. He gets a new path in each round, and the assertion makes sure
  // that there is a walk to interrupt.
  for (const int seconds : {30, 60}) {
    hero.SetPath({{4, 0, -3}});
    ASSERT_TRUE(hero.IsMoving());
    // The end is a moment of the server's clock in milliseconds: 30 seconds become now plus
    // 30'000.
    Say("STATE",
        R"(,"sub":"STUN","data":{"end":)" + std::to_string(TimeControl::ServerUTCTime() + seconds * 1000) + "}");
    EXPECT_FALSE(hero.IsMoving()) << "stunned until " << seconds;
  }
}

TEST_F(Peers, KnowTheWay) {
  evening.ComeHome();
  MinoControl::Move({4, 0, -3}, false, true);
  // The values are pairs of x and z on the ground: -4, 0, -4, 1 become the points (-4, 0, 0) and
  // (-4, 0, 1). They replace the path begun above, of which nothing may remain.
  Say("MN", R"(,"data":{"value":[-4,0,-4,1]})");
  EXPECT_EQ(MinoControl::MyMinoData()->characterData->paths, (List<Vec3>{{-4, 0, 0}, {-4, 0, 1}}));

  // Must come before the journey, since it catches the next such request. The answer is withheld
  // until Release, and the target has to outlast that time, or the hero would arrive and not walk
  // on to the merchant.
  evening.Server().Next("Place.Move").Hold();
  NavControl::MoveTo(PLACE_TYPE::OPEN, "VILLIGE", NAV_TARGET_TYPE::SPOT, "m3");
  TapOn("MConfirm/tf_ok");
  Driver::Frames(60);
  EXPECT_EQ(NavControl::MoveTargetKey, "m3") << "the journey may end before its answer comes";
  evening.Server().Release("Place.Move");
  ASSERT_TRUE(Driver::Until([] { return HasArrived() && PlaceControl::CurrentMapAssetData->key == "VILLIGE"; }));
  // Looked up after the arrival, because the spot is sought in the current place.
  const Vec3 merchant = SpotControl::GetSpotObjectInCurrentPlace("m3")->object->Pos();
  EXPECT_TRUE(Driver::Until([&] { return glm::distance(MinoControl::MyMino()->object->Pos(), merchant) < 3; }, 10));
}

TEST_F(Peers, SayHowARunEnds) {
  evening.ComeHome();
  // The run has failed before the hero goes elsewhere, so arriving there must not bring up the
  // screen for a finished story.
  SetRun("FAIL");
  GoTo("VILLIGE");
  EXPECT_FALSE(Driver::Shown("ExplorationEndUI")) << "what failed was no story";
  for (const bool isAgain : {true, false}) {
    SCOPED_TRACE(isAgain ? "again" : "first");
    PlaceControl::Move(PLACE_TYPE::STORY, "ISLAND", 1, true);
    ASSERT_TRUE(Driver::Until([] { return HasArrived() && PlaceControl::IsInRun(); }));
    SetRun("DONE");
    // In both rounds the client's own record already counts this step as done. It therefore can't
    // tell a first success from a repeated one by that record and has to go by "again" in the
    // message that follows.
    ModelControl::UpdateDictionary("LoadData", "story", {{"ISLAND", 1}});  // also before the end is told
    // A first success has no "again" at all: its data is {"value":1}, while a repeated one has
    // {"value":1,"again":true}. The reward is expected just where the key is missing.
    Say("STORY_CLEAR", std::string(R"(,"sub":"ISLAND","data":{"value":1)") + (isAgain ? R"(,"again":true})" : "}"));
    ASSERT_TRUE(UntilShown("ExplorationEndUI/bt_ok"));
    EXPECT_EQ(Driver::Shown("ExplorationEndUI/rewardUI"), !isAgain);
    TapOn("ExplorationEndUI/bt_ok");
    ASSERT_TRUE(UntilShown("GameMenuUI/bt_menu"));
  }
}

TEST_F(Peers, HideTheDisplay) {
  evening.ComeHome();
  // This scene takes the menu away but leaves the world in view, so the two are checked apart.
  SubSceneControl::ShowSceneInvoke("PLAYABLE");
  EXPECT_TRUE(UntilGone("GameMenuUI"));
  EXPECT_FALSE(SubSceneControl::IsWorldCovered());
  SubSceneControl::ShowBaseScene(true);
  EXPECT_TRUE(UntilShown("GameMenuUI/bt_menu"));
}

TEST_F(Peers, LetFriendsBeHealed) {
  evening.ComeHome();
  server::GameServer& game = evening.Server();
  const std::string me = UserControl::userID();
  server::Visitor guest(game.Loop(), game.SocketPort(), "guest");
  // The guest is here to stand on the island and be aimed at; what the server tells it is ignored.
  guest.onFrame = [](auto&) {};
  game.TheWorld().cloud.SignInAs("guest", [&](const std::string& token) { guest.LogIn(token); });
  ASSERT_TRUE(Driver::Until([&] { return game.Of("guest") != nullptr; }));
  // The guest has to come to our island, since a target is taken from the people in the hero's
  // present place.
  guest.Ask("Place.Move", {"ISLAND", me, 0});
  ASSERT_TRUE(Driver::Until([] { return bool(PlaceControl::GetMino("guest")); }));
  // Casts the spell, waits for the request to reach the server and returns the text of the latest
  // such frame from our client. The id is then sought with its quotation marks, so a longer id
  // that contains "guest" would not match.
  const auto aimedAt = [&] {  // by the last spell
    SkillControl::UseUserSkill({.key = "BOLT"});
    const int before = game.Count("Mino.UseSkillWithTarget");
    Driver::Until([&] { return game.Count("Mino.UseSkillWithTarget") > before; }, 3);
    std::string last;
    for (auto& frame : game.Frames(me)) {
      const std::string said = json::serialize(frame.json);
      if (frame.fromClient && said.find("Mino.UseSkillWithTarget") != said.npos) last = said;
    }
    return last;
  };
  const auto isForTheGuest = [&] { return aimedAt().find("\"guest\"") != std::string::npos; };
  TargetControl::SetTarget(PlaceControl::GetMino("guest"));
  EXPECT_FALSE(isForTheGuest()) << "a blow seeks a foe";
  // The same spell is turned into one that heals by changing its shared data in place: one effect
  // is left, and its action is HP. Spell and guest stay the same, so the different aim can come
  // from nothing but the effect.
  const auto bolt = SkillAssetData::GetData("BOLT");
  bolt->skillEffectDataList.resize(1);
  bolt->skillEffectDataList[0].action = "HP";
  // Chosen anew, so the second cast does not depend on whom the first one left as the target.
  TargetControl::SetTarget(PlaceControl::GetMino("guest"));
  EXPECT_TRUE(isForTheGuest());
}

TEST_F(Peers, ListNoHostForAnOldVersion) {
  evening.Play();
  for (const char* button : {"bt_login", "bt_guest"}) TapOn(button);
  ASSERT_TRUE(UntilShown("bt_start"));
  // The configuration changes once the start button shows, so the client has come this far with
  // the usual one. Now the version asked for is far above its own and the region has no server
  // entry.
  Put("ASIA1/clientVer", int64_t{999'999'999'999'999});
  Put("ASIA1/server", nullptr);
  TapOn("bt_start");
  TapOn("ConfirmConditionPopup/bt_ok");
  ASSERT_TRUE(UntilShown("MAlert"));
  EXPECT_THAT(Driver::Text("MAlert/tf_description"), testing::HasSubstr("git pull")) << "it says what to do";
}

TEST_F(Peers, LetEachPriceBeReadButNotAll) {
  evening.ComeHome();
  // Tells the database emulator to answer 403 when /tradeInfo is read as a whole. This has to be
  // in force before the exchange opens, hence the wait below.
  const auto refused = Send({.url = "http://" + App::Setting("databaseEmulator").value() + "/.peer/fail",
                             .method = "POST",
                             .body = R"({"path":"/tradeInfo","method":"GET","status":403})",
                             .headers = {{"Authorization", AsOwner()}}});
  ASSERT_TRUE(Driver::Until([&] { return refused.Done(); }));
  OpenByName("ExchangeUI.SetUI(BUY)");
  // One enabled cell is enough: with the whole list refused, its price must have been read in
  // another way.
  EXPECT_TRUE(Driver::Until([] {
    return std::ranges::any_of(Object::All<ExchangeBuyCell>(), [](auto& cell) { return cell->isEnable; });
  })) << "there is something to buy";
}

TEST_F(Peers, KeepThePricesOfPearlsToThemselves) {
  evening.ComeHome();
  // The sets carry the id of the server's present day, so that they count as today's wares.
  const json::string today(Calendar::DailyID(TimeControl::ServerUTCTime()));
  const auto set = [&](const char* name) {
    const json::object ware{{"type", "WOOD"}, {"value", 3}};
    return json::object{{"timeID", today}, {"suffix", name}, {"items", {ware, ware}}};
  };
  // Neither set names a price. Both buttons must then show a plain "Buy" rather than a number that
  // nobody sent.
  ModelControl::UpdateDictionary("ShopData", "product", {{"DIMENSION", set("GIFT")}, {"DIMENSION_SET", set("GIFT")}});
  MUIManager::AddUI<DCrystalShopUI>()->SetData();
  Driver::Frames(60);
  evening.Picture("pearls");
  EXPECT_EQ(Driver::Text("DCrystalShopItemUI/bt_buy/tf_value"), "Buy");
  EXPECT_EQ(Driver::Text("DCrystalShopUI/bt_buySet/tf_value"), "Buy");
}

TEST_F(Peers, GiveWhatIsNoThing) {  // to whoever starts over
  evening.ComeHome();
  // These two keys get words of their own, so the screen can be searched for exactly these texts
  // at the end.
  for (const auto& [key, word] : {std::pair("ESSENCE", "Essence"), std::pair("CHARM_CARD", "A charm")}) {
    const auto row = Make<LocalizationAssetData>();
    row->en = word;
    LocalizationAssetData::rows.rows[key] = row;
  }
  // Strength is raised at the server, and the test waits until the client has heard of it: without
  // points spent there would be nothing to reset.
  server::Changes(evening.Server().TheWorld(), evening.Me()).Field("MinoData", "STR", 700);
  ASSERT_TRUE(Driver::Until([] { return MinoControl::MyMinoData()->STR == 700; }));
  TapOn("GameMenuUI/bt_stat");
  TapOn("CharacterStatUI/bt_reset");
  ASSERT_TRUE(UntilShown("statResetUI/bt_reset"));
  Driver::Frames(30);
  evening.Picture("gifts");
  // A name in quotation marks looks for a text on the screen rather than for an object so called.
  EXPECT_TRUE(Driver::Shown("statResetUI/\"Essence\""));
  EXPECT_TRUE(Driver::Shown("statResetUI/\"A charm\""));
}

TEST_F(Peers, LeaveAPlaceInTheirWords) {
  evening.ComeHome();
  // The sentence begins with its placeholder, so the number has to be put in first: a count of 10
  // must read "10 more to a legend". It is changed before the shop opens and fills its labels.
  LocalizationAssetData::GetData("SUMMON_TOP_LEFT")->en = "{0} more to a legend";
  TapInMenu("shop");
  ASSERT_TRUE(UntilShown("ShopGachaUI"));
  Driver::Frames(60);
  evening.Picture("wishes");
  EXPECT_EQ(Driver::Text("ShopGachaUI/tf_summonLeft"),
            Driver::Text("ShopGachaUI/tf_summonCount") + " more to a legend");
}

TEST_F(Peers, SellOffersForMoney) {
  evening.ComeHome();
  // Costs in money are counted in hundredths, so 499 must be shown as $4.99. Both products are
  // changed before either popup opens.
  for (const char* product : {"ads", "TP_1"})
    ShopAssetData::GetData(product)->cost = {.type = ShopControl::PURCHASE, .value = 499};
  SubSceneControl::ShowScene(SCENE_MODE::EVENT);
  ASSERT_TRUE(UntilShown("ShopEventPopup/price"));
  Driver::Frames(60);
  evening.Picture("event");
  EXPECT_EQ(Driver::Text("ShopEventPopup/price/tf_value"), "$4.99");
  SubSceneControl::Back();
  // An end one hour ahead makes the offer a running one. Nothing is tapped here: the popup has to
  // come by itself when the data arrives.
  ModelControl::UpdateDictionary("ShopData", "timePack", {{"TP_1", TimeControl::ServerUTCTime() + 3'600'000}});
  ASSERT_TRUE(UntilShown("ShopTimeSalePopup/price"));
  Driver::Frames(60);
  evening.Picture("offer");
  EXPECT_EQ(Driver::Text("ShopTimeSalePopup/price/tf_value"), "$4.99");
}

}
