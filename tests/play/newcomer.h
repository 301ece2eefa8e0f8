// Somebody new, who plays by taps and the stick alone: what players do all the time, in whichever story.
#pragma once
#include <gtest/gtest.h>

#include "tests/play/evening.h"

namespace M {

struct Stuck : Error {
  using Error::Error;
};

class Newcomer : public testing::Test {
 protected:
  explicit Newcomer(bool isNew = true) : evening("", isNew) {}  // else the lessons are over
  Evening evening;

  // ---- what a thumb does
  static void Wait(const std::string& what, const std::function<bool()>& holds, float seconds = 30);
  static void Tap(const std::string& name), Say(const std::string& words);  // the second taps where it says so
  static void TapThing(const std::string& list, const std::string& key);    // in a list of things
  static void Back(), BackToWorld(), CloseNews();                           // a level may come at any time
  static void Stick(Vec2 way, int frames);

  // ---- how the hero is
  static bool InWorld(), IsIn(const std::string& map);
  static Vec2 Here();
  static int Mine(const std::string& item), Level();
  static int64_t Gold();
  server::Player& Me() { return evening.Me(); }  // as the server has it: when its time runs faster, the picture lags
  float Health();
  int64_t Minutes() const { return (evening.Server().TheWorld().clock.Now() - began) / 60'000; }  // of the game's time

  // ---- ways
  void Travel(const std::string& map, bool isFar = false);
  void WalkTo(const std::string& spot, float near);
  void Touch(const std::string& spot);

  // ---- work and fights
  void Rest(), Drink();
  void Hunt(const std::string& map, bool isFar, const std::string& what, const std::function<bool()>& isEnough);
  bool FightWayTo(const std::string& spot, float near);  // whoever comes near is struck down; false: the hero fell
  bool Fight(const std::string& spot);                   // until one of both falls
  void Brew(int potions), Train();                       // from herbs or for gold; with gold to spare
  void Wear(const std::string& sword, const std::string& coat);  // made by the hero
  void Forge(const std::string& thing, int level);               // stronger and stronger

  int deaths = 0;

 private:
  bool IsFollowed();
  void GetUp();
  const int64_t began = evening.Server().TheWorld().clock.Now();
};

}
