// Fingers, gestures, controls.
#pragma once
#include "engine/ui/rect.h"

namespace M {

struct Text;
struct Camera;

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
  Event<const std::string&> onChange, onSubmit;
  std::string Get() const;
  void Set(std::string_view), Focus();
  bool Takes(Act) const override;
  void On(Act, const Pointer&) override;
  FIELDS(TextField, Component, PointerUser, text, holder, lines, limit, digits, onChange, onSubmit)
};
struct Scroll : Component, PointerUser {
  Ref<Rect> viewport, content;
  bool horizontal = false, vertical = true;
  enum Movement : uint8_t { Free, Elastic, Clamped } movement = Elastic;
  Event<Vec2> onChange;
  Vec2 Share() const;  // 0 left and bottom, 1 right and top; beyond them while pulled
  void SetShare(Vec2);
  Edges Pulled() const;  // pixels past each edge
  bool Takes(Act) const override;
  void On(Act, const Pointer&) override;
  friend ENUM_NAMES(Movement, Free, Elastic, Clamped)
      FIELDS(Scroll, Component, PointerUser, viewport, content, horizontal, vertical, movement, onChange)
};
struct Rows : Scroll {  // makes only the rows on screen
  struct Shown {
    int index;
    float top, bottom;
  };
  Dict<std::string, Ref<Object>> patterns;  // patterns[Header]=@Prefab/…
  void Init(int count, std::function<Lease<Object>(int index)> row), SetCount(int, bool toStart = false);
  void Refresh(), Resized(int index);  // ask for the rows on screen again; this one has another height
  Lease<Object> Row(std::string_view pattern);
  List<Shown> OnScreen() const;
  FIELDS(Rows, Scroll, patterns)
};
struct Pager : Scroll {  // comes to rest on a panel
  int start = 0;
  Event<int> onPanel;
  int Current() const;
  void Setup();
  FIELDS(Pager, Scroll, start, onPanel)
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
struct Pinch : Component {  // drag, pinch and twist over the whole layer, that of the Touches here or above
  struct Step {
    int count;
    Vec2 pos, move;
    float scale, twist;
    Vec2 now[2], before[2];
  };
  Event<const Step&> onStart, onChange, onEnd;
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
  static bool many;  // more than one finger counts
};

}
