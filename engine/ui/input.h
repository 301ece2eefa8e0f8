// Fingers, gestures, controls.
#pragma once
#include "engine/ui/rect.h"

namespace M {

struct Text;
struct Camera;
struct Stroke;

struct Pointer {
  int id, count;  // count: fingers down
  Vec2 pos, press, move;
  bool cancelled;
};
enum class Act : uint8_t { Down, Up, Click, BeginDrag, Drag, EndDrag };
struct PointerUser {  // an interface for components
  virtual ~PointerUser() = default;
  virtual bool Takes(Act) const = 0;
  virtual void On(Act, const Pointer&) = 0;      // code may call it too, to pass a drag on
  virtual bool AtOnce() const { return false; }  // drags from the first movement
};
struct Button : Component, PointerUser {
  Event<> onClick;
  bool Takes(Act) const override;
  void On(Act, const Pointer&) override;
  FIELDS(Button, Component, PointerUser, onClick)
};
struct Slider : Component, PointerUser {  // without a handle: a gauge
  float min = 0, max = 1, value = 0;
  Ref<Rect> fill, handle;
  Event<float> onChange;
  float Share() const;  // of the way from min to max
  bool Takes(Act) const override;
  bool AtOnce() const override { return true; }
  void On(Act, const Pointer&) override;
  void LateFrame() override;
  FIELDS(Slider, Component, PointerUser, min, max, value, fill, handle, onChange)
};
struct TextField : Component, PointerUser {
  Ref<Text> text, holder;  // holder: shown while it is empty
  int lines = 1, limit = 0;
  bool digits = false;
  bool goesOn = false;  // after the enter key, too: the next line follows
  Event<const std::string&> onChange, onSubmit;
  std::string Get() const { return value; }
  void Set(std::string_view), Focus(), Leave();
  bool Focused() const;
  virtual bool Stays() const { return false; }  // while a finger touches something else
  bool Takes(Act) const override;
  void On(Act, const Pointer&) override;
  void Created() override;
  void LateFrame() override;
  void Deactivated() override;
  FIELDS(TextField, Component, PointerUser, text, holder, lines, limit, digits, goesOn, onChange, onSubmit)
  METHODS(TextField, Focus, Leave)

 private:
  friend void HandOutKeys(), LeaveUntouchedField();
  std::string Allowed(std::string_view wanted, std::string_view rest = {}) const;
  void Take(const List<Stroke>&), Edit(std::string_view key), Write(std::string_view typed), Settle(), BeginAnew();
  void Replace(std::string to, size_t caret), Erase(size_t from, size_t to), ShowCaret(size_t place);
  std::string value;
  size_t caret = 0;       // in bytes, between two visible characters
  size_t hidden = 0;      // bytes of a long line's beginning
  int lost = 0;           // letters before the caret that were typed, but had no room
  std::string composing;  // not settled yet: seen, but no part of the value
  Ref<Object> mark;       // stands at the caret
};
struct Scroll : Component, PointerUser {
  Ref<Rect> viewport, content;  // the content lies in the viewport, which is this rectangle unless there is another
  bool horizontal = false, vertical = true;
  enum Movement : uint8_t { Free, Elastic, Clamped } movement = Elastic;
  Event<Vec2> onChange;
  Vec2 Share() const;  // 0 left and bottom, 1 right and top; beyond them while pulled
  void SetShare(Vec2);
  Edges Pulled() const;              // canvas units past each edge
  virtual bool Turn(float notches);  // of the mouse's wheel; false: there is nowhere to go
  bool Takes(Act) const override;
  void On(Act, const Pointer&) override;
  void LateFrame() override;
  void Deactivated() override;
  NAMES(Movement, Free, Elastic, Clamped)
  FIELDS(Scroll, Component, PointerUser, viewport, content, horizontal, vertical, movement, onChange)

 protected:
  struct Span {
    Vec2 low, high;  // of the content, then of the window
    Area window;
  };
  Rect* Window() const;
  Span Spans() const;
  Vec2 Back() const;            // from past an end back to it
  virtual Vec2 ToRest() const;  // where to come to rest, seen from here
  virtual void LetGo() {}       // the finger has left
  bool Moves(int axis) const { return axis ? vertical : horizontal; }
  Vec2 speed{0};

