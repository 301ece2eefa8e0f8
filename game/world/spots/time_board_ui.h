// The HUD's countdown: the time left in a place, until its boss comes, or of the guilds' war.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/account/db_struct.h"
#include "lib/ui/mui_item.h"

class TimeBoardUI : public MUIItem {
 public:
  enum MODE { TIME, BOSS, GUILD_WAR };
  Ref<Text> tf_time;
  void SetData(int64_t targetTime), SetBossData(), SetGuildWarData(), Clear();
  void Activated() override, Deactivated() override, Dispose() override;
  FIELDS(TimeBoardUI, MUIItem, tf_time)

 private:
  void Refresh(), ShowUntil(int64_t targetTime), OnBossTime(const std::string& placeID, const int64_t&);
  std::string GuildWarText() const;  // empty: no war now
  MODE mode = TIME;
  int64_t targetTime = 0;
  Ptr<DBStruct<int64_t>> bossTime;
};
