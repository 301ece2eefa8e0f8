/*
 * Turns an effect into a readable line, its value after a plus sign as in "+5", and passes it to
 * the banner under a localized title.
 */
#include "game/companions/gains.h"

#include "game/items/info/ability_text.h"
#include "game/ui/notices/top_alarm_cell.h"
#include "lib/app/locale_manager.h"

void AnnounceGain(const std::string& titleKey, const KeyValueData& effect) {
  const AbilityLine gain = AbilityText::GetAbility(effect);
  TopAlarmCell::Regist(MLocaleManager::Get(titleKey), gain.description + " +" + gain.value);
}
