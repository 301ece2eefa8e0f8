// Guilds. Everybody reads them in the cloud's database, which forgets all with its process: each is kept with its
// master.
#pragma once
#include "server/changes.h"

namespace server {

struct Guild {
  enum Rank : int { stranger = -1, member = 0, deputy = 4, master = 5 };
  const std::string key;
  json::object record;    // as everybody reads it, but for what members write of themselves
  std::string day, week;  // whose donations and points are counted
  struct {
    std::string battle, payer;  // "20262/GUILD_WAR_1"
    int power = 0;
  } bid = {};
  std::string won = {};  // the last battle that it has won

  int RankOf(const std::string& user) const;
  bool Has(const std::string& user) const { return RankOf(user) != stranger; }
  bool IsFull(const Sheets&) const;
  int Level(const Sheets&) const, Story() const;
  std::string Name() const { return std::string(record.at("name").as_string()); }
  std::string Flag() const { return std::string(record.at("flag").as_string()); }
  const json::object& Members() const { return record.at("member").as_object(); }

  void Set(World&, std::string_view path, json::value);  // "msg", "member/u1/rank"; null: deleted
  void Add(World&, std::string_view path, int by);
  void ForgetRival(World&, std::string_view guild);  // who is marked as one, or not
  std::string Heir() const;                          // who gave most, but for the master; empty: nobody is left
  json::object Save() const;
};

Guild* GuildNamed(const World&, std::string_view name);
Guild& Found(World&, Changes& master, const std::string& name, const std::string& flag, const std::string& message,
             bool isAuto);
void Join(World&, Changes&, Guild&, Guild::Rank = Guild::member);
void Leave(World&, Changes&, Guild&);  // the last one dissolves it; who stands in its place is led home
void Lead(World&, Guild&, const std::string& next);
void LeaveGuild(World&, Player&);        // for good, with what they asked of others
void TellMembers(World&, const Guild&);  // what it gives them has changed, or how it is called

// After a start: each that was saved, then whom they belong to, then everything that time brings.
void LoadGuild(World&, const json::object& saved), BindGuilds(World&), KeepGuilds(World&);
void PublishGuilds(World&);                // anew, after a start
void LeadLikeANeighbour(World&, Player&);  // has a guild that takes everybody: nobody is alone

}
