/*
 * Rebuilds the three dictionaries by item from the sheet, emptying them first so that a second
 * Build doubles nothing.
 */
#include "game/data/item_index.h"

#include "game/data/sheets/asset_items.h"
#include "lib/core/util/number_text.h"

void ItemIndex::Build() {
  ItemTagDic.clear();
  ItemEffectStringDic.clear();
  ItemSkillDic.clear();
  for (auto [key, item] : ItemAssetData::dataDic) {
    for (const KeyValueData& ability : item->ability) {
      if (ability.type == KeyValueData::SET_EFFECT) ItemEffectStringDic[key].push_back(ability.sub);
      if (ability.type != "SET_SKILL") continue;
      // One level is kept for each skill, so a second row would silently replace the first.
      if (ItemSkillDic[key].Has(ability.sub)) throw Error(key + " sets " + ability.sub + " twice");
      ItemSkillDic[key][ability.sub] = ability.value;
    }
    List<std::string>& tags = ItemTagDic[key];
    tags.push_back(item->category);
    // Where both are the same word, it is listed once.
    if (item->type != item->category) tags.push_back(item->type);
    if (item->tag.empty()) continue;
    for (std::string_view tag : Split(item->tag, ',')) tags.emplace_back(tag);
  }
}
