/*
 * Throws out flat flakes from objects, moves them each frame and hands them over for drawing. Play
 * settles the effect's row and starts its Swarm; StepParticles lets the flakes age and move, drops
 * the old and adds the new; ShowParticles makes one Drawn of each flake that still has a size. The
 * row is settled at the start, so later changes to a Particles take effect with the next Play.
 */
#include <cmath>
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <set>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/picture/models/look.h"
#include "engine/picture/models/shapes.h"
#include "engine/picture/particles.h"

namespace M {

namespace {

struct Flake {
  Vec3 pos{0}, speed{0};  // from the effect's object, or, in a trail, from the world's middle
  float age = 0, life = 1, spin = 0;
  Color color;
};

using Outline = std::vector<Vec2>;

// Goes round from the top, with a radius of 0.5. A star needs an even number of corners: eight
// give four points.
Outline Round(int corners, float inner = 0.5f) {  // a star, when every other corner lies further in
  Outline outline;
  for (int i = 0; i < corners; ++i) {
    const float angle = glm::two_pi<float>() * float(i) / float(corners), radius = i % 2 ? inner : 0.5f;
    outline.push_back(Vec2(std::sin(angle), std::cos(angle)) * radius);
  }
  return outline;
}

// Faces -z, in normal and hull alike, and glows in full.
void Fill(ShapeMaker& maker, Vec2 a, Vec2 b, Vec2 c) {
  for (Vec2 p : {a, b, c}) {
    Corner corner{.pos = Vec3(p, 0) + 0.0f, .glow = 127};
    corner.normal[2] = corner.hull[2] = -127;
    maker.Add(corner);
  }
}

Ptr<const Shape> Build(std::string_view look) {
  ShapeMaker maker;
  if (look == "ring") {
    // A band of two triangles per side, between the radii 0.5 and 0.42.
    const Outline outside = Round(24);
    constexpr float inner = 0.84f;
    for (size_t i = 0; i < outside.size(); ++i) {
      const Vec2 a = outside[i], b = outside[(i + 1) % outside.size()];
      Fill(maker, a, b, b * inner);
      Fill(maker, a, b * inner, a * inner);
    }
    return maker.Finish();
  }
  const Outline petal = {{0, 0.5f}, {0.26f, 0.16f}, {0.2f, -0.3f}, {0, -0.5f}, {-0.2f, -0.3f}, {-0.26f, 0.16f}};
  // A look of no known name becomes a disc of twelve corners. Each outline is filled as a fan
  // round its middle, so it must lie open to that point.
  const Outline outline = look == "star" ? Round(8, 0.14f) : look == "petal" ? petal : Round(12);
  for (size_t i = 0; i < outline.size(); ++i) Fill(maker, Vec2(0), outline[i], outline[(i + 1) % outline.size()]);
  return maker.Finish();
}

const Ptr<const Shape>& ShapeOf(const std::string& look) {
  static auto& shapes = *new std::unordered_map<std::string, Ptr<const Shape>>;
  auto& shape = shapes[look];
  if (!shape) shape = Build(look);
  return shape;
}

struct EffectRow {  // as the look writes it
  std::string look = "star", shape = "burst";
  List<Color> colors;
  List<float> size;
  int count = 8;
  float speed = 1, gravity = 0, life = 0.5f;
  bool loop = false, flat = false;
  FIELDS(EffectRow, look, shape, colors, size, count, speed, gravity, life, loop, flat)
};

// A member that the template or code has set wins over the row.
EffectRow Settled(const Particles& set) {
  static const auto& usual = *new EffectRow;
  static const auto& rows = *new auto(ReadRows<EffectRow>("particles"));
  const EffectRow* found = rows.Find(set.effect);
  if (!found && !set.effect.empty()) {
    static auto& told = *new std::set<std::string>;
    // The insert succeeds just once per name, so an effect that is played again and again is
    // logged one time.
    if (told.insert(set.effect).second) Log(Level::Error, "[Particles] no effect " + set.effect);
    // Without a loop and with no flakes, the swarm goes idle at its first step.
    return {.count = 0};
  }
  EffectRow row = found ? *found : usual;
  auto take = [](auto& value, const auto& set, const auto& usual) {
    // A member that equals the usual value counts as not set: 8 flakes asked for, where the row
    // says 20, give 20. The defaults of Particles therefore have to match those of EffectRow.
    if (!(set == usual)) value = set;
  };
  take(row.look, set.look, usual.look);
  take(row.shape, set.shape, usual.shape);
  take(row.colors, set.colors, usual.colors);
  take(row.size, set.size, usual.size);
  take(row.count, set.count, usual.count);
  take(row.speed, set.speed, usual.speed);
  take(row.gravity, set.gravity, usual.gravity);
  take(row.life, set.life, usual.life);
  take(row.loop, set.loop, usual.loop);
  take(row.flat, set.flat, usual.flat);
  // Next takes a remainder by the number of colours and Along needs at least one size, so neither
  // list may be empty. Life is a divisor and is kept above zero for the same reason.
  if (row.colors.empty()) row.colors = {Color()};
  if (row.size.empty()) row.size = {0.5f, 0};
  row.life = std::max(row.life, 0.02f);
  return row;
}

// The values are spread evenly over the share from 0 to 1: {0.5, 0} at 0.25 gives 0.375. At 1, or
// with a single value, both neighbours are the last one.
float Along(const List<float>& values, float share) {
  const float place = share * float(values.size() - 1);
  const size_t before = std::min(size_t(place), values.size() - 1), after = std::min(before + 1, values.size() - 1);
  return glm::mix(values[before], values[after], place - float(before));
}

// An even height and an even angle cover the sphere evenly; two even angles would crowd the poles.
Vec3 AnyDirection() {
  const float up = Random::Real(-1, 1), angle = Random::Real(0, glm::two_pi<float>()), flat = std::sqrt(1 - up * up);
  return {std::cos(angle) * flat, up, std::sin(angle) * flat};
}

}

struct Swarm : Counted {
  enum { Idle, Starting, Flowing } state = Idle;
  EffectRow row;
  List<Flake> flakes;
  float due = 0;    // parts of a flake that time has brought
  int started = 0;  // how many so far: they spread evenly round a ring

