// Whatever one asks for, at random, the client and the server agree on it afterwards: on what the hero can do, on what
// he owns, and on what the client had foretold: "may I buy, craft, learn this, and for how much".
//   REQUESTS=5000 REQUESTS_SEED=7 ./test both_sides        more of them, or others
#include <gtest/gtest.h>

#include <fmt/format.h>

#include <boost/json.hpp>
#include <random>

#include "game/battle/combat/battle_control.h"
#include "game/battle/skills/skill_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/companions/avatar_control.h"
#include "game/companions/pet_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/economy/shop/shop_control.h"
#include "game/items/cells/goods_choice.h"
#include "game/items/craft/craft_control.h"
#include "game/progress/mission/mission_control.h"
#include "lib/app/application_manager.h"
#include "lib/net/request.h"
#include "lib/ui/mui_manager.h"
#include "server/economy/goods.h"
#include "server/fights/stats.h"
#include "server/happened.h"
#include "tests/play/veteran.h"

namespace {

using namespace M;
namespace json = boost::json;

// Reads a number from the environment, or takes the default if the name isn't set. Text that isn't
// a number becomes 0, which for REQUESTS means that none is sent.
unsigned Wish(const char* name, unsigned without) {
  const char* wish = std::getenv(name);
  return wish ? static_cast<unsigned>(std::strtoul(wish, nullptr, 10)) : without;
}

// One request together with what the client expects of it. The address is "Shop.Buy", split at the
// dot when it is sent. may has three states, as an empty one means that either answer is accepted.
struct Asked {
  std::string address;
  json::array arguments;
  std::optional<bool> may = {};           // what the client foretells: none, if it says nothing
  Dict<std::string, int64_t> price = {};  // what it would take
};

// Each value by its path: "inventoryData/data/WOOD". What is 0 or empty may as well be missing.
void Flatten(const json::value& value, const std::string& path, std::map<std::string, std::string>& all) {
  // Only leaves end up in the map. Under "X", the record {"data":{"WOOD":5,"HIDE":0}} leaves the
  // single entry "X/data/WOOD" with the text 5. Members of a list go by their index, so one
  // element missing at the front shows up as a difference at every later place too.
  const std::string text = json::serialize(value);
  if (auto* object = value.if_object()) {
    auto* counts = object->if_contains("value");
    if (counts && *counts == 0 && object->contains("type")) return;  // a product that wasn't bought in this period
    for (auto& [key, member] : *object) Flatten(member, path + "/" + std::string(key), all);
  } else if (auto* list = value.if_array()) {
    for (size_t i = 0; i < list->size(); ++i) Flatten((*list)[i], path + "/" + std::to_string(i), all);
  } else if (text != "null" && text != "0" && text != "false" && text != "\"\"") {
    all[path] = text;
  }
}

// Sends random requests and compares the two sides after each. All choices come from luck, so a
// seed repeats its draws. seed has to stay declared before luck, because members are initialised
// in that order.
struct BothSides : testing::Test {
  Evening evening;
  const unsigned seed = Wish("REQUESTS_SEED", 1);
  std::mt19937 luck{seed};

  // Gives 0 up to end - 1, and 0 for an end of 0. The tests below use it as a chance as well:
  // Below(3) is true in two cases out of three.
  int Below(size_t end) { return static_cast<int>(luck() % std::max<size_t>(end, 1)); }
  // The server's live record, not the client's copy, so requests are made from what the server
  // holds.
  json::object& Held(const char* model, const char* field) { return evening.Me().Model(model).at(field).as_object(); }
  // With nothing to choose from, the key is "none". The request is sent all the same, and the
  // server has to cope with a key that nobody owns.
  std::string Any(const json::object& among) {  // of its keys
    return among.empty() ? "none" : std::string((among.begin() + Below(among.size()))->key());
  }
  template <class T> std::string Any(const Dict<std::string, T>& among) {
    return among.empty() ? "none" : among.Nth(Below(among.size())).first;
  }
  // Unlike the two above, this one needs a list that isn't empty, as it reads an element in any
  // case.
  template <class T> T Any(const std::vector<T>& among) { return among[static_cast<size_t>(Below(among.size()))]; }
  template <class Row> Ptr<Row> Any() { return Row::GetData(Any<std::string>(Row::GetKeyList())); }
  std::string Thing() { return Any(Held("InventoryData", "changeableItemDic")); }

