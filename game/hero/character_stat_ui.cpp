/*
 * Shows STR, CON and INT, asks for raises paid in gold, and resets them for rewards. The points of
 * all three add up to a grade, whose row in MinoAssetData holds the price and the chance of a
 * raise. CharacterStatUI draws a CharacterStatBlock for each stat and does so again when one of
 * those fields changes; a click on a block goes back up to the screen, which sends it. StatResetUI
 * lies over the screen and keeps a grade of its own, for leafing through the rewards.
 */
#include "game/hero/character_stat_ui.h"

#include <boost/json.hpp>

#include "game/battle/combat/battle_control.h"
#include "game/character/control/mino_control.h"
#include "game/character/states/stat_lines.h"
#include "game/data/config/hero.h"
#include "game/data/effects/effect_value.h"
#include "game/data/info_data_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/progress/reward/reward_control.h"
#include "game/ui/widgets/gauges.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/net/event_bus.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

// So many points make one of the value shown: 11 points read as 2 and (3/4). The text in
// CharacterStatBlock::SetData has its 4 written out and must change along with this.
constexpr int pointsOfOne = 4;

const MinoData& Me() { return *MinoControl::MyMinoData(); }
int AllPoints() { return Me().STR + Me().CON + Me().INT; }
// Grades begin at 1: if STAT_GRADE is 100, 99 points are grade 1 and 100 are grade 2. The max
// keeps a setting of 0 from dividing by zero.
int Grade() { return AllPoints() / std::max(ConfigManager::STAT_GRADE, 1) + 1; }
Ptr<MinoAssetData> GradeRow() { return MinoAssetData::GetDataWithoutError(std::to_string(Grade())); }

// Holds addresses instead of values, as the table below is built once while the settings behind
// them may be loaded later.
struct StatInfo {
  int MinoData::* points;
  const int* most;
  const List<EffectValueData>* effects;
};
const StatInfo& InfoOf(const std::string& stat) {
  static const auto& all = *new Dict<std::string, StatInfo>{
      {"STR", {&MinoData::STR, &ConfigManager::STAT_STR_MAX, &ConfigManager::STAT_STR}},
      {"CON", {&MinoData::CON, &ConfigManager::STAT_CON_MAX, &ConfigManager::STAT_CON}},
      {"INT", {&MinoData::INT, &ConfigManager::STAT_INT_MAX, &ConfigManager::STAT_INT}}};
  return all.At(stat);
}

}

// ---------------------------------------------------------------- one of them

int CharacterStatBlock::Points() const { return Me().*InfoOf(stat).points; }
// The limit counts whole values, not points: a limit of 50 is reached at 200 points.
bool CharacterStatBlock::IsMax() const { return Points() / pointsOfOne >= *InfoOf(stat).most; }

void CharacterStatBlock::OnClickUp() {
  // The block finds its screen among the objects above it; standing anywhere else, its click does
  // nothing.
  if (auto screen = object->Above<CharacterStatUI>()) screen->OnClickUp(stat);
}

