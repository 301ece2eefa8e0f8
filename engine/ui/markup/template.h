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
// A component that reads the lines below it itself, once, in the template. Copies get what its FIELDS list.
struct LineUser {
  virtual ~LineUser() = default;
  virtual void Read(const List<Line>&) = 0;
};
struct Clips : Component, LineUser {  // named key frames of the nodes around it
  std::string plays;                  // from activation on
  void Play(std::string_view name), Stop();
  bool Playing() const;
  void Read(const List<Line>&) override;
  void Activated() override;
  void Deactivated() override;
  FIELDS(Clips, Component, plays, book)
  METHODS(Clips, Play, Stop)

 private:
  friend void StepClips();
  void Step();
  bool Call(const Counted& playing, float after, float until);
  Ptr<Counted> book, show;  // the clips; what is playing
};
List<std::string> CheckTemplates();  // every fault of every template: ./test wants none

struct TemplateFile {
  std::string path, file, text;  // as it was asked for; where it lies below resources/
  bool flat = true;              // a screen's: every node has a rectangle
};
std::optional<TemplateFile> FindTemplate(std::string_view path);  // app/resources.cpp
// A dormant tree. Faults are logged, or listed; what is sound around them stands.
Ref<Object> BuildTemplate(std::string_view path, List<std::string>* faults = nullptr);

}