 private:
  int holder = -1;  // the finger that drags
  Vec2 grip{0}, start{0}, last{0};
  std::optional<Vec2> told;
};
struct Rows : Scroll {  // makes only the rows on screen
  struct Shown {
    int index;
    float top, bottom;  // below the window's upper edge
  };
  Dict<std::string, Ref<Object>> patterns;  // patterns[Header]=@Prefab/…
  void Init(int count, std::function<Lease<Object>(int index)> row), SetCount(int, bool toStart = false);
  void Refresh(), Resized(int index);           // ask for the rows on screen again; this one has another height
  Lease<Object> Row(std::string_view pattern);  // for `row` to fill and return
  List<Shown> OnScreen() const;
  void LateFrame() override;
  FIELDS(Rows, Scroll, patterns)

 private:
  struct Made {
    Ref<Object> object;  // ours, also when the screen around it has been in the pool
    bool none;           // asked for, but there was no row
  };
  bool Fill(), InSight(int index) const;
  void Drop(const std::function<bool(int index)>& goes);
  void Measure(int index), GiveBack(const Made&);
  float Height(int index) const;
  const std::vector<float>& Tops() const;
  float Scrolled() const;  // how much of the list lies above the window
  std::function<Lease<Object>(int)> row;
  std::vector<float> heights;  // below 0: not known yet
  float usual = 0;             // taken for those
  mutable std::vector<float> tops;
  std::map<int, Made> made;
  std::map<const Object*, std::string> patternOf;
  std::map<std::string, List<Ref<Object>>, std::less<>> spare;
  bool filling = false;
};
struct Pager : Scroll {  // comes to rest on a panel
  int start = 0;
  Event<int> onPanel;
  int Current() const { return current; }
  void Setup();
  bool Turn(float) override { return false; }
  void FirstFrame() override;
  void LateFrame() override;
  FIELDS(Pager, Scroll, start, onPanel)

 protected:
  Vec2 ToRest() const override;
  void LetGo() override;

 private:
  List<Ref<Rect>> Panels() const;
  Vec2 ToPanel(const Rect&) const;
  int Nearest() const;
  void Choose(int panel);
  int current = 0;
  bool set = false;
  Vec2 left{0};  // the content's place after the last frame
};
struct Touches : Component {  // a touch layer: who is asked first. The screens' own has index 0
  Ref<Camera> camera;         // of a layer of the world; none: of the screens
  uint32_t layers = ~0u;
  bool everywhere = false;  // whatever hits nothing else is this object's
  Event<const Pointer&> onBegan;
  void Insert(int index), Remove();  // while active it stands at the end by itself
  void Activated() override;
  void Deactivated() override;
  FIELDS(Touches, Component, camera, layers, everywhere, onBegan)
};
struct Tap : Component {
  Event<Vec3> onTap;  // the point that was hit
  FIELDS(Tap, Component, onTap)
};
struct SignOf : Component {  // on a screen's node that hangs over a thing of the world: a finger there means the thing
  Lease<Object> thing;       // with a Collider and a Tap, here or below
  FIELDS(SignOf, Component)
};
struct Pinch : Component {  // drag, pinch and twist over the whole layer, that of the Touches here or above
  struct Step {
    int count;
    Vec2 pos, move;
    float scale, twist;
    Vec2 now[2], before[2];
  };
  Event<const Step&> onStart, onChange, onEnd;
  void Turn(float notches, Vec2 pixel);  // the mouse's wheel
  void Deactivated() override;
  FIELDS(Pinch, Component, onStart, onChange, onEnd)

 private:
  friend void StepGestures();
  void Follow();
  void End();
  bool going = false;
  Step last{};
  std::map<int, Vec2> places;  // of the layer's fingers in the last frame
};
struct Input {  // of this frame
  static bool Back();
  static List<Pointer> Fingers();
  static float Wheel();
  static double Since();  // when the finger came down whose tap is being told, by Time::Real(); now, if there is none
  // Whether it came down before that time, or so soon after it that it can't mean what was new then.
  static bool MissedWhatCame(double time);
  static bool many;  // more than one finger counts
};

}
