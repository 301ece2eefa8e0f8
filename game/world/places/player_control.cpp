/*
 * Keeps one shared PlayerData per user id and counts its holders. Registering creates or reuses
 * the entry and adds one; releasing takes one off, and the last release removes and disposes it.
 * Each entry also ties the user's mino record to its database node under "mino/".
 */
#include "game/world/places/player_control.h"

#include "game/data/records/mino_data.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"

constinit Dict<std::string, Ptr<PlayerData>> PlayerControl::_playerDataDic;

PlayerData::PlayerData(const std::string& userID, DataControl::LOAD_TYPE loadType)
    : userID(userID), type(userID == UserControl::userID() ? MY : OTHER), loadType(loadType) {
  // My own record is the one DataControl already has, so loadType matters only for others.
  MinoData = type == MY ? DataControl::MyMinoData : DataControl::GetMinoData(userID, loadType);
  if (type == MY) LoadData = DataControl::MyLoadData;
  minoDBS = Make<DBStruct<::MinoData>>("mino/" + userID, FirebaseControl::database, type == MY ? "my" : "other");
  minoDBS->SetRefreshableData(MinoData, RTDB_SYNC_TYPE::RTDB_FIELD);
}
void PlayerData::Dispose() {
  if (auto place = std::exchange(minoDBS, nullptr)) place->Dispose();
  MinoData = nullptr;
  LoadData = nullptr;
}

namespace {

// Whoever's card was open when they came is known as they were before.
void AskAnew(const PlayerData& player) {
  // The fresh record is written into the known one through SetData, so that holders can keep the
  // pointer they have.
  DataControl::GetMinoData(player.userID, DataControl::SERVER)
      ->GetDataOrWait([known = player.MinoData](::MinoData& now) { known->SetData(Ptr<const ::MinoData>(&now)); });
}

}

Ptr<PlayerData> PlayerControl::RegistPlayerData(const std::string& userID, DataControl::LOAD_TYPE loadType) {
  Ptr<PlayerData> player = GetPlayerData(userID);
  // An assignment evaluates its right side first, so a throwing Make leaves no empty entry in the
  // dictionary.
  if (!player)
    player = _playerDataDic[userID] = Make<PlayerData>(userID, loadType);  // which may fail: then nothing stays behind
  else if (loadType == DataControl::SERVER && player->type == PlayerData::OTHER)
    AskAnew(*player);
  ++player->registedCount;
  return player;
}
void PlayerControl::ReleaseCharacterData(const std::string& userID) {
  auto player = GetPlayerData(userID);
  // With two holders the first release leaves 1 and returns; the second reaches 0 and goes on. An
  // unknown user is ignored.
  if (!player || --player->registedCount > 0) return;
  _playerDataDic.Remove(userID);
  player->Dispose();
}
Ptr<PlayerData> PlayerControl::GetPlayerData(const std::string& userID) {
  auto* found = _playerDataDic.Find(userID);
  return found ? *found : nullptr;
}
void PlayerControl::Dispose() {
  for (auto& [userID, player] : std::exchange(_playerDataDic, {})) player->Dispose();
}
