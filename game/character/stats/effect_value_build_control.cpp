/*
 * Gathers what each source gives a character into EffectRows and hands the bundle to
 * EffectValueControl, which works on the character's effectValueSetData. Build goes through the
 * sources for a whole model, while the handlers OnMinoSet, OnMinoChange and OnSaveChange start
 * whatever a change calls for. A builder stores its rows under a source of its own, so it can run
 * again without touching its neighbours. The flag isRefresh decides whether the set is composed
 * afterwards or the caller sees to that. The stat points come last, because their rows are worked
 * out from the applied STR, CON and INT.
 */
#include "game/character/stats/effect_value_build_control.h"

#include "game/character/states/exploration_state_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/data/config/goods.h"
#include "game/data/config/hero.h"
#include "game/data/data_control.h"
#include "game/data/effects/effect_rows.h"
#include "game/data/effects/effect_value.h"
#include "game/data/records/character_data.h"
#include "game/data/records/companion_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/core/util/number_text.h"

using Control = EffectValueBuildControl;

namespace {

// These shortcuts follow the DataControl pointers without a test, so my character, its effect set
// and my save have to exist before a builder that takes no model is called.
MinoData& Mine() { return *DataControl::MyMinoData; }
LoadData& MySave() { return *DataControl::MyLoadData; }
EffectValueSetData& MySet() { return *Mine().effectValueSetData; }

void Replace(const EffectRows& effects, bool refresh) {
  EffectValueControl::SetEffectValue(MySet(), effects.source, effects.map, refresh);
}
// The set is composed once: here, or with the stat points.
void Finish(const EffectRows& effects, bool withBuildStat, bool isRefresh) {
  // With stat points to follow, the rows are stored unrefreshed and BuildStatEffect composes the
  // set if isRefresh asks for it. With both flags false the rows are merely stored, which is what
  // Build and the combined avatar and pet builders want.
  Replace(effects, isRefresh && !withBuildStat);
  if (withBuildStat) Control::BuildStatEffect(Mine(), isRefresh);
}

struct Worn {  // KEY or KEY,level
  std::string key;
  int level = 0;
  explicit Worn(std::string_view text) {
    const auto parts = Split(text, ',');
    key = parts[0];
    // "A,3" gives key A and level 3. A lone "A", a level that is no number, or a third part leaves
    // the level at 0.
    if (parts.size() == 2) level = TryNumber<int>(parts[1]).value_or(0);
  }
};

}

// Works for any character, but only mine gets more than the system rows, since the other builders
// read my preset and my save. BuildStatEffect has to stay behind the others: it reads applied
// stats that they may have raised. The Refresh at the end composes the set for both kinds of
// character.
void Control::Build(MinoData& mino) {
  BuildSystemEffect(mino, false);
  if (mino.type == MinoData::MY) {
    BuildMinoEffect(mino, false);
    BuildMinoStateEffect(mino, false);
    BuildMinoSkillEffect(mino, false);
    BuildEquipEffect(mino, false, false);
    BuildEffect(false);
    BuildCoreEffect(false, true);
    BuildCharmEffect(false, true);
    BuildAvatarSetAndEquipEffect(false, false);
    BuildPetSetAndEquipEffect(false, false);
    BuildWeaponEffect(false, false);
    BuildArtifactEffect(false, false);
    BuildCollectionEffect(false, false);
    BuildStatEffect(mino, false);
  }
  EffectValueControl::Refresh(*mino.effectValueSetData);
}

void Control::OnMinoSet(MinoData& mino) {
  if (!mino.effectValueSetData) return;  // a preview needs none
  Build(mino);
  // This has to follow Build, which ends by composing the set. The server's MOVE and MAX_HP then
  // replace the values that were worked out here.
  const CharacterData& character = *mino.characterData;  // the server has the last word
  EffectValueControl::SetAppliedEffectValue(*mino.effectValueSetData, CharacterData::MOVE, character.move);
  EffectValueControl::SetAppliedEffectValue(*mino.effectValueSetData, "MAX_HP", static_cast<float>(character.mHP));
}
// One changed stat rebuilds all three, because they share one source. A field that isn't named
// here changes no effects.
void Control::OnMinoChange(MinoData& mino, const std::string& field) {
  if (field == "skill") BuildMinoSkillEffect(mino, true);
  if (field == "STR" || field == "CON" || field == "INT") BuildStatEffect(mino, true);
}
void Control::OnSaveChange(const std::string& field) {
  // The table works because these builders share the signature (withBuildStat, isRefresh). Each
  // runs with both set, so the stat points are worked out again after the new rows are in.
  static constexpr std::pair<std::string_view, void (*)(bool, bool)> builders[] = {
      {"avatar", &BuildAvatarSetAndEquipEffect},
      {"pet", &BuildPetSetAndEquipEffect},
      {"weapon", &BuildWeaponEffect},
      {"charm", &BuildCharmEffect},
      {"core", &BuildCoreEffect},
      {"artifact", &BuildArtifactEffect},
      {"collect", &BuildCollectionEffect}};
  // Handled apart from the table, since BuildEffect takes a single flag and leaves the stat points
  // as they are.
  if (field == "effect") return BuildEffect(true);
  for (auto& [name, build] : builders)
    if (name == field) build(true, true);
}