  // Flakes of an earlier play are kept and fly on, under the new row's gravity and sizes.
  void Start(const Particles& effect) {
    row = Settled(effect);
    state = Starting;
    due = 0;
    started = 0;
  }
  void Step(const Object& object, float seconds) {
    for (Flake& flake : flakes) {
      flake.age += seconds;
      flake.speed.y -= row.gravity * seconds;
      flake.pos += flake.speed * seconds;
    }
    std::erase_if(flakes, [](const Flake& flake) { return flake.age >= flake.life; });
    // An idle swarm still moves and drops its flakes above; it just gets no new ones.
    if (state == Idle) return;
    // A loop brings `count` flakes in each life: 8 in 0.5 seconds is 0.8 for a step of 0.05, and
    // the fraction waits for the next step. A burst gets its whole count at once and then goes
    // idle.
    due += row.loop ? float(row.count) * seconds / row.life : float(row.count);
    if (state == Starting && row.loop) due = std::max(due, 1.0f);  // something is seen at once
    state = row.loop ? Flowing : Idle;
    for (; due >= 1; --due) flakes.push_back(Next(object));
  }

 private:
  Flake Next(const Object& object) {
    Flake flake;
    flake.life = row.life * Random::Real(0.8f, 1);
    // Has to be read before the angle below counts `started` up, or the first colour would be
    // skipped.
    flake.color = row.colors[size_t(started) % row.colors.size()];
    // Half a step in: 8 flakes stand at 22.5°, 67.5° and so on.
    const float angle = glm::two_pi<float>() * (float(started++) + 0.5f) / float(std::max(row.count, 1));
    const Vec3 round(std::cos(angle), 0, std::sin(angle)), any = AnyDirection();
    if (row.shape == "ring") {
      flake.pos = row.count > 1 ? round : Vec3(0);
      flake.speed = round * row.speed;
    } else if (row.shape == "rising") {
      flake.pos = Vec3(any.x, 0.3f * any.y, any.z) * 0.9f;
      flake.speed = Vec3(any.x * 0.3f, Random::Real(0.7f, 1.2f), any.z * 0.3f) * row.speed;
    } else if (row.shape == "trail") {
      // A place in the world, so the flake stays behind when the object moves on. For the other
      // shapes ShowParticles adds the object's place in each frame.
      flake.pos = object.Pos() + any * 0.1f;
      flake.speed = any * row.speed;
    } else {
      flake.speed = any * (row.speed * Random::Real(0.6f, 1));
    }
    flake.spin = row.look == "petal" ? Random::Real(0, 360) : Random::Real(-15, 15);
    return flake;
  }
};

Swarm& Particles::It() {
  if (!swarm) swarm = Make<Swarm>();
  return *swarm;
}
void Particles::Play() { It().Start(*this); }
// No new flakes come, but those in the air live out their time, and Alive stays true until the
// last is gone. Deactivated drops them at once.
void Particles::Stop() { It().state = Swarm::Idle; }
bool Particles::Alive() const { return swarm && (swarm->state != Swarm::Idle || !swarm->flakes.empty()); }
void Particles::Activated() {
  if (plays) Play();
}
void Particles::Deactivated() { swarm = nullptr; }

void StepParticles() {
  for (auto& effect : Object::All<Particles>())
    if (effect->swarm) effect->swarm->Step(*effect->object, Time::Frame());
}

void ShowParticles(List<Drawn>& drawn) {
  static const glm::mat4 lying = glm::rotate(glm::mat4(1), glm::half_pi<float>(), Vec3(1, 0, 0));
  for (auto& effect : Object::All<Particles>()) {
    if (!effect->Alive()) continue;
    const Swarm& swarm = *effect->swarm;
    const Object& object = *effect->object;
    const auto& shape = ShapeOf(swarm.row.look);
    // The length of the object's upright axis stands for its size in all directions.
    const float scale = glm::length(Vec3(object.Matrix()[1]));
    const Vec3 middle = object.Pos();
    for (const Flake& flake : swarm.flakes) {
      // Step has removed flakes whose age reached their life, so the share stays below 1.
      const float size = Along(swarm.row.size, flake.age / flake.life) * scale;
      if (size <= 0) continue;
      const Vec3 pos = swarm.row.shape == "trail" ? flake.pos : middle + flake.pos * scale;
      const float spin = glm::radians(flake.spin + (swarm.row.look == "petal" ? flake.age * 240 : 0));
      Drawn& one = drawn.emplace_back();
      one.shape = shape;
      one.object = &object;
      one.tint = flake.color;
      one.faces = !swarm.row.flat;
      // Read from the right: sized, spun in its own plane, then laid on the ground if flat, so a
      // lying flake spins about the upright.
      one.matrix = glm::translate(glm::mat4(1), pos) * (one.faces ? glm::mat4(1) : lying) *
                   glm::rotate(glm::mat4(1), spin, Vec3(0, 0, 1)) * glm::scale(glm::mat4(1), Vec3(size));
      // The shapes reach 0.5 from their middle, so a box of `size` to each side holds them however
      // they are turned.
      one.bounds = {pos - size, pos + size};
    }
  }
}

}
