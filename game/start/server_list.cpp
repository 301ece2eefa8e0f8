/*
 * Shows the list of servers and lets the player change to another one. ServerInfoPopup follows the
 * directory and makes one cell for each public server, and each cell then follows its own record.
 * A cell's name and state are shown at once, while the number of players and an existing character
 * arrive later. Choosing a server stores its ID and restarts the application, so nothing has to be
 * switched over in place.
 */
#include "game/start/server_list.h"

#include "game/data/config/general.h"
#include "lib/account/auth_control.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/game_control.h"
#include "lib/app/locale_manager.h"
#include "lib/net/server_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

Color LoadColors::Of(const ServerInfoData& server, int players, float busyFrom, float fullFrom) const {
  if (server.state != ServerInfoData::ON) return gray;
  const float load = static_cast<float>(players) / static_cast<float>(server.max);  // no room at all counts as full
  // With limits of 0.5 and 0.9, 45 of 100 players give green, 60 yellow and 90 red, as a limit
  // itself belongs to the higher step. With a max of 0 the division gives infinity, or no number
  // for 0 players; both comparisons fail and the light is red.
  return load < busyFrom ? green : load < fullFrom ? yellow : red;
}

// ---------------------------------------------------------------- the list

void ServerInfoPopup::SetData() {
  // The popup may be filled again, so the old cells and the old subscription go first.
  Clear();
  serverInfoSetData = Make<ServerInfoSetData>();
  serverInfoSetData->SubscribeOnlyOne({this, &ServerInfoPopup::OnServers});
  dBStruct = Make<DBStruct<ServerInfoSetData>>("", FirebaseControl::config);
  dBStruct->SetRefreshableData(serverInfoSetData, RTDB_SYNC_TYPE::RTDB_FIELD);
}

const Ref<Object>& ServerInfoPopup::ColumnOf(std::string_view serverID) const {
  // Any other prefix, even an unknown one, lands in the Asian column.
  return serverID.starts_with("EU") ? europeContainer : serverID.starts_with("AM") ? americaContainer : asiaContainer;
}

void ServerInfoPopup::OnServers(ServerInfoSetData& servers, const Events&) {
  for (auto& [id, server] : servers.info) {
    const bool isPublic = server->state != ServerInfoData::DELETE && server->mode != ServerInfoData::DEV;
    // This runs again with every change of the directory, so servers that have a cell are passed
    // over.
    if (!isPublic || _cellDic.Has(id)) continue;
    auto cell = MUIManager::Spawn<ServerInfoCell>(ColumnOf(id));
    if (cell) cell->SetData(id, server);
    // Stored even if no cell could be made, so it is not tried again; Clear therefore checks for
    // empty ones.
    _cellDic[id] = cell;
  }
  // The list grows with its content up to the highest size, beyond which it stays that tall.
  list->object->Get<Rect>()->size.y = std::min(highest, list->content->Preferred().y);
}

void ServerInfoPopup::Clear() {
  for (auto& [id, cell] : std::exchange(_cellDic, {}))
    if (cell) cell->Dispose();
  dBStruct = nullptr;
  if (auto servers = std::exchange(serverInfoSetData, nullptr)) servers->UnsubscribeAll();
}
void ServerInfoPopup::Dispose() {
  Clear();
  MUIItem::Dispose();
}

// ---------------------------------------------------------------- one server

namespace {

bool IsOpenToUser(const std::string& serverID) {
  return GameControl::IsValidServerForUser(AuthControl::ClaimServer, serverID);
}
float Share(const char* key, float without) {
  const float* share = ConfigManager::SERVER_CCU.Find(key);
  // A missing key in the configuration falls back to the caller's value.
  return share ? *share : without;
}

}

void ServerInfoCell::SetData(const std::string& serverID, Ptr<ServerInfoData> server) {
  _serverID = serverID;
  // Stored before the tasks below begin, for they compare against it to see whether the cell has
  // been given another server.
  _serverInfoData = server;
  tf_serverName->text = MLocaleManager::Get(SERVER + serverID);
  SetSelect(serverID == GameControl::ServerID());
  const std::string region = MLocaleManager::ISOCodeFromRegion();
  recommandGO->SetActive(std::find(server->rec.begin(), server->rec.end(), region) != server->rec.end());
  characterGO->SetActive(false);
  // Only a player who already belongs to a server, and may use this one, can have a character to
  // look for.
  if (!AuthControl::ClaimServer.empty() && IsOpenToUser(serverID)) FindCharacter(server);
  RegistRefreshableData(server);
  Refresh();
  Count(server);
}

Task<> ServerInfoCell::Count(Ptr<ServerInfoData> server) {
  const int players = co_await ServerControl::GetCCU(_serverID);
  if (server != _serverInfoData) co_return;  // the cell shows another one by now
  _ccu = players;
  Refresh();
}

Task<> ServerInfoCell::FindCharacter(Ptr<ServerInfoData> server) {
  Branch database = co_await FirebaseControl::GetFirebaseDatabaseAsync(GameControl::GetMainServer(_serverID));
  auto character = co_await UserControl::LoadUserInfoDataOnce(UserControl::userID(), database);
  // A record without a name counts as no character.
  if (server != _serverInfoData || !character || character->name.empty()) co_return;
  tf_characterName->text = character->name;
  characterGO->SetActive(true);
  // An existing character takes the place of the recommendation.
  recommandGO->SetActive(false);
}

void ServerInfoCell::Refresh() {
  stateIcon->color = Of(*_serverInfoData, _ccu, Share("NORMAL", .5f), Share("HIGH", .9f));
}

void ServerInfoCell::OnClickCell() {
  // The current server needs no restart, so the popup just closes.
  if (_serverID == GameControl::ServerID()) return MUIManager::CloseAllPopup<ServerInfoPopup>();
  // Players without a server of their own may choose any; others only those open to them.
  if (!AuthControl::ClaimServer.empty() && !IsOpenToUser(_serverID)) {
    SetSelect(false);
    return Toast("NOT_ENABLE_TRANSFER_SERVER");
  }
  GameControl::SetServerID(_serverID);
  ApplicationManager::Restart();
}
