/*
 * Leads the player from place to place. Move, Follow and the like only ask the server; the place
 * changes when its IN and OUT records reach GoToPlace and OutPlace. GoToPlace writes the new map
 * and place into the player's data and, if need be, has ResetWithCurrentPlace start Enter, a
 * coroutine that plays the departure, loads the scene and joins. TheEntry holds the one entry
 * under way, so that a newer one can cancel it. State, CurrentMapAssetData and
 * CurrentPlaceInfoData tell the rest of the game where things stand.
 */
#include "game/world/places/place_control.h"

#include "engine/sound/sound.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/simulation/simulate_control.h"
#include "game/character/states/exploration_state_control.h"
#include "game/data/data_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_info_data.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/account/auth_control.h"
#include "lib/account/firebase_control.h"
#include "lib/account/notification_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/app/scene_manager.h"
#include "lib/core/random_control.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/net/alerts.h"
#include "lib/net/records/record_player.h"
#include "lib/net/request.h"
#include "lib/net/socket_control.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/needs.h"
#include "lib/presentation/presentation_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

constinit Event<> PlaceControl::OnLeaving, PlaceControl::OnPlaceOut;
constinit Vec3 PlaceControl::OutPos{0};
constinit PLACE_STATE PlaceControl::State = PLACE_STATE::NONE;
constinit int64_t PlaceControl::JoinTime = 0;
constinit MState<PLACE_TYPE> PlaceControl::Type{PLACE_TYPE::NONE, true};
constinit PERMISSION PlaceControl::permission = PERMISSION::GUEST;
constinit Ptr<PlaceInfoData> PlaceControl::CurrentPlaceInfoData;
constinit Ptr<MapAssetData> PlaceControl::PrevMapAssetData, PlaceControl::CurrentMapAssetData;

namespace {

constexpr const char *ACCOUNT_PATH = "account", *AUTH = "auth";
constexpr int LOAD_ACCOUNT_NUM = 20;

constinit bool isPlaying = false;  // the first place has been entered: from now on the server leads

// The defaults serve the types that FactsOf doesn't name.
struct TypeFacts {
  const char* scene = "GameScene";
  SCENE_MODE mode = SCENE_MODE::OPEN;
};
TypeFacts FactsOf(PLACE_TYPE type) {
  if (type == PLACE_TYPE::ISLAND) return {"ISLAND", SCENE_MODE::ISLAND};
  if (type == PLACE_TYPE::GUILD) return {"GUILD", SCENE_MODE::GUILD};
  // Sets the mode alone, so PVP is played in the default GameScene.
  if (type == PLACE_TYPE::PVP) return {.mode = SCENE_MODE::PVP};
  return {};
}

// The ID of an island is its owner's user ID and that of a guild's place is the guild's, so
// comparing IDs is enough to tell the rights.
PERMISSION RightsIn(PLACE_TYPE type, const std::string& placeID) {
  if (type == PLACE_TYPE::ISLAND && placeID == UserControl::userID()) return PERMISSION::OWN;
  if (type == PLACE_TYPE::GUILD && placeID == DataControl::MyMinoData->guild) return PERMISSION::MEMBER;
  return PERMISSION::GUEST;
}

// A placeID that isn't empty means that an entry is under way; isEntering and GoToPlace rely on
// it. `steps` cancels the coroutine.
struct Entry {  // the way into a place: one at a time
  std::string placeID;
  Cancel steps;
};
Entry& TheEntry() {
  // Kept on the heap and not freed, so no destructor runs on it while the program shuts down.
  static Entry& entry = *new Entry;
  return entry;
}
// Cancels first, then forgets: with the Entry replaced, the running coroutine could no longer be
// reached through it.
void EndEntry() {
  TheEntry().steps();
  TheEntry() = {};
}

// Listeners hear of the departure before my character is stopped.
void PrepareToLeave() {
  PlaceControl::OnLeaving();
  MinoControl::MyMino()->StopWithSync();
}

// The caller's callback sees the response first; the base scene is shown after it, so it covers
// whatever the callback opened or changed.
PlaceControl::Reply ThenShowBase(PlaceControl::Reply callback) {
  return [callback](JSONResponse& response) {
    callback(response);
    SubSceneControl::ShowBaseScene(true);
  };
}

}

