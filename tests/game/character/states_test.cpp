/*
 * Follows the player's states from the record to the screen, and checks the texts for composed
 * stats. The fixture gives the player two states and opens the buff popup; tests then change the
 * state map, send a refresh event, let time pass and read the cells back as one string. The last
 * test needs no popup and formats a hand-made effect set instead.
 */
#include "game/character/states/stat_lines.h"
#include "game/character/states/state_icons.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/items/info/ability_text.h"
#include "lib/core/time_control.h"
#include "tests/game/ui/screens.h"

namespace {

constexpr int64_t noon = 1'767'268'800'000;

struct States : ScreensOfGame {
  States() {
    EffectValueControl::Init();
    DataControl::Init();
    TimeControl::SetTimestamp(noon);
    me = DataControl::MyMinoData->characterData;
    // SWIFT has 90 s left and shows as 1m, rounded down. STUN has no end, so its time is blank and
    // Seen leaves a space after its name.
    me->stateMap = {{"SWIFT", {.end = noon + 90'000}}, {"STUN", {}}};
    BuffPopup::Open();
    Pass(0.5f);
  }
  ~States() override { DataControl::Dispose(); }
  static List<Ref<BuffCell>> Cells() {
    const auto popup = MUIManager::GetPopup<BuffPopup>();
    return popup ? popup->object->Below<BuffCell>() : List<Ref<BuffCell>>();
  }
  static std::string Seen() {  // Swift 1m, Stun
    std::string seen;
    for (auto& cell : Cells()) seen += (seen.empty() ? "" : ", ") + cell->tf_name->text + " " + cell->tf_time->text;
    return seen;
  }
  // Changes the map and then reports the key, as the popup learns of it through the event. An
  // empty optional, written {}, removes the state; a StateData without an end would keep it.
  void Change(const std::string& key, std::optional<StateData> state) {
    if (state)
      me->stateMap[key] = *state;
    else
      me->stateMap.Remove(key);
    me->Refresh({REFRESH_TYPE::CHANGE, "stateMap", key});
    Pass(0.5f);
  }
  Ptr<CharacterData> me;
};

}

TEST_F(States, AreListedAsTheyComeAndGo) {
  EXPECT_EQ(Seen(), "Swift 1m, Stun ");
  // The cell is held from before the change, and UpdateTime is called by hand because no event
  // announces the new end.
  const auto swift = Cells()[0];
  me->stateMap.At("SWIFT").end = noon + 30'000;  // prolonged or cut short in place, without a word
  swift->UpdateTime();
  EXPECT_EQ(Seen(), "Swift 30s, Stun ");
  Change("SWIFT", {});
  EXPECT_EQ(Seen(), "Stun ");
  Change("SWIFT", StateData{.end = noon + 5'000});
  EXPECT_EQ(Seen(), "Stun , Swift 5s");
  auto whole = Make<CharacterData>();  // the server sends the record anew
  whole->id = "me";
  whole->stateMap = {{"SWIFT", {.end = noon + 8'000}}};
  // The record's contents are replaced, so STUN disappears simply by not being in the new one.
  me->SetData(whole);
  Pass(1.5f);
  EXPECT_EQ(Seen(), "Swift 8s");
  Change("SWIFT", {});
  EXPECT_TRUE(Driver::Shown("BuffPopup/emptyGO"));
}

TEST_F(States, AreListedOnceHoweverOftenOneLooks) {
  // The fixture has opened the popup once already; reopening must not add a second set of cells.
  for (int i = 0; i < 2; ++i) {
    MUIManager::GetPopup<BuffPopup>()->Close();
    Pass(1);
    BuffPopup::Open();
    Pass(0.5f);
  }
  EXPECT_EQ(Seen(), "Swift 1m, Stun ");
}

TEST_F(States, TellWhatTheyDoWhileAFingerIsOnThem) {
  // With STUN gone, the path below can only find the cell of SWIFT.
  Change("STUN", {});
  const Area cell = Driver::Where("BuffPopup/BuffCell");
  const Vec2 swift = cell.min + cell.size / 2.f;
  Driver::Press(1, swift);
  Pass(0.5f);
  EXPECT_EQ(Driver::Text("CharacterStatePopupUI/tf_description"), MLocaleManager::Get("STATE_SWIFT_D"));
  Picture("state");
  Driver::Release(1);
  Pass(0.5f);
  EXPECT_FALSE(Driver::Shown("CharacterStatePopupUI"));

  Driver::Press(1, swift);
  Pass(0.05f);
  Driver::Release(1);  // too short to read
  // Waits a full second to catch a popup that would come up late, after the finger has left.
  Pass(1);
  EXPECT_FALSE(Driver::Shown("CharacterStatePopupUI"));

  Driver::Press(1, swift);
  Pass(0.5f);
  Change("SWIFT", {});
  EXPECT_FALSE(Driver::Shown("CharacterStatePopupUI")) << "it ends with its state";
  Driver::Release(1);
}

TEST_F(States, AreSomeOfWhatMakesUpAStat) {
  using enum EFFECT_VALUE_DISPLAY_MODE;
  const auto set = Make<EffectValueSetData>();
  set->appliedDic = {{"ATTACK", {.ori = 100, .add = 20, .mul = 2, .value = 220}},
                     {"CRIT", {.ori = 90, .mul = 1, .value = 90}},
                     {"MAX_HP", {.mul = 1.5f, .value = 234.9f}}};
  const struct {
    const char* stat;
    EFFECT_VALUE_DISPLAY_MODE mode;
    const char *title, *value;
  } lines[] = {{"ATTACK", FINAL, "Attack", "220"},
               {"ATTACK", BASE, "Base attack", "120"},
               {"ATTACK", AMP, "Attack boosts", "200%(220)"},
               {"MAX_HP", AMP, "ABILITY_MAX_HP_AMP", "150%(234)"},
               {"CRIT", FINAL, "Critical", "80% (highest)"},
               {"ARMOR_P", FINAL, "Armour", "0"}};
  for (auto& line : lines) {
    const AbilityLine shown = EffectValueInfoControl::GetDisplayInfo(set, line.stat, line.mode);
    EXPECT_EQ(shown.description, line.title);
    EXPECT_EQ(shown.value, line.value) << line.stat;
  }
  EXPECT_EQ(EffectValueInfoControl::GetDisplayInfo(nullptr, "ATTACK", FINAL).value, "???");
  EXPECT_FALSE(EffectValueInfoControl::HasAmplification(set, "CRIT"));
  EXPECT_TRUE(EffectValueInfoControl::HasAmplification(set, "MAX_HP"));
}
