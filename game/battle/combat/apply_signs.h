// What can be seen for a moment over somebody: a state, by how much something has changed, a skill, a number.
#pragma once
#include "game/battle/combat/apply_battle_log.h"
#include "lib/ui/widgets/billboards.h"

struct SkillAssetData;
struct StateListItemUI;

struct ApplyStateLogUI : MUIItem {  // the state that somebody has got
  Ref<Image> icon;
  Ref<Text> tf_title;
  Vec3 offset{0};
  static Lease<ApplyStateLogUI> Show(Vec3 position, const std::string& stateKey);
  static Lease<ApplyStateLogUI> Show(const Character& target, const std::string& stateKey);
  using MUIItem::Show;
  FIELDS(ApplyStateLogUI, MUIItem, icon, tf_title, offset)

 private:
  void SetData(const std::string& stateKey);
};

struct ChangeStateLogUI : MUIItem {  // by how much a state or a stat has changed
  enum class STATE_TYPE { EXPLORATION_STATE, ABILITY_STATE };
  Vec3 offset{0};
  Ref<StateListItemUI> stateListItemUI;
  Ref<Object> abilityContainer;
  Ref<Image> icon;
  Ref<Text> tf_title, tf_value;
  static Lease<ChangeStateLogUI> Show(STATE_TYPE, Vec3 position, const std::string& stateKey, int time);
  static Lease<ChangeStateLogUI> Show(STATE_TYPE, const Character& target, const std::string& stateKey, int value);
  using MUIItem::Show;
  FIELDS(ChangeStateLogUI, MUIItem, offset, stateListItemUI, abilityContainer, icon, tf_title, tf_value)

 private:
  void SetData(STATE_TYPE, const std::string& stateKey, int value);
};

struct ApplySkillUI : MUIItem {  // the skill that somebody uses
  Ref<Image> icon;
  Ref<Text> tf_title;
  static Lease<ApplySkillUI> Show(const Character& sender, const SkillAssetData&);
  using MUIItem::Show;
  FIELDS(ApplySkillUI, MUIItem, icon, tf_title)
};
struct ApplySkillBillboard : MBillboardItem {
  Ref<Image> icon;
  Ref<Text> tf_title;
  void SetData(const Lease<Object>& trans, const SkillAssetData&);
  FIELDS(ApplySkillBillboard, MBillboardItem, icon, tf_title)
};

struct ApplyBattleLogUI : MBillboardItem {  // a number on the screen that follows somebody
  enum class LOG_TYPE { NORMAL, DAMAGE, HEAL, CRITICAL, MISS };
  Ref<Clips> anim;
  Ref<Text> tf_log;
  TypeData damageSetting, critSetting, healSetting, missSetting;
  static Lease<ApplyBattleLogUI> Show(const Ref<Object>& target, LOG_TYPE, int damage);
  static Lease<ApplyBattleLogUI> Show(const Ref<Object>& target, LOG_TYPE, const std::string& log);
  using MUIItem::Show;
  void EachFrame() override;
  FIELDS(ApplyBattleLogUI, MBillboardItem, anim, tf_log, damageSetting, critSetting, healSetting, missSetting)
};
