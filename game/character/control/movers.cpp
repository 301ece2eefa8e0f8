#include "game/character/control/movers.h"

#include "game/character/control/ai_my.h"
#include "game/character/control/mino_control.h"
#include "game/character/stats/effect_value_build_control.h"
#include "game/data/effects/effect_values.h"
#include "game/world/places/player_control.h"

namespace {

void Replace(CharacterData& data, const Ptr<AIBase>& mover) {
  if (data.ai) data.ai->Dispose();
  data.ai = mover;
  mover->SetData(data);
}

void MakePlayerMover(CharacterData& data) {
  if (MinoControl::IsMyCharacter(data)) {
    data.effectValueSetData = EffectValues::MyEffectValueSetData();
    return Replace(data, Make<AIMy>());
  }
  // Who is only looked at is in no registry, and keeps the set of its own record.
  if (auto player = PlayerControl::GetPlayerData(data.id); player && player->MinoData->effectValueSetData)
    data.effectValueSetData = player->MinoData->effectValueSetData;
  Replace(data, Make<AIUser>());
}

void MakeMonsterMover(CharacterData& data) {
  EffectValueBuildControl::BuildMonsterEffect(data);
  const auto before = data.ai.As<AIBase>();
  Replace(data, Make<AIMonster>());
  if (before) data.ai->SetScale(before->forward);  // known only to the actor, which is bound already
  data.isMoveable = data.OriMove() != 0;
}

}

void MakeMover(CharacterData& data) {
  switch (data.type) {
    case SIMULATE_TYPE::USER:
      return MakePlayerMover(data);
    case SIMULATE_TYPE::MONSTER:
    case SIMULATE_TYPE::BOSS:
    case SIMULATE_TYPE::STATUE:
      return MakeMonsterMover(data);
    default:  // nothing moves it
      return;
  }
}
