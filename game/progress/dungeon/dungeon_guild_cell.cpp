/*
 * Fills one entry of the guild's fights from a map and starts the move there on a click.
 * Activation runs SetUp, which picks the map and the lock and then has Refresh write the texts,
 * rewards and foe. A boss cell also listens to a time in the database: its answers set
 * _targetTime, and a tick every second counts down to it. Refresh can run again by itself when the
 * language changes, so it draws from the stored fields alone.
 */
#include "game/progress/dungeon/dungeon_guild_cell.h"

#include "game/character/actors/character_ui.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/social/guild/guild_control.h"
#include "game/world/places/place_control.h"
#include "lib/account/firebase_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

void DungeonGuildCell::Activated() {
  MUIItem::Activated();
  SetUp();
}
// Stops the ticking but leaves the database listener, which ForgetBoss ends at the next SetUp or
// on recycling.
void DungeonGuildCell::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}
void DungeonGuildCell::OnRecycle() {
  ForgetBoss();
  MUIItem::OnRecycle();
}

void DungeonGuildCell::SetUp() {
  _isLast = false;
  ForgetBoss();
  if (type == GUILD_STORY) {
    const int most = GuildControl::GetStoryMax();
    _nextStep = GuildControl::GetStory() + 1;
    // With 10 as the highest step and 4 done, the cell offers 5. With 10 done it would be 11, so
    // it goes back to 10 and _isLast turns a click into a message.
    if (_isLast = most < _nextStep; _isLast) _nextStep = most;
    _mapAssetData = MapAssetData::GetDataWithoutError("GUILD_STORY_" + std::to_string(_nextStep));
  } else {
    _mapAssetData = MapAssetData::GetData(key);
  }
  const int openLevel = _mapAssetData ? _mapAssetData->openLevel : 0;
  _isLock = GuildControl::GetLevel() < openLevel;
  tf_lock->text = "LV." + NumberText(openLevel);
  Refresh();
  // Comes after Refresh, which would otherwise find the listener set and show a boss state before
  // the database has answered.
  if (type == GUILD_BOSS) FollowBoss();
}

void DungeonGuildCell::Refresh() {
  LockGO->SetActive(_isLock);
  timeGO->SetActive(false);
  // Refresh adds its reward cells anew, so without this they would double at a change of language.
  MUtilTransform::RecycleAllChildTransform(rewardContainer);
  if (!_mapAssetData) return;
  const MapAssetData& map = *_mapAssetData;
  const std::string name = MLocaleManager::Get(map.key);
  const bool isStory = map.type == PLACE_TYPE::GUILD_STORY;
  tf_title->text = isStory ? MLocaleManager::Get("MAP_GUILD_STORY") : name;
  tf_state->text = isStory ? name : "";
  tf_recommand->text = Format(MLocaleManager::Get("RECOMMAND_POWER"), map.recommend);
  for (auto& item : map.root)
    if (auto cell = MUIManager::Spawn<RewardItemUI>(rewardContainer)) cell->SetData(item, 0);
  ShowFoe();
  // The state text was just emptied above; this writes the boss's state back after a change of
  // language.
  if (_bossTimeDBS) ShowBoss();
}
void DungeonGuildCell::ShowFoe() {  // the first one there
  Ptr<MonsterAssetData> first;
  for (auto& [id, spot] : _mapAssetData->mapData.spotDataMap)
    if (!first) first = MonsterAssetData::GetDataWithoutError(spot.fix);
  // Without a monster in the map's spots, the foe gets an empty key and the sign for nobody takes
  // its place.
  nobodyGO->SetActive(!first);
  foe->SetData(CharacterUI::MONSTER, first ? first->key : "");
  foe->object->SetScale(Vec3(first && first->type == "BOSS" ? bossSize : foeSize));
}

void DungeonGuildCell::OnClickCell() {
  if (_isLock) return Toast("GUILD_LEVEL_LOCK");
  if (!_mapAssetData) return;
  if (type != GUILD_STORY) return PlaceControl::Move(_mapAssetData->key);
  if (_isLast) return Toast("GUILD_STORY_MAX");
  PlaceControl::Move(PLACE_TYPE::GUILD_STORY, _mapAssetData->key, _nextStep, true);
}

// ---------------------------------------------------------------- when the boss is back

void DungeonGuildCell::FollowBoss() {
  // Without a guild or a database there is nothing to follow, and the cell shows no boss state.
  if (GuildControl::MyGuildID().empty() || !FirebaseControl::run) return;
  _bossTimeDBS = Make<DBStruct<int64_t>>("boss/" + GuildControl::MyGuildID() + key + "_0", FirebaseControl::run);
  _bossTimeDBS->AddValueChangeListener({this, &DungeonGuildCell::OnBossTime}, {this, &DungeonGuildCell::OnNoBossTime});
  TimeControl::AddSecondChangeAction(this, {Lease<DungeonGuildCell>(this), &DungeonGuildCell::Tick});
}
void DungeonGuildCell::ForgetBoss() {
  // The member is empty before Dispose runs. The time goes back to 0, which lies in the past and
  // so means ready.
  if (auto before = std::exchange(_bossTimeDBS, nullptr)) before->Dispose();
  _targetTime = 0;
}
void DungeonGuildCell::OnBossTime(const std::string&, const int64_t& time) {
  _targetTime = time;
  ShowBoss();
}
// No entry counts as a boss that is ready.
void DungeonGuildCell::OnNoBossTime() {
  _targetTime = 0;
  ShowBoss();
}
void DungeonGuildCell::ShowBoss() {
  const bool isReady = _targetTime <= TimeControl::ServerUTCTime();
  timeGO->SetActive(!isReady);
  tf_state->text = MLocaleManager::Get(isReady ? "GUILD_BOSS_READY" : "GUILD_BOSS_DEAD");
  // Fills in the clock at once instead of leaving an old text until the next second.
  Tick();
}
void DungeonGuildCell::Tick() {  // what it says stays until the database tells otherwise
  const int64_t left = _targetTime - TimeControl::ServerUTCTime();
  if (left <= 0) return timeGO->SetActive(false);
  tf_time->text = MUtilTime::ToShortTimeString(left);
}
