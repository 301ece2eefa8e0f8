// The player's models, known to the server by name, and the records of other players.
#pragma once
#include "game/game.h"
#include "lib/core/refreshable_data.h"

struct GuildData;
struct IslandData;
struct LoadData;
struct MinoData;
struct ShopData;

class DataControl {
 public:
  static constexpr const char* MINO_PATH = "mino/";
  enum LOAD_TYPE { NONE, RTDB, SERVER };  // where another player's character comes from
  static Ptr<MinoData> MyMinoData;
  static Ptr<LoadData> MyLoadData;
  static Ptr<GuildData> MyGuildData;  // none without a guild; fills over some frames after each change of guild
  static Ptr<ShopData> shopData;
  static Ptr<IslandData> placeData;
  static Event<> OnTimeChange;  // the save's time of the region I am in
  static std::string (*CurrentRegion)();

  static void Init(), Dispose();
  static Ptr<MinoData> GetMinoData(const std::string& userID, LOAD_TYPE loadType);  // at once, filled later
  static Ptr<LoadData> GetLoadData(const std::string& userID, bool creatIfNull = false);
  static void RequestLoadData(const std::string& uuid, Callback<> loadedHandler = {});

 private:
  static void UserIDHandler(const std::string& userID);
  static void LoadDataChangeHandler(LoadData&, const Events&), PlaceDataHandler(IslandData&, const Events&);
  static Dict<std::string, Ptr<LoadData>> _loadDataDic;  // by user
};
