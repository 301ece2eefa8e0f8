// Draws a frame: cameras with a target first, then the others by order; what they see in three passes.
#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/type_ptr.hpp>

#include "engine/app/app.h"
#include "engine/app/files.h"
#include "engine/app/frame.h"
#include "engine/picture/camera.h"
#include "engine/picture/drawn.h"
#include "engine/picture/look.h"
#include "engine/picture/physics.h"
#include "engine/picture/world_shader.h"
#include "engine/ui/paint.h"

namespace M {

namespace {

constexpr int texelsWide = 1020;  // 340 joints a row
constexpr float coarseBelow = 120;

struct Instance {
  Vec4 x, y, z, tint, more;
};
struct ShapeOnChip : Counted {
  Ptr<OnChip> corners = NewBuffer(), triangles = NewBuffer(), array = NewVertexArray();
  bool hasInk = false;
  float reach = 0;
};

struct World {  // what the passes share
  int generation = 0;
  GLuint program = 0;
  Ptr<OnChip> poses, instances;
  std::map<std::string, GLint> uniforms;
  GLint At(const char* name) {
    auto [found, isNew] = uniforms.try_emplace(name, 0);
    if (isNew) found->second = glGetUniformLocation(program, name);
    return found->second;
  }
};

World& TheWorld() {
  static World& world = *new World;
  if (world.generation == Gpu::Generation()) return world;
  world = {.generation = Gpu::Generation()};
  world.program = Gpu::Program("world", worldVertex, worldFragment);
  world.poses = NewTexture(), world.instances = NewBuffer();
  return world;
}

const ShapeOnChip& Bring(const Shape& shape) {
  if (auto* there = static_cast<ShapeOnChip*>(shape.chip.Get()); there && there->array->Lives()) return *there;
  auto chip = Make<ShapeOnChip>();
  glBindVertexArray(chip->array->name);
  glBindBuffer(GL_ARRAY_BUFFER, chip->corners->name);
  glBufferData(GL_ARRAY_BUFFER, shape.corners.size() * sizeof(Corner), shape.corners.data(), GL_STATIC_DRAW);
  auto part = [](GLuint location, int count, GLenum type, size_t offset) {
    glEnableVertexAttribArray(location);
    glVertexAttribPointer(location, count, type, type != GL_FLOAT, sizeof(Corner), reinterpret_cast<void*>(offset));
  };
  part(0, 3, GL_FLOAT, offsetof(Corner, pos));
  part(1, 4, GL_BYTE, offsetof(Corner, normal));
  part(2, 4, GL_BYTE, offsetof(Corner, hull));
  part(3, 4, GL_UNSIGNED_BYTE, offsetof(Corner, color));
  glEnableVertexAttribArray(4);
  glVertexAttribIPointer(4, 1, GL_UNSIGNED_BYTE, sizeof(Corner), reinterpret_cast<void*>(offsetof(Corner, joint)));
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, chip->triangles->name);
  // What was built last lies on top, and hides the rest before that costs anything.
  std::vector<uint32_t> triangles(shape.triangles);
  if (!shape.glass)
    for (size_t i = 0, k = triangles.size() - 3; i < k; i += 3, k -= 3)
      std::swap_ranges(triangles.begin() + i, triangles.begin() + i + 3, triangles.begin() + k);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, triangles.size() * 4, triangles.data(), GL_STATIC_DRAW);
  for (GLuint location = 5; location < 10; ++location)
    glEnableVertexAttribArray(location), glVertexAttribDivisor(location, 1);
  chip->hasInk =
      std::any_of(shape.corners.begin(), shape.corners.end(), [](const Corner& corner) { return corner.ink; });
  chip->reach = glm::distance(shape.bounds.min, shape.bounds.max);
  shape.chip = chip;
  return *chip;
}

struct Frame {  // gathered once, seen by every camera
  List<Drawn> drawn;
  std::vector<float> poses;                                                // where the pose of each begins
  std::vector<const Drawn*> inWorld;                                       // what cameras choose from
  std::unordered_map<const Object*, std::vector<const Drawn*>> onScreens;  // by the root of each tree among rectangles
};
Frame& TheFrame() {
  static Frame& frame = *new Frame;
  return frame;
}

struct Seen {  // one thing before one camera
  const Drawn* drawn;
  const Shape* shape;
  float depth;
  bool mirrored;
  Instance instance;
};

// All poses of the frame lie in one texture.
void BringPoses(World& world, Frame& frame) {
  std::vector<Vec4> texels;
  frame.poses.clear();
  for (const Drawn& drawn : frame.drawn) {
    frame.poses.push_back(drawn.pose.empty() ? -1 : static_cast<float>(texels.size()));
    for (const JointPlace& place : drawn.pose)
      for (int row = 0; row < 3; ++row) texels.push_back(place[row]);
  }
  const int rows = std::max<int>(1, (static_cast<int>(texels.size()) + texelsWide - 1) / texelsWide);
  texels.resize(size_t(rows) * texelsWide);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, world.poses->name);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, texelsWide, rows, 0, GL_RGBA, GL_FLOAT, texels.data());
  for (auto side : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, side, GL_NEAREST);
}

