/*
 * Shows a signed amount or time at a position, coloured as gain or loss; both public entries turn
 * their value into text and meet in the private Show.
 */
#include "game/battle/combat/apply_value_ui.h"

#include "game/data/config/colors.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/ui/mui_manager.h"

Lease<ApplyValueUI> ApplyValueUI::Show(float value, Vec3 position) {
  return Show(value >= 0, NumberText(value, "N0"), position);
}
Lease<ApplyValueUI> ApplyValueUI::ShowTime(int64_t value, Vec3 position) {
  // Formatted without its sign, which is put in front again for a loss.
  const std::string time = MUtilTime::ToShortestTimeString(std::abs(value));
  return Show(value >= 0, value < 0 ? "-" + time : time, position);
}
Lease<ApplyValueUI> ApplyValueUI::Show(bool isGain, const std::string& text, Vec3 position) {
  auto made = MUIManager::AddUI<ApplyValueUI>("Prefab/Common/ApplyValueUI");
  if (!made) return {};
  made->object->SetPos(position);
  // Only the plus is added here, so a loss must bring its own minus. Zero counts as a gain: "+0".
  made->tf_value->text = isGain ? "+" + text : text;
  made->valueBG->color = ConfigManager::COLOR_DIC[isGain ? "PLUS" : "MINUS"];
  return made;
}
