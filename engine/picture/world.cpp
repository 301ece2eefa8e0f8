/*
 * Draws what a camera has seen in instanced calls, with shapes, shaders, poses and instances kept
 * on the chip. Once a frame the poses of all things go into one float texture; then each view
 * sorts its things, uploads their instances in that order and draws neighbours that are alike
 * together. Positions in the sorted list are also positions in the instance buffer, so nothing may
 * be reordered between upload and drawing. Shapes and shaders are brought on first use, and what
 * belongs to an earlier generation of the chip is built again.
 */
#include "engine/picture/world.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>
#include <glm/gtc/type_ptr.hpp>

#include "engine/app/app.h"
#include "engine/picture/gpu.h"
#include "engine/picture/models/look.h"
#include "engine/picture/world_shader.h"

namespace M {

namespace {

// Three texels make a joint, and a row holds whole joints. The vertex shader's Texel has the same
// 1020 written out: change both together.
constexpr int texelsWide = 1020;  // 340 joints a row

class Shader {
 public:
  explicit Shader(uint8_t kind) {
    std::string head = "#version 300 es\n";
    for (auto [flag, name] : {std::pair(Seen::Ink, "INK"),
                              {Seen::Fades, "FADES"},
                              {Seen::Wind, "WIND"},
                              {Seen::Lamps, "LAMPS"},
                              {Seen::Glass, "GLASS"}})
      if (kind & flag) head += std::string("#define ") + name + "\n";
    program = Gpu::Program("world", head + worldVertex, head + worldFragment);
  }
  void Use() const { glUseProgram(program); }
  void Set(const char* name, float value) { glUniform1f(At(name), value); }
  void Set(const char* name, int value) { glUniform1i(At(name), value); }
  void Set(const char* name, Vec3 value) { glUniform3fv(At(name), 1, glm::value_ptr(value)); }
  void Set(const char* name, const glm::mat4& value) {
    glUniformMatrix4fv(At(name), 1, GL_FALSE, glm::value_ptr(value));
  }
  void Set(const char* name, std::span<const Vec4> list) {
    // An empty list leaves the old values in place. The shader doesn't read them, because its
    // loops run only to the counts that are set beside the lists.
    if (!list.empty()) glUniform4fv(At(name), static_cast<GLsizei>(list.size()), glm::value_ptr(list[0]));
  }

