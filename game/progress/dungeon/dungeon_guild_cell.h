// One way into a guild's fight: its grounds, its boss, the next step of its story.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/account/db_struct.h"
#include "lib/ui/mui_item.h"

struct CharacterUI;
struct MapAssetData;

class DungeonGuildCell : public MUIItem {
 public:
  enum DUNGEON_TYPE : int { GUILD_PVP, GUILD_BOSS, GUILD_STORY } type = GUILD_PVP;
  std::string key;  // a map; the story finds its own
  Ref<Text> tf_title, tf_recommand, tf_state, tf_time, tf_lock;
  Ref<Object> rewardContainer, timeGO, LockGO, nobodyGO;
  Ref<CharacterUI> foe;
  float foeSize = 0, bossSize = 0;
  void Activated() override, Deactivated() override, OnRecycle() override;
  void OnClickCell();
  void RefreshLocale() override { Refresh(); }
  FIELDS(DungeonGuildCell, MUIItem, type, key, tf_title, tf_recommand, tf_state, tf_time, tf_lock, rewardContainer,
         timeGO, LockGO, nobodyGO, foe, foeSize, bossSize)
  METHODS(DungeonGuildCell, OnClickCell)

 private:
  NAMES(DUNGEON_TYPE, GUILD_PVP, GUILD_BOSS, GUILD_STORY)
  void SetUp(), Refresh(), ShowFoe(), FollowBoss(), ForgetBoss(), ShowBoss(), Tick();
  void OnBossTime(const std::string&, const int64_t& time), OnNoBossTime();
  Ptr<MapAssetData> _mapAssetData;
  bool _isLock = false, _isLast = false;
  int _nextStep = 1;
  Ptr<DBStruct<int64_t>> _bossTimeDBS;
  int64_t _targetTime = 0;  // when the boss is back
};
