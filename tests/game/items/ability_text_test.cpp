/*
 * Checks how an item's abilities become words and numbers, from the text template through
 * ItemInfoControl to the cells that show them. The fixture feeds templates to the locale manager,
 * spawns cells under one list object and reads them back as plain lines. A template is cut at its
 * @ signs into a description, an optional number format and an optional formula in x. The last
 * test brings no texts of its own: it walks over the item sheet in both languages and gathers the
 * keys whose text is absent.
 */
#include "game/data/config/colors.h"
#include "game/data/config/names.h"
#include "game/data/effects/effect_value.h"
#include "game/data/item_index.h"
#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/info/ability_cells.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inven_item_data.h"
#include "tests/game/ui/screens.h"

namespace {

struct AbilityTexts : ScreensOfGame {
  // Builds a JSON array with one object for each text. Only the English column is filled, hence
  // the language is set to en here too.
  static void Say(std::initializer_list<std::pair<const char*, const char*>> texts) {
    std::string rows;
    // The comma goes in front of each row but the first, since JSON allows none at the end.
    for (auto& [key, text] : texts)
      (rows += rows.empty() ? "" : ",") += ToText(Dict<std::string, std::string>{{"key", key}, {"en", text}});
    MLocaleManager::SetISOCode("en");
    MLocaleManager::SetData("[" + rows + "]");
  }
  const Ref<Object> list = Object::New("list");
  template <class Cell> Lease<Cell> Add() { return MUIManager::Spawn<Cell>(list); }
  List<std::string> Lines() const {
    List<std::string> lines;
    for (auto& cell : list->Below<ItemAbilityCell>(false))
      lines.push_back(cell->tf_description->text + " " + cell->tf_value->text);
    return lines;
  }
};

}

TEST_F(AbilityTexts, ReadAsTheirTemplateSays) {
  using enum ITEM_INFO_TYPE;
  // VK in the place of a format makes the value part of another key: RANK with 3 looks up
  // ABILITY_RANK3 and shows "third".
  Say({{"ABILITY_A", "Attack"},
       {"ABILITY_B", "Attack@{0:0}%@x*100"},
       {"ABILITY_RANK", "Rank@VK"},
       {"ABILITY_RANK3", "third"},
       {"ABILITY_C", "a@b@c@d"},
       {"ABILITY_D", "Time@{0:N0} s"},
       {"ABILITY_E", "Bad@{0}@x+"},
       {"ABILITY_F", "Endless@{0}@1/(x-1)"},
       {"ABILITY_ATTACK_MUL", "Attack@{0:0.#}%@(x-1)*100"},
       {"ABILITY_ADD_ITEM", "You get {0}"},
       {"WOOD", "Wood"},
       {"STATE_STUN", "Stunned"},
       {"SLASH", "Slash"}});
  // For B the formula turns 0.25 into 25 before the format adds the percent sign. A formula that
  // can't be read, as in E, or that divides by zero, as in F at x = 1, leaves the bare value.
  // ADD_ITEM puts the item's name into a shared template, STATE looks under its own prefix, and
  // SKILL takes the key as it is.
  const struct {
    ITEM_INFO_TYPE type;
    const char* key;
    float value;
    const char *description, *text;
  } cases[] = {{ABILITY_WITH_DATA, "A", 12.5f, "Attack", "12.5"},
               {ABILITY, "A", 0.1f, "Attack", "0.1"},
               {PROPERTY, "A", 2.675f, "Attack", "2.68"},
               {ABILITY_WITH_DATA, "B", 0.25f, "Attack", "25%"},
               {ABILITY_WITH_DATA, "RANK", 3, "Rank", "third"},
               {ABILITY_WITH_DATA, "C", 2, "a", "2"},  // too many pieces: neither format nor formula
               {ABILITY_WITH_DATA, "D", 2500, "Time", "2,500 s"},
               {ABILITY_WITH_DATA, "E", 4, "Bad", "4"},
               {ABILITY_WITH_DATA, "F", 1, "Endless", "1"},
               {ADD_ITEM, "WOOD", 3, "You get Wood", "3"},
               {STATE, "STUN", 1, "Stunned", "1"},
               {SKILL, "SLASH", 2, "Slash", "2"}};
  for (auto& row : cases) {
    const AbilityLine line = ItemInfoControl::GetAbility(row.type, row.key, row.value);
    EXPECT_EQ(line.description, row.description);
    EXPECT_EQ(line.value, row.text) << row.key;
  }
  // The amount may sit inside the text: ATTACK:MUL:1.05 finds ABILITY_ATTACK_MUL, whose formula
  // gives (1.05 - 1) * 100 = 5.
  EXPECT_EQ(ItemInfoControl::GetAbility(KeyValueData{"SET_EFFECT", "ATTACK:MUL:1.05"}).value, "5%");
  EXPECT_EQ(ItemInfoControl::GetAbility(KeyValueData{"SET_SKILL", "SLASH", 2}).value, "2");
  EXPECT_EQ(ItemInfoControl::GetAbility(KeyValueData{"STATE", "STUN", 1}).description, "Stunned");
  EXPECT_EQ(ItemInfoControl::GetAbility(KeyValueData{"CONDITION", "D", 2500}).value, "2,500 s");
  // With an empty sub the type itself serves as the key.
  EXPECT_EQ(ItemInfoControl::GetAbility(KeyValueData{"D", "", 2500}).value, "2,500 s");
  EXPECT_EQ(ItemInfoControl::GetAbility(KeyValueData{"", "ATTACK:MUL:1.05"}).value, "5%") << "of outfits and pets";
}