void CharacterStatBlock::SetData(const MinoAssetData& grade, int count) {
  const int points = Points();
  tf_name->text = MLocaleManager::Get(stat);
  tf_value->text = std::to_string(points / pointsOfOne);
  tf_step->text = "(" + std::to_string(points % pointsOfOne) + "/4)";
  // With 11 points the first three marks are lit.
  for (size_t i = 0; i < steps.size(); ++i)
    steps[i]->color = Color::Named(static_cast<int>(i) < points % pointsOfOne ? "honey" : "thread");
  price->object->SetActive(grade.statGold > 0);
  // The price shown is for the whole count chosen, not for one raise.
  if (grade.statGold > 0) price->SetData("GOLD", grade.statGold * count);
  tf_percent->text = grade.statGold > 0 ? std::to_string(grade.statPer) + "%" : "-";
  // Only the colour changes; the click still arrives, and CharacterStatUI::OnClickUp answers it
  // with a message.
  button->color = IsMax() ? buttonDisableColor : buttonEnableColor;
  const auto& effects = *InfoOf(stat).effects;
  for (size_t i = 0; i < tf_effects.size(); ++i) {
    if (i < effects.size()) {
      const auto line =
          ItemInfoControl::GetAbility(ITEM_INFO_TYPE::ABILITY_WITH_DATA, effects[i].type, effects[i].value);
      tf_effects[i]->text = line.description + " +" + line.value;
    }
    // The highlighted line has the index of the points already gathered towards the next value:
    // with 11 points it is index 3, the fourth line.
    const bool isNext = static_cast<int>(i) == points % pointsOfOne;
    tf_effects[i]->color = isNext ? enableColor : disableColor;
    tf_effects[i]->px = isNext ? enableSize : disableSize;
  }
}

// ---------------------------------------------------------------- all three

void CharacterStatUI::Open() {
  if (auto screen = MUIManager::AddAbsoluteUI<CharacterStatUI>()) screen->SetData();
}

void CharacterStatUI::Activated() {
  MUIItem::Activated();
  BattleControl::OnPowerChange.Add({this, &CharacterStatUI::ShowPower});
}
void CharacterStatUI::Deactivated() {
  BattleControl::OnPowerChange.Remove({this, &CharacterStatUI::ShowPower});
  MUIItem::Deactivated();
}
void CharacterStatUI::SetData() {
  const auto& me = MinoControl::MyMinoData();
  RegistRefreshableData(me);
  characterViewerUI->SetData(me);
  characterAbilityContainerUI->SetData(me->effectValueSetData);
  statResetUI->OnBack();
  // Sets the count and its mark and ends in Refresh, so the blocks are drawn without another call.
  OnClickUpCount(1);
}
void CharacterStatUI::RefreshableDataHandler(RefreshableData<>&, const Events& events) {
  // An event without a field stands for the whole record. One Refresh covers all three stats, so
  // the first match is enough.
  for (auto& event : events)
    if (event.field.empty() || event.field == "STR" || event.field == "CON" || event.field == "INT") return Refresh();
}

void CharacterStatUI::Refresh() {
  const auto row = GradeRow();
  static const auto& none = *new MinoAssetData;  // beyond the table there is no price
  for (auto& [stat, block] : blocks) block->SetData(row ? *row : none, statUpCount);
  // The gauge shows the points within the grade: 250 points at 100 a grade fill it to 50, while
  // the grade reads 3.
  gage->SetData(0, ConfigManager::STAT_GRADE, AllPoints() % std::max(ConfigManager::STAT_GRADE, 1));
  tf_grade->text = std::to_string(Grade());
  ShowPower();
}
void CharacterStatUI::ShowPower() { tf_power->text = NumberText(BattleControl::TotalPower, "N0"); }

void CharacterStatUI::OnClickUpCount(int count) {
  statUpCount = count;
  // The marks are keyed by their count written as text.
  for (auto& [name, mark] : countMarks) mark->SetActive(name == std::to_string(count));
  Refresh();
}

