// What this client knows of the players around, shared by all who need it.
#pragma once
#include "game/data/data_control.h"
#include "lib/account/db_struct.h"

struct PlayerData : Counted {
  enum Type { MY, OTHER };
  std::string userID;
  Type type = OTHER;
  DataControl::LOAD_TYPE loadType = DataControl::NONE;
  Ptr<::MinoData> MinoData;
  Ptr<::LoadData> LoadData;  // mine alone
  Ptr<DBStruct<::MinoData>> minoDBS;
  int registedCount = 0;  // holders
  PlayerData(const std::string& userID, DataControl::LOAD_TYPE);
  void Dispose();
};

class PlayerControl {
 public:
  static void Init() {}
  static void Dispose();
  static Ptr<PlayerData> RegistPlayerData(const std::string& userID, DataControl::LOAD_TYPE);  // one more holder
  static void ReleaseCharacterData(const std::string& userID);
  static Ptr<PlayerData> GetPlayerData(const std::string& userID);  // none: nobody has registered it

 private:
  static Dict<std::string, Ptr<PlayerData>> _playerDataDic;
};
