/*
 * Shows the artifacts as a grid of cells, with the chosen one beside its options, its price and
 * the sum of what all artifacts give. The cells read my save through ArtifactControl each time
 * they are filled, so showing a change means filling them again. A tap on a cell selects it.
 * Changing or locking asks the server first, and the page is redrawn once it agrees. Answers may
 * come after a page or cell has gone, which is why the callbacks hold a Lease.
 */
#include "game/companions/artifacts/artifact_ui.h"

#include "engine/app/app.h"
#include "engine/ui/input.h"
#include "game/companions/companion_cells.h"
#include "game/data/config/companions.h"
#include "game/data/config/names.h"
#include "game/data/info_data_control.h"
#include "game/data/records/companion_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/grade.h"
#include "game/economy/summon/odds_control.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/info/ability_cells.h"
#include "game/items/info/item_info_control.h"
#include "game/ui/popups/info_popups.h"
#include "lib/app/locale_manager.h"
#include "lib/net/answer.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"

std::span<const ArtifactUI::Page> ArtifactUI::Pages() {
  static constexpr Page all[] = {{"INFO", &Open<ArtifactInfoUI>}};
  return all;
}

// ---------------------------------------------------------------- cells

void ArtifactCell::SetData(const std::string& artifactKey, Handler onSelect) {
  key = artifactKey;
  _onSelect = std::move(onSelect);
  const ArtifactAssetData* row = ConfigManager::ARTIFACT.Find(key);
  if (!row) return;
  boarder->sprite = FRAME_ARTIFACT + std::string(NameOf(row->grade));
  icon->sprite = ConfigManager::THUMB_NAIL + std::string(ARTIFACT) + key;
  const ArtifactData* mine = ArtifactControl::Find(key);
  lockGO->SetActive(!mine);
  // The cell has a fixed row of images. Those beyond the artifact's options are hidden, and so are
  // all of them while it isn't opened.
  for (size_t i = 0; i < optionImages.size(); ++i) {
    const bool isThere = mine && i < mine->effect.size();
    optionImages[i]->object->SetActive(isThere);
    if (isThere) optionImages[i]->color = AtLevel(colorList, mine->effect[i].value);
  }
}

void ArtifactOptionCell::SetData(const std::string& artifactID, int index, Callback<> onChangeLock) {
  _artifactID = artifactID;
  _index = static_cast<size_t>(index);
  _onChangeLock = std::move(onChangeLock);
  Refresh();
}
void ArtifactOptionCell::Refresh() {
  const ArtifactData* mine = ArtifactControl::Find(_artifactID);
  if (!mine || _index >= mine->effect.size()) return;
  // The list of locks may be shorter than that of the options; an option without an entry counts
  // as unlocked.
  isLock = _index < mine->loc.size() && mine->loc[_index];
  // Cells are reused, so the effect is switched off with every filling. ArtifactInfoUI::Changed
  // turns it on afterwards where it belongs.
  effect->SetActive(false);
  lockIcon->color = isLock ? lockColor : unlockColor;
  colorBar->color = AtLevel(colorList, mine->effect[_index].value);
  const AbilityLine line =
      AbilityText::GetAbility(KeyValueData{std::string(KeyValueData::SET_EFFECT), mine->effect[_index].sub});
  tf_name->text = line.description;
  tf_value->text = "+" + line.value;
}
void ArtifactOptionCell::OnClick() {
  const ArtifactData* mine = ArtifactControl::Find(_artifactID);
  if (!mine) return;
  // Works on a copy, filled up with unlocked entries to one per option, because the server gets
  // the whole list. The save stays as it is until the answer says yes.
  List<bool> locks = mine->loc;
  locks.resize(mine->effect.size());
  locks[_index] = !locks[_index];
  const Lease<ArtifactOptionCell> use(this);
  ArtifactControl::Lock(_artifactID, locks, [use, locks, id = _artifactID](JSONResponse& answer) {
    // The artifact is looked up anew by the id that was captured, since the cell may by now be
    // gone or show another one. The save takes the new locks even then.
    ArtifactData* now = answer.IsSuccess() ? DataControl::MyLoadData->artifact.Find(id) : nullptr;
    if (!now) return;
    now->loc = locks;
    if (use) {
      use->Refresh();
      // Stays last: it leads to RefreshSelectedCore, which recycles the option cells, this one
      // among them. The page has to follow because the price depends on the number of locks.
      use->_onChangeLock();
    }
  });
}

// ---------------------------------------------------------------- the page

