#include "game/data/sheets/sheets.h"

#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_texts.h"
#include "game/data/sheets/asset_world.h"

void MinoSkillAssetData::AfterLoad() {
  for (auto [key, skill] : dataDic)
    if (auto before = dataDic.Find(skill->prev)) before->after = key;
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
