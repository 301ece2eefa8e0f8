/*
 * Writes durations in words, cuts and cleans texts for display, sorts and converts them, and reads
 * colours. Durations go through Largest, which picks the biggest unit that fits, and Count, which
 * gives the amount of one unit. Text functions turn UTF-8 into ICU's UTF-16, work there and turn
 * the result back; those that must not split a visible letter go through EachLetter. ICU reports
 * faults by code, and the collation, conversion and letter-breaking helpers turn those into Error.
 */
#include "lib/core/util/text.h"

#include <unicode/brkiter.h>
#include <unicode/coll.h>
#include <unicode/uchar.h>
#include <unicode/ucnv.h>
#include <unicode/unistr.h>

#include <charconv>

#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"

namespace M {

// ---------------------------------------------------------------- durations

namespace {

struct Unit {
  int64_t ms;
  const char* key;
};
// The order matters: Largest walks down from the top, and Count takes the entry before a unit as
// the next bigger one.
constexpr Unit units[] = {
    {Calendar::DAY, "DAY"}, {Calendar::HOUR, "HOUR"}, {Calendar::MINUTE, "MINUTE"}, {Calendar::SECOND, "SECOND"}};
constexpr size_t last = std::size(units) - 1;

// Without a Localize function the key itself is shown, such as "5MINUTE".
std::string Word(const char* key) { return MUtilTime::Localize ? MUtilTime::Localize(key) : key; }
size_t Largest(int64_t duration) {
  size_t unit = 0;
  while (unit < last && duration < units[unit].ms) ++unit;
  return unit;
}
std::string Count(int64_t duration, size_t unit, size_t largest) {
  // The largest unit takes the whole duration, so days can pass any limit; a smaller one takes
  // only what the next bigger leaves. 25 hours: 1 day, then 25 % 24 = 1 hour.
  return std::to_string((unit == largest ? duration : duration % units[unit - 1].ms) / units[unit].ms);
}

}

std::string (*MUtilTime::Localize)(const std::string&) = nullptr;

std::string MUtilTime::ToShortestTimeString(int64_t duration) {
  const size_t unit = Largest(duration);
  return Count(duration, unit, unit) + Word(units[unit].key);
}
std::string MUtilTime::ToShortTimeString(int64_t duration) {
  const size_t unit = Largest(duration);
  const std::string text = ToShortestTimeString(duration);
  // The second unit shows even when it is zero: one hour gives "1HOUR 0MINUTE" without Localize.
  return unit == last ? text : text + " " + Count(duration, unit + 1, unit) + Word(units[unit + 1].key);
}
std::string MUtilTime::ToShortTimeString(int64_t duration, std::string_view date, std::string_view hour,
                                         std::string_view minute, std::string_view sec) {
  const std::string_view words[] = {date, hour, minute, sec};
  const size_t unit = Largest(duration);
  std::string text = Count(duration, unit, unit).append(words[unit]);
  if (unit < last) text.append(Count(duration, unit + 1, unit)).append(words[unit + 1]);
  return text;
}
// Shows only the largest unit, unlike the overload for a plain number: 90 minutes give 1 with the
// word for hours.
std::string MUtilTime::ToShortTimeString(Span span, std::string_view date, std::string_view hour,
                                         std::string_view minute, std::string_view sec) {
  const std::string_view words[] = {date, hour, minute, sec};
  const size_t unit = Largest(span.count());
  return Count(span.count(), unit, unit).append(words[unit]);
}
std::string MUtilTime::ToTimeString(int64_t duration) {
  const size_t largest = Largest(duration);
  std::string text;
  // Zeros in between are kept: 3601000 gives one hour, 0 minutes and 1 second.
  for (size_t unit = largest; unit <= last; ++unit)
    text += Count(duration, unit, largest) + Word(units[unit].key) + (unit < last ? " " : "");
  return text;
}
DateTime MUtilTime::getDateTimeFromUnixMS(std::string_view ms) {
  // Read as a double, so "1.7e12" is accepted too; a fraction of a millisecond is cut.
  return TimeControl::ToLocalDatetime(static_cast<int64_t>(ParseNumber<double>(ms)));
}
std::string MUtilTime::ToElapseTime(int64_t timestamp) {
  const int64_t since = TimeControl::ServerUTCTime() - timestamp;  // its clock may be a little ahead of ours
  return ToShortestTimeString(std::max<int64_t>(since, 0)) + Word("AGO");
}

// ---------------------------------------------------------------- texts

namespace {

bool IsMark(UChar32 c) { return U_GET_GC_MASK(c) & U_GC_M_MASK; }

std::string ToUtf8(const icu::UnicodeString& text) {
  std::string utf8;
  return text.toUTF8String(utf8);
}

// Blanks at the start always go. Otherwise a run shrinks to one space, or with keepRuns stays
// exactly as typed; one at the end remains.
icu::UnicodeString FoldBlanks(const icu::UnicodeString& text, bool keepRuns) {
  icu::UnicodeString folded;
  bool wasBlank = true;  // none at the start
  for (int32_t i = 0; i < text.length(); i = text.moveIndex32(i, 1)) {
    const UChar32 c = text.char32At(i);
    const bool isBlank = u_isUWhiteSpace(c);
    if (!isBlank || (keepRuns && !folded.isEmpty()))
      folded.append(c);
    else if (!wasBlank)
      folded.append(u' ');
    wasBlank = isBlank;
  }
  return folded;
}

// A letter is what a reader sees as one, such as a base with its accents. Offsets count UTF-16
// units, and cutting at `to` never splits a letter.
template <class F> void EachLetter(const icu::UnicodeString& text, F take) {  // from, to; false: enough
  UErrorCode fault = U_ZERO_ERROR;
  const std::unique_ptr<icu::BreakIterator> letters(
      icu::BreakIterator::createCharacterInstance(icu::Locale::getRoot(), fault));
  if (U_FAILURE(fault)) throw Error(std::string("no rules for characters: ") + u_errorName(fault));
  letters->setText(text);
  for (int32_t from = 0, to; (to = letters->next()) != icu::BreakIterator::DONE && take(from, to);) from = to;
}

}

bool MUtilString::IsASCII(std::string_view text) {
  return std::all_of(text.begin(), text.end(), [](unsigned char c) { return c < 0x80; });
}

// The limit is in widths: a plain ASCII letter takes 1, any other 2, and maxUnicode allows twice
// its number. With 2, "abé" fills all 4. Blanks are folded first, so dropped ones cost nothing.
std::string MUtilString::ParseToName(std::string_view name, int maxUnicode, bool availableMultiSpace) {
  icu::UnicodeString text =
      FoldBlanks(icu::UnicodeString::fromUTF8({name.data(), static_cast<int32_t>(name.size())}), availableMultiSpace);
  int32_t kept = 0, width = 0;
  EachLetter(text, [&](int32_t from, int32_t to) {
    bool isPlain = true;
    // A single unit outside ASCII makes the whole letter wide, so e with a separate accent costs
    // 2, not 3.
    for (int32_t i = from; i < to; ++i) isPlain &= text[i] < 0x80;
    const bool fits = (width += isPlain ? 1 : 2) <= 2 * maxUnicode;
    if (fits) kept = to;
    return fits;
  });
  text.truncate(kept);
  return ToUtf8(text);
}

size_t MUtilString::LongestLetter(std::string_view utf8) {
  const auto text = icu::UnicodeString::fromUTF8({utf8.data(), static_cast<int32_t>(utf8.size())});
  size_t longest = 0;
  EachLetter(text, [&](int32_t from, int32_t to) {
    // Measured in UTF-8 bytes, not in UTF-16 units: "aé" gives 2.
    longest = std::max(longest, ToUtf8(text.tempSubStringBetween(from, to)).size());
    return true;
  });
  return longest;
}

std::string MUtilString::SubstringEx(std::string_view utf8, int startIndex, int length) {
  const auto text = icu::UnicodeString::fromUTF8({utf8.data(), static_cast<int32_t>(utf8.size())});
  icu::UnicodeString part;
  int visible = 0;
  for (int32_t i = 0; i < text.length() && visible < startIndex + length; i = text.moveIndex32(i, 1)) {
    const UChar32 c = text.char32At(i);
    const int units = U16_LENGTH(c);  // one of a pair never stands alone
    // A pair counts as two and is left out unless it fits whole: from "a😀b" with start 0 and
    // length 2 only "a" remains.
    if (visible >= startIndex && visible + units <= startIndex + length) part.append(c);
    if (units > 1 || !IsMark(c)) visible += units;
  }
  return ToUtf8(part);
}

std::string MUtilString::OneLine(std::string_view text) {
  auto line = icu::UnicodeString::fromUTF8({text.data(), static_cast<int32_t>(text.size())});
  const auto steers = [](UChar32 c) {
    const bool turnsLetters = (c >= 0x202a && c <= 0x202e) || (c >= 0x2066 && c <= 0x2069);
    return turnsLetters || (U_GET_GC_MASK(c) & (U_GC_CC_MASK | U_GC_ZL_MASK | U_GC_ZP_MASK));
  };
  // Going unit by unit is enough, because no character replaced here needs a pair. Each becomes
  // one blank, so "\r\n" gives two and the length in units stays.
  for (int32_t i = 0; i < line.length(); ++i)
    if (steers(line[i])) line.setCharAt(i, u' ');
  return ToUtf8(line);
}

// For comparing without regard to case: "STRASSE" and "straße" both become "strasse".
std::string MUtilString::Folded(std::string_view text) {
  std::string folded;
  return icu::UnicodeString::fromUTF8({text.data(), static_cast<int32_t>(text.size())}).foldCase().toUTF8String(folded);
}

namespace {

void Check(UErrorCode fault, const std::string& what) {
  if (U_FAILURE(fault)) throw Error(what + ": " + u_errorName(fault));
}

// The collator lives as long as the program: ComesBefore holds it in a static and makes it only
// once.
const icu::Collator& MakeOrder() {
  UErrorCode fault = U_ZERO_ERROR;
  const icu::Collator* order = icu::Collator::createInstance(icu::Locale::getRoot(), fault);
  Check(fault, "the order of letters");
  return *order;
}

std::string Converted(std::string_view text, const std::string& from, const std::string& to) {
  UErrorCode fault = U_ZERO_ERROR;
  const int32_t length = static_cast<int32_t>(text.size());
  // The first call has no room and only measures, so an overflow is expected. It must be cleared,
  // since ICU functions do nothing when they are handed a failure; any other failure stays and is
  // thrown by Check.
  const int32_t size = ucnv_convert(to.c_str(), from.c_str(), nullptr, 0, text.data(), length, &fault);
  std::string converted(size, '\0');
  if (fault == U_BUFFER_OVERFLOW_ERROR) fault = U_ZERO_ERROR;
  if (size > 0) ucnv_convert(to.c_str(), from.c_str(), converted.data(), size, text.data(), length, &fault);
  Check(fault, "from " + from + " to " + to);
  return converted;
}

}

bool MUtilString::ComesBefore(const std::string& text, const std::string& other) {
  static const icu::Collator& order = MakeOrder();
  UErrorCode fault = U_ZERO_ERROR;
  // Equal names give false, as sorting requires.
  const bool isBefore = order.compareUTF8(text, other, fault) < 0;
  Check(fault, "which name comes first");
  return isBefore;
}

std::string MUtilString::ToEncodedByte(std::string_view text, const std::string& encoding) {
  return Converted(text, "UTF-8", encoding);
}
std::string MUtilString::ToEncodedString(std::string_view bytes, const std::string& encoding) {
  return Converted(bytes, encoding, "UTF-8");
}

Color MUtilColor::ToColor(std::string_view hexString) {
  if (hexString.size() != 6 && hexString.size() != 8) throw Error("[MUtilColor] ParseColor() invalid hexString length");
  // Alpha stays 1 when only six digits are given: "ff8000" gives 1, about 0.502, 0 and 1.
  float parts[4] = {0, 0, 0, 1};
  for (size_t i = 0; i < hexString.size() / 2; ++i) {
    uint8_t value = 0;
    const char* pair = hexString.data() + 2 * i;
    auto [end, fault] = std::from_chars(pair, pair + 2, value, 16);
    // from_chars stops at the first letter that is no hex digit, so "1g" would pass as 1 without
    // the test of `end`.
    if (fault != std::errc() || end != pair + 2) throw Error("no colour: " + std::string(hexString));
    parts[i] = static_cast<float>(value) / 255;
  }
  return {parts[0], parts[1], parts[2], parts[3]};
}

}
