/*
 * Shows a character's skills in groups, with the current group's heading pinned to the upper edge.
 * SetData flattens the tree into `lines`, and the list asks OnGetItemByIndex for a row when it
 * needs one. Each scroll calls UpdateStickeyHeadPos, which finds the group from the rows on
 * screen. SkillControl keeps a single popup open and fills it again for another character.
 */
#include "game/battle/skills/character_skill_popup.h"

#include "game/data/config/names.h"
#include "game/data/records/character_data.h"
#include "lib/app/locale_manager.h"

void CharacterSkillHeaderUI::SetData(int itemIndex, const std::string& title) {
  treeItemIndex = itemIndex;
  tf_title->text = MLocaleManager::Get(ConfigManager::ACTIVE_TYPE + title);
}

void CharacterSkillPopupUI::Created() {
  MUIItem::Created();
  list->onChange.Add({this, &CharacterSkillPopupUI::OnScrollContentPosChanged});
}

void CharacterSkillPopupUI::SetData(const Ptr<CharacterData>& character) {
  RegistRefreshableData(character);
  // Kept as a member, because rows read it by index long after this call.
  tree = SkillControl::CreateSkillTreeViewDataContainer(character->skillRateMap);
  lines.clear();
  // Starting at −1 puts a heading before each group. Two groups with 2 and 1 skills give (0,−1),
  // (0,0), (0,1), (1,−1), (1,0).
  for (int group = 0; group < tree.TreeViewItemCount(); ++group)
    for (int child = -1; child < tree.GetItemDataByIndex(group)->ChildCount(); ++child) lines.push_back({group, child});
  emptyGO->SetActive(lines.empty());
  list->Init(static_cast<int>(lines.size()), [this](int index) { return OnGetItemByIndex(index); });
  // Nothing has scrolled yet, so the pinned heading has to be placed by hand.
  UpdateStickeyHeadPos();
}

Lease<Object> CharacterSkillPopupUI::OnGetItemByIndex(int index) {
  // An index outside the lines gets an empty lease instead of a row.
  if (index < 0 || index >= static_cast<int>(lines.size())) return {};
  const Line line = lines[index];
  const Lease<Object> row = list->Row(line.child < 0 ? "CharacterSkillHeaderUI" : "CharacterSkillInfoUI");
  if (line.child < 0)
    row->Get<CharacterSkillHeaderUI>()->SetData(line.group, tree.GetItemDataByIndex(line.group)->mName);
  else
    row->Get<CharacterSkillInfoUI>()->SetData(tree.GetItemChildDataByIndex<SkillInfoData>(line.group, line.child));
  return row;
}

// Seen while its group passes below it; the next group's heading pushes it out.
void CharacterSkillPopupUI::UpdateStickeyHeadPos() {
  float reaches = 0;  // below the upper edge
  int group = -1;
  for (const Rows::Shown& row : list->OnScreen()) {
    // The row that crosses the upper edge decides the group. At the very top the first row begins
    // at 0, not above it, so the pinned heading stays hidden.
    if (group < 0 && row.top < 0 && row.bottom > 0) group = lines[row.index].group;
    // Ends up as the lower edge of the group's last row on screen.
    if (group >= 0 && lines[row.index].group == group) reaches = row.bottom;
  }
  const auto& pinned = mStickeyHeadItem->object;
  pinned->SetActive(group >= 0);
  if (group < 0) return;
  if (mStickeyHeadItem->treeItemIndex != group) mStickeyHeadItem->SetData(group, tree.GetItemDataByIndex(group)->mName);
  const auto place = pinned->Get<Rect>();
  // With a heading 40 high, a group reaching down to 100 leaves it at 0; one reaching to 25 shifts
  // it by 15.
  place->pos.y = std::max(place->Size().y - reaches, 0.f);
}

void CharacterSkillPopupUI::OnClickClose() { SkillControl::HideSkillPopup(); }

// ---------------------------------------------------------------- one at a time

namespace {
Lease<CharacterSkillPopupUI> open;
}

void SkillControl::ShowSkillPopup(const Ptr<CharacterData>& character, Vec2 position) {
  // An open popup is moved and filled again rather than joined by a second one.
  if (!open) open = MUIManager::AddAbsoluteUI<CharacterSkillPopupUI>("Prefab/Common/CharacterSkillPopupUI");
  if (!open) return;
  open->RectTrans()->pos = position;
  open->SetData(character);
}
void SkillControl::HideSkillPopup() {
  // Emptied before Close, so whatever runs during the closing finds no open popup.
  if (auto popup = std::exchange(open, {})) popup->Close();
}
