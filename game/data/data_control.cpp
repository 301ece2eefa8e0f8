/*
 * Holds the player's own models and a cache of saves by user, fills them and passes their changes
 * on. Init makes the models, files the own save under the current user ID, registers the models by
 * name and then subscribes to two of them. Records of other players are handed out or looked up
 * first and filled when the database or the server answers. Character requests for the same user
 * share one answer through Asked().
 */
#include "game/data/data_control.h"

#include "game/data/records/character_data.h"
#include "game/data/records/companion_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/place_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/records/social_data.h"
#include "lib/account/firebase_control.h"
#include "lib/account/user_control.h"
#include "lib/core/model_control.h"
#include "lib/net/request.h"

constinit Ptr<MinoData> DataControl::MyMinoData;
constinit Ptr<LoadData> DataControl::MyLoadData;
constinit Ptr<GuildData> DataControl::MyGuildData;
constinit Ptr<ShopData> DataControl::shopData;
constinit Ptr<IslandData> DataControl::placeData;
constinit Event<> DataControl::OnTimeChange;
// A plain function pointer, so other code can put in its own function; LoadDataChangeHandler calls
// it anew for each time event.
constinit std::string (*DataControl::CurrentRegion)() = [] { return std::string(); };
constinit Dict<std::string, Ptr<LoadData>> DataControl::_loadDataDic;

namespace {

// Created at first use and never destroyed, so it does not depend on the order in which statics
// are built or torn down.
Dict<std::string, List<Ptr<MinoData>>>& Asked() {  // whose records wait for one answer
  static auto& asked = *new Dict<std::string, List<Ptr<MinoData>>>;
  return asked;
}

}

void DataControl::Init() {
  UserControl::OnSetUserIDEvent.Remove(&DataControl::UserIDHandler);
  UserControl::OnSetUserIDEvent.Add(&DataControl::UserIDHandler);
  MyMinoData = Make<MinoData>(MinoData::MY);
  MyLoadData = Make<LoadData>(LoadData::MY);
  shopData = Make<ShopData>();
  placeData = Make<IslandData>();
  // The event tells later changes, so the ID that is already set is applied by hand. MyLoadData
  // must exist by now, since it is what gets stored under that ID.
  UserIDHandler(UserControl::userID());

  ModelControl::Regist("LoadData", MyLoadData);
  ModelControl::Regist("MinoData", MyMinoData);
  ModelControl::Regist("ShopData", shopData);
  ModelControl::Regist("PlaceData", placeData);
  ModelControl::Regist("Preset", MyMinoData->preset);
  ModelControl::Regist("PropertyData", MyLoadData->propertyData);
  ModelControl::Regist("AvatarSetData", MyLoadData->avatar);
  ModelControl::Regist("PetSetData", MyLoadData->pet);
  ModelControl::Regist("ExplorationSetData", MyLoadData->explorationSetData);
  ModelControl::Regist("InventoryData", MyLoadData->inventoryData);
  ModelControl::Regist("MissionSetData", MyLoadData->missionSetData);
  ModelControl::Regist("QuestSetData", MyLoadData->questSetData);
  ModelControl::Regist("ExplorationData", MyLoadData->explorationData);
  ModelControl::Regist("GuildUserData", MyLoadData->guild);
  MyLoadData->SubscribeOnlyOne(&DataControl::LoadDataChangeHandler);
  placeData->SubscribeOnlyOne(&DataControl::PlaceDataHandler);
}

void DataControl::Dispose() {  // the registry keeps the old models until the next Init replaces them
  UserControl::OnSetUserIDEvent.Remove(&DataControl::UserIDHandler);
  MyMinoData = nullptr;
  MyLoadData = nullptr;
  shopData = nullptr;
  placeData = nullptr;
  _loadDataDic.clear();
  // An answer still under way then finds an empty list and fills nothing, unless the same user has
  // been asked for again meanwhile.
  Asked().clear();
}

