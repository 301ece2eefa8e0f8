// Draws a frame: cameras with a target first, then the others by order; what they see in three passes.
#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/picture/camera.h"
#include "engine/picture/gpu.h"
#include "engine/picture/models/look.h"
#include "engine/picture/world.h"
#include "engine/ui/paint/paint.h"

namespace M {

namespace {

// Pixels of height, measured anew for each view: one thing may be coarse in a small picture and
// full on the map.
constexpr float coarseBelow = 120;

struct Frame {  // gathered once, seen by every camera; its lists keep their room from frame to frame
  List<Drawn> drawn;
  std::vector<float> poses;                                                // World::BringPoses
  std::vector<const Drawn*> inWorld;                                       // what cameras choose from
  std::unordered_map<const Object*, std::vector<const Drawn*>> onScreens;  // by the root of each tree among rectangles
  std::vector<const Drawn*> chosen;                                        // by the camera that draws now
  std::vector<Seen> seen;
};
Frame& TheFrame() {
  static Frame& frame = *new Frame;
  return frame;
}

// The uppermost object below a screen's rectangle; none: it stands in the world.
const Object* RootOnScreen(const Object* object) {
  // Climbs twice: up to the nearest Rect, remembering the last object below it, then on to the
  // top, where the outermost Canvas decides. Null also comes back if the object carries the Rect
  // itself, for then nothing lies below it.
  const Object *root = nullptr, *here = object;
  for (; here; here = here->Parent().Get()) {
    if (here->Get<Rect>()) break;
    root = here;
  }
  if (!here) return nullptr;
  Ref<Canvas> outermost;
  for (; here; here = here->Parent().Get())
    if (auto canvas = here->Get<Canvas>()) outermost = canvas;
  return outermost && !outermost->world ? root : nullptr;
}

void Gather(Frame& frame) {
  frame.drawn.clear();
  frame.inWorld.clear();
  frame.onScreens.clear();
  for (auto& renderer : Object::All<Renderer>()) Quietly("Renderer.Show", [&] { renderer->Show(frame.drawn); });
  ShowParticles(frame.drawn);
  const Object *object = nullptr, *root = nullptr;  // of the one before, mostly the same
  // Pointers into the list are taken only now that it is complete, since growing would move its
  // entries. Those without triangles are passed over but stay in the list, so that each index
  // still matches its pose.
  for (const Drawn& drawn : frame.drawn) {
    if (!drawn.shape || drawn.shape->triangles.empty()) continue;
    if (drawn.object != object) {
      object = drawn.object;
      root = RootOnScreen(object);
    }
    (root ? frame.onScreens[root] : frame.inWorld).push_back(&drawn);
  }
}

// The root counts as below itself; a null object is below nothing.
bool IsBelow(const Object* object, const Object* root) {
  for (; object; object = object->Parent().Get())
    if (object == root) return true;
  return false;
}

// For a pure rotation the transpose is the inverse, so the matrix's axes are read as the viewer's
// and turned into the world. The third column of toWorld points away from the eye; subtracting it
// brings the thing nearer.
glm::mat4 Facing(const View& view, const glm::mat4& place) {
  constexpr float nearer = 1.5f;  // a blow is seen in front of the body that it meets
  const glm::mat4 matrix = view.Upright(place);
  const glm::mat3 toWorld = glm::transpose(glm::mat3(view.toEye)), axes = toWorld * glm::mat3(matrix);
  return {Vec4(axes[0], 0), Vec4(axes[1], 0), Vec4(axes[2], 0), matrix[3] - Vec4(toWorld[2] * nearer, 0)};
}

// The entry must be an element of the frame's own list, not a copy: its pose is found by its
// distance from the list's start.
Seen See(const Drawn& drawn, const View& view) {
  static const uint32_t dissolves = Id("_ENABLEFULLGLOWDISSOLVE_ON"), fade = Id("_FullGlowDissolveFade"),
                        tint = Id("_TintColor");
  const glm::mat4 matrix = drawn.faces ? Facing(view, drawn.matrix) : drawn.matrix;
  const bool coarse = drawn.coarse && view.PixelsHigh(drawn.bounds) < coarseBelow;
  const Vec3 middle = (drawn.bounds.min + drawn.bounds.max) / 2.0f;
  Seen seen{.shape = (coarse ? drawn.coarse : drawn.shape).Get(), .drawn = &drawn};
  seen.depth = (view.toEye * Vec4(middle, 1)).z;
  seen.mirrored = glm::determinant(glm::mat3(matrix)) < 0;
  auto& instance = seen.instance;
  // glm keeps columns, the instance takes rows: each pass gathers one row with its share of the
  // translation. This needs x and the two fields after it to lie side by side in memory.
  for (int row = 0; row < 3; ++row)
    (&instance.x)[row] = {matrix[0][row], matrix[1][row], matrix[2][row], matrix[3][row]};
  instance.tint = {drawn.tint.r, drawn.tint.g, drawn.tint.b, drawn.tint.a};
  instance.more = {TheFrame().poses[&drawn - TheFrame().drawn.data()], 1, 0, 0};
  if (drawn.leans) instance.upright = view.upright;
  if (seen.shape->glass) seen.kind |= Seen::Glass;
  if (const Material* material = drawn.material) {
    if (material->IsOn(dissolves)) {
      seen.kind |= Seen::Fades;
      instance.more.y = material->Get(fade);
      instance.more.z = std::max(seen.shape->bounds.max.y, 0.01f);
    }
    if (material->shader == "wind") seen.kind |= Seen::Wind;
    // more.z has two uses, the height for a dissolve and 1 for additive; this comes later and wins
    // if a material has both.
    if (material->shader == "additive") {
      seen.kind |= Seen::Glass;
      instance.more.z = 1;
    }
    if (auto* color = material->Find(tint); color && !color->empty()) instance.tint *= color->front();
  }
  return seen;
}

// Squeezed to nothing along some axis, a matrix has no inverse, which the fading needs; such
// entries are left out before they get there.
bool IsFlat(const Drawn& drawn) { return glm::determinant(glm::mat3(drawn.matrix)) == 0; }

const std::vector<const Drawn*>& Choose(const Camera& camera, const View& view) {
  auto& chosen = TheFrame().chosen;
  chosen.clear();
  for (const Drawn* drawn : TheFrame().inWorld) {
    // Bit n of the mask stands for layer n: 5 sees layers 0 and 2. An entry without an object
    // passes here, but not a camera with `only`.
    if (drawn->object && !(camera.layers >> drawn->object->layer & 1)) continue;
    if (camera.only && !IsBelow(drawn->object, camera.only.Get())) continue;
    if (!IsFlat(*drawn) && view.Sees(drawn->bounds)) chosen.push_back(drawn);
  }
  return chosen;
}

// The depths of what is seen: sheets that lie close on each other need all the steps there are.
View Focus(const Camera& camera, const View& view, const std::vector<const Drawn*>& chosen) {
  // Begins inside out, so that the first box sets both ends. If nothing was chosen they stay
  // crossed, and the wide view is returned.
  float nearest = camera.farthest, farthest = camera.nearest;
  for (const Drawn* drawn : chosen) {
    const Vec3 half = (drawn->bounds.max - drawn->bounds.min) / 2.0f, middle = drawn->bounds.min + half;
    const Vec3 along(view.toEye[0][2], view.toEye[1][2], view.toEye[2][2]);
    // The row of toEye that yields depth is the viewing direction; its absolute values times the
    // half box give the farthest corner along it. Half (1, 2, 1) seen along (0, 0.6, 0.8) reaches
    // 1.2 + 0.8, and 0.1 to spare.
    const float depth = (view.toEye * Vec4(middle, 1)).z, reach = glm::dot(glm::abs(along), half) + 0.1f;
    nearest = std::min(nearest, depth - reach - view.upright * std::max(drawn->bounds.max.y, 0.0f));
    farthest = std::max(farthest, depth + reach);
  }
  nearest = std::max(nearest, camera.nearest);
  farthest = std::min(farthest, camera.farthest);
  if (nearest >= farthest) return view;
  View focused = View::Of(camera, nearest, farthest);
  // The new view is built from the camera alone, so what Uprightness found has to be carried over.
  focused.upright = view.upright;
  return focused;
}

// The look's line belongs to the map's camera: who looks from nearer by, for a small picture, needs a thinner one.
float InkBefore(const Camera& camera, const View& view, float depth) {
  // Compares how much of the world a pixel covers here with what it covers at the look's own
  // distance. Half as much gives a line half as wide; twice as much leaves it as it is, because of
  // the 1. Both sides use half heights, so the factor cancels out.
  const auto& look = TheWorldLook();
  if (!camera.target) return look.ink.width;
  const float high = camera.size != 0 ? camera.size : std::tan(glm::radians(camera.fov) / 2) * depth;
  const float usual = std::tan(glm::radians(look.camera.fov) / 2) * look.camera.distance / Ui::design.y;
  return look.ink.width * std::min(1.0f, high / view.pixels.y * Ui::Factor() / usual);
}

// Figures lean back, into what stands behind them: hidden as if they stood upright, nobody's head is lost in a roof.
float Uprightness(const Camera& camera, const std::vector<const Drawn*>& chosen) {
  if (camera.only || std::ranges::none_of(chosen, &Drawn::sought)) return 0;
  // The floor of 0.5 keeps a steep camera from blowing this up: looking down at 70 degrees,
  // Forward().z would be about 0.34.
  return std::tan(glm::radians(TheWorldLook().figureTilt)) / std::max(camera.object->Forward().z, 0.5f);
}

constexpr float deep = 0.6f;  // so far into it, scenery has faded

struct Way {               // towards the eye, from a belt or a face
  Vec3 from, upright, to;  // upright: where it begins for what doesn't lean
  float length, faintest;
};

// Two ways for each figure: a shape 2 high begins them at 0.6 and 1.3, before its matrix scales
// it. A sought one looks all the way to the eye, others only as far as `deep`. The list is reused,
// so the result holds until the next call.
const std::vector<Way>& WaysFromFigures(const std::vector<Seen>& seen, const View& view, Vec3 eye) {
  constexpr float belt = 0.3f, face = 0.65f;  // of the height
  constexpr float mine = 0.25f, others = 0.5f;
  static std::vector<Way> ways;
  ways.clear();
  for (const Seen& one : seen) {
    const Drawn& drawn = *one.drawn;
    if (!drawn.person && !drawn.sought) continue;
    for (float share : {belt, face}) {
      const glm::mat4 there = glm::translate(drawn.matrix, Vec3(0, share * drawn.shape->bounds.max.y, 0));
      const Vec3 from = there[3], upright = view.Upright(there)[3];
      const float away = glm::distance(eye, from);
      ways.push_back({from, upright, (eye - from) / away, drawn.sought ? away : deep, drawn.mine ? mine : others});
    }
  }
  return ways;
}

// How far the way leads through a thing, which is taken for a round one.
float Through(const Drawn& thing, const glm::mat4& toThing, const Way& way) {
  // Scales the thing's cover to a round pillar of radius 1 from -1 to 1 in height and solves for
  // where the way crosses it. The direction isn't normalized again, so results stay in the way's
  // own length: starting 5 before the middle of a cover with half width 2, a level way enters at
  // 3, leaves at 7 and yields 4.
  constexpr float thin = 0.4f;
  const Box& cover = thing.shape->cover;
  const Vec3 middle = (cover.min + cover.max) / 2.0f, half = glm::max((cover.max - cover.min) / 2.0f, thin);
  const Vec3 from = (Vec3(toThing * Vec4(thing.leans ? way.from : way.upright, 1)) - middle) / half;
  const Vec3 to = glm::mat3(toThing) * way.to / half;
  const float a = to.x * to.x + to.z * to.z, b = to.x * from.x + to.z * from.z;
  const float root = b * b - a * (from.x * from.x + from.z * from.z - 1);
  // Misses the pillar or only grazes it. A vertical way has a = 0 and ends here too, before
  // anything is divided by a.
  if (root <= 0) return 0;
  const float top = (1 - from.y) / to.y, foot = (-1 - from.y) / to.y;
  // Clamped to the way itself: one that begins inside counts from its start, and what lies beyond
  // its end doesn't count.
  const float enter = std::max({0.0f, (-b - std::sqrt(root)) / a, std::min(top, foot)});
  const float leave = std::min({way.length, (-b + std::sqrt(root)) / a, std::max(top, foot)});
  return std::max(leave - enter, 0.0f);
}

// On the map nothing flashes at whoever walks past it: what was seen a frame ago fades, and comes back, by and by.
class Fades {
 public:
  // Belongs once before a frame's calls of Ease, which compare with the frame before. At 60 frames
  // a second `most` is 0.05, so going from 1 to 0.25 takes 15 frames; after a pause of a third of
  // a second or more it no longer holds anything back.
  void Begin() {
    constexpr double pace = 3;  // a quarter of a second from solid to as faint as anything gets
    most = static_cast<float>(std::abs(Time::Real() - std::exchange(time, Time::Real())) * pace);
    std::swap(before, now);
    now.clear();
  }
  // What has no value from the last frame takes its new one at once. The place is part of the key,
  // so a thing that moved counts as new.
  float Ease(const Drawn& thing, float left) {
    const Place place(thing.object, thing.matrix[3].x, thing.matrix[3].z);
    if (auto was = before.find(place); was != before.end())
      left = std::clamp(left, was->second - most, was->second + most);
    return now[place] = left;
  }

