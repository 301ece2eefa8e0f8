// What fingers do with a stone that stands alone, the way to skip it all, and the picture of a rare avatar.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "engine/ui/markup/template.h"
#include "game/economy/summon/gacha.h"
#include "lib/ui/mui_item.h"

struct AvatarFrameMiniCell;
struct CharacterUI;

class GachaUI : public MUIItem, public PointerUser {
 public:
  Ref<Object> shakeParticle, descriptionGO, tapGO;  // how one opens, and how ten do
  Ref<Rect> touchEffectTrans;
  Ref<Clips> touchAnimator;
  float dragThreshold = 160, dragMaxSize = 2, shakePower = 0.01f, zoom = 2;  // pixels; metres
  void SetData(const Lease<Gacha>&), OnClickSkip();
  bool Takes(Act act) const override { return isAlone && act != Act::Click; }
  bool AtOnce() const override { return true; }
  void On(Act, const Pointer&) override;
  void EachFrame() override;
  FIELDS(GachaUI, MUIItem, PointerUser, shakeParticle, descriptionGO, tapGO, touchEffectTrans, touchAnimator,
         dragThreshold, dragMaxSize, shakePower, zoom)
  METHODS(GachaUI, OnClickSkip)

 private:
  void Release(bool cancelled);
  Lease<Gacha> _gacha;
  bool isAlone = false;  // otherwise the stones are tapped themselves
  bool _isDrag = false;
  float _dragDistance = 0, _dragDelta = 0;
};

class GachaIllust : public MUIItem {
 public:
  Ref<AvatarFrameMiniCell> avatarCell;
  Ref<Text> tf_grade, tf_name;
  Ref<Image> avatarIllust;  // painted; without one the avatar itself stands there
  Ref<CharacterUI> figure;
  void SetData(const std::string& avatarKey);
  FIELDS(GachaIllust, MUIItem, avatarCell, tf_grade, tf_name, avatarIllust, figure)
};