  // ---------------------------------------------------------------- what the client foretells

  Asked Buy() {
    const auto row = Any<ShopAssetData>();
    // Asked for before the request goes out, as it is what the client would show to the buyer at
    // that moment.
    const KeyValueData cost = ShopControl::GetCost(row->key);
    Asked asked{"Shop.Buy", {json::value_from(row->key)}};
    if (row->cost.type == ShopControl::PURCHASE || row->cost.type == ShopControl::ADS || row->place == "TIME_PACK" ||
        row->cash != 0)
      return asked;  // other ways, other words
    // The client foretells a purchase only if all three hold: what comes before it is bought, the
    // product is on offer, and the cost can be paid.
    asked.may = ShopControl::IsPrevComplete(*row) && ShopControl::GetProductState(*row) == PRODUCT_STATE::AVAILABLE &&
                ShopControl::CheckCost(row->key);
    // The price is checked as the difference in what the hero owns. If the reward holds the same
    // goods as the cost, that difference is no longer the price: 100 paid and 30 returned would
    // look like 70.
    const bool comesBack = row->place == "GUILD" ||
                           std::ranges::any_of(row->rewards, [&](auto& reward) { return reward.sub == cost.sub; });
    if (!comesBack) asked.price[cost.sub] = cost.value;
    return asked;
  }
  json::array Choose(const List<List<std::string>>& goods, const List<List<int>>& count, Asked& asked) {
    json::array choices;
    for (size_t i = 0; i < goods.size(); ++i) {
      GoodsChoice choice(goods[i], count[i]);
      // Goes through the alternatives for one ingredient until the hero has enough of one. With
      // three of them it steps on at most twice and then stays where it is, so the request is sent
      // even if nothing suffices.
      for (size_t tried = 1; tried < choice.Count() && !choice.IsEnough(); ++tried) choice.Next();
      choices.push_back(choice.Index());
      // Added up, since two ingredients may take the same goods: 3 WOOD and 2 WOOD make a price of
      // 5.
      asked.price[choice.Item()] += choice.Need();
    }
    return choices;
  }
  Asked Craft() {
    const auto row = Any<RecipeAssetData>();
    Asked asked{"Item.Craft", {}, CraftControl::IsCraftable(*row)};
    asked.arguments = {json::value_from(row->key), 1, Choose(row->goods, row->count, asked)};
    // What the recipe itself brings can't be measured as a cost, for the same reason as in Buy.
    for (auto& made : row->enrollEvent) asked.price.Remove(made.sub);
    return asked;
  }
  Asked Learn() {
    const auto row = Any<MinoSkillAssetData>();
    // The step to be learned is the one after the step reached, and goods and count hold one entry
    // for each step.
    const int next = SkillControl::GetMinoSkillLevelIndex(row->key) + 1;
    const auto before = row->prev.empty() ? nullptr : MinoSkillAssetData::GetData(row->prev);
    Asked asked{"Mino.LearnSkill", {}};
    json::array choices;
    // Past the last step there are no goods to choose. The request then goes out with empty
    // choices and without a forecast.
    if (next < static_cast<int>(row->goods.size())) {
      choices = Choose(row->goods[next], row->count[next], asked);
      // A forecast is made only if the skill before this one is absent or fully learned. With 5
      // steps the last index is 4, and 4 + 1 equals the size. In between, may stays empty and
      // either answer passes.
      if (!before || SkillControl::GetMinoSkillLevelIndex(row->prev) + 1 == static_cast<int>(before->goods.size()))
        asked.may = SkillControl::IsLearnable(*row, next);
    }
    asked.arguments = {json::value_from(row->category), json::value_from(row->key), next, choices};
    return asked;
  }
  // Serves avatars and pets alike. The key comes from the server's record but is looked up through
  // the client's control, and one that the client doesn't find, such as "none", is foretold as
  // refused.
  template <class Control> Asked Merge(const char* address, const char* model) {
    const std::string key = Any(Held(model, "data"));
    const auto mine = Control::Find(key);
    return {address, {json::value_from(key)}, mine && Control::IsMergeable(*mine)};
  }

