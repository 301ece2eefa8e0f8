/*
 * Follows the player's bag from the server's messages to the rows, lists, alarms, stats and preset
 * that the screens read. Patches change single entries, whole models or fields replace everything,
 * and either way a row keeps its identity, so whoever watches it goes on being told. Later tests
 * take items away before any answer comes, and check who hears of a change to the preset. The
 * stats, names and helpers come from the shared Bag fixture.
 */
#include "game/data/config/hero.h"
#include "game/data/records/chat_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/equip_control.h"
#include "game/social/chat/chat_control.h"
#include "tests/game/items/bag.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

namespace {

// A single thing goes by its id and a stack by its key, so one list can be compared whichever kind
// it holds.
List<std::string> Ids(const InventoryControl::Rows& rows) {
  List<std::string> ids;
  for (auto& row : rows) ids.push_back(row->changeableItemData ? row->changeableItemData->id : row->key);
  return ids;
}
// A list that does not exist counts as an empty one, so a test need not care whether the last row
// took its list along.
List<std::string> Listed(const std::string& list) {
  const auto* rows = InventoryControl::invenItemDataDic.Find(list);
  return rows ? Ids(*rows) : List<std::string>();
}
// Alarms count up the path: with WOOD, POTION and i1 new, "EQUIP" gives 3, while "EQUIP/WOOD"
// gives 1.
int Dots(const std::string& path) { return AlarmControl::Count("INVENTORY/" + path); }

struct Watched {  // a row, and how it looked at each refresh
  Ptr<InvenItemData> row;
  List<std::pair<int, bool>> seen;  // how many; whether it was listed
  explicit Watched(Ptr<InvenItemData> row) : row(row) {
    // The callback keeps this object's address, so a Watched must stay where it was made. The
    // destructor ends the subscription, since the row outlives the test's local variables.
    row->Subscribe([this](InvenItemData& row, const Events&) {
      // The list is read inside the callback, which records whether the row was in it at that very
      // moment and not merely afterwards.
      const auto listed = Listed(row.itemAssetData()->category);
      const std::string id = Ids({&row})[0];
      seen.emplace_back(row.value, std::find(listed.begin(), listed.end(), id) != listed.end());
    });
  }
  ~Watched() { row->UnsubscribeAll(); }
};

}

TEST_F(Bag, KeepsARowForEachStack) {
  // The row exists before the bag holds any wood, and the same one must serve when the wood
  // arrives.
  Watched wood(InventoryControl::GetInvenItemData("WOOD"));  // a price, before there is any
  EXPECT_THAT(Listed("MATERIAL"), IsEmpty());

  Stacks(R"({"WOOD":3,"POTION":1})");
  EXPECT_THAT(Listed("MATERIAL"), ElementsAre("WOOD"));
  EXPECT_THAT(Listed("ITEM"), ElementsAre("POTION"));
  EXPECT_EQ(Listed("POTION"), Listed("ITEM"));
  EXPECT_EQ(Dots("EQUIP/WOOD"), 1);
  AlarmControl::RemoveAlarm("INVENTORY/EQUIP/WOOD", true);
  Stacks(R"({"WOOD":5})");
  EXPECT_EQ(Dots("EQUIP/WOOD"), 0) << "more of the same is no news";
  // "@N" stands for null in a patch and removes the entry. When the wood comes back later it
  // counts as new and gets its dot again.
  Stacks(R"({"WOOD":{"@N":""}})");
  EXPECT_THAT(Listed("MATERIAL"), IsEmpty());
  Stacks(R"({"WOOD":2})");
  EXPECT_EQ(Dots("EQUIP/WOOD"), 1);
  EXPECT_EQ(InventoryControl::GetInvenItemData("WOOD"), wood.row);
  // A stack that runs out is refreshed with 0 while it is still listed, and leaves the list after
  // that. A single thing does it the other way round.
  EXPECT_THAT(wood.seen, ElementsAre(Pair(3, true), Pair(5, true), Pair(0, true), Pair(2, true)));
  EXPECT_EQ(InventoryControl::GetUseSlot(), 2);
  EXPECT_THAT(logged, IsEmpty());

  // A key that the sheet lacks is still counted, but leaves a line in the log.
  Stacks(R"({"NOBODY_KNOWS":7})");
  EXPECT_EQ(InventoryControl::GetItemCount("NOBODY_KNOWS"), 7);
  EXPECT_THAT(logged, ElementsAre(HasSubstr("NOBODY_KNOWS")));
}

