/*
 * Gives gear new powers for a stone and gold, and shows beforehand what may come of it. ShowInfo
 * lists the powers the piece has and its price, then ShowPossible gathers from the odds sheet the
 * values that this type and grade can draw. A tap sends the request; OnAnswer plays the blow and
 * draws everything again with the new powers.
 */
#include "game/items/forge/inventory_enchant_ui.h"

#include "game/data/config/goods.h"
#include "game/data/info_data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/info/ability_cells.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"

namespace {

// The values that may be drawn for each stat and method, in the order of the sheet.
Dict<std::string, List<float>> PossibleValues(const ItemAssetData& item) {
  Dict<std::string, List<float>> values;
  const std::string* kind = ConfigManager::ENCHANT_TYPE.Find(item.type);
  if (!kind) return values;
  // Type and grade together name the group of odds: kind "A" and grade "B" give "ENCHANT_A_B".
  const std::string type = "ENCHANT_" + *kind + "_" + item.grade;
  List<std::string> seen;
  for (auto [key, row] : OddsAssetData::dataDic) {
    // Several rows may have the same result; it is listed once.
    if (row->type != type || std::find(seen.begin(), seen.end(), row->result) != seen.end()) continue;
    seen.push_back(row->result);
    const auto pieces = Split(row->result, KeyValueData::SEPERATOR);
    if (pieces.size() < 3) continue;
    // The pieces "HP", "MUL" and "5" add 5 under "HP_MUL"; with any other second piece it goes
    // under "HP". A third piece that is no number counts as 0.
    values[std::string(pieces[0]) + (pieces[1] == "MUL" ? "_MUL" : "")].push_back(
        TryNumber<float>(pieces[2]).value_or(0));
  }
  return values;
}

// Null if the piece has no powers. It must have changeable data, which isn't checked here.
const List<KeyValueData>* PowersOf(const InvenItemData& piece) {
  return piece.changeableItemData->addition.Find("ENCHANT");
}

}

// What is worn and has no power yet: any other loses its own, or is hardly worth a stone.
bool InventoryEnchantUI::IsWorthIt(const Row& piece) const { return piece->IsEquip() && !PowersOf(*piece); }

void InventoryEnchantUI::ShowInfo(bool withEffect) {
  ShowSlots();
  MUtilTransform::RecycleAllChildTransform(abillityContainer);
  gold->object->SetActive(bool(_equipItemData));
  if (_equipItemData) {
    if (const auto* powers = PowersOf(*_equipItemData))
      for (const KeyValueData& power : *powers)
        if (auto line = MUIManager::Spawn<ItemAbilityCell>(abillityContainer)) {
          line->SetData(power.sub);
          if (withEffect) line->ShowEffect();
        }
    const auto& item = _equipItemData->itemAssetData();
    const int* cost = item ? ConfigManager::ENCHANT_GOLD.Find(item->grade) : nullptr;
    gold->SetData("GOLD", cost ? *cost : 0);
  }
  // Asked after the lines are spawned, so the heading shows only above at least one.
  powersGO->SetActive(!abillityContainer->Children().empty());
  ShowPossible();
}

void InventoryEnchantUI::ShowPossible() {
  MUtilTransform::RecycleAllChildTransform(enchantableContainer);
  const bool hasBoth = _equipItemData && _materialItemData;
  possibleGO->SetActive(hasBoth);
  chooseGO->SetActive(!hasBoth);
  // Emptied before the early return, or the count for an earlier pair would stay.
  tf_enchantCount->text.clear();
  if (!hasBoth || !_equipItemData->itemAssetData()) return;
  for (auto& [key, values] : PossibleValues(*_equipItemData->itemAssetData()))
    if (auto line = MUIManager::Spawn<ItemAbilityCell>(enchantableContainer))
      line->SetData(ITEM_INFO_TYPE::ABILITY_WITH_DATA, {}, key, values);
  tf_enchantCount->text = Format(MLocaleManager::Get(PowersOf(*_equipItemData) ? "ENCHANT_ANEW" : "ENCHANT_COUNT"),
                                 MLocaleManager::Get(_materialItemData->key + "_COUNT"));
}

// Whether I can pay, the server says. Whoever taps twice doesn't lose what has just come.
void InventoryEnchantUI::OnClickEnchant() {
  // The ignored tap is tested first, so that it doesn't bring up a toast from HasBoth either.
  if (Input::MissedWhatCame(answered) || !HasBoth()) return;
  EquipControl::Enchant(EquipID(), _materialItemData->key,
                        {Lease<InventoryEnchantUI>(this), &InventoryEnchantUI::OnAnswer});
}
void InventoryEnchantUI::OnAnswer(JSONResponse& answer) {
  if (answer.IsSuccess()) {
    answered = Time::Real();
    Strike(successEffect, effectContainer);
  }
  ShowInfo(true);
}
