/*
 * Shows how far each potion has been raised and asks for the next raise. MyLoadData keeps a single
 * count for each potion, and PotionSlotCell::Refresh spreads it over the potion's effects in turn,
 * handing each PotionAbilityCell its own step. OnClickUp sends the request, and OnRaised draws the
 * slot again if it succeeded.
 */
#include "game/hero/character_potion_ui.h"

#include "game/character/control/mino_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/config/hero.h"
#include "game/data/data_control.h"
#include "game/data/effects/effect_value.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/info/item_info_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/net/event_bus.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

// The first configured effect with this key counts; without a match the potion adds to nothing, so
// 0.
float SystemValue(const std::string& stat) {  // what a potion gives to everybody
  for (const std::string& effect : ConfigManager::SYSTEM_EFFECT_VALUE)
    if (EffectValueControl::GetEffectKey(effect) == stat) return EffectValueControl::GetAbilityValue(effect);
  return 0;
}

}

void PotionAbilityCell::SetData(const EffectValueData& effect, int step, bool isEnable) {
  // The effect after so many raises: `step` gives the present state, 1 what a single raise adds.
  const auto at = [&](int steps) {
    return ItemInfoControl::GetAbility(effect.type, effect.method, effect.value * static_cast<float>(steps));
  };
  const AbilityLine now = at(step);
  const bool isAmount = effect.type == "P_HP" || effect.type == "P_MP";
  // Health and mana show the whole amount: 50 for a raise, 3 raises and 100 for everybody make
  // 250.
  const float amount = effect.value * static_cast<float>(step) + SystemValue(effect.type);
  tf_effect->text = now.description + " " + (isAmount ? NumberText(amount, "N0") : now.value);
  tf_up->text = "( +" + at(1).value + " )";
  tf_effect->color = isEnable ? enableFontColor : disableFontColor;
  tf_effect->px = isEnable ? enableFontSize : disableFontSize;
  upGO->SetActive(isEnable);
}

void PotionSlotCell::Activated() {
  MUIItem::Activated();
  // A cell without a key has nothing to look up yet.
  if (!potionKey.empty()) Refresh();
}
void PotionSlotCell::Refresh() {
  MUtilTransform::RecycleAllChildTransform(abilityContainer);
  const auto* effects = ConfigManager::EFFECT.Find(potionKey);
  const auto* prices = ConfigManager::EFFECT_COST.Find(potionKey);
  // An empty list must stop here, as its size is the divisor below.
  if (!effects || effects->empty()) return;
  const int* raises = DataControl::MyLoadData->effect.Find(potionKey);
  // With 3 effects and 7 raises, `round` is 2 and one raise is left over: the first effect stands
  // at step 3, the others at 2, and the second is next.
  const int done = raises ? *raises : 0, parts = static_cast<int>(effects->size()), round = done / parts;
  // There is one price for each round, shared by all effects in it; past the last price the potion
  // can't be raised.
  isPriced = prices && round < static_cast<int>(prices->size());
  for (int i = 0; i < parts; ++i)
    if (auto line = MUIManager::Spawn<PotionAbilityCell>(abilityContainer))
      line->SetData((*effects)[i], round + (i < done % parts), isPriced && i == done % parts);
  const bool isKnown = isPriced && ItemAssetData::GetDataWithoutError(costKey);
  cost->object->SetActive(isKnown);
  if (isKnown)
    cost->SetData(costKey, (*prices)[round]);
  else
    cost->SetWord("");  // hidden, it would still colour the button
}
void PotionSlotCell::OnClickUp() {
  if (!isPriced) return Toast("ALREADY_MAX_LEVEL");
  if (cost->object->Active() && !cost->CheckMaterial()) return;  // hidden: the server alone knows what it takes
  MinoControl::EffectUp(potionKey, {Lease<PotionSlotCell>(this), &PotionSlotCell::OnRaised});
}
void PotionSlotCell::OnRaised(JSONResponse& answer) {
  // After a failure nothing was raised, so the slot stays as drawn.
  if (!answer.IsSuccess()) return;
  MObjectPool::Spawn(effect, effectTrans);
  Toast("POTION_RAISED");
  Refresh();
}

void CharacterPotionUI::Open() { MUIManager::AddAbsoluteUI<CharacterPotionUI>(); }