  Asked Reward() {
    const auto row = Any<MissionAssetData>();
    const auto mine = MissionControl::GetMissionValueData(row->key);
    Asked asked{"Mission.GetReward", {json::value_from(row->key)}};
    // A mission that the client has no record of counts as not done, so a refusal is expected.
    if (!row->pass) asked.may = mine && mine->state == MISSION_STATE::DONE;  // a pass is bought first
    return asked;
  }

  // ---------------------------------------------------------------- what else one can ask for

  std::string Collected(const std::string& book, const std::string& kind) {
    // What was collected lies two levels deep, by book and then by kind. Either may be missing as
    // long as nothing has been added there.
    const json::object& all = Held("LoadData", "collect");
    const json::value* held = all.contains(book) ? all.at(book).as_object().if_contains(kind) : nullptr;
    return held ? Any(held->as_object()) : "none";
  }

  Asked Anything() {
    const auto text = [](const std::string& key) { return json::value_from(key); };
    // Drawn at every call, whether the chosen request needs them or not. Another draw here, or
    // another entry in the list below, changes what a given seed leads to.
    const std::string avatar = Any(Held("AvatarSetData", "data")), pet = Any(Held("PetSetData", "data"));
    // A lambda, so that each use draws another item. The strings around it are drawn once and stay
    // the same for the whole request.
    const auto item = [&] { return Any<ItemAssetData>()->key; };
    const std::string stat = Any<std::string>({"STR", "CON", "INT"}), soul = Any<std::string>({"3", "4", "5"});
    const std::string slot = "A" + std::to_string(Below(4));
    const std::string book = "COL" + std::to_string(1 + Below(4));
    const std::string kind = Any<std::string>({"WEAPON", "ARMOR", "MATERIAL"});
    const std::string paid = Any<std::string>({"GOLD", "CASH", "WOOD"});
    const json::object& learned = evening.Me().Mino().at("skill").as_object();
    // Before an active skill is learned there is no such entry, hence the question before the
    // lookup.
    const std::string skill =
        learned.contains("ACTIVE") ? Any(learned.at("ACTIVE").at("skillMap").as_object()) : "none";
    // Functions rather than finished requests, so that only the chosen one makes its draws and its
    // forecast. They refer to the locals above and have to be run before this method returns.
    const std::vector<std::function<Asked()>> all{
        [&] { return Buy(); },
        [&] { return Craft(); },
        [&] { return Learn(); },
        [&] { return Merge<AvatarControl>("Avatar.Merge", "AvatarSetData"); },
        [&] { return Merge<PetControl>("Pet.Merge", "PetSetData"); },
        [&] { return Asked{"Item.Equip", {text(Thing())}}; },
        [&] { return Asked{"Item.UnEquip", {text(Any(Held("Preset", "equip")))}}; },
        [&] { return Asked{"Item.SetSkin", {text(Thing()), text(item())}}; },
        [&] { return Asked{"Item.Use", {text(item()), 1 + Below(3)}}; },
        [&] { return Asked{"Item.Reinforce", {text(Thing()), "STONE_R"}}; },
        [&] { return Asked{"Item.Restore", {text(Any(Held("InventoryData", "broken"))), "STONE_B"}}; },
        [&] { return Asked{"Item.Enchant", {text(Thing()), "STONE_E"}}; },
        [&] { return Asked{"Item.Merge", {"", text(Thing()), text(Thing())}}; },
        [&] { return Asked{"Item.Dismantle", server::ListOf(json::array{text(Thing())})}; },
        [&] { return Asked{"Mino.RegistSkill", {text(skill), Below(3), text(slot)}}; },
        [&] { return Asked{"Mino.UnregistSkill", {Below(3), text(slot)}}; },
        [&] { return Asked{"Mino.SetSkillOn", {text(slot), Below(2) == 0}}; },
        [&] { return Asked{"Mino.SetSkillIndex", {Below(3)}}; },
        [&] { return Asked{"Mino.StatUp", {text(stat), 1 + Below(10)}}; },
        [&] { return Asked{"Mino.StatReset", {}}; },
        [&] { return Asked{"Mino.EffectUp", {text(Any<std::string>({"P_HP", "P_MP"}))}}; },
        [&] { return Asked{"Avatar.SetAvatar", {text(avatar)}}; },
        [&] { return Asked{"Pet.SetPet", {text(pet)}}; },
        [&] {
          return Asked{"Avatar.SoulOpen", {text(avatar), text(soul), text(Any<std::string>({"CASH", "AVATAR"}))}};
        },
        [&] { return Asked{"Pet.SoulOpen", {text(pet), text(soul), text(Any<std::string>({"CASH", "PET"}))}}; },
        [&] { return Asked{"Avatar.Links", server::ListOf(json::array{text(avatar)})}; },
        [&] { return Asked{"Avatar.OpenWeapon", {text(Any<WeaponAssetData>()->key)}}; },
        [&] { return Asked{"Avatar.SetWeapon", {text(Any<WeaponAssetData>()->key)}}; },
        [&] { return Asked{"Mino.ActiveCore", {text(Any<IllustrationAssetData>()->key), 1 + Below(2)}}; },
        [&] { return Asked{"Pet.ActiveCore", {text(Any<IllustrationAssetData>()->key), 1 + Below(2)}}; },
        [&] { return Asked{"Artifact.Change", {text(Any<std::string>({"A1", "A2", "A3"}))}}; },
        [&] { return Reward(); },
        [&] { return Asked{"Item.Equips", {json::object{{"WEAPON", text(Thing())}, {"RING1", text(Thing())}}}}; },
        [&] { return Asked{"Item.ReinforceMulti", {json::array{text(Thing()), text(Thing())}, "STONE_R"}}; },
        [&] { return Asked{"Item.CollectAdd", {text(book), text(kind), text(Below(2) ? item() : Thing())}}; },
        [&] { return Asked{"Item.CollectRemove", {text(book), text(kind), text(Collected(book, kind))}}; },
        [&] { return Asked{"Avatar.Exchange", {text(avatar), text(paid), 1 + Below(3)}}; },
        [&] { return Asked{"Pet.Exchange", {text(pet), text(paid), 1 + Below(3)}}; },
        [&] { return Asked{"Avatar.SetFix", {Below(2) ? text(avatar) : json::value()}}; },
        [&] { return Asked{"Avatar.HideWeapon", {Below(2) == 0}}; },
        [&] { return Asked{"Mino.Restore", {text(paid), text(Any(Held("LoadData", "dead")))}}; },
        [&] { return Asked{"Trade.Sell", {text(item()), "", 1 + Below(5), 10 + Below(90)}}; },
        [&] { return Asked{"Trade.Cancel", {text(Any(evening.Me().trades))}}; },
        [&] { return Asked{"Guild.Donate", {text("D" + std::to_string(1 + Below(3)))}}; },
        [&] { return Asked{"Guild.Attend", {}}; },
        [&] { return Asked{"Mail.ReceiveAsset", {text(Any<MailAssetData>()->key)}}; },
        [&] { return Asked{"Quest.GetMainReward", {Below(3)}}; }};
    return Any(all)();
  }

