// Whoever changes the world's numbers sees here what becomes of a player: `bench curve`.
#include "bench/curve.h"

#include <fmt/printf.h>

#include <ranges>

#include "game/data/sheets/asset_texts.h"
#include "tests/server/career.h"

namespace {

using server::Career;

// A key that the sheet lacks stays bare, so the table still names it.
std::string Named(const Career& career, const std::string& key) {
  const auto text = career.TheWorld().sheets.Find<LocalizationAssetData>(key);
  return key + (text ? ", " + text->en : "");
}

void TellHours(Career& career) {
  constexpr const char* line = "{:>5} {:>6} {:>6} {:>7} {:>8} {:>6} {:>7} {:>9}  {}\n";
  fmt::print(line, "hours", "level", "power", "gold", "earned", "falls", "wishes", "crystals", "next");
  for (const int hours : {1, 3, 7, 10}) {
    // One career plays on through all the rows, so the hours are running totals and must rise: 3
    // stands for minute 180.
    career.PlayUntil(hours * 60);
    fmt::print(line, hours, career.Level(), career.Power(), career.Have("GOLD"), career.earned, career.falls,
               career.wishes, career.Have("CASH"), Named(career, career.Next()));
    // Each row shows up as soon as it is played, even through a pipe.
    std::fflush(stdout);
  }
  fmt::print("\n");
  for (const int level : {10, 15, 20})
    if (const int* minute = career.levels.Find(level)) fmt::print("level {} after {} minutes\n", level, *minute);
}

void TellChapters(const Career& career) {
  constexpr size_t slowest = 5;
  // A multimap, because two chapters may take equally long; sorted with the longest first.
  std::multimap<int, std::string, std::greater<>> waits;
  int before = 0;
  // A wait is the distance to the chapter before: minutes 5, 12 and 30 give 5, 7 and 18. At the
  // end `before` holds 30, the total printed next.
  for (auto& chapter : career.chapters)
    waits.emplace(chapter.minute - std::exchange(before, chapter.minute), chapter.key);
  fmt::print("{} chapters in {} minutes; the longest:\n", waits.size(), before);
  for (auto& [minutes, key] : waits | std::views::take(slowest))
    fmt::print("  {:>3} {}\n", minutes, Named(career, key));
  fmt::print("bosses:\n");
  for (auto& chapter : career.chapters)
    if (!chapter.boss.empty())
      fmt::print("  {}: at try {}, with level {} and power {}\n", Named(career, chapter.boss), chapter.tries,
                 chapter.level, chapter.power);
}

}

void TellTheCurve(int luck) {
  M::LogTo([](auto, auto) {});
  Career career(static_cast<uint64_t>(luck));
  TellHours(career);
  // Comes second, since the playing is done in TellHours.
  TellChapters(career);
}
