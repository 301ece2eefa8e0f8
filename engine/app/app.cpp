#include "engine/app/app.h"

#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <thread>

#include "engine/app/frame.h"

namespace M {

namespace {

struct Program {
  Options options;
  bool open = false;
  std::atomic<bool> leaving = false, quitting = false, paused = false;
  float stepped = 0;  // game time that no fixed step has used yet; below 0: they are ahead
};
Program& TheProgram() {
  static Program& program = *new Program;
  return program;
}

// What was asked of the database still goes out when the player turns away.
void SendTheRest() {
  using namespace std::chrono;
  auto latest = steady_clock::now() + 2s;
  while (Sending() && steady_clock::now() < latest) {
    RunPosted();
    std::this_thread::sleep_for(2ms);
  }
}

void Leave() {
  if (TheProgram().quitting.exchange(true)) return;
  App::onQuit();
  SendTheRest();
}

void ListenToTheSystem() {
  Program& program = TheProgram();
  const DeviceInput& input = TheDeviceInput();
  if (input.away && *input.away != program.paused) {
    program.paused = *input.away;
    if (program.paused) LetGoOfAll();
    if (program.paused)
      App::onPause();
    else
      App::onResume();
    if (program.paused) SendTheRest();
  }
  if (program.leaving || input.quit) Leave();
}

void TakeFixedStep() {
  TheProgram().stepped -= Time::step;
  CallFixedSteps();
  StepWaits();
  StepFixedTweens();
  StepBodies();
}

// Frames that are meant to last as long as a step waver by a few milliseconds. Each takes one all the same, or whoever
// walks would stand in this one and leap in the next. So steps may come half a one early, or one and a half late.
void TakeFixedSteps() {
  constexpr float step = Time::step;
  const float frame = Time::Frame();
  float& stepped = TheProgram().stepped;
  stepped += frame;
  const bool isLikeAStep = std::abs(frame - step) < step / 4;
  if (isLikeAStep && std::abs(stepped - 1.5f * step) < step) return TakeFixedStep();
  while (stepped >= step) TakeFixedStep();
}

void PlayFrame() {
  HandOutPointers();
  RunQueue();

  CallFirstFrames();
  TakeFixedSteps();

  CallEachFrames();
  StepTweens();
  StepTimelines();
  StepFigures();
  StepClips();

  CallFirstFrames();
  CallLateFrames();
  StepParticles();
  ArrangeScreens();

  FreeDestroyed();

  if (TheProgram().options.window) DrawFrame();
  EndOfFrameWaits();
}

}

Event<> App::onPause, App::onResume, App::onQuit;

void App::Begin(const Options& options) {
  Program& program = TheProgram();
  program.options = options;
  program.open = true;
  program.leaving = program.quitting = program.paused = false;
  program.stepped = 0;
  BeMainThread();
  ClearDrafts();
  StartClock(options.frame);
  OpenDevice(Vec2(options.width, options.height), options.window);
}

void App::Step() {
  AdvanceClock();
  ChangeScene();
  ReadDevice();
  ListenToTheSystem();
  if (!Paused() && !Quitting()) PlayFrame();
  TheDeviceInput() = {};
  if (TheProgram().options.frame == 0) AwaitNextFrame();
}

void App::End() {
  Program& program = TheProgram();
  if (!std::exchange(program.open, false)) return;
  Leave();
  LetGoOfAll();
  DestroyEverything();
  EndAllTasks();
  CloseDevice();
  onPause.Clear();
  onResume.Clear();
  onQuit.Clear();
}

int App::Run(const Options& options, std::string_view firstScene) {
  Begin(options);
  Scene::Load(firstScene);
  while (!Quitting()) Step();
  End();
  return 0;
}

void App::Quit() { TheProgram().leaving = true; }
bool App::Quitting() { return TheProgram().quitting; }
bool App::Paused() { return TheProgram().paused; }

std::optional<std::string> App::Setting(std::string_view name) {
  std::string key(name);
  if (auto* value = TheProgram().options.set.Find(key)) return *value;
  if (const char* value = std::getenv(key.c_str())) return value;
  return {};
}

}