// ---------------------------------------------------------------- the character itself

void Control::BuildSystemEffect(MinoData& mino, bool isRefresh) {
  EffectRows effects(SYSTEM_SOURCE);
  for (const std::string& effect : ConfigManager::SYSTEM_EFFECT_VALUE) effects.Add(effect);
  // Writes to the set of the given model and not through Replace, which would always pick mine:
  // Build also calls this for other characters.
  EffectValueControl::SetEffectValue(*mino.effectValueSetData, effects.source, effects.map, isRefresh);
}
void Control::BuildMinoEffect(MinoData& mino, bool isRefresh) {
  EffectValueControl::SetEffectValue(*mino.effectValueSetData, mino, isRefresh);
}
void Control::BuildMinoStateEffect(MinoData& mino, bool isRefresh) {
  if (mino.type != MinoData::MY) return;
  // Each state that the character carries is passed on by its key. ExplorationStateControl enters
  // the effect, so no rows are gathered here.
  for (auto& [state, data] : mino.characterData->stateMap)
    ExplorationStateControl::SetEffect(*mino.characterData, state, isRefresh);
}
void Control::BuildMinoSkillEffect(MinoData& mino, bool isRefresh) {
  for (auto& category : mino.skill.Keys()) BuildMinoSkillEffect(mino, category, isRefresh);
}
void Control::BuildMinoSkillEffect(MinoData& mino, const std::string& category, bool isRefresh) {
  // A category without a learned skill is passed over and changes nothing in the set.
  if (const MinoSkillData* learned = mino.skill.Find(category))
    EffectValueControl::SetEffectValue(*mino.effectValueSetData, *learned, isRefresh);
}

// Four points make one unit of the stat. Each unit counts in all four rows, the points beyond in the first ones.
void Control::BuildStatEffect(MinoData& mino, bool isRefresh) {
  const struct {
    const char* name;
    int points;
    const List<EffectValueData>& gives;
  } stats[] = {{"STR", mino.STR, ConfigManager::STAT_STR},
               {"CON", mino.CON, ConfigManager::STAT_CON},
               {"INT", mino.INT, ConfigManager::STAT_INT}};
  EffectValueSetData& set = *mino.effectValueSetData;
  EffectRows units(MINO_STAT), effects(STAT_SOURCE);
  // The shift divides by four and drops the rest: 10 points make 2 units. The rest isn't lost, as
  // the loop over the rows below hands it out.
  for (auto& stat : stats) units.Original(stat.name, static_cast<float>(stat.points >> 2));
  EffectValueControl::SetEffectValue(set, units.source, units.map, false);
  // The units must be composed, stat by stat, before the loop below reads their applied values.
  // Otherwise it would reckon with the values from before this change.
  for (auto& stat : stats) EffectValueControl::Refresh(set, stat.name);
  for (int row = 0; row < 4; ++row)
    for (auto& stat : stats)
      effects.Try(stat.name, [&] {
        // The applied value is read instead of points / 4, so units from other sources count too.
        // With 10 STR points and an applied STR of 2, the rest is 2 and the four rows get 3, 3, 2
        // and 2, ten in all. If something else lifts the applied STR to 3, they get 4, 4, 3 and 3.
        const int whole = EffectValueControl::GetAppliedValueToInt(mino.effectValueSetData, stat.name);
        effects.Add(stat.gives[row], static_cast<float>(whole + (row < stat.points % 4)));
      });
  EffectValueControl::SetEffectValue(set, effects.source, effects.map, isRefresh);
}

// A monster has a set of its own and this one source, found by its key, so the set is composed
// right away.
void Control::BuildMonsterEffect(CharacterData& character) {
  EffectRows effects(MONSTER_SOURCE);
  effects.AddMonster(character.key);
  EffectValueControl::SetEffectValue(*character.effectValueSetData, effects.source, effects.map, true);
}

// ---------------------------------------------------------------- equipment

