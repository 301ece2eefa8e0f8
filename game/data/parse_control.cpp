/*
 * Fetches a text by its locale key and replaces the marks in it, line by line. ParseLine cuts out
 * the mark and ValueOf finds its value, from the effect values or from a function in ParseDic.
 * Init must have run before EVENT_TAG is known there.
 */
#include "game/data/parse_control.h"

#include "game/data/config/names.h"
#include "game/data/effects/effect_values.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/ui/mui_manager.h"

constinit Dict<std::string, std::string (*)()> ParseControl::ParseDic;
// Gives an empty list until the owner enters its own function, so it can be called at any time.
constinit List<std::string> (*ParseControl::GetCurrentEventTagList)() = [] { return List<std::string>(); };

namespace {

std::string ValueOf(const std::string& mark) {
  constexpr std::string_view effect = "${EFFECT:";
  if (mark.starts_with(effect)) {
    // Takes off the head and the closing brace: of the 16 characters in ${EFFECT:ATTACK}, 16 - 9 -
    // 1 = 6 remain, ATTACK.
    const std::string type = mark.substr(effect.size(), mark.size() - effect.size() - 1);
    return std::to_string(EffectValues::GetAppliedValueToInt(type));
  }
  auto* known = ParseControl::ParseDic.Find(mark);
  return known ? (*known)() : "";
}

std::string ParseLine(const std::string& line) {  // a mark reaches to the last brace of its line
  const size_t start = line.find("${"), end = line.rfind('}');
  // A line without a full mark stays as it is, and so does an empty ${}.
  if (start == line.npos || end == line.npos || end < start + 3) return line;
  return line.substr(0, start) + ValueOf(line.substr(start, end + 1 - start)) + line.substr(end + 1);
}

}

void ParseControl::Init() { ParseDic["${EVENT_TAG}"] = &EVENT_TAG; }
void ParseControl::Dispose() { ParseDic.clear(); }

std::string ParseControl::Parse(const std::string& localeKey) {
  const std::string text = MLocaleManager::Get(localeKey);
  std::string all;
  for (std::string_view line : Split(text, '\n')) all += ParseLine(std::string(line)) + '\n';
  // The loop ends each line with a break, which is one more than the text had.
  all.pop_back();
  return all;
}

void ParseControl::ShowHelp(const std::string& helpID) {
  if (!helpID.empty()) MUIManager::ShowAlert(MLocaleManager::Get("HELP"), Parse(helpID));
}

std::string ParseControl::EVENT_TAG() {
  std::string names;
  for (const std::string& tag : GetCurrentEventTagList()) names += "#" + MLocaleManager::Get(ConfigManager::TAG + tag);
  return names;
}