 private:
  GLint At(const char* name) {
    // Each name is looked up once for a program. One that this variant lacks gives -1, which is
    // remembered too and which glUniform ignores, so callers may set the same uniforms for every
    // variant.
    auto [found, isNew] = places.try_emplace(name, 0);
    if (isNew) found->second = glGetUniformLocation(program, name);
    return found->second;
  }
  GLuint program = 0;
  std::map<std::string, GLint, std::less<>> places;
};

struct ShapeOnChip : Counted {
  Ptr<OnChip> corners = NewBuffer(), triangles = NewBuffer(), array = NewVertexArray();
  bool hasInk = false;
  float reach = 0;
};

struct Chip {  // what the passes share
  int generation = 0;
  Ptr<OnChip> poses, instances;
  // One for each combination of the five switches in Seen::Kind, with the kind itself as index: 2
  // to the 5th is 32.
  std::array<std::unique_ptr<Shader>, 32> shaders;
  size_t warm = 0;
  std::vector<Vec4> texels;  // filled anew each time: they keep their room
  std::vector<Seen::Instance> run;
};

Chip& TheChip() {
  static Chip& chip = *new Chip;
  if (chip.generation == Gpu::Generation()) return chip;
  // Names of an earlier generation mean nothing now, so shaders, buffers and the progress of
  // warming up are all dropped at once.
  chip = {};
  chip.generation = Gpu::Generation();
  chip.poses = NewTexture();
  chip.instances = NewBuffer();
  return chip;
}

void BringTriangles(const Shape& shape) {
  std::vector<uint32_t> triangles(shape.triangles);
  // What was built last lies on top. Drawn first, it hides the rest before that costs anything.
  if (!shape.glass)
    for (size_t i = 0, k = triangles.size(); i + 3 < k; i += 3) {
      // Swaps whole triangles from both ends towards the middle: 0 1 2 becomes 2 1 0. The corners
      // within a triangle keep their order, or it would face the other way.
      k -= 3;
      std::swap_ranges(triangles.begin() + i, triangles.begin() + i + 3, triangles.begin() + k);
    }
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, triangles.size() * 4, triangles.data(), GL_STATIC_DRAW);
}

const ShapeOnChip& Bring(const Shape& shape) {
  // What is on the chip is taken as it is while its array lives; corners or triangles changed
  // after the first upload don't arrive there.
  if (auto* there = static_cast<ShapeOnChip*>(shape.chip.Get()); there && there->array->Lives()) return *there;
  auto chip = Make<ShapeOnChip>();
  glBindVertexArray(chip->array->name);
  glBindBuffer(GL_ARRAY_BUFFER, chip->corners->name);
  glBufferData(GL_ARRAY_BUFFER, shape.corners.size() * sizeof(Corner), shape.corners.data(), GL_STATIC_DRAW);
  auto part = [](GLuint location, int count, GLenum type, size_t offset) {
    glEnableVertexAttribArray(location);
    // Bytes are normalized and floats are not: signed ones reach the shader as -1 to 1, unsigned
    // ones as 0 to 1.
    glVertexAttribPointer(location, count, type, type != GL_FLOAT, sizeof(Corner), reinterpret_cast<void*>(offset));
  };
  part(0, 3, GL_FLOAT, offsetof(Corner, pos));
  part(1, 4, GL_BYTE, offsetof(Corner, normal));
  part(2, 4, GL_BYTE, offsetof(Corner, hull));
  part(3, 4, GL_UNSIGNED_BYTE, offsetof(Corner, color));
  part(10, 2, GL_UNSIGNED_BYTE, offsetof(Corner, uv));
  glEnableVertexAttribArray(4);
  // The joint is an index and the shader reads it as uint, so it needs the call that keeps
  // integers.
  glVertexAttribIPointer(4, 1, GL_UNSIGNED_BYTE, sizeof(Corner), reinterpret_cast<void*>(offsetof(Corner, joint)));
  // These advance once an instance instead of once a corner. Where they point is set before each
  // draw, in DrawRuns.
  for (GLuint location : {5, 6, 7, 8, 9, 11}) {
    glEnableVertexAttribArray(location);
    glVertexAttribDivisor(location, 1);
  }
  // The array remembers this binding, so it must still be bound here.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, chip->triangles->name);
  BringTriangles(shape);
  chip->hasInk = std::any_of(shape.corners.begin(), shape.corners.end(), [](auto& corner) { return corner.ink; });
  chip->reach = glm::distance(shape.bounds.min, shape.bounds.max);
  shape.chip = chip;
  return *chip;
}

Vec3 Shine(Color color, float power) { return Vec3(color.r, color.g, color.b) * power; }

void SetLight(Shader& shader, uint32_t layers) {
  const auto& look = TheWorldLook().light;
  Vec3 sun = FromAngles(look.sunTurn) * Vec3(0, 0, -1);
  Color color = look.sun;
  float power = look.sunPower;
  for (auto& light : Object::All<Light>()) {
    // The first light that shares a layer with the view counts, and no other. It gives the
    // direction and multiplies the look's color and power: 2 in the look and 0.5 in the light make
    // 1.
    if (!(light->layers & layers)) continue;
    sun = -light->object->Forward();
    color = color * light->color;
    power *= light->power;
    break;
  }
  shader.Set("uSun", sun);
  shader.Set("uSunColor", Shine(color, power));
  shader.Set("uShade", Shine(look.shade, look.shadePower));
  shader.Set("uBounce", Shine(look.bounce, look.bouncePower));
  shader.Set("uRim", Shine(look.rim, 1));
  shader.Set("uInkColor", Shine(TheWorldLook().ink.color, 1));
  shader.Set("uK", Vec3(look.edge[0], look.edge[1], look.rimPower));
}

std::span<const Vec4> ListOf(const Material& material, const char* name, size_t count) {
  const auto* list = material.Find(Id(name));
  return list ? std::span(*list).first(std::min(list->size(), count)) : std::span<const Vec4>();
}

void SetWind(Shader& shader) {  // what pushes plants and presses them down
  static const auto& material = *new Ptr<Material>(Material::Named("ObjectMaterialWindMass"));
  shader.Set("uTime", static_cast<float>(Time::Now()));
  // Without the material the counts stay at zero, where linking put them, and only the swaying by
  // time is left.
  if (!material) return;
  const auto count = [](const char* name) { return static_cast<size_t>(std::max(0.f, material->Get(Id(name)))); };
  // The limits 8 and 16 are the lengths of the shader's arrays. A negative count has become 0
  // before the cast.
  const auto pushes = ListOf(*material, "_Explosion", std::min<size_t>(count("_ExplosionCount"), 8));
  const auto masses = ListOf(*material, "_Mass", std::min<size_t>(count("_MassCount"), 16));
  const auto strong = ListOf(*material, "_ExplosionIntensity", pushes.size());
  shader.Set("uPush", pushes);
  shader.Set("uMass", masses);
  // A push needs its strength as well: five places with three strengths make three pushes.
  shader.Set("uPushes", static_cast<int>(std::min(pushes.size(), strong.size())));
  shader.Set("uMasses", static_cast<int>(masses.size()));
  for (size_t i = 0; i < strong.size(); ++i) shader.Set(("uPushed[" + std::to_string(i) + "]").c_str(), strong[i].x);
}

const Material& ForAll() {  // sees only what was set for all
  static const Material& material = *new Material;
  return material;
}
int LampCount() { return std::clamp(static_cast<int>(ForAll().Get(Id("VERTEXTLIGHT_COUNT"))), 0, 4); }

void Use(uint8_t kind, const Sight& sight) {
  auto& place = TheChip().shaders[kind];
  if (!place) place = std::make_unique<Shader>(kind);
  Shader& shader = *place;
  // Must come first, since glUniform writes to the program in use.
  shader.Use();
  shader.Set("uView", sight.toScreen);
  shader.Set("uEye", sight.toEye);
  shader.Set("uPoses", 0);
  SetLight(shader, sight.layers);
  if (kind & Seen::Wind) SetWind(shader);
  if (!(kind & Seen::Lamps)) return;
  shader.Set("uLamps", LampCount());
  shader.Set("uLampAt", ListOf(ForAll(), "VERTEXTLIGHT_POSITION", 4));
  shader.Set("uLampColor", ListOf(ForAll(), "VERTEXTLIGHT_COLOR", 4));
}

void BringInstances(std::span<const Seen> seen) {
  auto& instances = TheChip().run;
  instances.clear();
  for (const Seen& one : seen) instances.push_back(one.instance);
  glBindBuffer(GL_ARRAY_BUFFER, TheChip().instances->name);
  glBufferData(GL_ARRAY_BUFFER, instances.size() * sizeof(instances[0]), instances.data(), GL_STREAM_DRAW);
}

// Of what was brought, those from `start` until `last`: equal neighbours in one draw.
void DrawRuns(std::span<const Seen> seen, size_t start, size_t last, uint8_t pass, const Sight& sight) {
  auto key = [](const Seen& one) { return std::tuple(one.shape, one.mirrored, one.kind); };
  // No kind is -1, so the first run that is drawn always sets up its shader.
  int used = -1;
  for (size_t end; start < last; start = end) {
    for (end = start + 1; end < last && key(seen[end]) == key(seen[start]);) ++end;
    if (pass == Seen::Ink && !Bring(*seen[start].shape).hasInk) continue;
    const uint8_t kind = seen[start].kind | pass;
    if (used != kind) Use(kind, sight);
    used = kind;
    const Shape& shape = *seen[start].shape;
    glBindVertexArray(Bring(shape).array->name);
    // Bring may have bound a shape's corners, and the pointers below take whatever buffer is
    // bound. They begin at `start` because OpenGL ES 3.0 can't be told a first instance.
    glBindBuffer(GL_ARRAY_BUFFER, TheChip().instances->name);
    for (GLuint i = 0; i < 5; ++i)
      glVertexAttribPointer(5 + i, 4, GL_FLOAT, GL_FALSE, sizeof(Seen::Instance),
                            reinterpret_cast<void*>(start * sizeof(Seen::Instance) + i * sizeof(Vec4)));
    glVertexAttribPointer(11, 1, GL_FLOAT, GL_FALSE, sizeof(Seen::Instance),
                          reinterpret_cast<void*>(start * sizeof(Seen::Instance) + offsetof(Seen::Instance, upright)));
    // Mirroring turns the winding round; without this, culling would take the wrong sides.
    glFrontFace(seen[start].mirrored ? GL_CCW : GL_CW);
    glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(shape.triangles.size()), GL_UNSIGNED_INT, nullptr,
                            static_cast<GLsizei>(end - start));
  }
}

