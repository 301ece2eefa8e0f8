/*
 * Draws a random look for a player and checks a chosen one, both against the number of rows the
 * sheet has for a part and gender.
 */
#include "server/players/looks.h"

#include "game/data/sheets/asset_characters.h"
#include "server/answer.h"
#include "server/clock.h"
#include "server/sheets.h"

namespace server {

namespace {

constexpr const char* parts[] = {"SKIN_COLOR", "HAIR", "EYEBROW", "BEARD", "HAIR_COLOR"};

// Rows without a sex count for both: three of those and two for "F" give a woman 5 choices, 0 to
// 4.
int Choices(const Sheets& sheets, std::string_view part, bool isFemale) {
  int count = 0;
  for (auto& row : sheets.All<MinoCustomAssetData>())
    count += row->type == part && (row->sex.empty() || row->sex == (isFemale ? "F" : "M"));
  return count;
}

}

Look DrawLook(Luck& luck, const Sheets& sheets) {  // brows and beards are for those who choose them
  const int gender = luck.Whole(2);
  Look look{{"GENDER", gender}};
  // A part with no rows is left out of the look.
  for (const char* part : {"SKIN_COLOR", "HAIR", "HAIR_COLOR"})
    if (const int choices = Choices(sheets, part, gender != 0)) look[part] = luck.Whole(choices);
  return look;
}

void CheckLook(const Look& look, const Sheets& sheets) {
  const int* gender = look.Find("GENDER");
  // Without a GENDER the look is judged as a man's.
  const bool isFemale = gender && *gender == 1;
  for (auto& [part, choice] : look) {
    const bool isPart = std::ranges::find(parts, part) != std::end(parts);
    // An unknown part has 0 choices, so whatever number comes with it is refused.
    const int choices = part == "GENDER" ? 2 : isPart ? Choices(sheets, part, isFemale) : 0;
    if (choice < 0 || choice >= choices) throw Refusal{"WRONG_ARGUMENT"};
  }
}

}
