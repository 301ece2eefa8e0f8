/*
 * Shows the other characters of a shared place in a strip of slots, each with a figure and a
 * health bar. SetData subscribes to changes of place and scene; OnPlace then builds the slots
 * anew, and each later change of the place's data runs Refresh to free and fill them. Health does
 * not pass through the strip: a filled slot listens to its character directly.
 */
#include "game/social/people/user_profile_ui.h"

#include "game/character/control/mino_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/places/place_info_data.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

// ---------------------------------------------------------------- one slot

void UserProfileItemUI::SetData(const Lease<Mino>& shown) {
  // The handler has to come off the former character first, or its health would go on moving this
  // slot's bar.
  if (auto before = std::exchange(characterData, nullptr))
    before->OnHPChangeEvent.Remove({this, &UserProfileItemUI::OnHP});
  mino = shown;
  filledGO->SetActive(bool(mino));
  emptyGO->SetActive(!mino);
  tf_lv->text.clear();
  if (!mino) return modelViewerUI->Clear();
  characterData = mino->MinoData()->characterData;
  characterData->OnHPChangeEvent.Add({this, &UserProfileItemUI::OnHP});
  modelViewerUI->SetData(mino->MinoData());
  // Sets the bar at once instead of waiting for the next change; both arguments are ignored.
  OnHP({}, 0);
}
void UserProfileItemUI::OnHP(Lease<Character>, int) {
  const int most = characterData->MaxHP();
  // 30 of 120 gives 0.25. A maximum of 0 gives an empty bar instead of a division by zero.
  hpSlider->value = most > 0 ? static_cast<float>(characterData->hp) / static_cast<float>(most) : 0;
}
void UserProfileItemUI::OnRecycle() {
  MUIItem::OnRecycle();
  // An empty lease frees the slot and takes its health handler off.
  SetData({});
}

// ---------------------------------------------------------------- the strip

Lease<UserProfileUI> UserProfileUI::Create() {
  auto strip = MUIManager::AddAbsoluteUI<UserProfileUI>();
  if (strip) strip->SetData();
  return strip;
}
void UserProfileUI::SetData() {
  const Lease<UserProfileUI> use(this);
  PlaceControl::Type.AddStateChangeHandler({use, &UserProfileUI::OnPlace});
  SubSceneControl::state.AddStateChangeHandler({use, &UserProfileUI::OnMode});
  // Called by hand for the place the player is already in.
  OnPlace(PlaceControl::Type.Current());
}
void UserProfileUI::OnRecycle() {
  MUIItem::OnRecycle();
  Clear();
}

void UserProfileUI::Clear() {
  mapInfoGO->SetActive(false);
  ClearAllRefreshableData();
  placeInfoData = nullptr;
  userProfileItemList.clear();
  MUtilTransform::RecycleAllChildTransform(profileContainer);
}

void UserProfileUI::OnPlace(const PLACE_TYPE& type) {
  Clear();
  const auto map = PlaceControl::CurrentMapAssetData;
  if ((type != PLACE_TYPE::PUBLIC && type != PLACE_TYPE::INSTANT) || !map) return;
  placeInfoData = PlaceControl::CurrentPlaceInfoData;
  // Starts at 1 because the player gets no slot: a maxUser of 4 makes three.
  for (int i = 1; i < map->maxUser; ++i) {
    auto slot = MUIManager::Spawn<UserProfileItemUI>(profileContainer);
    if (!slot) return;
    slot->SetData({});
    userProfileItemList.push_back(slot);
  }
  if (!placeInfoData) return;
  RegistRefreshableData(placeInfoData);
  Refresh();
}

void UserProfileUI::Refresh() {
  const auto& present = placeInfoData->minoDic;
  const auto isHere = [&](auto& mino) {
    return mino && std::ranges::any_of(present, [&](auto& entry) { return entry.second == mino; });
  };
  // Those who left are cleared before anyone is placed, so a newcomer to a full strip finds their
  // slot.
  for (auto& slot : userProfileItemList)
    if (!isHere(slot->mino)) slot->SetData({});
  for (auto& [id, there] : present) Place(there);
}

void UserProfileUI::Place(const Lease<Mino>& there) {
  if (!there || there == MinoControl::MyMino()) return;
  // All slots are searched before a free one is taken; otherwise someone in the third slot would
  // appear again in a freed first one. With no slot free, the character is not shown.
  for (auto& slot : userProfileItemList)
    if (slot->mino == there) return;
  for (auto& slot : userProfileItemList)
    if (!slot->mino) return slot->SetData(there);
}

void UserProfileUI::OnMode(const SCENE_MODE& mode) {
  switch (mode) {
    case SCENE_MODE::ANIMATION:
      // Leaves the strip as it was, shown or hidden.
      return;
    case SCENE_MODE::ISLAND:
    case SCENE_MODE::OTHER_ISLAND:
    case SCENE_MODE::OPEN:
    case SCENE_MODE::EXPLORATION:
      return Show();
    default:
      return Hide();
  }
}
