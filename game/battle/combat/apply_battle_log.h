// The numbers that rise over whoever is hit or healed.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/markup/template.h"
#include "game/game.h"

struct Character;

struct TypeData {  // how one kind of number looks
  float fontSize = 48;
  Color fontColor;
  Vec2 offset{0}, random{0};  // from the target; how far it may lie beside that
  std::string animationClip;
  Vec3 Dress(Text&) const;  // → where the number stands, seen from its target
  FIELDS(TypeData, fontSize, fontColor, offset, random, animationClip)
};

class ApplyBattleLog : public Component {
 public:
  enum class LOG_TYPE { NORMAL, DAMAGE, HEAL, CRITICAL, MISS, BLOCK, HURT };  // HURT: it was me
  Ref<Clips> anim;
  Ref<Text> tf_log;
  Ref<Object> fontTrans;
  TypeData damageSetting, critSetting, healSetting, missSetting, blockSetting, hurtSetting;
  Vec3 targetOffset{0};
  // None while the player wants no numbers. They lie on the side that is turned away from who struck.
  static Lease<ApplyBattleLog> Show(const Character& target, LOG_TYPE, int damage, const Lease<Character>& by = {});
  static Lease<ApplyBattleLog> Show(const Character& target, LOG_TYPE, const std::string& text,
                                    const Lease<Character>& by = {});
  static Lease<ApplyBattleLog> Show(Vec3 position, LOG_TYPE, const std::string& text, bool isLeft = false);
  void EachFrame() override;
  FIELDS(ApplyBattleLog, Component, anim, tf_log, fontTrans, damageSetting, critSetting, healSetting, missSetting,
         blockSetting, hurtSetting)
};