// Moves the own save to the key of the new user. After a change from "a" to "b", GetLoadData("a")
// no longer returns MyLoadData and GetLoadData("b") does; an empty ID only drops the old key.
void DataControl::UserIDHandler(const std::string& userID) {
  for (const std::string& known : _loadDataDic.Keys())  // who was signed in before is another player now
    if (_loadDataDic.At(known) == MyLoadData) _loadDataDic.Remove(known);
  // This also replaces a record that was cached for the same ID while it belonged to another
  // player.
  if (!userID.empty()) _loadDataDic[userID] = MyLoadData;
}

// Turns changes of single fields into narrower events. One batch can raise the same event several
// times, once for each matching entry.
void DataControl::LoadDataChangeHandler(LoadData&, const Events& events) {
  for (auto& event : events) {
    if (event.field == "time" && event.key == CurrentRegion()) OnTimeChange();
    if (event.field == "artifact" || event.field == "collect") LoadData::OnEffectChange(event.field);
  }
}

void DataControl::PlaceDataHandler(IslandData&, const Events& events) {
  // Looks at the first event alone, so a batch must hold at least one.
  if (events[0].field.empty()) OnTimeChange();  // set as a whole
}

namespace {

// Both parameters are taken by value because the coroutine goes on after its caller has returned,
// when references would dangle.
Task<> ReadFromDatabase(Ptr<MinoData> record, std::string path) {
  const Snapshot read = co_await FirebaseControl::database.value().Child(path).Get();
  record->SetText(read.json);
}

void Fill(RefreshableData<>& record, const JSONResponse& response) { record.SetData(response.Data()); }

// The first call for a user sends the request; calls before the answer only add their record.
// Three calls in a row make one request and fill three records.
void ReadFromServer(const Ptr<MinoData>& record, const std::string& userID) {
  auto& waiting = Asked()[userID];
  waiting.push_back(record);
  if (waiting.size() > 1) return;
  Ask("Place.GetMinoData", userID)
      ->SetShowLoadingUI(false)
      ->SetRequestType(BridgeEventType::DIRECT)
      ->SetReply(userID)
      ->Send([userID](JSONResponse& response) {
        // The list is taken out before the success check, or a failure would leave it filled and
        // the size test above would block later requests for this user. It is also taken out
        // before filling, so a call made while a record is being filled starts a new request
        // instead of joining an answered one.
        const auto answered = std::exchange(Asked()[userID], {});
        Asked().Remove(userID);
        if (!response.IsSuccess()) return;
        for (auto& record : answered) Fill(*record, response);
      });
}

}

// Makes a new record at each call, with nothing but the ID set; with NONE, or if the server
// reports failure, it stays like that.
Ptr<MinoData> DataControl::GetMinoData(const std::string& userID, LOAD_TYPE loadType) {
  auto record = Make<MinoData>();
  record->characterData->id = userID;
  if (loadType == RTDB) ReadFromDatabase(record, MINO_PATH + userID);
  if (loadType == SERVER) ReadFromServer(record, userID);
  return record;
}

// For the signed-in user this is MyLoadData itself. A record created here is empty but stays in
// the cache, so later callers share it.
Ptr<LoadData> DataControl::GetLoadData(const std::string& userID, bool creatIfNull) {
  if (auto* held = _loadDataDic.Find(userID)) return *held;
  return creatIfNull ? _loadDataDic[userID] = Make<LoadData>() : nullptr;
}

// Fills the cached record in place, so whoever already holds it sees the new data. On failure
// neither the record nor loadedHandler is touched.
void DataControl::RequestLoadData(const std::string& uuid, Callback<> loadedHandler) {
  Ask("Game.GetOtherLoadData", uuid)->Send([=](JSONResponse& response) {
    if (!response.IsSuccess()) return;
    // Looked up when the answer comes, not when it was asked for, so it goes into whatever record
    // the cache holds by then.
    Fill(*GetLoadData(uuid, true), response);
    loadedHandler();
  });
}