TEST_F(Bag, KeepsARowForEachSingleThing) {
  Gear("i1", "SWORD");
  Watched sword(InventoryControl::GetInvenItemDataWithID("i1"));
  EXPECT_EQ(sword.row->itemType, ITEM_SAVE_TYPE::EQUIP);
  // The same id again updates the row in place: the level becomes 2 and no second row appears.
  Gear("i1", "SWORD", 2);
  Gear("i2", "SWORD");
  Gear("i3", "CHAIR");
  EXPECT_THAT(Listed("EQUIP"), ElementsAre("i1", "i2"));
  EXPECT_EQ(Listed("WEAPON"), Listed("EQUIP"));
  EXPECT_THAT(Ids(InventoryControl::GetItemWithKey("SWORD")), ElementsAre("i1", "i2"));
  EXPECT_EQ(sword.row->changeableItemData->lv, 2);
  Lose("i1");
  EXPECT_THAT(Listed("WEAPON"), ElementsAre("i2"));
  EXPECT_EQ(Dots("EQUIP"), 2);
  Gear("i1", "SWORD", 1);
  EXPECT_EQ(InventoryControl::GetInvenItemDataWithID("i1"), sword.row);
  // The three entries are the rise to level 2, the loss and the return. At the loss the row has
  // already left its list, hence false beside the 0.
  EXPECT_THAT(sword.seen, ElementsAre(Pair(1, true), Pair(0, false), Pair(1, true)));
  EXPECT_EQ(Dots("RESTORE"), 0);
  // Even an entry that says i9 is gone raises the dot for broken things.
  Patch("InventoryData", "broken", R"({"i9":{"@N":""}})");
  EXPECT_EQ(Dots("RESTORE"), 1);
}

TEST_F(Bag, IsListedAnewWhenTheServerTellsAllOfIt) {
  Stacks(R"({"WOOD":3,"POTION":1})");
  Gear("i1", "SWORD");
  const auto wood = InventoryControl::GetInvenItemData("WOOD"), potion = InventoryControl::GetInvenItemData("POTION");
  EXPECT_EQ(Dots("EQUIP"), 3);
  // A whole model replaces what was there: what it does not name is gone. WOOD keeps its row and
  // its dot, POTION falls to 0, and HERB is listed without a dot.
  ModelControl::UpdateModel("InventoryData",
                            Json(R"({"data":{"WOOD":4,"HERB":1},"changeableItemDic":{},"broken":{}})"));
  EXPECT_THAT(Listed("EQUIP"), IsEmpty());
  EXPECT_EQ(InventoryControl::GetInvenItemData("WOOD"), wood);
  EXPECT_EQ(wood->value, 4);
  EXPECT_EQ(potion->value, 0);
  EXPECT_THAT(Listed("ITEM"), ElementsAre("HERB"));
  EXPECT_EQ(Dots("EQUIP"), 1) << "nothing of it is news, and what has gone is none any more";
  // A whole field replaces its dictionary too, so WOOD and HERB go and BOX alone is left. The
  // patch after it merges, which makes HERB news.
  ModelControl::UpdateField("InventoryData", "data", Json(R"({"BOX":2})"));
  EXPECT_THAT(Listed("ITEM"), ElementsAre("BOX"));
  Stacks(R"({"HERB":1})");
  EXPECT_EQ(Dots("EQUIP/HERB"), 1);
}

TEST_F(Bag, IsNotThatOfAnotherPlayer) {
  Gear("i1", "SWORD");
  Wear("WEAPON", "i1");
  EXPECT_EQ(Stat("ATTACK"), 10);
  // The other player's sword has the same id on purpose. Were it mixed up with mine, the level
  // would read 2 and the attack 15 instead of 10.
  DataControl::GetLoadData("u2", true)
      ->SetText(R"({"inventoryData":{"data":{"WOOD":9},"changeableItemDic":{"i1":{"id":"i1","key":"SWORD","lv":2}}}})");
  EXPECT_THAT(Listed("MATERIAL"), IsEmpty());
  EXPECT_EQ(InventoryControl::GetInvenItemDataWithID("i1")->changeableItemData->lv, 0);
  EXPECT_EQ(Stat("ATTACK"), 10);
}

