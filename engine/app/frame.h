// One frame, in order: App::Step calls these and nothing else, and empties TheDeviceInput at last. Each room of the
// engine keeps its own functions.
#pragma once
#include <optional>

#include "engine/base/value.h"

union SDL_Event;

namespace M {

void AdvanceClock();  // app/clock.cpp
// 1. What came from outside.
void ChangeScene();      // app/scene.cpp: a requested change of scene
void ReadDevice();       // app/device.cpp: fills TheDeviceInput; pause, resume, quit
void HandOutPointers();  // ui/input.cpp: fingers and keys to whoever they meet
void LetGoOfAll();       // ui/input.cpp: nobody tells a program in the background that a finger has left
// 2. The main queue, in order of posting.
void RunQueue();        // base/task.cpp
void RunPosted();       // base/task.cpp: the posted work of the queue alone, for a program that pauses or ends
bool IsQueueWaiting();  // base/task.cpp: something was posted since
// 3. New components, then the due fixed steps.
void CallFirstFrames();  // app/object.cpp
void CallFixedSteps();   // app/object.cpp: once for each due step
void StepWaits();        // base/task.cpp: once for each due step
void StepFixedTweens();  // app/tween.cpp: once for each due step
void StepBodies();       // movement/physics.cpp: once for each due step
// 4. and 5.
void CallEachFrames();  // app/object.cpp
void StepTweens();      // app/tween.cpp
void StepTimelines();   // movement/timeline.cpp
void StepFigures();     // movement/animator.cpp: figures
void StepClips();       // ui/markup/clips.cpp: screens
// 6. CallFirstFrames once more, then:
void CallLateFrames();  // app/object.cpp
void StepParticles();   // picture/particles.cpp
void ArrangeScreens();  // ui/layout.cpp
// 7.
void FreeDestroyed();  // app/object.cpp
// 8. Only when the frame is shown: with a window, or when a picture is asked for.
void DrawFrame();              // picture/frame.cpp: cameras by order; calls DrawScreens for the screens' canvases
void EndOfFrameWaits();        // base/task.cpp
std::string PictureOfFrame();  // picture/frame.cpp: draws now, with or without a window; a PNG file

// At the start and at the end of the program.
void BeMainThread();                       // base/task.cpp: a phone loads the program in another one
void ClearDrafts();                        // app/files.cpp: of files whose writer was killed
void StartClock(float manual);             // app/clock.cpp: seconds of each frame; 0: the real clock
void PassAsleep(double seconds);           // app/clock.cpp: for tests, where no device sleeps
void ReadEvent(const SDL_Event&);          // app/device.cpp: for tests, where nobody types
void OpenDevice(Vec2 size, bool window);   // app/device.cpp: Error: no window to be had
void OpenPicture(Vec2 size, bool window);  // picture/: SDL's window, or none; the picture's size is Device::Screen()
void DestroyEverything();                  // app/scene.cpp: every object and template
void EndAllTasks();                        // base/task.cpp
void ClosePicture(), CloseDevice();
// In between.
void AwaitNextFrame();    // app/device.cpp: with the real clock
void ShowKeyboard(bool);  // app/device.cpp: of a phone; input methods end with it
bool Sending();           // cloud/: something asked of the database is still on its way out

struct Touch {  // a finger, or the mouse's button, as the device or the driver reports it
  enum What : uint8_t { Down, Move, Up, Cancel } what;
  int id;
  Vec2 pos;  // pixels, y up
};
struct Stroke {      // of a keyboard
  std::string text;  // that has settled
  std::string key;   // or one that edits: "backspace", "delete", "left", "right", "home", "end", "enter"
};
struct DeviceInput {  // of this frame
  List<Touch> touches;
  bool back = false, quit = false;
  std::optional<bool> away;  // the program went to the background, or came back
  float wheel = 0;           // notches
  Vec2 wheelAt{0};           // pixels, y up
  List<Stroke> typed;        // in the order in which it came
  std::string composing;     // what an input method shows before it settles
};
DeviceInput& TheDeviceInput();

}
