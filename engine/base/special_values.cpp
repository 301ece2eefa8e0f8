// Values with a form of their own in JSON: vectors, colours, dates.
#include <boost/json.hpp>
#include <charconv>
#include <chrono>

#include "engine/base/type.h"

namespace M {

namespace json = boost::json;

// type.h declares these two with json::value only named, but Describe needs its size and
// constructors, so they are defined here where the class is complete. The table is never freed, so
// it stays valid while static objects are destroyed.
template <> const Type& TypeOf<json::value>() {
  static const Type& type = *new Type(Describe<json::value>());
  return type;
}
template <> const Type& TypeOf<Dict<std::string, json::value>>() {
  static const Type& type = *new Type(Describe<Dict<std::string, json::value>>());
  return type;
}

namespace {

// {"x":1,"y":2} or [1,2]; members that are missing read as 0.
template <size_t n>
void ReadNumbers(float (&numbers)[n], const char* names, const json::value& from, const char* what) {
  // Integers and fractions both convert to float. Text such as "1" or a null member throws,
  // quoting up to 60 bytes of the whole value instead of the one member.
  auto number = [&](const json::value& value) {
    if (!value.is_number()) throw Error(std::string("no ") + what + ": " + json::serialize(from).substr(0, 60));
    return value.to_number<float>();
  };
  // An array may be shorter than n: [1,2] for a Vec3 sets x and y and leaves z as the caller
  // preset it. A longer one falls through to the error, and null leaves the presets untouched.
  if (from.is_array() && from.get_array().size() <= n) {
    for (size_t i = 0; i < from.get_array().size(); ++i) numbers[i] = number(from.get_array()[i]);
  } else if (from.is_object()) {
    // Each key is a view of one letter inside names: for "xyz", i = 1 looks up "y". Members with
    // other names are ignored.
    for (size_t i = 0; i < n; ++i)
      if (auto* member = from.get_object().if_contains({names + i, 1})) numbers[i] = number(*member);
  } else if (!from.is_null()) {
    throw Error(std::string("no ") + what + ": " + json::serialize(from).substr(0, 60));
  }
}
template <size_t n> void WriteNumbers(const float (&numbers)[n], const char* names, json::value& to) {
  json::object object;
  for (size_t i = 0; i < n; ++i) ToJson(numbers[i], object[{names + i, 1}]);
  to = std::move(object);
}

}

// Read fills a local array first, so input that throws leaves the target as it was. Write indexes
// from[i], so the type's element order must match the letters in names.
#define M_NUMBERS(T, n, names, ...)                               \
  void SpecialOf<T>::Read(void* value, const json::value& from) { \
    float f[n] = {};                                              \
    ReadNumbers(f, names, from, #T);                              \
    *static_cast<T*>(value) = __VA_ARGS__;                        \
  }                                                               \
  void SpecialOf<T>::Write(const void* value, json::value& to) {  \
    const T& from = *static_cast<const T*>(value);                \
    float f[n];                                                   \
    for (int i = 0; i < n; ++i) f[i] = from[i];                   \
    WriteNumbers(f, names, to);                                   \
  }
M_NUMBERS(Vec2, 2, "xy", Vec2(f[0], f[1]))
M_NUMBERS(Vec3, 3, "xyz", Vec3(f[0], f[1], f[2]))
M_NUMBERS(Vec4, 4, "xyzw", Vec4(f[0], f[1], f[2], f[3]))

void SpecialOf<Quat>::Read(void* value, const json::value& from) {
  float f[4] = {};
  // The letters put w last while the constructor takes it first: [0,0,0,1] becomes Quat(1, 0, 0,
  // 0).
  ReadNumbers(f, "xyzw", from, "Quat");
  *static_cast<Quat*>(value) = Quat(f[3], f[0], f[1], f[2]);
}
void SpecialOf<Quat>::Write(const void* value, json::value& to) {
  const Quat& q = *static_cast<const Quat*>(value);
  WriteNumbers({q.x, q.y, q.z, q.w}, "xyzw", to);
}

void SpecialOf<Color>::Read(void* value, const json::value& from) {
  Color& color = *static_cast<Color*>(value);
  if (from.is_string()) {
    color = Color::Named(from.get_string());
    return;
  }
  // Alpha starts at 1, so [1,0,0] or {"r":1} is opaque red and null is opaque black.
  float f[4] = {0, 0, 0, 1};
  ReadNumbers(f, "rgba", from, "Color");
  color = {f[0], f[1], f[2], f[3]};
}
void SpecialOf<Color>::Write(const void* value, json::value& to) {
  const Color& color = *static_cast<const Color*>(value);
  WriteNumbers({color.r, color.g, color.b, color.a}, "rgba", to);
}

void SpecialOf<AnyJson>::Read(void* value, const json::value& from) {
  static_cast<AnyJson*>(value)->text = from.is_null() ? "" : json::serialize(from);
}
void SpecialOf<AnyJson>::Write(const void* value, json::value& to) {
  const std::string& text = static_cast<const AnyJson*>(value)->text;
  // Set first, since empty text is not parsed and must still leave null behind.
  to = nullptr;
  if (!text.empty()) FromText(to, text);
}
void SpecialOf<json::value>::Read(void* value, const json::value& from) { *static_cast<json::value*>(value) = from; }
void SpecialOf<json::value>::Write(const void* value, json::value& to) { to = *static_cast<const json::value*>(value); }

namespace {

using Ticks = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
constexpr int64_t second = Ticks::period::den;

struct Scanner {  // of a date's text
  std::string_view text;
  int Number(size_t digits) {
    int number = 0;
    auto [end, fault] = std::from_chars(text.data(), text.data() + std::min(digits, text.size()), number);
    // The requested characters must all be used up: for "1-01", Number(2) stops at the hyphen
    // after one and throws.
    if (fault != std::errc() || end != text.data() + digits) throw Error("no date: " + std::string(text));
    text.remove_prefix(digits);
    return number;
  }
  bool Take(char c) {
    if (!text.starts_with(c)) return false;
    text.remove_prefix(1);
    return true;
  }
};

int64_t ReadDate(std::string_view text) {  // 2024-01-01T00:00:00.5Z, +09:00 or no zone
  Scanner scan{text};
  const std::chrono::year year(scan.Number(4));
  // Separators are optional, so 20240101 reads like 2024-01-01.
  scan.Take('-');
  const std::chrono::month month(scan.Number(2));
  scan.Take('-');
  const std::chrono::year_month_day date(year, month, std::chrono::day(scan.Number(2)));
  if (!date.ok()) throw Error("no date: " + std::string(text));
  // Counts from 1970-01-01: 2024-01-01 is day 19723, which gives 1704067200 seconds.
  int64_t seconds = std::chrono::sys_days(date).time_since_epoch().count() * int64_t{86400}, fraction = 0;
  if (scan.Take('T') || scan.Take(' ')) {
    seconds += scan.Number(2) * 3600;
    if (scan.Take(':')) seconds += scan.Number(2) * 60;
    if (scan.Take(':')) seconds += scan.Number(2);
    // Each digit is worth a tenth of the one before: .5 adds 5 * 1000000 ticks. After seven digits
    // unit is 0, so further ones are consumed without effect.
    if (scan.Take('.'))
      for (int64_t unit = second / 10; !scan.text.empty() && scan.text[0] >= '0' && scan.text[0] <= '9'; unit /= 10)
        fraction += scan.Number(1) * unit;
  }
  // A zone east of UTC is ahead of it, so its offset is subtracted: 09:00+09:00 is midnight UTC.
  // The minutes may be left out, and text without a zone counts as UTC.
  const int east = scan.text.starts_with('+') ? 1 : scan.text.starts_with('-') ? -1 : 0;
  if (east) {
    scan.text.remove_prefix(1);
    seconds -= east * scan.Number(2) * 3600;
    scan.Take(':');
    if (!scan.text.empty()) seconds -= east * scan.Number(2) * 60;
  } else {
    scan.Take('Z');
  }
  if (!scan.text.empty()) throw Error("no date: " + std::string(text));
  return seconds * second + fraction;
}

std::string WriteDate(int64_t utc) {
  const std::chrono::sys_time<Ticks> moment{Ticks(utc)};
  // Rounds down, not towards zero, which keeps ofDay from going negative before 1970: -1 tick
  // becomes 1969-12-31T23:59:59.9999999Z.
  const auto day = std::chrono::floor<std::chrono::days>(moment);
  const std::chrono::year_month_day date(day);
  const int64_t ofDay = (moment - day).count(), fraction = ofDay % second;
  const int seconds = static_cast<int>(ofDay / second);
  char text[40], part[16] = "";
  // Padded to seven places because it counts ticks: 5000 ticks are .0005000.
  if (fraction) std::snprintf(part, sizeof part, ".%07d", static_cast<int>(fraction));
  std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d%sZ", int(date.year()), unsigned(date.month()),
                unsigned(date.day()), seconds / 3600, seconds / 60 % 60, seconds % 60, part);
  return text;
}

}

void SpecialOf<DateTime>::Read(void* value, const json::value& from) {
  int64_t& utc = static_cast<DateTime*>(value)->utc;
  if (from.is_null())
    utc = 0;
  else if (from.is_string())
    utc = ReadDate(from.get_string());
  else
    throw Error("no date: " + json::serialize(from).substr(0, 60));
}
void SpecialOf<DateTime>::Write(const void* value, json::value& to) {
  to = WriteDate(static_cast<const DateTime*>(value)->utc);
}

}