void ArtifactInfoUI::SetData() {
  // Forgetting the choice makes Refresh begin with the first artifact again.
  _selected.clear();
  Refresh();
}

void ArtifactInfoUI::Activated() {  // again when the page that sold what was short has gone
  MUIItem::Activated();
  RefreshSelectedCore();
}

void ArtifactInfoUI::Refresh() {
  const auto keys = ConfigManager::ARTIFACT.Keys();
  if (_selected.empty() && !keys.empty()) _selected = keys.front();
  const Lease<ArtifactInfoUI> use(this);
  cells.Fill(artifactContainer, keys, [&](ArtifactCell& cell, const std::string& key) {
    cell.SetData(key, {use, &ArtifactInfoUI::OnClickCell});
    // Filling hands out the cells afresh, so the chosen one has to be marked again by its key.
    if (key == _selected) cells.Choose(&cell);
  });
  ShowTotal();
  RefreshSelectedCore();
}

void ArtifactInfoUI::ShowTotal() {  // of all options of all artifacts
  List<std::string> effects;
  for (auto& [key, artifact] : DataControl::MyLoadData->artifact)
    for (auto& option : artifact.effect) effects.push_back(option.sub);
  ShowSums(effects, ArtifactControl::SOURCE, abilityContainer);
}

void ArtifactInfoUI::RefreshSelectedCore() {
  if (_selected.empty()) return;
  tf_name->text = MLocaleManager::Get(ArtifactControl::ARTIFACT + _selected);
  // The large cell shows the artifact that is already chosen, so it gets an empty handler and no
  // selection mark.
  infoCell->SetData(_selected, {});
  infoCell->SetSelect(false);
  const ArtifactData* mine = ArtifactControl::Find(_selected);
  const Lease<ArtifactInfoUI> use(this);
  MUtilTransform::RecycleAllChildTransform(optionContainer);
  for (size_t i = 0; mine && i < mine->effect.size(); ++i)
    if (auto cell = MUIManager::Spawn<ArtifactOptionCell>(optionContainer))
      cell->SetData(_selected, static_cast<int>(i), {use, &ArtifactInfoUI::RefreshSelectedCore});
  const auto cost = ArtifactControl::GetCost(_selected);
  // An empty cost is read as all options being locked, which turns the button into a mere notice.
  state = cost.empty() ? LOCK : CHANGE;
  FillList<ItemMaterialUI>(costContainer, cost);
  // This is also true for an empty cost, so the state is checked as well before the button looks
  // ready.
  const bool hasAll = std::ranges::all_of(
      cost, [](auto& price) { return ItemInfoControl::GetItemCountWithLong(price.first) >= price.second; });
  bt_change->sprite = state == CHANGE && hasAll ? "key" : "soft";
  tf_button->text = MLocaleManager::Get(state == LOCK ? "ARTIFACT_LOCK" : mine ? "ARTIFACT_CHANGE" : "ARTIFACT_OPEN");
}

void ArtifactInfoUI::OnClickCell(Lease<ArtifactCell> cell) {
  _selected = cell->key;
  cells.Choose(cell);
  RefreshSelectedCore();
}
void ArtifactInfoUI::OnClickChange() {
  if (Input::MissedWhatCame(changed)) return;  // whoever taps twice doesn't lose what has just come
  if (state == LOCK) return Toast("ARTIFACT_LOCK_D");
  const Lease<ArtifactInfoUI> use(this);
  ArtifactControl::Change(_selected, {use, &ArtifactInfoUI::Changed});
}
void ArtifactInfoUI::Changed(JSONResponse& answer) {
  if (!answer.IsSuccess()) return;
  changed = Time::Real();
  Refresh();
  // Has to follow Refresh, which fills the option cells anew and leaves their effects off. Only
  // options that weren't locked were rolled, so only they play it.
  for (auto& option : optionContainer->Below<ArtifactOptionCell>()) option->effect->SetActive(!option->isLock);
}
void ArtifactInfoUI::OnClickOdds() {
  const ArtifactAssetData* row = ConfigManager::ARTIFACT.Find(_selected);
  if (!row) return;
  Dict<std::string, float> shown;
  const std::string odds = ArtifactControl::ARTIFACT + std::string(NameOf(row->grade));
  // Several entries can carry the same grade name, so their percentages are added up: 2 and 3
  // under one name show as 5.
  for (auto& [grade, percent] : OddsControl::GetPercentWithCountKey(odds))
    shown[std::string(NameOf(static_cast<GRADE>(grade)))] += percent;
  if (auto popup = MUIManager::ShowPopup<OptionInfoPopup>()) popup->SetData(shown);
}
