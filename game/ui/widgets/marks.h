// Small pieces that show one thing: a ring while a finger holds, a curved line, a colour or a picture from the data.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

class LongPressUI : public MUIItem {  // full after a second
 public:
  enum LONG_PRESS_STATE { NONE, PRESS, HIDE, STOP };
  static constexpr Vec2 UI_SPACING{0, 60};  // above the finger
  Ref<Image> image;
  Event<> LongPressComplete;
  static Lease<LongPressUI> Create();
  void Press(Vec2 screenPosition), Release(), Stop();
  void FixedStep() override;
  FIELDS(LongPressUI, MUIItem, image, LongPressComplete)

 private:
  LONG_PRESS_STATE state = NONE;
};

struct LinkBezierLine : Graphic {
  bool isVertical = false;
  float curve = 0.5f, thickness = 4;
  void SetData(Vec2 start, Vec2 target, float thickness);
  void Draw(Painter&) override;
  FIELDS(LinkBezierLine, Graphic, isVertical, curve, thickness)

 private:
  Vec2 half{0};  // from its middle to the target
};

struct IconTile : Image {  // lies behind an icon, in the colour that goes with it
  Ref<Image> icon;
  void LateFrame() override;
  FIELDS(IconTile, Image, icon)

 private:
  std::optional<std::string> shown;
};

struct ColorButtonUI : Component {  // has a colour of the configuration: a named one, or one of a set
  enum SOURCE : int { CUSTOM_COLOR, COLOR } source = COLOR;
  Ref<Image> image;
  std::string keyPrefix, key, type;
  int index = 0;
  void FirstFrame() override;
  NAMES(SOURCE, CUSTOM_COLOR, COLOR)
  FIELDS(ColorButtonUI, Component, image, source, keyPrefix, key, type, index)
};

struct TopBlackUI : MUIItem {
  Ref<Image> image;
  FIELDS(TopBlackUI, MUIItem, image)
};

struct ImageItemUI : Component {
  Ref<Image> image;
  void SetData(const std::string& spriteKey) { image->sprite = spriteKey; }
  FIELDS(ImageItemUI, Component, image)
};
