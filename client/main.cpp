/*
 * Turns the command line into options and a first scene, then runs the game in one of two ways: in
 * its own loop until it quits, or led by commands without a window. Read takes the words in pairs
 * and has the values checked before anything is opened. Play begins the app, loads the scene,
 * hands over the commands from a file or from standard input, and ends the app. A faulty command
 * line returns 2, a failure later on 1.
 */
#include <charconv>
#include <cstdio>
#include <fstream>
#include <iostream>
#include <iterator>

#include "engine/app/app.h"
#include "engine/app/driver.h"
#include "game/start/prepare.h"

namespace {

constexpr const char* usage =
    "client [--size 750x1334] [--set NAME=VALUE]... [--scene NAME] [--play SCRIPT]\n"
    "  --size   of the picture, in pixels\n"
    "  --set    overrides a setting\n"
    "  --scene  begins there: StressTool puts a load on the server\n"
    "  --play   plays a script of taps without a window, as fast as the machine can; -: what comes in, line by line,\n"
    "           each answered by a line that is empty when all went well\n"
    "\n"
    "The commands of a script, one a line. A NAME is a node's, GameMenuUI/bt_map, what a text says, \"Village\", or\n"
    "a place in the picture, 375,600, from its lower left corner:\n"
    "  tap NAME            drag NAME NAME [FRAMES]   press NAME, move NAME, release   back\n"
    "  until NAME [SECONDS], gone NAME [SECONDS]     wait for it; wait SECONDS, frames COUNT: just wait\n"
    "  write NAME TEXT     says NAME TEXT            ends the script when it says something else\n"
    "  picture FILE.png    hear FILE.wav             keep what is seen now, and heard from now on\n";

struct CommandLine {
  M::Options options;
  std::string scene = "InitScene";
  std::optional<std::string> script;
};

std::pair<std::string, std::string> Split(const std::string& text, char mark) {
  size_t at = text.find(mark);
  // Only the first mark divides: NAME=a=b sets NAME to a=b.
  if (at == text.npos) throw M::Error(text + " lacks a " + mark);
  return {text.substr(0, at), text.substr(at + 1)};
}

int ToSize(const std::string& text) {
  int size = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), size);
  // The number must reach the closing zero of the string: 750px stops at the p and is refused, as
  // are 0 and 8193.
  if (error != std::errc() || *end || size < 1 || size > 8192) throw M::Error("no size: " + text);
  return size;
}

CommandLine Read(M::List<std::string> words) {
  CommandLine line;
  // Each option takes exactly one value, so names stand at even places.
  for (size_t i = 0; i < words.size(); i += 2) {
    const std::string& name = words[i];
    if (name != "--size" && name != "--set" && name != "--scene" && name != "--play")
      throw M::Error("unknown option " + name);
    if (i + 1 == words.size()) throw M::Error(name + " lacks its value");
    const std::string& value = words[i + 1];
    if (name == "--size") {
      auto [width, height] = Split(value, 'x');
      line.options.width = ToSize(width);
      line.options.height = ToSize(height);
    } else if (name == "--set") {
      auto [setting, text] = Split(value, '=');
      line.options.set[setting] = text;
    } else if (name == "--scene") {
      line.scene = value;
    } else {
      line.script = value;
      line.options.window = false;
      // A fixed frame also ends the waiting: App::Step pauses for the next frame only when this is
      // 0.
      line.options.frame = 1 / 60.0f;
    }
  }
  return line;
}

int Obey() {
  // A failed command doesn't end the loop; only the end of the input does.
  for (std::string command; std::getline(std::cin, command);) {
    std::string fault;
    try {
      M::Driver::Do(command);
    } catch (const std::exception& error) { fault = error.what(); }
    // A message of two lines would pass for two answers.
    std::ranges::replace(fault, '\n', ' ');
    // Flushed each time, as the other side may wait for this answer before it sends more.
    std::cout << fault << std::endl;
  }
  return 0;
}

int Play(const CommandLine& line) {
  std::ifstream file(*line.script);
  // Checked before Begin, so a missing file opens no device.
  if (!file && *line.script != "-") throw M::Error("no script " + *line.script);
  const std::string script{std::istreambuf_iterator<char>(file), {}};
  M::App::Begin(line.options);
  M::Scene::Load(line.scene);
  const int result = *line.script == "-" ? Obey() : M::Driver::Play(script);
  M::App::End();
  return result;
}

}

int main(int count, char** words) {
  if (count == 2 && std::string_view(words[1]) == "--help") return std::fputs(usage, stdout) < 0;
  CommandLine line;
  try {
    line = Read({words + 1, words + count});
  } catch (const M::Error& error) {
    std::fprintf(stderr, "%s\n%s", error.what(), usage);
    return 2;
  }
  try {
    PrepareGame();
    return line.script ? Play(line) : M::App::Run(line.options, line.scene);
  } catch (const std::exception& error) {
    M::Log(M::Level::Error, error.what());
    return 1;
  }
}