void Control::BuildEquipEffect(MinoData& mino, bool withBuildStat, bool isRefresh) {
  // The slot name serves as the source. That lets an emptied slot be cleared by name, and a newly
  // worn item take the place of the one before it. The items are stored unrefreshed. Without
  // withBuildStat nothing is composed here, whatever isRefresh says, and the caller has to refresh
  // as Build does.
  if (mino.type != MinoData::MY) return;
  for (const std::string& slot : ConfigManager::EQUIP_TYPE) {
    const std::string* id = mino.preset->equip.Find(slot);
    if (!id) {
      EffectValueControl::RemoveEffectValue(*mino.effectValueSetData, slot, false);
    } else if (auto* item = MySave().inventoryData->changeableItemDic.Find(*id); item && *item) {
      (*item)->effectSource = slot;
      EffectValueControl::SetEffectValue(*mino.effectValueSetData, **item, false);
    }
  }
  if (withBuildStat) BuildStatEffect(mino, isRefresh);
}

// For a single item that has changed, worn or not. The preset is searched for the slot that holds
// its id; an item that isn't worn matches none and leaves the set alone. The stat points follow,
// as the item may have changed a stat.
void Control::BuildChangeableItemEffect(MinoData& mino, ChangeableItemData& item) {
  if (mino.type != MinoData::MY) return;
  for (auto& [slot, id] : mino.preset->equip) {
    if (id != item.id) continue;
    // Must be set before the item is handed over, since the item carries its own source and
    // belongs under the slot in which it was found.
    item.effectSource = slot;
    EffectValueControl::SetEffectValue(*mino.effectValueSetData, item, true);
    return BuildStatEffect(mino, true);
  }
}

void Control::BuildWeaponEffect(bool withBuildStat, bool isRefresh) {
  const std::string& worn = Mine().preset->wp;
  // Both kinds of rows share this source: what every owned weapon keeps giving, and what only the
  // worn one adds. A weapon that is owned and worn counts in both ways.
  EffectRows effects(AVATAR_WEAPON);
  auto add = [&](const List<std::string>& texts) {
    for (const std::string& effect : texts) effects.Add(effect);
  };
  for (const std::string& key : MySave().weapon)
    effects.Of<WeaponAssetData>(key, [&](const WeaponAssetData& row) { add(row.keep); });
  if (!worn.empty()) effects.Of<WeaponAssetData>(worn, [&](const WeaponAssetData& row) { add(row.equip); });
  Finish(effects, withBuildStat, isRefresh);
}

// ---------------------------------------------------------------- companions

void Control::BuildAvatarSetAndEquipEffect(bool withBuildStat, bool isRefresh) {
  // Three sources are stored without a refresh: the owned avatars, the links and the worn avatar.
  // The set is composed after all of them, either with the stat points or by the plain Refresh.
  EffectValueControl::SetEffectValue(MySet(), *MySave().avatar, false);
  BuildAvatarLinkEffect(false, false);
  BuildAvatarEquipEffect(false, false);
  if (withBuildStat)
    BuildStatEffect(Mine(), isRefresh);
  else if (isRefresh)
    EffectValueControl::Refresh(MySet());
}
void Control::BuildAvatarLinkEffect(bool withBuildStat, bool isRefresh) {
  EffectRows effects(AVATAR_LINK);
  const AvatarSetData& owned = *MySave().avatar;
  // The level comes from the owned avatar, so each linked key needs its entry in owned.data.
  for (const std::string& key : owned.link)
    effects.Of<AvatarAssetData>(
        key, [&](const AvatarAssetData& row) { effects.AddByLevel(row.link, row.linkValue, owned.data.At(key)->lv); });
  Finish(effects, withBuildStat, isRefresh);
}
void Control::BuildAvatarEquipEffect(bool withBuildStat, bool isRefresh) {
  // Here the level is the one written in the preset, not the one in the save. A preset without a
  // level asks for the rows of level 0.
  const Worn worn(Mine().preset->ava);
  EffectRows effects(AVATAR);
  effects.Of<AvatarAssetData>(
      worn.key, [&](const AvatarAssetData& row) { effects.AddByLevel(row.ability, row.abilityValue, worn.level); });
  Finish(effects, withBuildStat, isRefresh);
}

void Control::BuildPetSetAndEquipEffect(bool withBuildStat, bool isRefresh) {
  // Works like the avatar builder but without links: the owned pets and the worn pet are two
  // sources, composed together at the end.
  EffectValueControl::SetEffectValue(MySet(), *MySave().pet, false);
  BuildPetEquipEffect(false, false);
  if (withBuildStat)
    BuildStatEffect(Mine(), isRefresh);
  else if (isRefresh)
    EffectValueControl::Refresh(MySet());
}
void Control::BuildPetEquipEffect(bool withBuildStat, bool isRefresh) {
  if (Mine().preset->pet.empty()) return;
  const Worn worn(Mine().preset->pet);
  EffectRows effects(PET);
  effects.Of<PetAssetData>(
      worn.key, [&](const PetAssetData& row) { effects.AddByLevel(row.ability, row.abilityValue, worn.level); });
  Finish(effects, withBuildStat, isRefresh);
}

