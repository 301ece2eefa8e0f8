// Texts for players: durations in their language, cleaned names, colours written as text.
#pragma once
#include <chrono>

#include "engine/base/value.h"

namespace M {

struct MUtilTime {                                            // durations in milliseconds
  static std::string (*Localize)(const std::string& key);     // set by the texts; else the keys show
  static std::string ToShortestTimeString(int64_t duration);  // 3d
  static std::string ToShortTimeString(int64_t duration);     // 3d 4h; below a minute the seconds alone
  static std::string ToShortTimeString(int64_t duration, std::string_view date, std::string_view hour,
                                       std::string_view minute, std::string_view sec);  // 3d4h
  using Span = std::chrono::milliseconds;
  static std::string ToShortTimeString(Span span) { return ToShortestTimeString(span.count()); }  // 3d
  static std::string ToShortTimeString(Span, std::string_view date, std::string_view hour, std::string_view minute,
                                       std::string_view sec);
  static std::string ToTimeString(int64_t duration);           // 3d 4h 0m 5s: from the largest unit it reaches
  static std::string ToElapseTime(int64_t timestamp);          // how long ago it was, by the server's clock
  static DateTime getDateTimeFromUnixMS(std::string_view ms);  // on the device's clock
  static bool Contains(DateTime time, DateTime start, DateTime end) { return start <= time && time <= end; }
  static float TickToSeconds(int64_t ticks) { return static_cast<float>(ticks / 10'000'000); }  // whole ones
};

struct MUtilString {
  static bool IsASCII(std::string_view text);
  // No blanks at the start, runs of them as one; then as much as fits in twice `maxUnicode`, where a character counts
  // one if it is plain ASCII, else two.
  static std::string ParseToName(std::string_view name, int maxUnicode, bool availableMultiSpace = false);
  static size_t LongestLetter(std::string_view text);  // in bytes, with all its accents
  // Combining marks don't count. They go with the character before them, but for those behind the last one.
  static std::string SubstringEx(std::string_view text, int startIndex, int length);
  static std::string OneLine(std::string_view text);  // blanks for line breaks and whatever steers a screen
  static std::string Folded(std::string_view text);   // for comparing without regard to large and small letters
  static bool ComesBefore(const std::string& text, const std::string& other);  // in every country's dictionary
  // To and from files and hosts that write "EUC-KR", "Shift_JIS", "UTF-16LE"… Error: no such encoding.
  static std::string ToEncodedByte(std::string_view text, const std::string& encoding);
  static std::string ToEncodedString(std::string_view bytes, const std::string& encoding);
};

struct MUtilColor {
  static Color ToColor(std::string_view hexString);  // RRGGBB or RRGGBBAA; else an Error
};

}
