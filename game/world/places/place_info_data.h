// Who is in the current place, as the configuration database tells it.
#pragma once
#include "game/game.h"
#include "lib/account/db_struct.h"

struct Mino;

struct PlaceInfoData : public RefreshableData<PlaceInfoData> {
 public:
  static constexpr const char* LAYER_KEY = "layer";
  std::string placeID;
  Dict<std::string, Lease<Mino>> minoDic;  // by user id, mine included; whoever is gone reads as none

  explicit PlaceInfoData(const std::string& placeID);
  ~PlaceInfoData() override { Dispose(); }
  void Dispose();
  void SetData(Ptr<const PlaceInfoData>) override { throw Error("a presence list can't be written"); }

 private:
  using Entry = Dict<std::string, std::string>;
  void OnUserAdded(const std::string& userID, const Entry&), OnUserRemoved(const std::string& userID, const Entry&);
  void Tell(REFRESH_TYPE, const std::string& userID, const Lease<Mino>&);
  Ptr<DBStruct<Entry>> placeUserDBS;
};
