// Taps every button that it finds, and finds its way back from wherever that leads.
#pragma once
#include <set>

#include "engine/app/object.h"
#include "game/ui/scenes/scene_mode.h"
#include "tests/play/evening.h"

namespace M {

class CuriousThumb {
 public:
  // Other screen modes than these are left at once: somebody else is curious about them.
  CuriousThumb(Evening& evening, std::set<SCENE_MODE> modes) : evening(evening), modes(std::move(modes)) {}

  // A door is what opens by name, "InventoryUI.SetUI(EQUIP)", a screen mode, or a place, perhaps with one of its spots:
  // "VILLIGE:", "VILLIGE:m1/MERCHANT".
  void Explore(const std::vector<std::string>& doors);

  int mostTaps = 10000, mostTapsOnScreen = 80;  // behind one door; on one screen
  std::function<void()> prepare;                // whoever plays: again after somebody has signed out
  std::vector<std::string> faults;              // screens without a way back, texts without words
  std::vector<std::string> silent;              // taps that changed nothing: chosen already, or nothing to be had
  std::vector<std::string> words;               // that are cut off or written over others
  std::vector<std::filesystem::path> pictures;
  std::set<std::string> covered;  // buttons that no finger reaches
  std::set<SCENE_MODE> passed;    // seen, but left to others

 private:
  using Way = std::vector<std::string>;  // a door, and the buttons that lead from there to a screen
  struct Found {
    std::string name;
    Vec2 pixel;
  };
  std::vector<Found> Buttons();
  void NoteCovered(const Ref<Object>& button, Ref<Object> by);
  std::optional<Found> Next(const std::string& screen);
  std::optional<Found> Find(const std::string& name);
  void Look(const Way&), Try(const std::string& screen, const Found&);
  size_t Asked();
  bool Return(const Way&, const std::string& screen), Go(const Way&), GoHome(const std::string& map);
  void Open(const std::string& door);
  void Keep(const std::string& screen), Read(const std::string& screen), Say(const std::string& line);

  Evening& evening;
  const std::set<SCENE_MODE> modes;
  std::string player;
  int taps = 0;
  std::set<std::string> known, done;
  std::map<std::string, int> alike;                    // cells of one kind on one screen
  std::map<std::string, std::set<std::string>> parts;  // that have been seen on a screen
};

}
