/*
 * Lists the players within reach of my character and lets me choose one as target. SetData resets
 * the filters and calls Refresh, which scans the current place, keeps whoever IsWanted accepts and
 * fills the cells by distance. A click comes back from the cell to OnClickTarget, which looks the
 * player up again before choosing him. A change of filter goes through the three flags, which
 * ShowTypes and IsWanted both read.
 */
#include "game/battle/combat/target_popup.h"

#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/records/mino_data.h"
#include "game/social/chat/setting_control.h"
#include "game/social/guild/guild_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/places/place_info_data.h"
#include "lib/ui/popups.h"

// ---------------------------------------------------------------- one player

void TargetCell::SetData(const std::string& userID, Callback<Lease<TargetCell>> onSelect) {
  _userID = userID;
  _onSelect = std::move(onSelect);
  tf_name->text = "";
  // The name may arrive after the cell has gone or been given to another player, hence the check
  // of both the lease and the ID.
  UserControl::GetUserInfoData(userID, [cell = Lease<TargetCell>(this), userID](UserInfoData& user) {
    if (cell && cell->_userID == userID) cell->tf_name->text = user.name;
  });
}
void TargetCell::OnClickCell() { _onSelect(Lease<TargetCell>(this)); }

// ---------------------------------------------------------------- all of them

void TargetPopup::SetData() {
  _allEnable = true;
  _enemyGuildEnable = _watchEnable = false;
  SubSceneControl::state.AddStateChangeHandler({Lease<TargetPopup>(this), &TargetPopup::OnMode});
  ShowTypes();
  Refresh();
}
void TargetPopup::OnMode(const SCENE_MODE& mode) {
  // The list belongs to the base scene and closes as soon as another mode takes over.
  if (!SubSceneControl::IsBaseMode(mode)) OnBack();
}

bool TargetPopup::IsWanted(const std::string& userID, const std::string& guild) const {
  // ALL outweighs the rest. The other two add up: with both on, a watched player or an enemy
  // passes. Whoever has no guild can't pass as an enemy.
  return _allEnable || (_watchEnable && SettingControl::WatchData->watch.Has(userID)) ||
         (_enemyGuildEnable && !guild.empty() && GuildControl::IsEnemyGuild(guild));
}

void TargetPopup::Refresh() {
  std::multimap<float, std::string> near;  // of equals the first one found comes first
  const Vec3 me = MinoControl::MyMino()->moveTrans->Pos();
  // Without a current place the list stays empty and emptyGO is shown.
  if (const auto here = PlaceControl::CurrentPlaceInfoData)
    for (auto& [userID, mino] : here->minoDic) {
      if (near.size() == maxCount) break;
      if (!mino || !mino->MinoData() || MinoControl::IsMyCharacter(Lease<Character>(mino))) continue;
      const float distance = glm::distance(me, mino->moveTrans->Pos());
      // The limit itself is outside: 24.9 is listed, 25 is not.
      if (distance < maxDistance && IsWanted(userID, mino->MinoData()->guild)) near.emplace(distance, userID);
    }
  cells.Fill(targetContainer, near, [this](TargetCell& cell, auto& player) {
    cell.SetData(player.second, {Lease<TargetPopup>(this), &TargetPopup::OnClickTarget});
  });
  emptyGO->SetActive(near.empty());
}

void TargetPopup::OnClickTarget(Lease<TargetCell> cell) {
  const auto player = PlaceControl::GetCharacter(cell->UserID());
  if (!player) {  // gone since the list was made
    Toast("OFFLINE_USER");
    return Refresh();
  }
  // Marks the cell first, then hands the character to the target control.
  cells.Choose(cell);
  TargetControl::Touch(player);
}

void TargetPopup::OnClickTargetType(const std::string& targetType) {
  if (targetType == "ALL") {
    if (_allEnable) return;
    _allEnable = true;
    _enemyGuildEnable = _watchEnable = false;
  } else {
    // A reference, so that one toggle serves both flags. Starting from ALL, WATCH sets all off and
    // watch on; the enemy filter keeps its state.
    bool& isOn = targetType == "WATCH" ? _watchEnable : _enemyGuildEnable;
    _allEnable = false;
    isOn = !isOn;
  }
  ShowTypes();
  Refresh();
}
void TargetPopup::ShowTypes() {
  bt_all->SetSelect(_allEnable);
  bt_enemyGuild->SetSelect(_enemyGuildEnable);
  bt_watchh->SetSelect(_watchEnable);
}
