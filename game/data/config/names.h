// Beginnings and ends of keys and of pictures' names, and of round gauges.
#pragma once

namespace ConfigManager {

inline constexpr const char *TAG = "TAG_", *THUMB_NAIL = "TH_", *LOG = "LOG_", *ICON = "ICON_",
                            *ICON_STATE = "ICON_STATE_", *ICON_SKILL = "ICON_SKILL_", *CATEGORY = "CATEGORY_",
                            *ABILITY = "ABILITY_", *STATE = "STATE_", *ACTIVE_TYPE = "ACTIVE_TYPE_",
                            *DESCRIPTION = "_D", *QUEST = "Q_", *ALARM = "_ALARM", *CONDITION = "C_",
                            *ILLUST_PATH = "Illust/ILLUST_";
inline constexpr float START_GAGE_FILL = 0.145f, END_GAGE_FILL = 0.855f;  // of a round gauge

}
