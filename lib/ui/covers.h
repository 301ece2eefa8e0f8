// What covers the whole screen: dims, the curtain, the loading indicator and screen.
#pragma once
#include "engine/ui/input.h"
#include "lib/ui/mui_item.h"

namespace M {

struct Image;

class MDim : public Component, public PointerUser {  // catches every touch while it is active, even unseen
 public:
  Event<> OnClickEvent;
  float defaultZ = 0;
  static Ref<MDim> CreateDim(int layer, Color, Ref<Object> parent);
  void Created() override;
  void SetParent(Ref<Object>), SetTextureColor(Color), SetDepth(int);
  Color TextureColor() const;
  int Depth() const { return depth; }
  void Show(float alpha, float delay, float duration, Ease), Show(Color tint, float delay, float duration, Ease);
  void Hide(float duration, Ease);  // keeps catching touches until it is gone
  bool Takes(Act act) const override { return act == Act::Click; }
  void On(Act, const Pointer&) override;

 private:
  void FadeTo(Color tint, float delay, float duration, Ease, Callback<> done);
  int depth = 0;
  Ref<Image> colorImage;
  Ptr<Tween> tween;
};

class MLoading : public MUIItem {  // counts nothing: the first hide takes it down
 public:
  static Color dimColor;
  static float HideDimDuration;
  static Ease DimEase;
  float ShowDimDuration = .5f;
  Ref<Object> ring;
  void SetData(Ref<Object> parent), show(float delay, bool withDim), hide();
  FIELDS(MLoading, MUIItem, ring)

 private:
  Task<> ShowStart(Cancel, float delay, bool withDim), HideStart(Cancel);
  Ref<MDim> dim;
  Cancel showing, hiding;
  bool shows = false, hides = false;
};

class LoadingSceneUI : public MUIItem {
 public:
  float waitTime = 0;  // seconds that the scene's loading waits for it
  FIELDS(LoadingSceneUI, MUIItem, waitTime)
};

}