// Hands the libraries functions to ask about places and characters, since they don't include the
// game's headers. The maps are forgotten, so ResetWithCurrentPlace takes the map from the new
// player's data.
void PlaceControl::Init() {
  State = PLACE_STATE::NONE;
  PrevMapAssetData = CurrentMapAssetData = nullptr;  // another player may begin now
  CommandRecordPlayer::world.isOut = [] { return State == PLACE_STATE::OUT; };
  CommandRecordPlayer::world.isEntering = [] { return !TheEntry().placeID.empty(); };
  CommandRecordPlayer::world.getCharacter = [](const std::string& id) -> Lease<Component> { return GetCharacter(id); };
  PresentationNeeds::character = [](const std::string& id) {
    auto found = GetCharacter(id);
    // The cast yields the ICharacterActor part of the character, and the reference gets the life
    // of the character found, not one of its own.
    return found ? Ref<ICharacterActor>::Raw(static_cast<ICharacterActor*>(found.Get()), found.GetLife())
                 : Ref<ICharacterActor>();
  };
  DataControl::CurrentRegion = &PlaceControl::CurrentRegion;
}
// The server's commands: IN carries the map, the place and the load ID, and OUT carries nothing
// that is read here.
void PlaceControl::RegisterRecords() {
  CommandRecordPlayer::Register("IN", [](CommandRecordPlayer&, const RecordItemData& item) {
    const auto text = [&](const char* key) { return item.GetValue<std::string>(key); };
    GoToPlace(text("map"), text("place"), text("load"));
  });
  CommandRecordPlayer::Register("OUT", [](CommandRecordPlayer&, const RecordItemData&) { OutPlace(); });
  CommandRecordPlayer::Register("OVERCROWDING",
                                [](CommandRecordPlayer&, const RecordItemData&) { Toast("OVERCROWDING"); });
}
// Cancels a running entry before the place is disposed, so that it can't join afterwards.
// OnPlaceOut is raised once more before its listeners are removed.
void PlaceControl::Dispose() {
  isPlaying = false;
  EndEntry();
  // The field is emptied before Dispose runs, so code called from there finds no current place
  // instead of one half taken down.
  if (auto here = std::exchange(CurrentPlaceInfoData, nullptr)) here->Dispose();
  OnPlaceOut();
  OnLeaving.Clear();
  OnPlaceOut.Clear();
}

// ---------------------------------------------------------------- asking

bool PlaceControl::IsStunned() {
  if (!ExplorationStateControl::IsState("STUN")) return false;
  Toast("STUN_ALERT");
  return true;
}
// `region` depends on the type: GoToMyIsland passes a user ID in it, GoToHome the key HOME. The
// stun check comes before PrepareToLeave, so a refused move neither raises OnLeaving nor stops the
// character.
void PlaceControl::Move(PLACE_TYPE type, const std::string& region, int step, bool showLoading, Reply callback) {
  if (IsStunned()) return;
  PrepareToLeave();
  Ask("Place.Move")
      ->SetShowLoadingUI(showLoading)
      ->AddParam(std::string(NameOf(type)))
      ->AddParam(region)
      ->AddParam(step)
      ->Send(ThenShowBase(std::move(callback)));
}
void PlaceControl::Move(const std::string& mapKey, Reply callback) {
  if (IsStunned()) return;
  PrepareToLeave();
  Ask("Place.Move", mapKey)->Send(ThenShowBase(std::move(callback)));
}
// On someone else's island the answer is no, even if map and channel agree, so one can move from
// there to the same map.
bool PlaceControl::IsHere(const std::string& mapKey, int channel) {
  return CurrentMapAssetData && CurrentMapAssetData->key == mapKey && !IsVisiting() && CurrentChannel() == channel;
}
// Being there already is checked before the stun, so a stunned player hears the nearer reason. The
// reply goes straight to the callback, without the base scene that Move shows.
void PlaceControl::MoveWithChannel(const std::string& mapKey, int channel, Reply callback) {
  if (IsHere(mapKey, channel)) return Toast("ALREADY_IN_MAP");
  if (IsStunned()) return;
  PrepareToLeave();
  Ask("Place.MoveWithChannel", mapKey, channel)->Send(std::move(callback));
}
void PlaceControl::Follow(const std::string& userID, Reply callback) {
  PrepareToLeave();
  Ask("Place.Follow", userID)->Send(std::move(callback));
}
void PlaceControl::Exit(Reply callback) { Ask("Place.Exit")->Send(std::move(callback)); }

