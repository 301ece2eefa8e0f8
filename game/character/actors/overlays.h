// What hangs over characters: names, the bar of a skill in preparation, the bar of life.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/draw.h"
#include "game/data/records/character_data.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/object_pool.h"

struct CharacterSignboard : Component, IObjectPoolItem {
  Ref<Object> guildGO, flagContainer;
  Ref<M::Text> tf_guildName, tf_name;

  void SetData(const Lease<Character>&);  // of players the name and guild follow their records
  void Clear();
  void OnRecycle() override { Clear(); }
  FIELDS(CharacterSignboard, Component, guildGO, flagContainer, tf_guildName, tf_name)

 private:
  void UserInfoDataChangeHandler(UserInfoData&, const Events&), ShowGuild(const UserInfoData&);
  Ptr<UserInfoData> _userInfoData;
};

struct CastGauge : Component, IObjectPoolItem {
  Ref<Rect> bg, sprite;
  Vec2 bgSize{0}, barSize{0};

  void SetData(float height);
  void Play(float duration, Callback<> onComplete);
  void Stop();  // completes nothing
  void OnRecycle() override;
  FIELDS(CastGauge, Component, bg, sprite, bgSize, barSize)

 private:
  Ptr<Tween> _gaugeTween;
};

struct HPGauge : Component {
  enum TYPE { NORMAL, BOSS };
  static Lease<Character> aimedAt;  // while somebody is, only his bar has a name: in a crowd they cover one another
  Ref<Rect> bg, sprite;
  Ref<MLocaleConnect> name;
  float thickness = 0;

  void SetData(TYPE, float height, float size);  // in the world's units
  void SetValue(int maxHP, int hp), SetHP(int);
  void Refresh();
  void EachFrame() override;
  FIELDS(HPGauge, Component, bg, sprite, name, thickness)

 private:
  float size = 0;
  int _maxHP = 0, _hp = 0;
  double nameless = 0;  // until then
};