TEST_F(AbilityTexts, CarryTheirSign) {
  Say({{"ABILITY_A", "A"}, {"ABILITY_B_MUL", "B@{0:0}%@(x-1)*100"}});
  auto cell = Add<ItemAbilityCell>();
  // One cell can hold several values, each with its own sign. Zero counts as a plus here, while
  // AbilityCell below shows a bare 0.
  cell->SetData(ITEM_INFO_TYPE::ABILITY_WITH_DATA, "", "A", {-5, 0, 5});
  EXPECT_EQ(cell->tf_value->text, "-5, +0, +5");
  EXPECT_EQ(cell->valueBG->color, ConfigManager::COLOR_DIC.At("PLUS"));
  auto small = Add<AbilityCell>();
  // The sign belongs to the computed number, not to the factor: 0.9 is positive, yet (0.9 - 1) *
  // 100 reads -10%.
  const std::pair<const char*, const char*> cases[] = {
      {"A:ADD:5", "+5"}, {"A:ADD:0", "0"}, {"A:ADD:-5", "-5"}, {"B:MUL:1.2", "+20%"}, {"B:MUL:0.9", "-10%"}};
  for (auto& [effect, text] : cases) {
    small->SetData(effect);
    EXPECT_EQ(small->tf_value->text, text) << effect;
  }
  auto large = Add<ItemAbilityLargeCell>();
  // Equal values leave no difference to show, so the extra text is hidden; from 10 to 14 it reads
  // (+4).
  large->SetData({.type = "A", .method = EFFECT_METHOD::ADD}, 10, 10, true);
  EXPECT_FALSE(large->tf_plusValue->object->Active());
  large->SetData({.type = "A", .method = EFFECT_METHOD::ADD}, 10, 14, false);
  EXPECT_EQ(large->tf_plusValue->text, "(+4)");
  EXPECT_TRUE(large->firstLine->Active());
}

TEST_F(AbilityTexts, ShowWhatTheItemGives) {
  auto row = Make<ItemAssetData>();
  // ATTACK:ADD carries no amount, so it comes from reinforce by lv: index 2 of 8, 9, 10 is 10.
  FromText(*row,
           R"({"key":"STAFF","category":"EQUIP","type":"WEAPON","ability":[{"type":"SET_SKILL","sub":"SLASH","value":1},
    {"type":"SET_EFFECT","sub":"ATTACK:ADD"},{"type":"SET_EFFECT","sub":"MAX_HP:ADD:10"}],"reinforce":[[8,9,10]]})");
  ItemAssetData::rows.rows["STAFF"] = row;
  auto item = Make<ChangeableItemData>();
  item->id = "i1";
  item->key = "STAFF";
  item->lv = 2;
  item->addition["ENCHANT"] = {{"SET_EFFECT", "ATTACK:ADD:3"}};
  ItemInfoControl::SetAbilityUI(InvenItemData(item), list);
  // The enchantment shares the line of the same effect, 10 + 3, and gets none of its own.
  EXPECT_THAT(Lines(), testing::ElementsAre("Slash +1", "Attack +13", "Health +10"));
  // Unforged means index 0, so attack is 8 * 2 = 16. The exact match also proves that no line of
  // the first call is counted again.
  ItemInfoControl::SetAbilityUI(*row, list, 2);  // as a row of the sheet: not forged, twice
  EXPECT_THAT(Lines(), testing::ElementsAre("Slash +2", "Attack +16", "Health +20"));
  // The skill and the enchantment's 3 are left out of this text.
  EXPECT_EQ(ItemInfoControl::GetAbilityListOnlyEffect(InvenItemData(item), ";"), "Attack 10;Health 10;");
  // Now each ability reads the row at its own index, so health takes 30 at lv 2 instead of the 10
  // written in its sub.
  row->reinforce = {{0}, {8, 9, 10}, {10, 20, 30}};  // a row for every ability
  EXPECT_EQ(ItemInfoControl::GetAbilityListOnlyEffect(InvenItemData(item), ";"), "Attack 10;Health 30;");
  ItemInfoControl::SetAbilityUI(InvenItemData(item), list);
  EXPECT_THAT(Lines(), testing::ElementsAre("Slash +1", "Attack +13", "Health +30")) << "the same everywhere";
  // The rows are static and outlive the test, so the next one would still find the staff.
  ItemAssetData::rows.rows.Remove("STAFF");
}

// Whoever adds an item, an effect or a grade is told here which text is missing.
TEST_F(AbilityTexts, AreThereForTheWholeWorldInBothLanguages) {
  for (const char* language : {"en", "ko"}) {
    MLocaleManager::SetISOCode(language);
    List<std::string> missing;
    auto need = [&](const std::string& key) {
      const auto text = MLocaleManager::GetOrNull(key);
      // In UTF-8 the letters of Hangul consist of bytes above 127, which are negative in a signed
      // char. A Korean entry in plain ASCII therefore counts as not translated.
      const bool isKorean = text && std::any_of(text->begin(), text->end(), [](char c) { return c < 0; });
      if (!text || (language == std::string("ko") && !isKorean)) missing.push_back(key);
    };
    for (auto [key, row] : ItemAssetData::dataDic) {
      need(key);
      need(key + ConfigManager::DESCRIPTION);
      need(row->grade);
      for (const std::string& tag : ItemIndex::ItemTagDic.At(key)) need(ConfigManager::TAG + tag);
      for (const KeyValueData& ability : row->ability) {
        const AbilityInfo info = ItemInfoControl::GetKeyValueDataUIInfo(ability);
        // Skills and given items are named by their own key; the other abilities need the prefix.
        need(ability.type == "SET_SKILL" || ability.type == "ADD_ITEM" ? info.key : ConfigManager::ABILITY + info.key);
      }
    }
    EXPECT_THAT(missing, testing::IsEmpty()) << language;
  }
}