TEST_F(Bag, IsSortedForItsScreens) {
  Stacks(R"({"HERB":1,"POTION":1,"BOX":1})");
  EXPECT_THAT(Ids(InventoryControl::GetSortedItemList("ITEM")), ElementsAre("POTION", "BOX", "HERB"));
  Gear("i1", "RING");
  Gear("i2", "SWORD");
  Gear("i3", "WAND");
  Gear("i4", "RING");
  Gear("i5", "SWORD");
  Wear("RING2", "i4");
  Wear("WEAPON", "i5");
  // In EQUIP the worn pieces, i5 and i4, come first. In WEAPON the worn i5 comes last, behind the
  // pieces that could replace it.
  EXPECT_THAT(Ids(InventoryControl::GetSortedItemList("EQUIP")), ElementsAre("i5", "i4", "i3", "i2", "i1"));
  EXPECT_THAT(Ids(InventoryControl::GetSortedItemList("WEAPON")), ElementsAre("i3", "i2", "i5"));
  EXPECT_THAT(InventoryControl::GetSortedItemList("NONE"), IsEmpty());
}

TEST_F(Bag, FindsThingsByWhatTheyAreFor) {
  Stacks(R"({"WOOD":2,"POTION":1,"BOX":1})");
  // One matching tag is enough, so the two tags together find all three stacks. No tags at all
  // find nothing.
  EXPECT_THAT(Ids(InventoryControl::GetItemWithTag({"USE", "FUEL"})), UnorderedElementsAre("WOOD", "POTION", "BOX"));
  EXPECT_THAT(InventoryControl::GetItemWithTag({}), IsEmpty());
  EXPECT_THAT(Ids(InventoryControl::GetUnlimitItemWithTag({"FOOD"})), ElementsAre("AIR"));
  EXPECT_FALSE(InventoryControl::HasUseableItemWithTag({"CHAIR"}));
  // AIR is unlimited and passes at 99 though the bag has none. A need of 0 is met by an empty
  // purse, but one unmet need is enough to refuse the whole set.
  EXPECT_TRUE(InventoryControl::HasItems({{"AIR", 99}, {"WOOD", 2}, {"GOLD", 0}}));
  EXPECT_FALSE(InventoryControl::HasItems({{"WOOD", 2}, {"GOLD", 1}}));
  EXPECT_EQ(InventoryControl::GetItemAbilityValue(*InventoryControl::GetInvenItemData("POTION"), "ADD_HP"), 50);
}