bool IsFaint(const Seen& one) { return one.instance.tint.w < 1; }

// What is faint covers a share of each pixel's samples, always the same ones: only its outside shows, and what is
// behind.
void DrawSolid(std::span<const Seen> solid, uint8_t pass, const Sight& sight) {
  // Relies on Draw's sorting, which puts everything faint behind everything full.
  const size_t faint = std::partition_point(solid.begin(), solid.end(), std::not_fn(IsFaint)) - solid.begin();
  DrawRuns(solid, 0, faint, pass, sight);
  if (faint == solid.size()) return;
  glEnable(GL_SAMPLE_ALPHA_TO_COVERAGE);
  DrawRuns(solid, faint, solid.size(), pass, sight);
  glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
}

}

void World::BringPoses(const List<Drawn>& frame, std::vector<float>& firsts) {
  auto& texels = TheChip().texels;
  texels.clear();
  firsts.clear();
  for (const Drawn& drawn : frame) {
    // Counted in texels, not joints: after a first thing with two joints the next begins at 6. The
    // shader takes -1 as having no pose.
    firsts.push_back(drawn.pose.empty() ? -1 : static_cast<float>(texels.size()));
    for (const JointPlace& place : drawn.pose)
      for (int row = 0; row < 3; ++row) texels.push_back(place[row]);
  }
  // Rounded up to full rows, since the upload reads whole rows: 1021 texels need two. With no
  // poses at all there is still one row.
  const int rows = std::max<int>(1, (static_cast<int>(texels.size()) + texelsWide - 1) / texelsWide);
  texels.resize(size_t(rows) * texelsWide);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, TheChip().poses->name);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, texelsWide, rows, 0, GL_RGBA, GL_FLOAT, texels.data());
  // Float textures of this kind can't be filtered in OpenGL ES 3.0, and there are no mipmaps,
  // which the default filter would ask for.
  for (auto side : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, side, GL_NEAREST);
}

