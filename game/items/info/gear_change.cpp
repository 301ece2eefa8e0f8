/*
 * Compares a piece of gear with what is worn in the place it would take, and shows both values of
 * each stat side by side. ChangesBy merges the effects of the two into one list of pairs; SetData
 * writes that list as text and picks a colour, TellOfBetter raises a notice from it. A skill that
 * would be lost or lowered makes the piece worse, though no stat shows it. The text's first colour
 * is kept by Created, which has to run before SetData needs it.
 */
#include "game/items/info/gear_change.h"

#include "game/data/effects/effect_value.h"
#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/grade.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/equip_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/ui/popups.h"

namespace {

constexpr const char *IS = "\u00A0", *TO = "\u00A0→\u00A0";  // a line ends between two stats, not within one

struct Change {  // of one stat
  EffectValueData now, then;
};

// Of two rings the weaker one makes room.
Ptr<InvenItemData> WornInPlaceOf(const ItemAssetData& item) {
  if (item.type != "RING") return EquipControl::GetEquipedItemData(item.type);
  const auto one = EquipControl::GetEquipedItemData("RING1"), other = EquipControl::GetEquipedItemData("RING2");
  // Tuples compare from the left: the grade decides, then the level, and the number of additions
  // only if both are equal.
  const auto worth = [](auto& ring) {
    const ChangeableItemData& single = *ring->changeableItemData;
    return std::tuple(GradeNamed(ring->itemAssetData()->grade), single.lv, single.addition.size());
  };
  // A free ring slot means that nothing has to go, so the new ring is measured against nothing. Of
  // two rings worth the same, RING1 makes room.
  if (!one || !other) return nullptr;
  return worth(other) < worth(one) ? other : one;
}

List<Change> ChangesBy(const InvenItemData& piece) {
  List<Change> changes;
  const auto& item = piece.itemAssetData();
  if (!item || piece.itemType != ITEM_SAVE_TYPE::EQUIP) return changes;
  const auto add = [&](const Ptr<ChangeableItemData>& gear, EffectValueData Change::* side) {
    for (auto& [stat, effects] : gear->GetEffectDataMap())
      for (const EffectValueData& effect : effects) {
        auto change = std::ranges::find_if(
            changes, [&](auto& one) { return one.now.type == effect.type && one.now.method == effect.method; });
        // What a stat is worth without gear: 0 if added, otherwise 1. Factors are summed by what
        // exceeds 1, so 1.1 and 1.2 on one piece make 1 + 0.1 + 0.2 = 1.3, not 1.32.
        const float nothing = effect.method == EFFECT_METHOD::ADD ? 0 : 1;
        if (change == changes.end()) {
          // The copied effect lends its type and method, then both sides start from nothing: a
          // stat that only one piece has reads as 0 → 8 or 8 → 0.
          change = changes.insert(changes.end(), {effect, effect});
          (*change).now.value = (*change).then.value = nothing;
        }
        ((*change).*side).value += effect.value - nothing;
      }
  };
  // The new piece goes first, so its stats lead the text, and those that only the worn one has
  // follow.
  add(piece.changeableItemData, &Change::then);
  if (const auto worn = WornInPlaceOf(*item)) add(worn->changeableItemData, &Change::now);
  return changes;
}

bool TakesASkill(const InvenItemData& piece) {  // that what I wear grants
  const auto worn = piece.itemAssetData() ? WornInPlaceOf(*piece.itemAssetData()) : nullptr;
  if (!worn || !piece.changeableItemData) return false;
  const auto granted = piece.changeableItemData->GetSkillMap();
  return std::ranges::any_of(worn->changeableItemData->GetSkillMap(), [&](auto& skill) {
    // Level 2 in place of level 3 is a loss, just as no such skill at all.
    const int* level = granted.Find(skill.first);
    return !level || *level < skill.second;
  });
}

bool IsBetter(const List<Change>& changes) {  // somewhere; it may be worse elsewhere
  return std::ranges::any_of(changes, [](auto& change) { return change.then.value > change.now.value; });
}
bool IsWorse(const List<Change>& changes) {
  return std::ranges::any_of(changes, [](auto& change) { return change.then.value < change.now.value; });
}

}

void GearChange::Created() { mixedColor = text->color; }
bool GearChange::SetData(const InvenItemData& piece) {
  const auto changes = ChangesBy(piece);
  const bool isBetter = IsBetter(changes), isWorse = IsWorse(changes) || TakesASkill(piece);
  text->text.clear();
  for (auto& [now, then] : changes) {
    const AbilityLine before = ItemInfoControl::GetAbility(now);
    const std::string after = ItemInfoControl::GetAbility(then).value;
    text->text += (text->text.empty() ? "" : "  ") + before.description + IS + before.value + TO + after;
  }
  // Equal flags mean better here and worse there, or no change at all: neither colour would be
  // true.
  text->color = isBetter == isWorse ? mixedColor : isBetter ? betterColor : worseColor;
  return !changes.empty();
}

void GearChange::TellOfBetter(const InvenItemData& piece) {
  const auto changes = ChangesBy(piece);
  if (IsBetter(changes) && !IsWorse(changes) && !TakesASkill(piece))
    DisappearAlertUI::Create(Format(MLocaleManager::Get("BETTER_GEAR"), ItemInfoControl::GetItemName(piece)));
}