TEST_F(Bag, CountsCurrenciesLikeThings) {
  // Three billion is beyond what 32 bits can hold, so the amount must stay 64 bits wide all the
  // way to the check.
  ModelControl::UpdateField("PropertyData", "gold", int64_t{3'000'000'000});
  Stacks(R"({"WOOD":2})");
  struct Case {
    const char* item;
    int64_t need;
    const char* refusal;
    const char* toast;  // none: enough
  };
  // Each pair stands right at the edge: exactly enough passes, one more fails. A refusal given by
  // the caller takes the place of the usual message, as the last row shows.
  for (auto& [item, need, refusal, toast] :
       std::initializer_list<Case>{{"GOLD", 3'000'000'000, "", nullptr},
                                   {"GOLD", 3'000'000'001, "", "NOT_ENOUGH_PROPERTY"},
                                   {"WOOD", 2, "", nullptr},
                                   {"WOOD", 3, "", "NOT_ENOUGH_ITEM"},
                                   {"WOOD", 3, "NOT_ENOUGH_MATERIAL", "NOT_ENOUGH_MATERIAL"}}) {
    EXPECT_EQ(ItemInfoControl::CheckItem(item, need, refusal), !toast) << item << need;
    EXPECT_TRUE(toast ? Toasts(toast) : !Driver::Shown("DisappearAlertUI")) << item << need;
    // Lets the message fade, so that the next round does not find the old one.
    Pass(3);
  }
}

// ---------------------------------------------------------------- what is worn

TEST_F(Bag, GivesWhatItSaysAtEachLevel) {
  struct Case {
    const char* item;
    int lv;
    const char* addition;
    int attack, hp, crit;
  };
  // At level 2 the sword gives 15 attack and 1 crit, and level 11 gives the same because the last
  // values hold. The enchantment comes on top: 10 + 2 = 12.
  for (auto& [item, lv, addition, attack, hp, crit] : std::initializer_list<Case>{
           {"SWORD", 0, "{}", 10, 0, 0},
           {"SWORD", 2, "{}", 15, 0, 1},
           {"SWORD", 11, "{}", 15, 0, 1},  // beyond its table
           {"WAND", 1, "{}", 9, 0, 0},     // its first ability is a skill
           {"RING", 3, "{}", 0, 10, 0},    // it has no table
           {"SWORD", 0, R"({"ENCHANT":[{"type":"SET_EFFECT","sub":"ATTACK:ADD:2"}]})", 12, 0, 0}}) {
    Gear("i1", item, lv, addition);
    Wear("WEAPON", "i1");
    EXPECT_EQ(Stat("ATTACK"), attack) << item << lv;
    EXPECT_EQ(Stat("MAX_HP"), hp) << item << lv;
    EXPECT_EQ(Stat("CRIT"), crit) << item << lv;
    // An empty id takes the piece off. The stats must fall back to 0, or the next case would begin
    // with a remainder.
    Wear("WEAPON", "");
    EXPECT_EQ(Stat("ATTACK"), 0) << item << lv;
  }
}

TEST_F(Bag, AddsUpOnlyWhatIsOfAKind) {
  Gear("i1", "SWORD", 0,
       R"({"ENCHANT":[{"type":"SET_EFFECT","sub":"ATTACK:ADD:2"},{"type":"SET_EFFECT","sub":"ATTACK:MUL:1.05"},
{"type":"SET_EFFECT","sub":"ATTACK:MUL:1.1"},{"type":"SET_SKILL","sub":"SLASH","value":2}]})");
  List<std::pair<std::string, float>> lines;
  for (auto& line : InventoryControl::GetInvenItemDataWithID("i1")->abilityDataList)
    lines.emplace_back(line.key, line.value);
  // Adding and multiplying lines for one stat stay apart, and so do the two multipliers. The f
  // matters: 1.05 as a double is not equal to the stored float.
  EXPECT_THAT(lines, ElementsAre(Pair("ATTACK", 2), Pair("ATTACK", 1.05f), Pair("ATTACK", 1.1f), Pair("SLASH", 2)));
}

TEST_F(Bag, KnowsTheBestOfEachSlot) {
  EXPECT_THAT(EquipControl::GetBestEquipByCategory(), IsEmpty());
  Gear("i1", "CROWN", 2);
  EXPECT_EQ(EquipControl::GetBestEquipByCategory(), (Dict<std::string, std::string>{{"RING1", "i1"}}));
  Gear("i2", "RING", 9);
  Gear("i3", "CROWN", 5);
  Gear("i4", "SWORD");
  Gear("i5", "WAND");
  // The kind counts before the level: both crowns take the ring slots, the higher one first, and
  // the ring at level 9 gets none. The wand likewise passes the sword.
  EXPECT_EQ(EquipControl::GetBestEquipByCategory(),
            (Dict<std::string, std::string>{{"RING1", "i3"}, {"RING2", "i1"}, {"WEAPON", "i5"}}));
  Gear("i6", "WAND", 0, R"({"ENCHANT":[{"type":"SET_EFFECT","sub":"ATTACK:ADD:5"}]})");
  Gear("i7", "WAND", 1);
  // Among wands the strength decides: i6 gives 8 + 5 = 13 attack, while i7 at level 1 gives 9.
  EXPECT_EQ(EquipControl::GetBestEquipByCategory().At("WEAPON"), "i6") << "it gives more than its like";
  Gear("i8", "WAND", 0, R"({"ENCHANT":[{"type":"SET_EFFECT","sub":"CRIT:ADD:5"}]})");
  Gear("i9", "WAND", 2);
  // Neither 5 points of crit on i8 nor two levels on i9 displace the 5 points of attack.
  EXPECT_EQ(EquipControl::GetBestEquipByCategory().At("WEAPON"), "i6");
  // Wearing is independent of what is best: i2 can be put on though it was never proposed, and a
  // slot with nothing in it gives null.
  Wear("RING2", "i2");
  EXPECT_EQ(EquipControl::GetEquipedType("i2"), "RING2");
  EXPECT_EQ(EquipControl::GetEquipedItemData("RING2"), InventoryControl::GetInvenItemDataWithID("i2"));
  EXPECT_FALSE(EquipControl::GetEquipedItemData("RING1"));
}

TEST_F(Bag, GrantsTheSkillsOfAWand) {
  Gear("i1", "WAND", 0,
       R"({"MERGE":[{"type":"SET_SKILL","sub":"SLASH","value":1},{"type":"SET_SKILL","sub":"HEAL","value":2}]})");
  // The table is written straight into the sheet's row, and has to be there before the skill map
  // is asked for.
  SkillAssetData::GetData("SLASH")->frequency = {1, 2, 3};
  EXPECT_EQ(InventoryControl::GetChangeableItem("i1")->GetSkillMap(),
            (Dict<std::string, int>{{"SLASH", 2}, {"HEAL", 2}}));
}

// ---------------------------------------------------------------- before the server says so

TEST_F(Bag, LosesAtOnceWhatIsTaken) {
  Stacks(R"({"WOOD":5,"HERB":3})");
  Gear("i1", "CHAIR");
  Gear("i2", "SWORD");
  logged.clear();  // this sword has no name
  // The bag changes at once: 5 - 2 leaves 3 wood, and 3 - 3 takes the herbs off their list.
  InventoryControl::RemoveItems({{"WOOD", 2}, {"HERB", 3}});
  EXPECT_EQ(InventoryControl::GetInvenItemData("WOOD")->value, 3);
  EXPECT_THAT(Listed("ITEM"), IsEmpty());
  for (const char* id : {"i1", "i2"}) InventoryControl::RemovItem(*InventoryControl::GetInvenItemDataWithID(id), true);
  EXPECT_THAT(Listed("DECO"), IsEmpty());
  EXPECT_THAT(Listed("EQUIP"), ElementsAre("i2")) << "gear goes by request alone";
  EXPECT_THAT(logged, IsEmpty());
  // Five are asked for and three are left. The shortage is logged, and the stack still goes down
  // to nothing.
  InventoryControl::RemoveItem("WOOD", 5, true);
  EXPECT_THAT(logged, ElementsAre("NOT_ENOUGH_ITEM : WOOD"));
  EXPECT_THAT(Listed("MATERIAL"), IsEmpty());
}

TEST_F(Bag, TellsWhatWasGained) {
  List<std::string> lines;
  ChatControl::Init();
  ChatControl::ChatReceiver.Add([&](const Ptr<ChatData>& line) { lines.push_back(PlainText(line->data.At("KEY"))); });
  InventoryControl::AddedItems({{"GOLD", 5}, {"WOOD", 2}});
  // The gold is gained without a line of its own.
  EXPECT_THAT(lines, ElementsAre("WOOD"));
  // The receiver holds a reference to the local list, so it is cleared before the test ends.
  ChatControl::ChatReceiver.Clear();
  ChatControl::Dispose();
}

// ---------------------------------------------------------------- the preset

TEST_F(Bag, TellsWhoDependsOnThePreset) {
  List<std::string> told;
  PresetControl::OnEquipChange.Add([&] { told.push_back("equip"); });
  PresetControl::OnSkillChange.Add([&] { told.push_back("skill"); });
  PresetControl::OnSkillIndexChange.Add([&] { told.push_back("index"); });
  DataControl::MyLoadData->inventoryData->Subscribe([&](InventoryData&, const Events&) { told.push_back("bag"); });
  Wear("WEAPON", "i1");
  Patch("Preset", "skill1", R"({"A0":{"id":"SLASH","on":true},"A2":{"id":"HEAL","on":false}})");
  ModelControl::UpdateField("Preset", "si", 1);
  ModelControl::UpdateField("Preset", "wpHide", true);
  // Putting on a weapon tells the bag's listeners before those of the equipment. The patch touches
  // two buttons, A0 and A2, and so tells twice, while wpHide tells none of these listeners.
  EXPECT_THAT(told, ElementsAre("bag", "equip", "skill", "skill", "index")) << "each button by itself";

  ConfigManager::SKILL_BUTTON = 4;
  // With si at 1 the buttons are read from skill1. HEAL lies on A2 but is switched off, so it is
  // set and yet not on, and A1 is the first free button.
  EXPECT_TRUE(PresetControl::IsSkillOn("SLASH"));
  EXPECT_FALSE(PresetControl::IsSkillOn("HEAL"));
  EXPECT_TRUE(PresetControl::IsSkillSet("HEAL"));
  EXPECT_EQ(PresetControl::GetSkillKey(2), "HEAL");
  EXPECT_EQ(PresetControl::GetSkillLevel(2), -1);
  EXPECT_EQ(PresetControl::GetEmptySkillSlot(), "A1");
  // Moves on to a set of buttons that holds nothing, so SLASH no longer counts as set.
  ModelControl::UpdateField("Preset", "si", 5);
  EXPECT_FALSE(PresetControl::IsSkillSet("SLASH"));
}