// ---------------------------------------------------------------- what was collected

// A count goes round the rows of its effect: with three rows, the fourth raises the first again.
void Control::BuildEffect(bool isRefresh) {
  EffectRows effects(EFFECT_SOURCE);
  for (auto& [key, rows] : ConfigManager::EFFECT) {
    const int* count = MySave().effect.Find(key);
    const int size = static_cast<int>(rows.size());
    // An effect without rows is skipped before the divisions below, which would otherwise divide
    // by zero.
    if (!count || size == 0) continue;
    // Each row gets the full rounds, and the first ones get the rest. A count of 7 over three rows
    // makes 2 rounds and a rest of 1, so the rows get 3, 2 and 2.
    for (int row = 0; row < size; ++row)
      effects.Add(rows[row], static_cast<float>(*count / size + (row < *count % size)));
  }
  Replace(effects, isRefresh);
}

void Control::BuildCoreEffect(bool withBuildStat, bool isRefresh) {
  EffectRows effects(CORE_SOURCE);
  // The level is used directly as the index into effectValue, so level 0 takes the first entry.
  for (auto& [card, level] : MySave().core)
    effects.Of<IllustrationAssetData>(
        card, [&](const IllustrationAssetData& row) { effects.Add(row.effect, row.effectValue[level]); });
  Replace(effects, isRefresh);
  if (withBuildStat) BuildStatEffect(Mine(), isRefresh);
}
void Control::BuildCharmEffect(bool withBuildStat, bool isRefresh) {
  EffectRows effects(CHARM_SOURCE);
  for (const std::string& charm : MySave().charm)
    effects.Of<ItemAssetData>(charm, [&](const ItemAssetData& row) {
      for (const KeyValueData& ability : row.ability) effects.Add(ability.sub);
    });
  Replace(effects, isRefresh);
  if (withBuildStat) BuildStatEffect(Mine(), isRefresh);
}

void Control::BuildArtifactEffect(bool withBuildStat, bool isRefresh) {
  EffectRows effects(ARTIFACT);
  // The options of all artifacts go into one source, and a locked option counts just like an open
  // one.
  for (auto& [key, artifact] : MySave().artifact)
    for (const KeyValueData& option : artifact.effect) effects.Add(option.sub);
  Finish(effects, withBuildStat, isRefresh);
}
void Control::BuildCollectionEffect(bool withBuildStat, bool isRefresh) {
  EffectRows effects(COLLECT);
  // The save nests its items by collection, type and slot, but only the item matters here: its
  // type finds the row and its value picks the entry of collectValue.
  for (auto& [key, collection] : MySave().collect)
    for (auto& [type, slots] : collection)
      for (auto& [slot, item] : slots)
        effects.Of<ItemAssetData>(item.type, [&](const ItemAssetData& row) {
          effects.Add(row.collectAbility, row.collectValue[item.value]);
        });
  Replace(effects, isRefresh);
  if (withBuildStat) BuildStatEffect(Mine(), isRefresh);
}

// ---------------------------------------------------------------- the guild

void Control::BuildGuildLevelEffect(int level, bool isRefresh) {
  // The level is the key of the row, written as text: level 12 looks up "12". Without such a row
  // the method returns before it touches the set.
  const auto row = MinoAssetData::GetDataWithoutError(std::to_string(level));
  if (!row) return;
  EffectRows effects(GUILD_LEVEL_SOURCE);
  effects.Original("MAX_HP", static_cast<float>(row->g_maxHP));
  effects.Original("ATTACK", static_cast<float>(row->g_attack));
  effects.Original("ARMOR", static_cast<float>(row->g_armor));
  effects.Original("ACCURACY", static_cast<float>(row->g_accuracy));
  effects.Original("EXP", row->g_expA);
  effects.Original("P_MP", static_cast<float>(row->g_mpP));
  Replace(effects, isRefresh);
}
void Control::BuildGuildStoryEffect(int level, bool isRefresh) {
  const auto row = MinoAssetData::GetDataWithoutError(std::to_string(level));
  if (!row) return;
  // A source apart from that of the guild level, so that MAX_HP, ATTACK, ARMOR and EXP, which both
  // of them give, can stand side by side.
  EffectRows effects(GUILD_STORY_SOURCE);
  effects.Original("MAX_HP", static_cast<float>(row->gs_maxHP));
  effects.Original("ATTACK", static_cast<float>(row->gs_attack));
  effects.Original("ARMOR", static_cast<float>(row->gs_armor));
  effects.Original("CRIT_RES", static_cast<float>(row->gs_critRes));
  effects.Original("EXP", row->gs_expA);
  Replace(effects, isRefresh);
}