  // ---------------------------------------------------------------- the comparison

  using Differences = std::vector<std::string>;
  // In the messages "here" is the client and "there" the server. In the comparison after the
  // restart, "here" is what was loaded again and "there" what was saved before.
  template <class T> static void Compare(const std::string& what, const T& here, const T& there, Differences& all) {
    if (here != there) all.push_back(fmt::format("{}: here {}, there {}", what, here, there));
  }
  static void CompareAll(const char* name, const json::value& one, const json::value& other, Differences& all) {
    std::map<std::string, std::string> here, there;
    Flatten(one, name, here);
    Flatten(other, name, there);
    // Gives there an empty text for every path that only the first side has. One loop over there
    // then covers both sides, and a value missing on one of them is reported as empty.
    for (auto& [path, value] : here) there.try_emplace(path);
    for (auto& [path, value] : there) Compare(path, here[path], value, all);
  }
  template <class Model>
  void CompareModel(const char* name, const Model& client, const std::set<std::string>& others, Differences& all) {
    const auto known = Make<Model>();  // what the client would read if it came whole
    // The server's record is read into a fresh model of the client's type and both are written out
    // by the same ToJson. What remains are differences in value, not in the way the two sides
    // write them.
    FromText(*known, json::serialize(evening.Me().Model(name)));
    json::value mine, theirs;
    ToJson(client, mine);
    ToJson(*known, theirs);
    for (auto& other : others) {
      // Taken out of both, or the side that kept it would be reported path by path.
      mine.as_object().erase(other);
      theirs.as_object().erase(other);
    }
    CompareAll(name, mine, theirs, all);
  }
  Differences Compare() {
    Differences all;
    CompareModel("LoadData", *DataControl::MyLoadData, {"kill", "missionSetData"}, all);  // told when asked; see below
    CompareModel("MinoData", *DataControl::MyMinoData, {"characterData"}, all);
    CompareModel("ShopData", *DataControl::shopData, {}, all);
    const server::World& world = evening.Server().TheWorld();
    const server::Player& me = evening.Me();
    // Goes by the sheet and not by the client's records, so a mission that only the server has
    // counted is noticed too. One that the client lacks counts as 0 steps and 0 rewards.
    for (auto [key, row] : MissionAssetData::dataDic) {
      const MissionValueData theirs = server::MissionOf(world, me, *row);
      const auto mine = MissionControl::GetMissionValueData(key);
      Compare(key, mine ? mine->value : 0, theirs.value, all);
      Compare(key + "'s paid steps", mine ? mine->reward : 0, theirs.reward, all);
    }
    // Worked out by the server anew at its present time, while the client's numbers come from its
    // own calculation. The two pieces of code have to arrive at the same whole numbers.
    const auto stats = me.StatsAt(world.sheets, world.clock.Now());
    for (const char* stat : {"MAX_HP", "MAX_MP", "ATTACK", "ATTACK_P", "ATTACK_M", "ARMOR", "ARMOR_P", "ARMOR_M",
                             "CRIT", "CRIT_RES", "ACCURACY", "EVASION", "MOVE", "P_HP"})
      Compare(stat, EffectValueControl::GetAppliedValueToInt(stat), stats.Whole(stat), all);
    Compare("power", BattleControl::TotalPower, server::PowerOf(stats, world.sheets), all);
    // Compared only while both sides have a guild record.
    if (me.guild && DataControl::MyGuildData)
      Compare("the guild's experience", DataControl::MyGuildData->exp, me.guild->record.at("exp").to_number<int>(),
              all);
    // characterData was left out of the comparison of MinoData above, so the health in it is
    // compared here.
    Compare("health", DataControl::MyMinoData->characterData->hp, me.Health(), all);
    return all;
  }
  // Compares again and again until nothing differs or the limit of 60 is reached. all is
  // overwritten each time, so the failures name only what still differed at the end, not what was
  // merely late.
  void ExpectToAgree() {  // soon: a guild's record comes by way of the database
    Differences all;
    Driver::Until([&] { return (all = Compare()).empty(); }, 60);
    for (auto& difference : all) ADD_FAILURE() << difference;
  }

