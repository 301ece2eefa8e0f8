// The exchange between players, as the cloud's database has it.
#pragma once
#include "game/data/records/inventory_data.h"

ENUM(TRADE_STATE, SELL, EXPIRE, OUT)  // on sale; unsold after its time; sold

struct TradeData : RefreshableData<TradeData> {
  std::string id;                 // the seller
  Ptr<ChangeableItemData> equip;  // a single item; none: `q` pieces of `i`
  std::string i;
  int q = 0;
  float c = 0;    // of a piece
  int64_t e = 0;  // until then it is on sale; in the log: when it was sold
  TRADE_STATE s = TRADE_STATE::SELL;
  std::string tradeKey;  // where it lies in the database: our own mark
  FIELDS(TradeData, id, equip, i, q, c, e, s)
};

struct TradeInfoData : RefreshableData<TradeInfoData> {  // of all that is on sale under one key
  float min = 0, max = 0, l = 0;                         // `l`: the last price paid
  int c = 0;
  FIELDS(TradeInfoData, min, max, l, c)
};