// The uppermost object below a screen's rectangle; none: it stands in the world.
const Object* RootOnScreen(const Object* object) {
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
  frame = {};
  for (auto& renderer : Object::All<Renderer>()) Quietly("Renderer.Show", [&] { renderer->Show(frame.drawn); });
  ShowParticles(frame.drawn);
  std::unordered_map<const Object*, const Object*> roots;
  for (const Drawn& drawn : frame.drawn) {
    if (!drawn.shape || drawn.shape->triangles.empty()) continue;
    auto [root, isNew] = roots.try_emplace(drawn.object);
    if (isNew) root->second = RootOnScreen(drawn.object);
    (root->second ? frame.onScreens[root->second] : frame.inWorld).push_back(&drawn);
  }
}

bool IsBelow(const Object* object, const Object* root) {
  for (; object; object = object->Parent().Get())
    if (object == root) return true;
  return false;
}

glm::mat4 Facing(const View& view, const glm::mat4& matrix) {
  const glm::mat3 axes = glm::transpose(glm::mat3(view.toEye)) * glm::mat3(matrix);
  return {Vec4(axes[0], 0), Vec4(axes[1], 0), Vec4(axes[2], 0), matrix[3]};
}

Seen See(const Drawn& drawn, const View& view) {
  const glm::mat4 matrix = drawn.faces ? Facing(view, drawn.matrix) : drawn.matrix;
  static const uint32_t dissolves = Id("_ENABLEFULLGLOWDISSOLVE_ON"), fade = Id("_FullGlowDissolveFade");
  const bool coarse = drawn.coarse && view.PixelsHigh(drawn.bounds) < coarseBelow;
  const Vec3 middle = (drawn.bounds.min + drawn.bounds.max) / 2.0f;
  Seen seen{&drawn,
            (coarse ? drawn.coarse : drawn.shape).Get(),
            (view.toEye * Vec4(middle, 1)).z,
            glm::determinant(glm::mat3(matrix)) < 0,
            {}};
  Instance& instance = seen.instance;
  for (int row = 0; row < 3; ++row)
    (&instance.x)[row] = {matrix[0][row], matrix[1][row], matrix[2][row], matrix[3][row]};
  instance.tint = {drawn.tint.r, drawn.tint.g, drawn.tint.b, drawn.tint.a};
  const Material* material = drawn.material;
  const float pose = TheFrame().poses[&drawn - TheFrame().drawn.data()];
  const bool fades = material && material->IsOn(dissolves);
  instance.more = {pose, fades ? material->Get(fade) : 1, material && material->shader == "wind" ? 0.04f : 0, 0};
  return seen;
}

bool IsFlat(const Drawn& drawn) { return glm::determinant(glm::mat3(drawn.matrix)) == 0; }

std::vector<const Drawn*> Choose(const Camera& camera, const View& view) {
  std::vector<const Drawn*> chosen;
  for (const Drawn* drawn : TheFrame().inWorld) {
    if (drawn->object && !(camera.layers >> drawn->object->layer & 1)) continue;
    if (camera.only && !IsBelow(drawn->object, camera.only.Get())) continue;
    if (!IsFlat(*drawn) && view.Sees(drawn->bounds)) chosen.push_back(drawn);
  }
  return chosen;
}

// The depths of what is seen: sheets that lie close on each other need all the steps there are.
View Focus(const Camera& camera, const View& view, const std::vector<const Drawn*>& chosen) {
  float nearest = camera.farthest, farthest = camera.nearest;
  for (const Drawn* drawn : chosen) {
    const Vec3 half = (drawn->bounds.max - drawn->bounds.min) / 2.0f, middle = drawn->bounds.min + half;
    const Vec3 along(view.toEye[0][2], view.toEye[1][2], view.toEye[2][2]);
    const float depth = (view.toEye * Vec4(middle, 1)).z, reach = glm::dot(glm::abs(along), half) + 0.1f;
    nearest = std::min(nearest, depth - reach), farthest = std::max(farthest, depth + reach);
  }
  nearest = std::max(nearest, camera.nearest), farthest = std::min(farthest, camera.farthest);
  return nearest < farthest ? View::Of(camera, nearest, farthest) : view;
}

