/*
 * Shows the level reached and what each stat has gained since the level before the popup's turn
 * came. Open fills the popup in two steps, first the stats from the level table, then the pages
 * that MenuPopup announces for the same span of levels.
 */
#include "game/hero/character_lvup_popup.h"

#include "game/data/info_data_control.h"
#include "game/data/sheets/asset_characters.h"
#include "game/items/info/ability_cells.h"
#include "game/ui/scenes/menu_popup.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

void CharacterLvupPopup::Open(int before, int level) {
  auto popup = MUIManager::ShowPopup<CharacterLvupPopup>();
  if (popup) {
    popup->SetData(before, level);
    popup->ShowNews(MenuPopup::Announce(before, level));
  }
}

void CharacterLvupPopup::SetData(int from, int level) {
  tf_level->text = std::to_string(level);
  hero->Cheer();
  // Lines of an earlier filling go back first, also when the new level has no row and no lines
  // follow.
  MUtilTransform::RecycleAllChildTransform(abilityContainer);
  const auto row = MinoAssetData::GetData(std::to_string(level));
  if (!row) return;
  // A missing old row counts as zero, so the full values of the new level appear as the gain.
  const auto before = MinoAssetData::GetDataWithoutError(std::to_string(from));
  const std::pair<const char*, int MinoAssetData::*> stats[] = {{"MAX_HP", &MinoAssetData::maxHP},
                                                                {"MAX_MP", &MinoAssetData::maxMP},
                                                                {"ATTACK", &MinoAssetData::attack},
                                                                {"ATTACK_MIN", &MinoAssetData::attackMin}};
  for (auto& [stat, value] : stats) {
    // The gain spans all levels between: 100 at the old level and 130 at the new one give 30, and
    // a stat that didn't grow gets no line.
    const int gain = (*row).*value - (before ? (*before).*value : 0);
    if (gain <= 0) continue;
    if (auto cell = MObjectPool::Spawn<AbilityCell>("Prefab/UI/CharacterLvupPopupCell", abilityContainer))
      cell->SetData(stat, static_cast<float>(gain));
  }
}

void CharacterLvupPopup::ShowNews(const std::string& pages) {
  tf_news->object->SetActive(!pages.empty());
  tf_news->text = Format(MLocaleManager::Get("MENU_NEWS"), pages);
}

void LevelUpUI::SetData(int level) {
  tf_title->text = MLocaleManager::Get("LEVEL_UP");
  tf_level->text = std::to_string(level);
}
