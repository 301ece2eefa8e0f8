/*
 * Turns the list of users under a place's database path into held characters. A user who appears
 * takes one registration in PlayerControl and one in MinoControl, and a user who goes gives both
 * back. Both handlers finish with Tell, so subscribers hear of a change when minoDic already shows
 * it.
 */
#include "game/world/places/place_info_data.h"

#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/simulation/simulate_control.h"
#include "game/world/places/player_control.h"
#include "lib/account/firebase_control.h"
#include "lib/app/game_control.h"

PlaceInfoData::PlaceInfoData(const std::string& placeID) : placeID(placeID) {
  const std::string path = GameControl::ServerID().value_or("") + "/placeInfo/" + placeID + "/user";
  placeUserDBS = Make<DBStruct<Entry>>(path, FirebaseControl::config);
  placeUserDBS->AddChildRemoveListener(Weak(this, &PlaceInfoData::OnUserRemoved));
  placeUserDBS->AddChildAddListener(Weak(this, &PlaceInfoData::OnUserAdded));
}

void PlaceInfoData::OnUserAdded(const std::string& userID, const Entry& entry) {
  // A repeated add finds the lease filled and skips the registration, so this list counts as one
  // holder per user and the single release in OnUserRemoved matches it.
  Lease<Mino>& held = minoDic[userID];
  if (!held) {
    auto player = PlayerControl::RegistPlayerData(userID, DataControl::SERVER);
    held = MinoControl::RegistMino(userID, player->MinoData);
  }
  const Lease<Mino> mino = held;
  const std::string* layer = entry.Find(LAYER_KEY);
  mino->characterData->SetLayer(layer ? *layer : "");
  SimulateControl::AddSimulateData(userID, mino->characterData);
  Tell(REFRESH_TYPE::ADD, userID, mino);
}

void PlaceInfoData::OnUserRemoved(const std::string& userID, const Entry&) {
  const auto* held = minoDic.Find(userID);
  if (!held) return;
  // Copied before the entry goes: held points into minoDic, and the event still has to carry the
  // lease.
  const Lease<Mino> gone = *held;
  PlayerControl::ReleaseCharacterData(userID);
  MinoControl::ReleaseMino(userID, true);
  minoDic.Remove(userID);
  Tell(REFRESH_TYPE::REMOVE, userID, gone);
}

void PlaceInfoData::Tell(REFRESH_TYPE type, const std::string& userID, const Lease<Mino>& mino) {
  Refresh({type, "minoDic", userID, EventObject::Of(mino)});
}

void PlaceInfoData::Dispose() {
  // The link is cut first, so no user is added while the rest are released. The exchange lets a
  // second Dispose, such as the destructor's, find nothing to close.
  if (auto place = std::exchange(placeUserDBS, nullptr)) place->Dispose();
  for (auto& userID : minoDic.Keys())
    Quietly("PlaceInfoData", [&] {
      PlayerControl::ReleaseCharacterData(userID);
      MinoControl::ReleaseMino(userID, false);
    });
  minoDic.clear();
  placeID.clear();
}
