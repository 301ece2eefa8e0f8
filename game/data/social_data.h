// The player among others: guild, leagues, friends, shop record.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/refreshable_data.h"

struct GuildUserData : RefreshableData<GuildUserData> {
  std::string request;  // the guild asked for admission; empty: none
  int64_t next = 0;     // before then neither a request nor a guild of one's own
  int lv = 0;
  int64_t farmMax = 0;  // when the farm's points are full again
  int farmBonus = 0;
  FIELDS(GuildUserData, request, next, lv, farmMax, farmBonus)
  void SetData(Ptr<const GuildUserData> data) override {  // without a value nothing happens
    if (data) RefreshableData::SetData(std::move(data));
  }
};

struct LeagueData : RefreshableData<LeagueData> {
  int id = 0;  // of the current run
  int64_t create = 0, end = 0, join = 0;
  int s = 0;
  List<std::string> reward;  // what was taken: "I0", "C2", "R"
  FIELDS(LeagueData, id, create, end, join, s, reward)
};

struct RelationData {
  std::string s;  // "f": a friend; "r" and a time: asks to be one
  int p = 0;
  FIELDS(RelationData, s, p)
};
struct FriendsData : RefreshableData<FriendsData> {
  Dict<std::string, RelationData> friends, request;  // by user
  FIELDS(FriendsData, friends, request)
};

struct ProductSetData : RefreshableData<ProductSetData> {  // products drawn for a period
  std::string timeID, suffix;
  List<KeyValueData> items;
  FIELDS(ProductSetData, timeID, suffix, items)
};
struct ShopData : RefreshableData<ShopData> {
  Dict<std::string, KeyValueData> history;  // how much was bought, and in which period
  Dict<std::string, int64_t> timePack;      // until when
  Dict<std::string, Ptr<ProductSetData>> product;
  FIELDS(ShopData, history, timePack, product)
};

// Made and described in one file, not in each that includes this.
MODEL(GuildUserData)
MODEL(LeagueData)
MODEL(FriendsData)
MODEL(ProductSetData)
MODEL(ShopData)
