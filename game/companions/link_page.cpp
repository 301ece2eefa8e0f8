/*
 * Lets the player choose which avatars stand in the link slots. linkList is a working copy:
 * SetData takes it from the collection, and toggling, automatic choice and clearing hand a new
 * list to Change, which redraws and starts a one-second wait. Send runs after that wait or when
 * the page is deactivated, and does something only while isChanged is set. If the server refuses,
 * SetData restores the list from the collection.
 */
#include "game/companions/link_page.h"

#include "engine/sound/sound.h"
#include "game/character/control/mino_control.h"
#include "game/companions/avatar_control.h"
#include "game/data/config/companions.h"
#include "game/data/records/companion_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/grade.h"
#include "game/items/info/ability_text.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/net/answer.h"
#include "lib/ui/popups.h"

// ---------------------------------------------------------------- a slot

void AvatarLinkCell::SetData(const Ptr<AvatarData>& data, int slot, Callback<int> onClick) {
  _data = data;
  _slot = slot;
  _onClick = std::move(onClick);
  Refresh();
}

void AvatarLinkCell::Refresh() {
  const auto row = _data ? AvatarAssetData::GetData(_data->id) : nullptr;
  // Slots count from 0: with three open, slots 0 to 2 are free to use and slot 3 is locked.
  const bool isLocked = _slot >= AvatarControl::GetCurrentMaxLinkCount();
  lockGO->SetActive(isLocked);
  emptyGO->SetActive(!isLocked && !row);
  filledGO->SetActive(bool(row));
  const std::string shown = row ? row->key : "";
  // The figure is set up again only when somebody else stands here, so a mere refresh doesn't
  // rebuild it.
  if (std::exchange(_figure, shown) != shown) characterUI->SetData(CharacterUI::PLAYER, shown);
  if (!row) return;
  stars->Show(_data->lv);
  const AbilityLine line = LinkAbility(*row, _data->lv);
  tf_ability->text = line.description + "\n" + line.value;
}

void AvatarLinkCell::OnClickCell() {
  // Opening levels are asked for by slots counted from 1, hence the added one.
  const int level = AvatarControl::GetLinkOpenLevel(_slot + 1);
  if (MinoControl::GetLevel() < level)
    return void(DisappearAlertUI::Create(Format(MLocaleManager::Get("LOCK_LEVEL"), level)));
  if (_slot < AvatarControl::GetCurrentMaxLinkCount()) _onClick(_slot);  // else no level opens it
}

// ---------------------------------------------------------------- the page

void AvatarLinkUI::SetData() {
  linkList = Avatars::Set()->link;
  isChanged = false;
  const Lease<AvatarLinkUI> use(this);
  cells.Fill(itemContainer, AvatarControl::GetList(), [&](AvatarFrameMiniCell& cell, const Ptr<AvatarData>& data) {
    cell.SetData(AvatarFrameMiniCell::LINK, data);
    cell.SetOnClickEvent({use, &AvatarLinkUI::LinkToggle});
  });
  // SetData runs again after a refused answer or from Missed, so the old slots must go before new
  // ones are spawned.
  MUtilTransform::RecycleAllChildTransform(linkContainer);
  slots.clear();
  for (int slot = 0; slot < ConfigManager::AVATAR_LINK_MAX; ++slot)
    slots.push_back(MUIManager::Spawn<AvatarLinkCell>(linkContainer));
  RegistRefreshableData(Avatars::Set());
  MarkLinked();
  Refresh();
}

void AvatarLinkUI::Refresh() {
  const Lease<AvatarLinkUI> use(this);
  // Slots beyond the list get null and show as free or locked, and so does a key that is no longer
  // owned.
  for (size_t slot = 0; slot < slots.size(); ++slot)
    if (slots[slot])
      slots[slot]->SetData(slot < linkList.size() ? AvatarControl::Find(linkList[slot]) : nullptr,
                           static_cast<int>(slot), {use, &AvatarLinkUI::OnClickLinkCell});
}
void AvatarLinkUI::MarkLinked() {
  for (auto& cell : cells.All())
    if (cell) cell->SetSelect(std::find(linkList.begin(), linkList.end(), cell->GetData()->id) != linkList.end());
}
void AvatarLinkUI::OnClickLinkCell(int slot) {
  if (static_cast<size_t>(slot) < linkList.size())
    LinkToggle(linkList[slot]);
  else
    Toast("LINK_HINT");
}

void AvatarLinkUI::Change(List<std::string> links) {
  linkList = std::move(links);
  isChanged = true;
  MarkLinked();
  Refresh();
  // Two choices at 1.0 and 1.4 seconds start two waits. The first wakes at 2.0, sees that the
  // number has moved on and does nothing; the second sends both at 2.4.
  SendLater(this, ++choices);
}
Task<> AvatarLinkUI::SendLater(Lease<AvatarLinkUI> page, int choice) {  // whoever closes the game here loses nothing
  co_await Delay(1, Pace::Real);
  // The page may be gone after the wait, so the lease is tested before its number is read.
  if (page && page->choices == choice) page->Send();
}
void AvatarLinkUI::LinkToggle(const std::string& key) {
  // Edits go to a copy, since key may refer to an entry of linkList itself, as it does from
  // OnClickLinkCell. A full page returns before anything has changed.
  List<std::string> links = linkList;
  if (const auto linked = std::find(links.begin(), links.end(), key); linked != links.end())
    links.erase(linked);
  else if (static_cast<int>(links.size()) >= AvatarControl::GetCurrentMaxLinkCount())
    return Toast("NOT_ENOUGH_LINK_SLOT");
  else
    links.push_back(key);
  Sound::Play("UI_EQUIP");
  Change(std::move(links));
}
void AvatarLinkUI::OnClickAutoLink() {  // the highest grades, of one grade the strongest
  auto best = Ranked(AvatarControl::GetList(), [](const Ptr<AvatarData>& data) {
    // Pairs compare by grade first, so a higher grade at level 1 goes before a lower one at level
    // 9.
    return std::pair(GradeNamed(AvatarAssetData::GetData(data->id)->grade), data->lv);
  });
  // A limit below zero is raised to 0 before it becomes unsigned; the list can only get shorter.
  best.resize(std::min<size_t>(best.size(), std::max(AvatarControl::GetCurrentMaxLinkCount(), 0)));
  List<std::string> links;
  for (auto& data : best) links.push_back(data->id);
  Sound::Play("UI_EQUIP");
  Change(std::move(links));
}
void AvatarLinkUI::OnClickRemoveAll() { Change({}); }

void AvatarLinkUI::Send() {
  const Lease<AvatarLinkUI> use(this);
  // The mark is cleared as it is read, so the wait and the closing of the page don't send the same
  // choice twice.
  if (std::exchange(isChanged, false)) AvatarControl::Links(linkList, {use, &AvatarLinkUI::Sent});
}
void AvatarLinkUI::Deactivated() {
  // Sent before the base shuts the item down; a choice less than a second old would otherwise be
  // lost.
  Send();
  MUIItem::Deactivated();
}
void AvatarLinkUI::Sent(JSONResponse& answer) {
  if (!answer.IsSuccess()) SetData();
}
