/*
 * Completes and combines sheet data and hands the sheets to the shared registry. RegisterSheets
 * passes the row types to Sheets::Fill. Once the rows of the mino skills are there, AfterLoad adds
 * the forward links that they lack. The merge functions add one set of skill levels to another,
 * and the overload for reward rows turns its rows into such a set first.
 */
#include "game/data/sheets/sheets.h"

#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_texts.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/condition_asset.h"
#include "game/data/sheets/key_value_asset.h"
#include "game/data/sheets/place_type.h"

// Rows only name their predecessor, so each one writes its own key into that predecessor's
// `after`. A row whose `prev` isn't in the sheet is skipped. If two rows share a `prev`, the one
// visited last stays.
void MinoSkillAssetData::AfterLoad() {
  for (auto [key, skill] : dataDic)
    if (auto before = dataDic.Find(skill->prev)) before->after = key;
}

bool EventResultSetAssetData::Leads(std::string_view to) const {
  return std::ranges::any_of(results, [=](auto& result) { return result.type == to; });
}

void MergeSkillMap(SkillLevels& into, const SkillLevels& added) {
  for (auto& [skill, level] : added) {
    // Only a skill that is already there is added up and capped, by the number of `frequency`
    // entries: 3 and 4 with five entries give 5. A new skill goes in as it is, and one without a
    // row gets the plain sum.
    int* known = into.Find(skill);
    const auto row = known ? SkillAssetData::GetData(skill) : nullptr;
    if (!known)
      into[skill] = level;
    else
      *known = row ? std::min(*known + level, static_cast<int>(row->frequency.size())) : *known + level;
  }
}
void MergeSkillMap(SkillLevels& into, const List<KeyValueData>& rows) {
  SkillLevels granted;  // of two rows for one skill the later one counts
  for (auto& row : rows)
    if (row.type == MinoSkillData::SET_SKILL) granted[row.sub] = row.value;
  // Rows of 2 and then 3 for one skill raise it by 3, not by 5.
  MergeSkillMap(into, granted);
}

namespace {

template <class... Rows> List<Sheet> SheetsOf() { return {Rows::TheSheet()...}; }

}

void RegisterSheets() {
  Sheets::Fill(
      SheetsOf<AvatarAssetData, BanWordAssetData, CaveAssetData, ClientConfigAssetData, DragonAssetData, EventAssetData,
               ExplorationAssetData, FileAssetData, GachaAssetData, IllustrationAssetData, ItemAssetData,
               LeagueAssetData, LeagueMissionAssetData, LevelAssetData, LocalizationAssetData, LootAssetData,
               MailAssetData, MapAssetData, MinoAssetData, MinoCustomAssetData, MinoSkillAssetData, MissionAssetData,
               MonsterAssetData, OddsAssetData, PeriodAssetData, PetAssetData, QuestAssetData, RecipeAssetData,
               RegionAssetData, SearchingEventAssetData, ShareConfigAssetData, ShopAssetData, SkillAssetData,
               StateAssetData, StructureAssetData, TalkAssetData, TraceAssetData, WeaponAssetData>());
}
