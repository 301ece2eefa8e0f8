/*
 * Turns the shown canvases into lines of "owner/name: content" and compares two such lists.
 * LookAround makes the list, Lasting takes out of a line what differs from run to run, and Changes
 * tells what came and went. Neither of the others calls Lasting, so it is up to the caller to put
 * lines through it before comparing.
 */
#include "tests/play/look.h"

#include <algorithm>
#include <regex>
#include <set>

#include "engine/ui/draw.h"
#include "engine/ui/shown.h"
#include "lib/account/user_control.h"
#include "lib/ui/mui_item.h"

namespace M {

namespace {

std::string OwnerOf(Ref<Object> object) {
  for (; object; object = object->Parent())
    if (auto item = object->Get<MUIItem>(); item && item->IsRegistered()) return object->name;
  return {};
}

}

Look LookAround() {
  static const std::set<std::string> display{"GameMenuUI",       "GameActionUI", "LogMessageUI",
                                             "IndicatorUI",      "TopAlarmUI",   "JoystickUI",
                                             "DisappearAlertUI", "ExpGaugeUI",   "ActiveSkillUI"};
  Look look;
  for (auto& canvas : ShownCanvases())
    for (auto& node : canvas.nodes) {
      if (!node.object || !canvas.canvas || canvas.canvas->world || node.alpha < 0.5f) continue;
      const std::string owner = OwnerOf(node.object);
      if (display.contains(owner)) continue;
      const auto text = node.object->Get<Text>();
      const auto image = node.object->Get<Image>();
      const std::string shown = text ? text->text : image ? image->sprite : "";
      if (!shown.empty()) look.push_back(owner + "/" + node.object->name + ": " + shown);
    }
  return look;
}

std::string Lasting(std::string line) {
  static const std::regex times("[0-9]+[dhms]( [0-9]+[dhms])*|[0-9]+:[0-9]+(:[0-9]+)?|Guest[A-Z]{4}");
  const std::string& id = UserControl::userID();
  // The id goes before the times, which could otherwise eat a piece like "3d" out of it. An empty
  // id would be found at 0, hence the check. "1h 5m left" becomes "… left".
  if (const size_t at = line.find(id); !id.empty() && at != line.npos) line.replace(at, id.size(), "ID");
  return std::regex_replace(line, times, "…");
}

std::string Changes(const Look& before, const Look& now) {
  if (before == now) return {};
  std::string told;
  int lines = 0;
  // Counts are compared and not mere presence, so two equal lines shrinking to one are noticed.
  // Both calls share the count of lines: seven are told at most, the vanished ones first.
  const auto tell = [&](const char* mark, const Look& some, const Look& others) {
    for (auto& line : some)
      if (std::ranges::count(some, line) > std::ranges::count(others, line) && ++lines < 8)
        told += std::string(mark) + line + "\n";
  };
  tell("  - ", before, now);
  tell("  + ", now, before);
  if (!told.empty()) return told;
  // Nothing told means the same lines in the same numbers, so both lists are equally long and, not
  // being equal, differ at a place that exists in both.
  const auto [one, other] = std::ranges::mismatch(before, now);
  return "  in another order: " + *one + " where " + *other + " is now\n";
}

}
