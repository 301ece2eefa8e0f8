/*
 * Parses a weekly window from text, moves it to UTC and answers whether a moment lies in it and
 * when it starts and ends. Positions in the week are seconds since Monday 00:00, while days are
 * numbered from Sunday, so values pass through ComputeSeconds and CustomSecondsToDay on the way.
 * Moments are milliseconds since 1970, and an end before its start means that the window runs over
 * Monday 00:00.
 */
#include "lib/assets/weekday_period_data.h"

#include <fmt/format.h>

#include <boost/json.hpp>

#include "engine/app/app.h"
#include "lib/core/util/number_text.h"

namespace M {

namespace {

constexpr const char* days[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};
constexpr const char* wrongForm = "기간 문자열 형식이 올바르지 않습니다. 예상 형식: 'START_DAY HH:mm-END_DAY HH:mm'";
constexpr int64_t week = 7 * 86400;

bool SameWord(std::string_view a, std::string_view b) {
  // Setting bit 32 makes upper and lower case ASCII letters equal.
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return (x | 32) == (y | 32); });
}

int ReadDay(std::string_view word) {
  for (int day = 0; day < 7; ++day)
    if (SameWord(word, days[day])) return day;
  if (auto day = TryNumber<int>(word); day && *day >= 0 && *day < 7) return *day;
  throw Error("유효하지 않은 요일입니다: " + std::string(word));
}

int ReadTime(std::string_view word) {
  // 99 stands for no digit and pushes the sum out of range: "1x:00" gives 109 hours and is refused
  // below.
  auto digit = [&](int i) { return word[i] >= '0' && word[i] <= '9' ? word[i] - '0' : 99; };
  if (word.size() == 5 && word[2] == ':') {
    int hours = digit(0) * 10 + digit(1), minutes = digit(3) * 10 + digit(4);
    if (hours < 24 && minutes < 60) return hours * 3600 + minutes * 60;
  }
  throw Error("시간 형식이 올바르지 않습니다. 예상 형식: 'HH:mm'");
}

std::pair<std::string_view, std::string_view> TwoWords(std::string_view text) {
  List<std::string_view> words;
  // Several spaces in a row give empty words, which don't count.
  for (std::string_view word : Split(Trim(text), ' '))
    if (!word.empty()) words.push_back(word);
  if (words.size() != 2) throw Error(wrongForm);
  return {words[0], words[1]};
}

}

std::function<int64_t()> WeekdayPeriodData::Clock;

// The seconds of the week are worked out only here, so changing a day or time member later leaves
// them behind.
WeekdayPeriodData::WeekdayPeriodData(int startDay, int startTime, int endDay, int endTime)
    : StartDay(startDay),
      EndDay(endDay),
      StartTime(startTime),
      EndTime(endTime),
      StartSeconds(ComputeSeconds(startDay, startTime)),
      EndSeconds(ComputeSeconds(endDay, endTime)) {}

WeekdayPeriodData WeekdayPeriodData::Parse(std::string_view text) {
  text = Trim(text);
  if (text.empty()) throw Error("periodStr is empty");
  std::optional<int> offset;
  // The zone is cut off before the split at '-', because an offset such as @-5 has a minus of its
  // own.
  if (size_t at = text.rfind('@'); at != text.npos) {
    std::string_view zone = Trim(text.substr(at + 1));
    offset = TryNumber<int>(zone);
    if (!offset) throw Error("유효하지 않은 타임존 오프셋입니다: " + std::string(zone));
    text = Trim(text.substr(0, at));
  }
  auto ends = Split(text, '-');
  if (ends.size() != 2) throw Error(wrongForm);
  auto [startWord, startClock] = TwoWords(ends[0]);
  auto [endWord, endClock] = TwoWords(ends[1]);
  int startDay = ReadDay(startWord), endDay = ReadDay(endWord);
  WeekdayPeriodData period(startDay, ReadTime(startClock), endDay, ReadTime(endClock));
  if (!offset) return period;

  // Monday 03:00@9 is 10800 - 32400 = -21600, which Mod turns into 583200: day 6 from Monday, so
  // Sunday, at 18:00.
  int64_t start = Mod(period.StartSeconds - *offset * 3600ll, week),
          end = Mod(period.EndSeconds - *offset * 3600ll, week);
  return {CustomSecondsToDay(start), static_cast<int>(start % 86400), CustomSecondsToDay(end),
          static_cast<int>(end % 86400)};
}

std::string WeekdayPeriodData::ToString() const {
  // Written in UTC without an offset, so parsing it again gives the same window.
  return fmt::format("{} {:02}:{:02}-{} {:02}:{:02}", days[StartDay], StartTime / 3600, StartTime / 60 % 60,
                     days[EndDay], EndTime / 3600, EndTime / 60 % 60);
}

int64_t WeekdayPeriodData::Now() { return Clock ? Clock() : Time::Utc() / 10000; }

int64_t WeekdayPeriodData::GetCurrentMonday(int64_t now) {  // 1970 began on a Thursday
  // The first Monday came four days later. Mod keeps the remainder positive, so earlier moments
  // also go back to the Monday before them.
  constexpr int64_t monday = 4 * 86400'000ll;
  return now - Mod(now - monday, week * 1000);
}

bool WeekdayPeriodData::IsWithinPeriod() const { return IsWithinPeriod(Now()); }
bool WeekdayPeriodData::IsWithinPeriod(int64_t moment) const {
  int64_t seconds = (moment - GetCurrentMonday(moment)) / 1000;
  // Saturday 20:00 to Monday 04:00 is 504000 to 14400: inside from the first on, or before the
  // second. The end itself is outside, and equal ends make an empty window.
  if (EndSeconds < StartSeconds) return seconds >= StartSeconds || seconds < EndSeconds;
  return StartSeconds <= seconds && seconds < EndSeconds;
}

std::pair<int64_t, int64_t> WeekdayPeriodData::Window(int64_t now) const {
  constexpr int64_t weekMs = week * 1000;
  // Both ends are cut to whole minutes, then turned into milliseconds.
  int64_t monday = GetCurrentMonday(now), start = monday + StartSeconds / 60 * 60000,
          end = monday + EndSeconds / 60 * 60000;
  if (StartSeconds / 60 <= EndSeconds / 60)
    return now <= end ? std::pair(start, end) : std::pair(start + weekMs, end + weekMs);
  if (now < end) return {start - weekMs, end};  // the one that began last week still runs
  // For Saturday 20:00 to Monday 04:00, from Monday 04:00 on: it opens this Saturday and closes
  // next Monday.
  return {start, end + weekMs};
}

void SpecialOf<WeekdayPeriodData>::Read(void* value, const boost::json::value& from) {
  // The target is assigned only after parsing succeeds, so an error leaves it as it was.
  auto* text = from.if_string();
  if (!text) {
    throw Error(fmt::format("Unexpected token type {} when parsing WeekdayPeriodData.",
                            std::string_view(boost::json::to_string(from.kind()))));
  }
  *static_cast<WeekdayPeriodData*>(value) = WeekdayPeriodData::Parse(std::string_view(*text));
}
void SpecialOf<WeekdayPeriodData>::Write(const void* value, boost::json::value& to) {
  to = static_cast<const WeekdayPeriodData*>(value)->ToString();
}

}