  // Sends one request and holds the answer against the forecast. The counts before it are taken on
  // the server, so the price is measured where it is charged.
  void Try(const Asked& asked) {
    Dict<std::string, int64_t> before;
    for (auto& [item, count] : asked.price) before[item] = server::CountOf(evening.Me(), item);
    const size_t point = asked.address.find('.');
    auto request = Make<JSOCRequest>(asked.address.substr(0, point), asked.address.substr(point + 1), false);
    for (auto& argument : asked.arguments) request->AddParam(argument);
    // Stays empty until the answer comes, which is what the wait below looks for.
    std::string code;
    request->Send([&code](JSONResponse& answer) { code = answer.Code(); });
    ASSERT_TRUE(Driver::Until([&] { return !code.empty(); }));
    Driver::Frames(3);
    ++answers[code == "OK"];
    if (asked.may) EXPECT_EQ(*asked.may, code == "OK") << "refused with " << code;
    // A refused request has no price to check. That it changed nothing on one side only is left to
    // ExpectToAgree.
    if (code != "OK") return;
    // With 12 before and a price of 5, exactly 7 have to be left.
    for (auto& [item, count] : asked.price)
      EXPECT_EQ(before[item] - server::CountOf(evening.Me(), item), count) << "its price in " << item;
  }
  void TurnTheWheel() {  // of fortune: one thing becomes scarce or plenty
    server::Changes changes(evening.Server().TheWorld(), evening.Me());
    // Half of the time there are 1 to 9 of a thing, otherwise 500. Gold and cash get thirty times
    // that, 30 to 270 or 15000. Thus the same requests are sometimes affordable and sometimes not.
    const int count = Below(2) ? 1 + Below(9) : 500;
    if (Below(3))
      changes.Entry("InventoryData", "data", Any(Held("InventoryData", "data")), count);
    else
      changes.Field("PropertyData", Any<std::string>({"gold", "cash"}), count * 30);
  }
  // By whether the answer was "OK": true counts what was done, false what was refused.
  Dict<bool, int> answers;
};

TEST_F(BothSides, AgreeAfterEachRequest) {
  // Printed first, so that a run that fails can be repeated by setting REQUESTS_SEED to this
  // number.
  std::printf("REQUESTS_SEED=%u\n", seed);
  evening.ComeHome();
  MakeVeteran(evening, Membership::MASTER);
  // The veteran's goods are made on the server. After the restart the client starts from the whole
  // record, and the first comparison shows that both agree before anything is asked.
  ApplicationManager::Restart();
  TapOn("bt_start");
  ASSERT_TRUE(UntilShown("GameMenuUI"));
  ExpectToAgree();
  // Stops at the first failure, since whatever differs once would be reported again after every
  // later request.
  for (unsigned left = Wish("REQUESTS", 300); left > 0 && !HasFailure(); --left) {
    if (!Below(3)) {
      TurnTheWheel();
      Driver::Frames(3);
    }
    const Asked asked = Anything();
    // Puts the address and the arguments into each failure message, which tells what was asked
    // when the two sides parted.
    SCOPED_TRACE(asked.address + json::serialize(asked.arguments));
    Try(asked);
    // Done now and then only, so that some requests are answered with windows still open and
    // others without.
    if (Below(8) == 0) MUIManager::CloseAllPopup();
    ExpectToAgree();
  }
  std::printf("%d done, %d refused\n", answers[true], answers[false]);

  // Looks up evening.Me() at each call, so the second call reads the player from the server that
  // was started anew.
  const auto saved = [&] {
    json::object all = json::parse(evening.Me().Save()).as_object();
    all.erase("seen");  // last, when the server ended
    return all;
  };
  // Has to be taken before the server stops, as it is the measure for what the restarted one
  // loads.
  const json::object before = saved();
  evening.StopServer();
  evening.StartServer();
  Differences lost;
  CompareAll("save", saved(), before, lost);
  for (auto& difference : lost) ADD_FAILURE() << "after the server's restart " << difference;
}

}