 private:
  using Place = std::tuple<const Object*, float, float>;  // a stage has many trees
  std::map<Place, float> before, now;
  double time = 0;
  float most = 0;
};

// Scenery fades where it hides my hero or a foe; before anybody else only if they stand in it.
void FadeBeforeFigures(std::vector<Seen>& seen, const View& view, Vec3 eye, bool isMap) {
  static Fades& fades = *new Fades;
  constexpr float highest = 2.6f;  // what is lower hides nobody
  if (std::ranges::none_of(seen, [](const Seen& one) { return one.drawn->mine; })) return;
  const auto& ways = WaysFromFigures(seen, view, eye);
  if (isMap) fades.Begin();
  for (Seen& one : seen) {
    const Drawn& thing = *one.drawn;
    // The cover is measured in the shape's own units, so the length of the up axis brings its top
    // to world size: 1.5 scaled by 2 is 3, high enough to fade.
    const float high = thing.shape->cover.max.y * glm::length(Vec3(thing.matrix[1]));
    if (thing.alive || one.kind & Seen::Glass || high < highest) continue;
    const glm::mat4 toThing = glm::inverse(thing.matrix);
    float left = 1;
    // The worst way decides; they don't add up. With 0.3 of scenery before my hero, half of
    // `deep`, the mix gives 0.625; from 0.6 on it stays at 0.25.
    for (const Way& way : ways)
      left = std::min(left, glm::mix(1.0f, way.faintest, std::min(Through(thing, toThing, way) / deep, 1.0f)));
    // Other pictures take their value at once, for the memory in `fades` belongs to the map.
    if (isMap) left = fades.Ease(thing, left);
    one.instance.tint.w *= left;
  }
}

// The steps build on each other: the wide view chooses, the choice decides uprightness and the
// range of depths, and only the focused view measures depths, which the ink needs in turn.
void DrawCamera(Camera& camera) {
  const Surface& surface = camera.target ? SurfaceOf(*camera.target) : TheScreen();
  surface.Begin();
  // GL clears depth only while writing it is allowed, so a mask left off by earlier drawing would
  // keep the old depths.
  glDepthMask(GL_TRUE);
  const Color ground = camera.background;
  glClearColor(ground.r * ground.a, ground.g * ground.a, ground.b * ground.a, ground.a);
  glClear(GL_DEPTH_BUFFER_BIT | (camera.clear == Camera::Everything ? GL_COLOR_BUFFER_BIT : 0));
  View wide = View::Of(camera);
  const auto& chosen = Choose(camera, wide);
  wide.upright = Uprightness(camera, chosen);
  const View view = Focus(camera, wide, chosen);
  auto& seen = TheFrame().seen;
  seen.clear();
  for (const Drawn* drawn : chosen) {
    seen.push_back(See(*drawn, view));
    seen.back().instance.more.w = InkBefore(camera, view, seen.back().depth);
  }
  FadeBeforeFigures(seen, view, camera.object->Pos(), !camera.target);
  World::Draw(seen, {view.toScreen, -camera.object->Forward(), camera.layers});
  if (!camera.only) PaintInWorld(camera, view);
  if (camera.target) surface.Resolve();
}

// Cameras with a target come first, so their pictures are done before the screen shows them. The
// screens are painted in two goes, one before the cameras that film to the screen and one after
// them.
void DrawNow() {
  Gather(TheFrame());
  World::BringPoses(TheFrame().drawn, TheFrame().poses);

  TheScreen().Begin();
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  auto cameras = Object::All<Camera>();
  // false sorts before true, so cameras with a target lead, whatever their order; `order` decides
  // within each group.
  auto place = [](const Ref<Camera>& camera) { return std::pair(!camera->target, camera->order); };
  for (size_t i = 1; i < cameras.size(); ++i)  // few, and equal ones keep their order
    for (size_t k = i; k > 0 && place(cameras[k]) < place(cameras[k - 1]); --k) std::swap(cameras[k], cameras[k - 1]);
  auto film = [](Ref<Camera> camera) { Quietly("Camera", [&] { DrawCamera(*camera); }); };
  const auto onScreen = std::find_if(cameras.begin(), cameras.end(), [](auto& camera) { return !camera->target; });
  std::for_each(cameras.begin(), onScreen, film);
  // The cameras before this drew into surfaces of their own, so the screen is made the target
  // again.
  TheScreen().Begin();
  Quietly("Screens", [] { PaintScreens(true); });
  std::for_each(onScreen, cameras.end(), film);
  TheScreen().Begin();
  Quietly("Screens", [] { PaintScreens(false); });
  World::WarmUp();
}

}

// The pointers lead into the frame's list and hold until the next Gather; a root with nothing to
// show gets an empty list.
const std::vector<const Drawn*>& OnScreen(const Object& root) {
  static const auto& nothing = *new std::vector<const Drawn*>;
  auto found = TheFrame().onScreens.find(&root);
  return found == TheFrame().onScreens.end() ? nothing : found->second;
}

void DrawOnScreen(const Object& root, const glm::mat4& toScreen, Area within, float alpha) {
  if (OnScreen(root).empty() || within.size.x < 1 || within.size.y < 1) return;
  const auto& look = TheWorldLook();
  const Vec3 at = root.Pos();
  const Quat seenFromAbove = FromAngles({-look.camera.pitch, 0, 0});
  View view{.toScreen = toScreen, .pixels = Device::Screen()};
  // Turns about the root's position, not the world's origin, so the root itself stays where the
  // screen put it.
  view.toEye = glm::translate(glm::mat4(1), at) * glm::mat4_cast(seenFromAbove) * glm::translate(glm::mat4(1), -at);
  float deep = 1;
  auto& seen = TheFrame().seen;
  seen.clear();
  for (const Drawn* drawn : OnScreen(root)) {
    if (IsFlat(*drawn)) continue;
    deep = std::max({deep, glm::distance(drawn->bounds.min, at), glm::distance(drawn->bounds.max, at)});
    Seen& one = seen.emplace_back(See(*drawn, view));
    one.instance.tint.a *= alpha;
    one.instance.more.w = look.ink.width * glm::length(Vec3(root.Matrix()[1]));
  }
  // Fits the depths around the root into -1 to 1: with the root at 5 and `deep` 2, 3 becomes -1
  // and 7 becomes 1. It has to wait until the loop has seen all the boxes.
  view.toScreen[2][2] = 1 / deep;
  view.toScreen[3][2] = -at.z / deep;

  // The scissor also limits glClear, so only the depths within this area are lost. Its size is
  // kept from going below 0, which GL refuses.
  glEnable(GL_SCISSOR_TEST);
  const Vec2 low = glm::max(within.min, Vec2(0)), high = glm::min(within.Max(), Device::Screen());
  glScissor(int(low.x), int(low.y), std::max(0, int(high.x - low.x)), std::max(0, int(high.y - low.y)));
  glDepthMask(GL_TRUE);
  glClear(GL_DEPTH_BUFFER_BIT);
  // A vector on the left multiplies by the transpose, which brings the viewing direction back into
  // the world.
  World::Draw(seen, {view.toScreen * view.toEye, Vec3(0, 0, -1) * glm::mat3(view.toEye)});
  glDisable(GL_SCISSOR_TEST);
}

void DrawFrame() {
  if (!Gpu::Ready()) return;
  DrawNow();
  Gpu::Show(TheScreen());
}

std::string PictureOfFrame() {
  if (!Gpu::Ready()) throw Error("no graphics here");
  DrawNow();
  const Surface& screen = TheScreen();
  // The framebuffer read below holds only resolved pixels, so the samples must be brought there
  // first.
  screen.Resolve();
  std::vector<uint8_t> rgba(size_t(screen.width) * screen.height * 4);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, screen.Framebuffer());
  glReadPixels(0, 0, screen.width, screen.height, GL_RGBA, GL_UNSIGNED_BYTE, rgba.data());
  for (size_t i = 3; i < rgba.size(); i += 4) rgba[i] = 255;
  return WritePng(screen.width, screen.height, rgba);
}

}