void PlaceControl::GoToHome() {
  if (CurrentMapAssetData && CurrentMapAssetData->key == HOME) return Toast("ALREADY_IN_MAP");
  Move(PLACE_TYPE::OPEN, HOME, 0, true);
}
void PlaceControl::GoToMyIsland() {
  const std::string& me = UserControl::userID();
  if (PlaceID() == me) return Toast("ALREADY_IN_MAP");
  Move(PLACE_TYPE::ISLAND, me, 0, true);
}

// Picks a host among the last 20 accounts, ordered by their "auth" entry, without the player and
// the owner of the island visited now. If the loading fails, the list stays empty and the player
// is told that nobody was found.
Task<> PlaceControl::RandomVisit() {
  MUIManager::showLoading(0.25f, true);
  List<std::string> hosts;  // of the accounts only who they belong to
  try {
    const auto accounts = FirebaseControl::database->Child(ACCOUNT_PATH).ByChild(AUTH).Last(LOAD_ACCOUNT_NUM);
    for (const Snapshot& account : (co_await accounts.Get()).children)
      if (account.key != UserControl::userID() && account.key != PlaceID()) hosts.push_back(account.key);
  } catch (const std::exception&) { LogCaught("PlaceControl.RandomVisit"); }
  // Stands after the catch, so the loading screen goes away whether the query succeeded or threw.
  MUIManager::hideLoading();
  if (hosts.empty()) co_return Toast("NOT_FOUND_USER");
  Move(PLACE_TYPE::ISLAND, RandomControl::GetRandomElement(hosts), 0, true);
}

// ---------------------------------------------------------------- following the server

void PlaceControl::OutPlace() {
  State = PLACE_STATE::OUT;
  // Kept for OutPresentation, which plays the teleport at this position.
  OutPos = MinoControl::MyMino()->moveTrans->Pos();
  if (auto left = std::exchange(CurrentPlaceInfoData, nullptr)) left->Dispose();
  SimulateControl::ClearSimulateDataWithoutMe(UserControl::userID());
}

// Before the first entry this just records where the player belongs; ResetWithCurrentPlace uses it
// later. Afterwards it starts an entry too, unless the player is in that place or already on the
// way there.
void PlaceControl::GoToPlace(const std::string& map, const std::string& placeID, const std::string& loadID) {
  const auto there = MapAssetData::GetData(map);
  if (!there) return;  // it has been logged; who went there could never come back
  // Needs State to be IN: after an OUT the same place has to be entered again, though its ID
  // hasn't changed.
  const bool isHere = State == PLACE_STATE::IN && CurrentPlaceInfoData && CurrentPlaceInfoData->placeID == placeID;
  PrevMapAssetData = CurrentMapAssetData;
  CurrentMapAssetData = there;
  auto& mine = *DataControl::MyMinoData;
  mine.map = map;
  mine.placeID = placeID;
  mine.loadID = loadID;
  SocketControl::SetAddeess(placeID);
  // During an entry to a_2, another IN for a_2 changes nothing here, while one for a_3 cancels the
  // entry and starts anew.
  if (isPlaying && !isHere && TheEntry().placeID != placeID) ResetWithCurrentPlace();
}

// Begins an entry for the place in the player's data, whatever was under way. From here on,
// isPlaying lets GoToPlace start entries by itself.
void PlaceControl::ResetWithCurrentPlace() {
  isPlaying = true;
  // Without an earlier IN record the map is taken from the player's data. If the sheet doesn't
  // know it either, there is nothing to enter, and the game restarts after an alert.
  if (!CurrentMapAssetData) CurrentMapAssetData = MapAssetData::GetData(DataControl::MyMinoData->map);
  if (!CurrentMapAssetData) return AlertAndRestart(MLocaleManager::Get("APPLICATION_ERROR"), "");
  // The old coroutine and its scene switch have to end first, or two entries would load scenes at
  // once.
  EndEntry();
  MSceneManager::EndSwitch();
  // Set before Enter starts, so that isEntering is already true while the departure plays.
  TheEntry().placeID = PlaceID();
  Enter(TheEntry().steps);
}

Task<> PlaceControl::Enter(Cancel) {
  // Copied before the first wait, since the player's data can change while the scene loads.
  const std::string placeID = PlaceID();
  OutPresentation();
  co_await NextFrame();
  co_await MSceneManager::LoadSceneAsync(FactsOf(CurrentMapAssetData->type).scene);
  SubSceneControl::Leave();
  // Cleared before joining: the way is over, and isEntering must be false once the player is in
  // the place.
  TheEntry().placeID.clear();
  JoinPlace(placeID);
  if (MSceneManager::CurrentScene) MSceneManager::CurrentScene->ShowScene();
  // The alert of a connection that was lost on the way went with the old scene.
  if (SocketControl::State.Current() == SOCKET_STATE::NONE && !MUIManager::GetPopup<MAlert>()) AlertDisconnected();
}

