// The directory of servers.
#pragma once
#include "lib/account/db_struct.h"

namespace M {

struct ServerInfoData : RefreshableData<ServerInfoData> {
  enum MODE : int { DEV, REAL } mode = DEV;
  enum STATE : int { OFF, READY, ON, DELETE } state = OFF;  // ON: open to players; DELETE: not listed; else maintenance
  int max = 0;                                              // players at which it is full
  List<std::string> rec;                                    // regions it is recommended for
  int64_t open = 0;                                         // when it opens, ms since 1970
  void SetData(Ptr<const ServerInfoData> data) override {
    if (data) RefreshableData::SetData(data);  // no data changes nothing
  }
  NAMES(MODE, DEV, REAL)
  NAMES(STATE, OFF, READY, ON, DELETE)
  FIELDS(ServerInfoData, RefreshableData, max, mode, rec, state, open)
};

struct ServerInfoSetData : RefreshableData<ServerInfoSetData> {  // all servers
  Dict<std::string, Ptr<ServerInfoData>> info;
  FIELDS(ServerInfoSetData, RefreshableData, info)
  RTDB_FIELDS({"info", "info"})
};

}