void DrawRuns(World& world, std::span<const Seen> seen, bool sides) {  // equal neighbours in one draw
  if (seen.empty()) return;
  std::vector<Instance> instances;
  for (const Seen& one : seen) instances.push_back(one.instance);
  glBindBuffer(GL_ARRAY_BUFFER, world.instances->name);
  glBufferData(GL_ARRAY_BUFFER, instances.size() * sizeof(Instance), instances.data(), GL_STREAM_DRAW);
  for (size_t start = 0, end; start < seen.size(); start = end) {
    for (end = start + 1;
         end < seen.size() && seen[end].shape == seen[start].shape && seen[end].mirrored == seen[start].mirrored;)
      ++end;
    const Shape& shape = *seen[start].shape;
    glBindVertexArray(Bring(shape).array->name);
    glBindBuffer(GL_ARRAY_BUFFER, world.instances->name);
    for (GLuint i = 0; i < 5; ++i)
      glVertexAttribPointer(5 + i, 4, GL_FLOAT, GL_FALSE, sizeof(Instance),
                            reinterpret_cast<void*>(start * sizeof(Instance) + i * sizeof(Vec4)));
    if (sides) glFrontFace(seen[start].mirrored ? GL_CCW : GL_CW);
    glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(shape.triangles.size()), GL_UNSIGNED_INT, nullptr,
                            static_cast<GLsizei>(end - start));
  }
}

void SetLight(World& world, uint32_t layers) {
  const WorldLook& look = TheWorldLook();
  auto color = [&](const char* name, Color color, float power) {
    glUniform3f(world.At(name), color.r * power, color.g * power, color.b * power);
  };
  Vec3 sun = FromAngles(look.light.sunTurn) * Vec3(0, 0, -1);
  Color shine = look.light.sun;
  float power = look.light.sunPower;
  for (auto& light : Object::All<Light>()) {
    if (!(light->layers & layers)) continue;
    sun = -light->object->Forward(), shine = shine * light->color, power *= light->power;
    break;
  }
  glUniform3fv(world.At("uSun"), 1, glm::value_ptr(sun));
  color("uSunColor", shine, power);
  color("uShade", look.light.shade, look.light.shadePower);
  color("uBounce", look.light.bounce, look.light.bouncePower);
  color("uRim", look.light.rim, 1);
  color("uInkColor", look.ink.color, 1);
  glUniform3f(world.At("uK"), look.light.edge[0], look.light.edge[1], look.light.rimPower);
}

// Three passes: solid; ink, grown and with the near sides left out; what is see-through, from back to front.
void Draw(std::vector<Seen> solid, const glm::mat4& toScreen, Vec3 toEye, uint32_t layers) {
  if (solid.empty()) return;
  std::vector<Seen> glass;
  std::copy_if(solid.begin(), solid.end(), std::back_inserter(glass), [](const Seen& one) { return one.shape->glass; });
  std::erase_if(solid, [](const Seen& one) { return one.shape->glass; });
  std::sort(solid.begin(), solid.end(), [](const Seen& a, const Seen& b) {  // equal ones together, the ground last
    const float reach = Bring(*a.shape).reach, other = Bring(*b.shape).reach;
    return std::tuple(reach, a.shape, a.mirrored) < std::tuple(other, b.shape, b.mirrored);
  });
  std::sort(glass.begin(), glass.end(),
            [](const Seen& a, const Seen& b) { return a.depth != b.depth ? a.depth > b.depth : a.drawn < b.drawn; });

  World& world = TheWorld();
  glUseProgram(world.program);
  SetLight(world, layers);
  glUniformMatrix4fv(world.At("uView"), 1, GL_FALSE, glm::value_ptr(toScreen));
  glUniform3fv(world.At("uEye"), 1, glm::value_ptr(toEye));
  glUniform1f(world.At("uTime"), static_cast<float>(Time::Now()));
  glUniform1i(world.At("uPoses"), 0);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, world.poses->name);

  glEnable(GL_DEPTH_TEST), glEnable(GL_CULL_FACE), glDisable(GL_BLEND), glDepthMask(GL_TRUE);
  glUniform1f(world.At("uInk"), 0);
  glCullFace(GL_BACK);
  DrawRuns(world, solid, true);
  std::erase_if(solid, [](const Seen& one) { return !Bring(*one.shape).hasInk; });
  glUniform1f(world.At("uInk"), 1);
  glCullFace(GL_FRONT);
  DrawRuns(world, solid, true);

  glUniform1f(world.At("uInk"), 0);
  glDisable(GL_CULL_FACE), glEnable(GL_BLEND), glDepthMask(GL_FALSE);
  glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  DrawRuns(world, glass, false);
  glDepthMask(GL_TRUE);
  glBindVertexArray(0);
}

// The look's line belongs to the map's camera: who looks from nearer by, for a small picture, needs a thinner one.
float InkBefore(const Camera& camera, const View& view, float depth) {
  const auto& look = TheWorldLook();
  if (!camera.target) return look.ink.width;
  const float high = camera.size != 0 ? camera.size : std::tan(glm::radians(camera.fov) / 2) * depth;
  const float usual = std::tan(glm::radians(look.camera.fov) / 2) * look.camera.distance / Ui::design.y;
  return look.ink.width * std::min(1.0f, high / view.pixels.y * Ui::Factor() / usual);
}

