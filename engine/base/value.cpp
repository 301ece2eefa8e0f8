/*
 * Turns quaternions into angles and back, keeps the entry tables behind the keyed collections,
 * writes numbers as text, logs, and draws random numbers. A collection and the loops over it share
 * one counted table, and nodes are counted by the tables that list them. A change therefore goes
 * through Changeable, which first gives the collection its own table if a loop still holds the old
 * one. Log and LogTo share one listener under a mutex.
 */
#include "engine/base/value.h"

#include <cxxabi.h>

#include <charconv>
#include <cmath>
#include <cstdio>
#include <ctime>
#include <glm/gtc/constants.hpp>
#include <mutex>
#include <random>

#include "engine/base/hold.h"

namespace M {

namespace {

struct Output {
  std::mutex lock;
  std::function<void(Level, std::string_view)> listener;
};
Output& TheOutput() {
  // Never destroyed, so destructors of other statics can still log at exit.
  static Output& output = *new Output;
  return output;
}

std::mt19937_64& Luck() {
  static std::mt19937_64 luck{std::random_device{}()};
  return luck;
}

std::string TextOfThrown() {
  try {
    // Rethrows the current exception to find its type; with none active this would terminate the
    // program.
    throw;
  } catch (const std::exception& error) { return error.what(); } catch (...) {
    const std::type_info* type = abi::__cxa_current_exception_type();
    return type ? type->name() : "unknown error";
  }
}

float Degrees(double radians) {
  double turned = std::fmod(glm::degrees(radians), 360.0);
  // -90 becomes 270. A tiny negative plus 360 can round to 360 itself, hence the check after
  // adding.
  if (turned < 0) turned += 360;
  return turned >= 360 || turned < 1e-5 ? 0 : static_cast<float>(turned);
}

}

Color operator*(Color one, Color other) { return {one.r * other.r, one.g * other.g, one.b * other.b, one.a * other.a}; }

Vec3 Angles(Quat q) {
  // The matrix of y · x · z; x is where the poles lie.
  double sinX = 2.0 * (double(q.w) * q.x - double(q.y) * q.z);
  // Also catches values that rounding pushed past 1, which asin below could not take.
  if (std::abs(sinX) > 0.999999) {  // straight up or down: only one turn about the upright axis is left
    double y = 2 * std::atan2(q.y, q.w);
    return {Degrees(std::copysign(glm::half_pi<double>(), sinX)), Degrees(y), 0};
  }
  double y =
      std::atan2(2.0 * (double(q.x) * q.z + double(q.w) * q.y), 1 - 2.0 * (double(q.x) * q.x + double(q.y) * q.y));
  double z =
      std::atan2(2.0 * (double(q.x) * q.y + double(q.w) * q.z), 1 - 2.0 * (double(q.x) * q.x + double(q.z) * q.z));
  return {Degrees(std::asin(sinX)), Degrees(y), Degrees(z)};
}

Quat FromAngles(Vec3 degrees) {
  Vec3 half = glm::radians(degrees) * 0.5f;
  Quat x(std::cos(half.x), std::sin(half.x), 0, 0), y(std::cos(half.y), 0, std::sin(half.y), 0),
      z(std::cos(half.z), 0, 0, std::sin(half.z));
  return y * x * z;
}

Quat Facing(Vec3 direction) {
  float flat = std::hypot(direction.x, direction.z);
  if (flat == 0 && direction.y == 0) return Quat(1, 0, 0, 0);
  // A positive turn about x tips z forward downwards, hence the minus: straight up gives -90.
  return FromAngles(
      {glm::degrees(std::atan2(-direction.y, flat)), glm::degrees(std::atan2(direction.x, direction.z)), 0});
}

void ThrowOutside(size_t index, size_t count) {
  // Signed, so an index that began as -1 is shown as -1.
  throw Error("position " + std::to_string(static_cast<int64_t>(index)) + " outside " + std::to_string(count));
}
struct Hashed {
  std::unordered_multimap<size_t, void*> things;
};
void KeyIndex::Drop() { delete all; }
void KeyIndex::Add(size_t hash, void* thing) {
  if (!all) all = new Hashed;
  all->things.emplace(hash, thing);
}
void KeyIndex::Remove(size_t hash, void* thing) {
  for (auto [at, end] = all->things.equal_range(hash); at != end; ++at)
    if (at->second == thing) return void(all->things.erase(at));
}
// Different keys may share a hash, so has compares the real keys. Needs an earlier Add, since all
// is not checked.
void* KeyIndex::Find(size_t hash, const void* key, bool (*has)(const void* thing, const void* key)) const {
  for (auto [at, end] = all->things.equal_range(hash); at != end; ++at)
    if (has(at->second, key)) return at->second;
  return nullptr;
}

void AnyEntries::Table::Release() {
  if (--holders) return;
  for (Node* node : nodes)
    if (--node->holders == 0) drop(node);
  delete this;
}
std::vector<AnyEntries::Node*>& AnyEntries::Changeable(Drop drop) {
  if (!table) table = new Table{drop};
  if (table->holders > 1) {
    auto* const copy = new Table{drop, table->nodes};
    // Both tables now list each node: with one loop running, nodes go from 1 holder to 2.
    for (Node* node : copy->nodes) ++node->holders;
    table->Release();
    table = copy;
  }
  return table->nodes;
}
void AnyEntries::Leave() {
  // Loops still holding this table then skip the entries they have not reached.
  for (Node* node : table->nodes) node->inside = false;
  table->Release();
}
void AnyEntries::Erase(Node* node) {
  // Kept in a local because the table may be replaced or gone by the time it is called.
  const Drop drop = table->drop;
  auto& nodes = Changeable(drop);
  nodes.erase(std::find(nodes.begin(), nodes.end(), node));
  node->inside = false;
  if (--node->holders == 0) drop(node);  // last: its end may look into this very collection
}
template class KeyedEntries<std::string, false>;
template class KeyedEntries<std::string, true>;
template class KeyedEntries<int, false>;
template class KeyedEntries<int, true>;

void ThrowNoKey() { throw Error("no such key"); }
Counted::~Counted() = default;
void ThrowEmpty() { throw Error("nothing is held"); }

namespace {

template <class T> std::string Shortest(T number) {
  // Fixed notation is long for extremes: 5e-324 takes 326 characters.
  char digits[400];
  auto end = std::to_chars(digits, digits + sizeof digits, number, std::chars_format::fixed).ptr;
  std::string text(digits, end);
  return text == "-0" ? "0" : text;
}

}

std::string NumberText(double number) { return Shortest(number); }
std::string NumberText(float number) { return Shortest(number); }

void Log(Level level, std::string_view text) {
  static constexpr const char* marks[] = {"", "warning: ", "error: "};
  Output& output = TheOutput();
  // Held while the listener runs, so a listener must not call Log or LogTo.
  std::lock_guard guard(output.lock);
  if (output.listener) return output.listener(level, text);
  timespec now;
  clock_gettime(CLOCK_REALTIME, &now);
  tm local;
  localtime_r(&now.tv_sec, &local);
  std::fprintf(stderr, "%d-%02d-%02d %02d:%02d:%02d.%03ld %s%.*s\n", local.tm_year + 1900, local.tm_mon + 1,
               local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec, now.tv_nsec / 1000000,
               marks[static_cast<int>(level)], static_cast<int>(text.size()), text.data());
}

void LogTo(std::function<void(Level, std::string_view)> listener) {
  std::lock_guard guard(TheOutput().lock);
  TheOutput().listener = std::move(listener);
}

void LogCaught(std::string_view where) { Log(Level::Error, "[" + std::string(where) + "] error : " + TextOfThrown()); }

int Random::Whole(int from, int below) {
  // The distribution includes its upper bound: 0 and 3 give 0, 1 or 2. An empty range gives from.
  return below <= from ? from : std::uniform_int_distribution<int>(from, below - 1)(Luck());
}
float Random::Real(float from, float to) {  // reckoned here: each standard library draws another share
  // The largest draws round up to 2^64 as floats, making the share exactly 1; the clamp below
  // prevents that.
  const float share = static_cast<float>(Luck()()) * 0x1p-64f;
  return from + (to - from) * std::min(share, std::nextafter(1.f, 0.f));
}
void Random::Seed(uint64_t seed) { Luck().seed(seed); }

}
