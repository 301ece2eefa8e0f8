/*
 * Checks texts that change with the player's state: marks such as ${EFFECT:STR} are filled with
 * values of the character, and the effects of a choice are turned into lines for the chat. Each
 * test loads its own localization rows and compares whole results. A key without a row comes out
 * as the key itself, which is why names like ABILITY_STR stand in the expected texts.
 */
#include <gmock/gmock.h>

#include "game/character/stats/effect_value_control.h"
#include "game/data/key_value_data_control.h"
#include "game/data/parse_control.h"
#include "game/data/records/chat_data.h"
#include "game/data/sheets/key_value_asset.h"
#include "game/data/sheets/sheets.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"

namespace {

struct LiveTexts : testing::Test {
  LiveTexts() {
    // Gives each process a folder of its own, so that runs side by side don't share files. It has
    // to be set before anything reads it.
    setenv("HONEYTIDE_FILES", (testing::TempDir() + "honeytide-live-texts" + std::to_string(getpid())).c_str(), 1);
    RegisterSheets();
    MProperty::Get("ApplicationManager", MProperty::RESOURCES)
        .SetProperty("localizationSheetName", "LocalizationAssetData");
    MLocaleManager::Init();
    MLocaleManager::SetISOCode("en");
    effects->originalDic["STR"] = 10;
    effects->appliedDic["STR"].value = 12.5f;
  }
  static void Say(const std::string& text) {
    MLocaleManager::SetData("[" + ToText(Dict<std::string, std::string>{{"key", "T"}, {"en", text}}) + "]");
  }
  const Ptr<EffectValueSetData> effects = Make<EffectValueSetData>();
};

}

TEST_F(LiveTexts, HoldValuesOfMyCharacter) {
  EffectValueControl::Init();
  // A set apart from the fixture's effects. Here 12.6 is rounded to 13, while the texts of choices
  // further down cut 12.5 to 12.
  EffectValueControl::MyEffectValueSetData()->appliedDic["STR"].value = 12.6f;
  ParseControl::GetCurrentEventTagList = [] { return List<std::string>{"A", "B"}; };
  ParseControl::Init();
  // An unknown effect gives 0 and an unknown mark nothing, while text without a whole mark stays
  // as it is. Two marks are told apart across a line break, but not within one line.
  const struct {
    const char *text, *parsed;
  } cases[] = {{"plain", "plain"},
               {"${EFFECT:STR} strong", "13 strong"},
               {"${EFFECT:NONE}", "0"},
               {"of ${EVENT_TAG}!", "of #TAG_A#TAG_B!"},
               {"${OTHER}.", "."},
               {"${EFFECT:STR}\n${EVENT_TAG}", "13\n#TAG_A#TAG_B"},
               {"${EVENT_TAG} and ${EVENT_TAG}", ""},  // one mark up to the last brace
               {"a } b ${", "a } b ${"}};
  for (auto& [text, parsed] : cases) {
    Say(text);
    EXPECT_EQ(ParseControl::Parse("T"), parsed) << text;
  }
  // After this the mark is still taken out of the text, but nothing is put in its place.
  ParseControl::Dispose();
  Say("of ${EVENT_TAG}!");
  EXPECT_EQ(ParseControl::Parse("T"), "of !");
}

TEST_F(LiveTexts, SayWhatAChoiceBrings) {
  Dict<std::string, std::string> rows[] = {{{"key", "ABILITY_VALUE"}, {"en", " ({0})"}},
                                           {{"key", "ABILITY_VALUE_ADD"}, {"en", " ({0} +{1})"}},
                                           {{"key", "ABILITY_VALUE_MUL"}, {"en", " ({0} {1}%)"}},
                                           {{"key", "ABILITY_ADD_ITEM"}, {"en", "You get {0}"}}};
  std::string texts;
  for (auto& row : rows) (texts += texts.empty() ? "[" : ",") += ToText(row);
  MLocaleManager::SetData(texts + "]");
  // Values are cut, not rounded: 12.5 + 5.9 = 18.4 gives 18, 10 * 0.25 = 2.5 gives 2, and 5.9
  // itself shows as +5. An unknown method or a missing operand gives an empty text.
  const struct {
    const char *value, *text;
  } cases[] = {{"", ""},
               {"100", " 100"},
               {"STR:ORI", "10 (ABILITY_STR)"},
               {"STR:MOD", "12 (ABILITY_STR)"},
               {"STR:MOD:ADD:5.9", "18 (ABILITY_STR +5)"},
               {"STR:ORI:MUL:0.25", "2 (ABILITY_STR 25%)"},
               {"STR:ORI:POW:2", ""},
               {"STR:ORI:ADD", ""}};
  for (auto& [value, text] : cases)
    EXPECT_EQ(KeyValueDataControl::ToValueString({"GOLD", "GOLD", value}, effects), text) << value;

  // Entries of the same type share one line: both items are joined in msg, and id takes the text
  // before {0} without its blank.
  const auto lines = KeyValueDataControl::ToChatDataDic(
      {{"ADD_ITEM", "WOOD", "3"}, {"ADD_STATE", "STUN", ""}, {"ADD_ITEM", "ORE", "1"}}, effects);
  EXPECT_THAT(lines.Keys(), testing::ElementsAre("ADD_ITEM", "ADD_STATE"));
  EXPECT_EQ(lines.At("ADD_ITEM")->id, "You get");
  EXPECT_EQ(lines.At("ADD_ITEM")->msg, "WOOD 3, ORE 1");
  EXPECT_EQ(lines.At("ADD_ITEM")->type, ChannelData::EVENT_OTHER);
  EXPECT_EQ(lines.At("ADD_STATE")->msg, "STATE_STUN_D");
  EXPECT_EQ(lines.At("ADD_STATE")->type, ChannelData::EVENT_ADD);
}