void DrawCamera(Camera& camera) {
  const Surface& surface = camera.target ? SurfaceOf(*camera.target) : TheScreen();
  surface.Begin();
  glDepthMask(GL_TRUE);
  const Color ground = camera.background;
  glClearColor(ground.r * ground.a, ground.g * ground.a, ground.b * ground.a, ground.a);
  glClear(GL_DEPTH_BUFFER_BIT | (camera.clear == Camera::Everything ? GL_COLOR_BUFFER_BIT : 0));
  const View wide = View::Of(camera);
  const auto chosen = Choose(camera, wide);
  const View view = Focus(camera, wide, chosen);
  std::vector<Seen> seen;
  for (const Drawn* drawn : chosen) {
    seen.push_back(See(*drawn, view));
    seen.back().instance.more.w = InkBefore(camera, view, seen.back().depth);
  }
  Draw(std::move(seen), view.toScreen, -camera.object->Forward(), camera.layers);
  if (!camera.only) PaintInWorld(camera, view);
  if (camera.target) surface.Resolve();
}

void DrawNow() {
  Gather(TheFrame());
  BringPoses(TheWorld(), TheFrame());

  TheScreen().Begin();
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
  auto cameras = Object::All<Camera>();
  auto place = [](const Ref<Camera>& camera) { return std::pair(!camera->target, camera->order); };
  for (size_t i = 1; i < cameras.size(); ++i)  // few, and equal ones keep their order
    for (size_t k = i; k > 0 && place(cameras[k]) < place(cameras[k - 1]); --k) std::swap(cameras[k], cameras[k - 1]);
  for (auto& camera : cameras) Quietly("Camera", [&] { DrawCamera(*camera); });
  TheScreen().Begin();
  Quietly("Screens", [] { PaintScreens(); });
  TheScreen().Resolve();
}

}

void DrawOnScreen(const Object& root, const glm::mat4& toScreen, Area within, float alpha) {
  auto found = TheFrame().onScreens.find(&root);
  if (found == TheFrame().onScreens.end() || within.size.x < 1 || within.size.y < 1) return;
  const auto& look = TheWorldLook();
  const Vec3 at = root.Pos();
  const Quat seenFromAbove = FromAngles({-look.camera.pitch, 0, 0});
  View view{.toScreen = toScreen, .pixels = Device::Screen()};
  view.toEye = glm::translate(glm::mat4(1), at) * glm::mat4_cast(seenFromAbove) * glm::translate(glm::mat4(1), -at);
  float deep = 1;
  std::vector<Seen> seen;
  for (const Drawn* drawn : found->second) {
    if (IsFlat(*drawn)) continue;
    deep = std::max({deep, glm::distance(drawn->bounds.min, at), glm::distance(drawn->bounds.max, at)});
    Seen& one = seen.emplace_back(See(*drawn, view));
    one.instance.tint.a *= alpha;
    one.instance.more.w = look.ink.width * glm::length(Vec3(root.Matrix()[1]));
  }
  view.toScreen[2][2] = 1 / deep, view.toScreen[3][2] = -at.z / deep;

  glEnable(GL_SCISSOR_TEST);
  const Vec2 low = glm::max(within.min, Vec2(0)), high = glm::min(within.Max(), Device::Screen());
  glScissor(int(low.x), int(low.y), std::max(0, int(high.x - low.x)), std::max(0, int(high.y - low.y)));
  glDepthMask(GL_TRUE);
  glClear(GL_DEPTH_BUFFER_BIT);
  if (alpha < 1) glEnable(GL_SAMPLE_ALPHA_TO_COVERAGE);
  Draw(std::move(seen), view.toScreen * view.toEye, Vec3(0, 0, -1) * glm::mat3(view.toEye), ~0u);
  glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
  glDisable(GL_SCISSOR_TEST);
}

void DrawFrame() {
  if (!Gpu::Ready()) return;
  DrawNow();
  Gpu::ShowInWindow(TheScreen().Framebuffer(), TheScreen().width, TheScreen().height);
}

std::string PictureOfFrame() {
  if (!Gpu::Ready()) throw Error("no graphics here");
  DrawNow();
  const Surface& screen = TheScreen();
  std::vector<uint8_t> rgba(size_t(screen.width) * screen.height * 4);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, screen.Framebuffer());
  glReadPixels(0, 0, screen.width, screen.height, GL_RGBA, GL_UNSIGNED_BYTE, rgba.data());
  for (size_t i = 3; i < rgba.size(); i += 4) rgba[i] = 255;
  return WritePng(screen.width, screen.height, rgba);
}

}
