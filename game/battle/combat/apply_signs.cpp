/*
 * Fills and places the short-lived signs over a character or at a point: states, changes, skills
 * and numbers. Each Show spawns its sign, returns an empty lease if that fails, and otherwise
 * fills it from a key or value. Signs for a character mostly hang on its signboard and are placed
 * locally, those for a point get a world position, and ApplyBattleLogUI is a billboard that closes
 * itself when its clip ends.
 */
#include "game/battle/combat/apply_signs.h"

#include "game/character/actors/character.h"
#include "game/character/actors/overlays.h"
#include "game/character/states/state_icons.h"
#include "game/data/config/colors.h"
#include "game/data/config/names.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"

namespace {

template <class T> Lease<T> SpawnOver(const Character& who) {  // on the board with the name
  const auto& board = who.characterSignboard;
  // Without a signboard there is no sign, and callers get an empty lease. A signboard must have a
  // Canvas below it, as front() needs one.
  return board ? MUIManager::Spawn<T>(board->object->Below<Canvas>().front()->object) : Lease<T>();
}

// A template, because the two skill signs have different bases and share only the names of their
// fields. One key finds both picture and title.
template <class Sign> void ShowSkill(Sign& sign, const SkillAssetData& skill) {
  sign.icon->sprite = ConfigManager::ICON_SKILL + skill.key;
  sign.tf_title->text = MLocaleManager::Get(skill.key);
}

}

// ---------------------------------------------------------------- states

void ApplyStateLogUI::SetData(const std::string& stateKey) {
  icon->sprite = ConfigManager::ICON_STATE + stateKey;
  tf_title->text = MLocaleManager::Get(ConfigManager::STATE + stateKey);
  const auto row = StateAssetData::GetData(stateKey);
  // A state without a row still shows its icon and title, in the colours they already have.
  // ColorNamed likewise gets the present colour to fall back on.
  if (!row) return;
  icon->color = ColorNamed(row->type, icon->color);
  tf_title->color = ColorNamed(row->type, tf_title->color);
}
Lease<ApplyStateLogUI> ApplyStateLogUI::Show(Vec3 position, const std::string& stateKey) {
  auto sign = MUIManager::AddUI<ApplyStateLogUI>("Prefab/Common/ApplyStateLogUI", false);
  if (!sign) return {};
  sign->object->SetPos(position + sign->offset);
  sign->SetData(stateKey);
  return sign;
}
Lease<ApplyStateLogUI> ApplyStateLogUI::Show(const Character& target, const std::string& stateKey) {
  auto sign = SpawnOver<ApplyStateLogUI>(target);
  if (!sign) return {};
  // Local, so that the sign moves along with the board; the overload for a point sets a fixed
  // position instead.
  sign->object->SetLocalPos(sign->offset);
  sign->SetData(stateKey);
  return sign;
}

void ChangeStateLogUI::SetData(STATE_TYPE type, const std::string& stateKey, int value) {
  const bool isState = type == STATE_TYPE::EXPLORATION_STATE;
  // One layout serves both kinds: an exploration state shows the list item and a title, anything
  // else only the icon. Both branches set all three, so nothing depends on what was active before.
  stateListItemUI->object->SetActive(isState);
  tf_title->object->SetActive(isState);
  icon->object->SetActive(!isState);
  if (isState) {
    stateListItemUI->SetData(stateKey, value);
    tf_title->text = MLocaleManager::Get(ConfigManager::STATE + stateKey);
  } else {
    icon->sprite = ConfigManager::ICON + stateKey;
  }
  // to_string brings the minus but no plus: 5 becomes "+5", −3 stays "-3" and 0 is plain "0".
  tf_value->text = (value > 0 ? "+" : "") + std::to_string(value);
}
Lease<ChangeStateLogUI> ChangeStateLogUI::Show(STATE_TYPE type, Vec3 position, const std::string& stateKey, int time) {
  auto sign = MUIManager::Spawn<ChangeStateLogUI>(MUIManager::Instance()->UICanvasTrans->object);
  if (!sign) return {};
  sign->object->SetPos(position + sign->offset);
  // The time goes the way of any other value and is shown as a plain signed number.
  sign->SetData(type, stateKey, time);
  return sign;
}
Lease<ChangeStateLogUI> ChangeStateLogUI::Show(STATE_TYPE type, const Character& target, const std::string& stateKey,
                                               int value) {
  auto sign = SpawnOver<ChangeStateLogUI>(target);
  if (!sign) return {};
  sign->object->SetLocalPos(sign->offset);
  sign->SetData(type, stateKey, value);
  return sign;
}

// ---------------------------------------------------------------- skills

Lease<ApplySkillUI> ApplySkillUI::Show(const Character& sender, const SkillAssetData& skill) {
  auto sign = SpawnOver<ApplySkillUI>(sender);
  // No offset is applied here: the sign stays where it was spawned on the board.
  if (sign) ShowSkill(*sign, skill);
  return sign;
}
void ApplySkillBillboard::SetData(const Lease<Object>& trans, const SkillAssetData& skill) {
  targetTrans = trans;
  ShowSkill(*this, skill);
}

// ---------------------------------------------------------------- numbers

Lease<ApplyBattleLogUI> ApplyBattleLogUI::Show(const Ref<Object>& target, LOG_TYPE type, int damage) {
  return Show(target, type, std::to_string(damage));
}
Lease<ApplyBattleLogUI> ApplyBattleLogUI::Show(const Ref<Object>& target, LOG_TYPE type, const std::string& log) {
  auto sign = MUIManager::AddBillboard<ApplyBattleLogUI>(target);
  if (!sign) return {};
  // Follows this class's own LOG_TYPE, which ends at MISS. A new kind needs its entry here at the
  // same index, or the lookup below reads past the table.
  const TypeData* looks[] = {nullptr, &sign->damageSetting, &sign->healSetting, &sign->critSetting, &sign->missSetting};
  std::string clip = sign->damageSetting.animationClip;
  if (const TypeData* look = looks[static_cast<int>(type)]) {
    // Unlike ApplyBattleLog, it knows no striker, so the offset is never mirrored.
    sign->targetOffset = look->Dress(*sign->tf_log);
    clip = look->animationClip;
  }
  sign->tf_log->text = log;
  // Must be started before the next EachFrame, which closes a sign whose clip isn't playing.
  sign->anim->Play(clip);
  return sign;
}
void ApplyBattleLogUI::EachFrame() {
  if (!anim->Playing()) Close();
}
