// Whoever walks, aims, strikes and is hurt: a player, a monster.
#pragma once
#include <boost/json/array.hpp>
#include <boost/json/object.hpp>

#include "engine/base/value.h"

namespace server {

namespace json = boost::json;
class Sheets;
class Stats;
struct Place;

json::array Pair(M::Vec2);  // a point, as clients read it

struct Fighter {
  std::string id;
  Place* place = nullptr;

  virtual ~Fighter() = default;
  virtual json::object& Character() = 0;  // their record, as clients are told
  const json::object& Character() const { return const_cast<Fighter*>(this)->Character(); }
  virtual Stats StatsAt(const Sheets&, int64_t now) const = 0;
  virtual int LevelOf(const std::string& skill) const = 0;  // −1: not learned
  virtual bool IsPlayer() const { return false; }

  // Where they stand. A walk is worked out when somebody asks.
  M::Vec2 from{0};
  M::List<M::Vec2> path;
  int64_t walkStart = 0;
  M::Vec2 At(int64_t now) const;
  bool Walks(int64_t now) const;
  json::object WalkRecord() const;  // tells clients of the walk under way
  json::object LeadRecord() const;  // tells whoever plays this hero
  json::object StopRecord() const;  // and of its end
  void Stand(M::Vec2), Walk(M::Vec2 start, M::List<M::Vec2> points, int64_t now);
  float Speed() const;
  void SetSpeed(float, int64_t now);  // from here on
  void KeepPosition(int64_t now);     // into the record

  struct Aim {
    std::string target, skill;            // no skill: none; no target: from where they stand, along `angle`
    bool again = false;                   // until one of them is dead
    bool isAsked = false;                 // once, by the player; it comes before what they do by themselves
    float angle = 0;                      // radians, counter-clockwise from the right of the map
  } aim, next;                            // `next`: once a single blow is struck
  int64_t busy = 0;                       // acts until then
  int64_t harmed = 0;                     // when they were struck last
  M::Dict<std::string, int64_t> readyAt;  // by skill

  static constexpr int idle = 1, dead = 11;  // states, as the client knows them
  int Health() const { return Number("hp"); }
  int Mana() const { return Number("mp"); }
  int MostHealth() const { return Number("mHP"); }
  bool IsDead() const { return Number("state") == dead; }
  bool Has(std::string_view state, int64_t now) const;
  bool IsStunned(int64_t now) const { return Has("STUN", now); }  // neither walks nor strikes
  std::string Side() const;                                       // who is a friend in a fight

 private:
  float Way(int64_t now) const;  // how long it has been by now
  int Number(std::string_view field) const;
};

}
