/*
 * Dims the whole screen and shows a loading indicator that has a dim of its own. Dim fades run
 * through one place, which kills the running tween first, so a new Show or Hide goes on from the
 * tint reached so far. The indicator runs its show and hide as tasks, and starting one cancels the
 * other while it still waits. SetData must come before show and hide, because it creates the dim
 * they use.
 */
#include "lib/ui/covers.h"

#include "engine/base/promise.h"
#include "engine/ui/draw.h"
#include "lib/app/property.h"
#include "lib/ui/mui_manager.h"

namespace M {

namespace {
const Anchor fill{Vec2(0), Vec2(1), Vec2(.5f)};
}

Ref<MDim> MDim::CreateDim(int layer, Color color, Ref<Object> parent) {
  auto object = Object::New("Dim");
  auto dim = object->Add<MDim>();
  // Needs the Rect and the image that Created makes, so the component is added before this and the
  // colour call.
  dim->SetParent(parent);
  object->LayerTree(layer);
  dim->SetTextureColor(color);
  return dim;
}

void MDim::Created() {
  auto rect = object->Get<Rect>();
  if (!rect) rect = object->Add<Rect>();
  rect->hits = true;
  rect->at = fill;
  object->Add<Canvas>();
  auto shown = Object::New("Color", object);
  shown->Add<Rect>()->at = fill;
  colorImage = shown->Add<Image>();
  colorImage->sprite = "block";
  // Alpha starts at 0, so the first Show fades in from nothing. Fades change only the tint, and
  // the colour from SetTextureColor stays as it is.
  colorImage->tint = {1, 1, 1, 0};
  object->SetActive(false);
}

void MDim::SetParent(Ref<Object> parent) {
  object->SetParent(parent);
  auto rect = object->Get<Rect>();
  rect->at = fill;
  rect->inset = {};
  rect->size = rect->pos = Vec2(0);
}

void MDim::SetTextureColor(Color color) { colorImage->color = color; }
Color MDim::TextureColor() const { return colorImage->color; }

void MDim::SetDepth(int to) {
  depth = to;
  object->SetIndex(depth);
  // A greater depth lowers z: with an interval of 100, depth 3 gives defaultZ - 300.
  object->Get<Rect>()->z = defaultZ - static_cast<float>(depth * MUIManager::Templates().GetInt("PopupInterval"));
}

void MDim::FadeTo(Color tint, float delay, float duration, Ease ease, Callback<> done) {
  if (tween) tween->Kill();
  tween = {};
  // Without a duration the delay is ignored too, and done runs before this returns.
  if (duration <= 0) {
    colorImage->tint = tint;
    return done();
  }
  tween = To(colorImage, &Image::tint, tint, {.seconds = duration, .delay = delay, .ease = ease, .done = done});
}

void MDim::Show(float alpha, float delay, float duration, Ease ease) {
  Show(Color{1, 1, 1, alpha}, delay, duration, ease);
}
void MDim::Show(Color tint, float delay, float duration, Ease ease) {
  object->SetActive(true);
  FadeTo(tint, delay, duration, ease, {});
}

void MDim::Hide(float duration, Ease ease) {
  // A timed fade keeps the present red, green and blue and lowers only the alpha.
  Color tint = duration > 0 ? colorImage->tint : Color{};
  tint.a = 0;
  FadeTo(tint, 0, duration, ease, [dim = Ref(this)] {
    if (dim) dim->object->SetActive(false);
  });
}

void MDim::On(Act, const Pointer&) { OnClickEvent(); }

Color MLoading::dimColor{0, 0, 0, .6f};
float MLoading::HideDimDuration = .2f;
Ease MLoading::DimEase = Ease::outQuart;

void MLoading::SetData(Ref<Object> parent) {
  object->SetParent(parent);
  auto rect = object->Get<Rect>();
  rect->at = fill;
  rect->inset = {};
  rect->size = rect->pos = Vec2(0);
  dim = MDim::CreateDim(MUIManager::UILayerNum(), dimColor, object);
  dim->object->SetIndex(0);
  dim->object->Add<Group>()->takes = false;  // it only stops fingers: what lies below is there all the time
  object->SetActive(false);
}

void MLoading::show(float delay, bool withDim) {
  // Stops a hide that is still waiting, or its end would switch off what is shown now.
  if (std::exchange(hides, false)) hiding();
  // A second call during the first one's delay changes nothing, not even withDim.
  if (std::exchange(shows, true)) return;
  ShowStart(showing = Cancel(), delay, withDim);
}

void MLoading::hide() {
  if (std::exchange(shows, false)) showing();
  if (std::exchange(hides, true)) return;
  HideStart(hiding = Cancel());
}

Task<> MLoading::ShowStart(Cancel, float delay, bool withDim) {
  object->SetActive(true);
  ring->SetActive(true);
  if (withDim) dim->Show(1, delay, ShowDimDuration, DimEase);
  co_await Delay(delay);
  shows = false;
}

Task<> MLoading::HideStart(Cancel) {
  ring->SetActive(false);  // it would lie on the answer
  dim->Hide(HideDimDuration, DimEase);
  // As long as the dim's fade, so the object goes off when the fade is over.
  co_await Delay(HideDimDuration);
  object->SetActive(false);
  hides = false;
}

}