void World::WarmUp() {
  constexpr uint8_t kinds[] = {0,
                               Seen::Ink,
                               Seen::Glass,
                               Seen::Wind,
                               Seen::Fades,
                               Seen::Fades | Seen::Ink,
                               Seen::Lamps,
                               Seen::Lamps | Seen::Wind,
                               Seen::Lamps | Seen::Fades};
  if (TheChip().warm == std::size(kinds)) return;
  static const auto& dot = *new Ptr<Shape>([] {
    auto shape = Make<Shape>();
    shape->corners.resize(3);
    shape->triangles = {0, 1, 2};
    return shape;
  }());
  const Seen seen{.shape = dot.Get(), .kind = kinds[TheChip().warm++]};  // a matrix of zeros: nothing is seen
  BringInstances({&seen, 1});
  // The switches come in the dot's own kind and the pass is 0, so DrawRuns doesn't ask whether the
  // dot has ink before it draws.
  DrawRuns({&seen, 1}, 0, 1, 0, {});
}

// Three passes: solid; ink, grown and with the near sides left out; what is see-through, from back to front.
void World::Draw(std::vector<Seen>& seen, const Sight& sight) {
  const auto behind =
      std::partition(seen.begin(), seen.end(), [](const Seen& one) { return !(one.kind & Seen::Glass); });
  const std::span<Seen> solid(seen.begin(), behind), glass(behind, seen.end());
  // Comparing already uploads shapes, through Bring. Faintness must stay the first key for
  // DrawSolid; shape, kind and mirroring keep equal things adjacent, so that they share a draw.
  std::sort(solid.begin(), solid.end(), [](const Seen& a, const Seen& b) {  // equal ones together, the ground last
    const float reach = Bring(*a.shape).reach, other = Bring(*b.shape).reach;
    return std::tuple(IsFaint(a), reach, a.shape, a.kind, a.mirrored) <
           std::tuple(IsFaint(b), other, b.shape, b.kind, b.mirrored);
  });
  std::sort(glass.begin(), glass.end(),
            [](const Seen& a, const Seen& b) { return a.depth != b.depth ? a.depth > b.depth : a.drawn < b.drawn; });
  const uint8_t lamps = LampCount() > 0 ? Seen::Lamps : 0;
  // After both sorts, and for solid and glass together: each later draw finds its instances by
  // their place in `seen`.
  BringInstances(seen);

  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, TheChip().poses->name);
  glEnable(GL_DEPTH_TEST);
  glEnable(GL_CULL_FACE);
  glDisable(GL_BLEND);
  glDepthMask(GL_TRUE);
  glCullFace(GL_BACK);
  DrawSolid(solid, lamps, sight);
  glCullFace(GL_FRONT);
  DrawSolid(solid, Seen::Ink, sight);

  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  // Glass is still hidden by solid things but doesn't hide other glass.
  glDepthMask(GL_FALSE);
  // The shader has multiplied color with alpha already. Where it writes alpha 0, color is purely
  // added, as light.
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  DrawRuns(seen, solid.size(), seen.size(), 0, sight);
  // Clearing depth obeys this mask too, so it can't stay off.
  glDepthMask(GL_TRUE);
  // Otherwise a later binding of an index buffer would end up in the last shape's array.
  glBindVertexArray(0);
}

}