void CharacterStatUI::OnClickUp(const std::string& stat) {
  const auto* block = blocks.Find(stat);
  const auto row = GradeRow();
  // A grade without a row or a price can't be raised, and this must be known before the gold is
  // compared with it.
  if (!block || !row || row->statGold <= 0) return;
  if ((*block)->IsMax()) return Toast("ALREADY_STAT_MAX");
  // Asks for the gold of one raise even if several are wanted; a run that ends early comes back
  // with a STOP reason, which OnRaised shows.
  if (!ItemInfoControl::CheckItem("GOLD", row->statGold, "NOT_ENOUGH_PROPERTY")) return;
  MinoControl::StatUp(stat, statUpCount,
                      [use = Lease<CharacterStatUI>(this), stat, count = statUpCount](JSONResponse& answer) {
                        if (use && answer.IsSuccess()) use->OnRaised(stat, count, answer);
                      });
}
void CharacterStatUI::OnRaised(const std::string& stat, int count, JSONResponse& answer) {
  // For a single try this tells whether it worked, for several how many did.
  const int raised = answer.DataAs<int>();
  const auto& picture = blocks.At(stat)->picture;
  characterViewerUI->Move("stroke");
  // Several tries get the success effect even if none worked, and the box spawned below tells the
  // number.
  MObjectPool::Spawn(count > 1 || raised ? successEffect : failEffect, picture);
  if (count == 1) return;
  if (auto box = MUIManager::Spawn<StatResultBox>(picture)) box->SetData(raised);
  const auto& more = answer.Extention();
  // The extra part of the answer may be missing or of another kind, so its type is checked before
  // each step into it.
  const auto* stop = more.is_object() ? more.get_object().if_contains("STOP") : nullptr;
  if (stop && stop->is_string()) Toast("STAT_STOP_" + std::string(stop->get_string()));
}

void CharacterStatUI::OnClickReset() {
  if (Grade() < ConfigManager::STAT_RESET_GRADE) return Toast("NOT_ENOUGH_STAT_RESET_GRADE");
  statResetUI->SetData();
}
void CharacterStatUI::OnBack() {
  // Back closes the reset panel first, and the screen itself only when that panel isn't open.
  if (statResetUI->object->Active())
    statResetUI->OnBack();
  else
    MUIItem::OnBack();
}

// ---------------------------------------------------------------- and back to nothing

void StatResetUI::SetData() {
  object->SetActive(true);
  // Leafing starts at the player's own grade, the only one at which the reset button is shown.
  currentGrade = Grade();
  Refresh();
}
void StatResetUI::Refresh() {
  tf_grade->text = Format(MLocaleManager::Get("STAT_RESET_REWARD"), currentGrade);
  bt_reset->SetActive(currentGrade == Grade());  // nobody gives up their points for another grade's gifts
  const auto row =
      MinoAssetData::GetDataWithoutError(std::to_string(currentGrade - ConfigManager::STAT_RESET_GRADE + 1));
  const MinoAssetData gives = row ? *row : MinoAssetData();
  // The order must match tf_rewards and tf_rewardValues, which are filled by index.
  const std::pair<std::string, std::string> gifts[] = {{gives.statR1, "100%"},
                                                       {gives.statR2, "100%"},
                                                       {"ESSENCE", std::to_string(gives.statR3)},
                                                       {"CHARM_CARD", std::to_string(gives.statR4) + "%"}};
  for (size_t i = 0; i < std::size(gifts); ++i) {
    const auto& [gift, value] = gifts[i];
    const auto word = row ? MLocaleManager::GetOrNull(gift) : std::nullopt;  // none: this server doesn't give it
    tf_rewards[i]->object->Parent()->SetActive(bool(word));
    tf_rewards[i]->text = word.value_or("");
    tf_rewardValues[i]->text = value;
  }
}
void StatResetUI::OnClickLeft() {
  // Below this grade no reset is allowed, so there are no rewards to show.
  if (currentGrade > ConfigManager::STAT_RESET_GRADE) --currentGrade;
  Refresh();
}
void StatResetUI::OnClickRight() {
  // The last step goes from 98 to 99, where the arrow stops.
  if (currentGrade <= 98) ++currentGrade;
  Refresh();
}
void StatResetUI::OnClickReset() {
  // Opened before the request and closed first thing in the answer, so that a failed reset doesn't
  // leave it open.
  RewardControl::RewardStart();
  MinoControl::StatReset([use = Lease<StatResetUI>(this)](JSONResponse& answer) {
    RewardControl::RewardEnd();  // also when nobody looks any more
    if (use && answer.IsSuccess()) use->OnBack();
  });
}
