// The line format, its reader, and clips.
#pragma once
#include "engine/app/object.h"

namespace M {

struct Word {
  enum Kind : uint8_t { Class, Style, Pattern, Setting, Say, Key } kind;
  std::string_view text, value;
};
struct Line {
  std::string_view name;
  List<Word> words;
  List<Line> below;
  int number = 0;
};
List<Line> ParseLines(std::string_view file);  // Error names the line
struct LineUser {                              // a component that reads the lines below it itself
  virtual ~LineUser() = default;
  virtual void Read(const List<Line>&) = 0;
};
struct Clips : Component, LineUser {  // named key frames of the nodes around it
  std::string plays;                  // from activation on
  void Play(std::string_view name), Stop();
  bool Playing() const;
  void Read(const List<Line>&) override;
  FIELDS(Clips, Component, plays)
  METHODS(Clips, Play, Stop)
};
List<std::string> CheckTemplates();  // every fault of every template: ./test wants none

}