// Open screens are closed and the camera stops following before the character is hidden. Listeners
// of OnPlaceOut run last but one, when State is already OUT.
void PlaceControl::OutPresentation() {
  MUIManager::CloseAllUI();
  State = PLACE_STATE::OUT;
  if (auto& rig = CameraControl::MainCameraSet) rig->Tracking = false;
  PresentationControl::PlayWorldPos("teleport_up", OutPos);
  MinoControl::MyMinoSetActive(false);
  OnPlaceOut();
  PresentationNeeds::onPlaceOut();
}

// Replaces the place's data and brings character, camera and music back. CurrentMapAssetData must
// be set, as the type and the music come from it.
Ptr<PlaceInfoData> PlaceControl::JoinPlace(const std::string& placeID) {
  JoinTime = TimeControl::ServerUTCTime();
  if (auto left = std::exchange(CurrentPlaceInfoData, nullptr)) left->Dispose();  // when nobody has said OUT
  // Made before PlaceIn, so whoever reacts to the new mode or type finds the data of the new
  // place.
  CurrentPlaceInfoData = Make<PlaceInfoData>(placeID);
  const PLACE_TYPE type = CurrentMapAssetData->type;
  PlaceIn(type);
  permission = RightsIn(type, placeID);
  // A character that is dead on arrival doesn't appear here; the rest of the joining goes on.
  if (auto mine = MinoControl::MyMino(); mine->characterData->State().Current() != SIMULATE_STATE::DEAD) mine->Appear();
  if (auto& rig = CameraControl::MainCameraSet) rig->Tracking = true;
  Sound::Music(CurrentMapAssetData->Music());
  NotificationControl::ShowUnread();
  return CurrentPlaceInfoData;
}

// State comes first, so those who hear of the new mode or type already see IN.
void PlaceControl::PlaceIn(PLACE_TYPE type) {
  State = PLACE_STATE::IN;
  SubSceneControl::SetBaseModeAndShow(FactsOf(type).mode);
  Type.SetState(type);
}

// ---------------------------------------------------------------- who and where

Lease<Character> PlaceControl::GetCharacter(const std::string& sender) {
  if (sender.empty()) return {};
  if (auto mino = GetMino(sender)) return mino;
  auto spot = SpotControl::GetSpotObjectInCurrentPlace(sender);
  return spot ? spot->character : Lease<Character>();
}
// The own character is found without the place's list, and so even when there is no current place.
Lease<Mino> PlaceControl::GetMino(const std::string& id) {
  if (id == UserControl::userID()) return MinoControl::MyMino();
  auto* found = CurrentPlaceInfoData ? CurrentPlaceInfoData->minoDic.Find(id) : nullptr;
  return found ? *found : Lease<Mino>();
}

bool PlaceControl::IsDirectMoveable(PLACE_TYPE type) {
  return type == PLACE_TYPE::ISLAND || type == PLACE_TYPE::GUILD || IsOpenLand(type);
}
// An island whose place ID isn't the player's own user ID belongs to someone else.
bool PlaceControl::IsVisiting() {
  return CurrentMapAssetData && CurrentMapAssetData->type == PLACE_TYPE::ISLAND && PlaceID() != UserControl::userID();
}
bool PlaceControl::IsInRun() { return CurrentMapAssetData && IsRun(CurrentMapAssetData->type); }

std::string PlaceControl::PlaceID() { return DataControl::MyMinoData->placeID; }
// Falls back to the place's ID if the server gave no separate one.
std::string PlaceControl::LoadID() {
  const std::string& loadID = DataControl::MyMinoData->loadID;
  return loadID.empty() ? PlaceID() : loadID;
}
std::string PlaceControl::CurrentRegion() { return CurrentMapAssetData ? CurrentMapAssetData->region : ""; }

// The channel is what follows the last underscore: home_7 gives 7. An ID whose last part isn't a
// number counts as channel 0.
int PlaceControl::CurrentChannel() { return TryNumber<int>(Split(PlaceID(), '_').back()).value_or(0); }
// Tier 0 stands for a region that the sheet doesn't know, and also for no map at all.
int PlaceControl::GetCurrentRegionTier() {
  auto region = ExplorationAssetData::GetDataWithoutError(CurrentRegion());
  return region ? region->tier : 0;
}
