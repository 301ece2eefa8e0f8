// Somebody who plays at the same time as the test's own client, in a program of their own, which can be killed like any
// other. A frame passes there for each frame here.
#pragma once
#include "tests/play/evening.h"

namespace M {

class Partner {
 public:
  Partner(Evening&, const std::string& name);  // whose files and pictures have this name
  ~Partner();
  void Start(), Kill();

  std::string Do(const std::string& command);  // of a script; what went wrong, or nothing
  bool Shown(const std::string& name) { return Do("until " + name + " 0").empty(); }
  bool Says(const std::string& name, const std::string& text) { return Do("says " + name + " " + text).empty(); }
  void TapOn(const std::string& name);  // once it shows, rests and no journey's picture covers it
  void Write(const std::string& name, const std::string& text);
  void Back() { Do("back"); }
  void Picture(const std::string& picture);

 private:
  void PassFrame(), Tell(const std::string& command);
  std::string Answer();
  Evening& evening;
  const std::string name;
  const std::function<bool()> between;
  pid_t process = 0;
  int in = -1, out = -1;
  bool isBusy = false;  // with a frame
  double frame = 0;
};

}
