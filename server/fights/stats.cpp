/*
 * Works out what a fighter's stats are and writes the result into a player's record. For players,
 * Sum goes through the sources one by one, collects their effects in `rows` and moves them into a
 * Stats; for monsters, the sheet row and its states are enough. Stats keeps the effects themselves
 * and adds them up only when a stat is asked for, at the moment it was made for. Compose applies
 * the outcome to a player and tells the place what changed, while Refill and Rise build on it.
 */
#include "server/fights/stats.h"

#include <cmath>

#include "game/data/effects/effect_rows.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"
#include "lib/core/util/number_text.h"
#include "server/players/player.h"
#include "server/sheets.h"
#include "server/social/guilds.h"
#include "server/world.h"

namespace server {

namespace {

// A missing field or one of another type gives a shared empty object, so calls can be nested and
// loops simply find nothing.
const json::object& ObjectIn(const json::object& record, std::string_view name) {
  static const json::object none;
  auto* value = record.if_contains(name);
  return value && value->is_object() ? value->get_object() : none;
}
const json::array& ListIn(const json::object& record, std::string_view name) {
  static const json::array none;
  auto* value = record.if_contains(name);
  return value && value->is_array() ? value->get_array() : none;
}

// One source after the other, as the client builds them. What is missing or broken costs only itself.
class Sum {
 public:
  // Keeps references into the player's models, so it must not outlive the player. Of moves the
  // result out, which makes a Sum good for one use.
  Sum(const Player& player, const Sheets& sheets, int64_t now)
      : save(player.Model("LoadData")),
        mino(player.Mino()),
        preset(player.Model("Preset")),
        guild(player.guild),
        sheets(sheets),
        all(now) {}

  Stats Of(int level) {
    for (auto& effect : sheets.Share<M::List<std::string>>("SYSTEM_EFFECT_VALUE")) rows.Add(effect);
    Row<MinoAssetData>(std::to_string(level), [this](const MinoAssetData& row) {
      rows.Original("MAX_HP", static_cast<float>(row.maxHP));
      rows.Original("MAX_MP", static_cast<float>(row.maxMP));
      rows.Original("ATTACK", static_cast<float>(row.attack));
      rows.Original("ATTACK_MIN", static_cast<float>(row.attackMin));
    });
    AddStates();
    AddSkills();
    AddGear();
    AddRaised();
    AddCards();
    AddCompanions<AvatarAssetData>("avatar", TextIn(preset, "ava"));
    AddCompanions<PetAssetData>("pet", TextIn(preset, "pet"));
    AddLinks();
    AddWeaponLooks();
    AddCollected();
    if (guild) AddGuild(*guild);
    // Has to come before AddPoints, which reads the STR, CON and INT totals from `all`, with what
    // gear and the other sources added to them.
    all.Add(std::exchange(rows.map, {}));
    AddPoints();
    return std::move(all);
  }

 private:
  // Both the missing row and whatever `add` throws, such as .at() past the end of a list, are
  // raised inside Try, under the key they belong to.
  template <class R, class F> void Row(const std::string& key, F add) {
    rows.Try(key, [&] {
      const auto row = sheets.Find<R>(key);
      if (!row) throw M::Error("no row of " + std::string(M::TypeName<R>()));
      add(*row);
    });
  }

  void AddStates() {
    for (auto& [key, state] : ObjectIn(ObjectIn(mino, "characterData"), "stateMap"))
      Row<StateAssetData>(key, [this](const StateAssetData& row) { rows.AddSetEffects(row.abilityList); });
  }
  void AddSkills() {
    for (auto& [category, learned] : ObjectIn(mino, "skill"))
      for (auto& [key, level] : ObjectIn(learned.as_object(), "skillMap"))
        Row<MinoSkillAssetData>(key, [&](const MinoSkillAssetData& row) {
          // The level learned is the index into the list, so the first entry belongs to level 0.
          rows.AddSetEffects(row.ability.at(level.template to_number<size_t>()));
        });
  }

  void AddGear() {
    const json::object& things = ObjectIn(ObjectIn(save, "inventoryData"), "changeableItemDic");
    const json::object& worn = ObjectIn(preset, "equip");
    for (auto& slot : sheets.Share<M::List<std::string>>("EQUIP_TYPE")) {
      // The preset names the thing worn in the slot, and the inventory holds the thing itself. An
      // empty slot or a thing no longer owned ends in an empty object and is passed over.
      const json::object& thing = ObjectIn(things, TextIn(worn, slot));
      if (thing.empty()) continue;
      const int level = NumberIn(thing, "lv");
      Row<ItemAssetData>(TextIn(thing, "key"), [&](const ItemAssetData& row) {
        for (const EffectValueData& effect : ItemEffects(row, level)) rows.Add(effect, 1);
        // Each threshold reached adds its own effect, on top of those before: with levels 3, 6 and
        // 9, a thing at 6 gets the first two. The two lists run in parallel.
        for (size_t i = 0; i < row.reinforceAbilityLevel.size(); ++i)
          if (level >= row.reinforceAbilityLevel[i]) rows.Add(row.reinforceAbility[i]);
      });
      for (auto& [group, added] : ObjectIn(thing, "addition")) {
        M::List<M::KeyValueData> abilities;
        M::FromJson(abilities, added);
        rows.AddSetEffects(abilities);
      }
    }
  }

  void AddGuild(const Guild& guild) {
    Row<MinoAssetData>(std::to_string(guild.Level(sheets)), [this](const MinoAssetData& row) {
      AddGains({{"MAX_HP", row.g_maxHP},
                {"ATTACK", row.g_attack},
                {"ARMOR", row.g_armor},
                {"ACCURACY", row.g_accuracy},
                {"EXP", row.g_expA},
                {"P_MP", row.g_mpP}});
    });
    // The guild's level and its story each pick a row of the same sheet, but read different
    // columns of it.
    if (guild.Story() == 0) return;
    Row<MinoAssetData>(std::to_string(guild.Story()), [this](const MinoAssetData& row) {
      AddGains({{"MAX_HP", row.gs_maxHP},
                {"ATTACK", row.gs_attack},
                {"ARMOR", row.gs_armor},
                {"CRIT_RES", row.gs_critRes},
                {"EXP", row.gs_expA}});
    });
  }
  void AddGains(std::initializer_list<std::pair<const char*, float>> gains) {
    for (auto& [stat, value] : gains) rows.Original(stat, value);
  }

  void AddRaised() {  // a count goes round the rows of its effect
    const json::object& counts = ObjectIn(save, "effect");
    for (auto& [key, effects] : sheets.Share<M::Dict<std::string, M::List<EffectValueData>>>("EFFECT")) {
      const int count = NumberIn(counts, key), size = static_cast<int>(effects.size());
      // A count of 7 over 3 rows gives them 3, 2 and 2 times. With no rows the loop doesn't start,
      // so there is no division by zero.
      for (int i = 0; i < size && count; ++i)
        rows.Add(effects[i], static_cast<float>(count / size + (i < count % size)));
    }
  }
  void AddCards() {
    for (auto& [card, level] : ObjectIn(save, "core"))
      Row<IllustrationAssetData>(card, [&](const IllustrationAssetData& row) {
        // The card's row names one effect, and the card's level picks its value.
        rows.Add(row.effect, row.effectValue.at(level.template to_number<size_t>()));
      });
    for (auto& charm : ListIn(save, "charm"))
      Row<ItemAssetData>(std::string(charm.as_string()), [this](const ItemAssetData& row) {
        for (auto& ability : row.ability) rows.Add(ability.sub);
      });
  }

  // Everyone owned adds its lasting effects, worn or not; the one worn adds its ability besides.
  // The text holds its key and level, parted by a comma.
  template <class R> void AddCompanions(std::string_view kind, const std::string& worn) {  // "AVA_1,0"
    for (auto& [key, one] : ObjectIn(ObjectIn(save, kind), "data"))
      Row<R>(key, [&](const R& row) {
        // The level itself is included, so lv 2 brings keep[0], keep[1] and keep[2], as far as the
        // row has them.
        for (int level = 0; level <= NumberIn(one.as_object(), "lv") && level < static_cast<int>(row.keep.size());
             ++level)
          rows.Add(row.keep[level].sub);
        for (auto& soul : ListIn(one.as_object(), "soul"))
          if (auto* effect = row.soulOpen.Find(std::string(soul.as_string()))) rows.Add(*effect);
      });
    if (worn.empty()) return;
    const auto parts = M::Split(worn, ',');
    // Without a second part, or with one that is no number, level 0 is taken.
    const int level = parts.size() == 2 ? M::TryNumber<int>(parts[1]).value_or(0) : 0;
    Row<R>(std::string(parts[0]), [&](const R& row) { ByLevel(row.ability, row.abilityValue, level); });
  }
  void AddLinks() {
    const json::object& avatar = ObjectIn(save, "avatar");
    for (auto& key : ListIn(avatar, "link"))
      Row<AvatarAssetData>(std::string(key.as_string()), [&](const AvatarAssetData& row) {
        // The level comes from the linked avatar's own entry in the save, not from the one worn.
        ByLevel(row.link, row.linkValue, NumberIn(ObjectIn(ObjectIn(avatar, "data"), row.key), "lv"));
      });
  }
  void ByLevel(const M::List<M::KeyValueData>& effects, const M::List<M::List<float>>& values, int level) {
    // Outer index: the effect; inner index: the level. Either one out of range throws, so this is
    // called from within Row.
    for (size_t i = 0; i < effects.size(); ++i) rows.Add(effects[i].sub, values.at(i).at(level));
  }

  void AddWeaponLooks() {
    const std::string worn = TextIn(preset, "wp");
    // Each look owned gives its `keep` effects. The one worn gives its `equip` effects too.
    for (auto& key : ListIn(save, "weapon"))
      Row<WeaponAssetData>(std::string(key.as_string()), [this](const WeaponAssetData& row) {
        for (auto& effect : row.keep) rows.Add(effect);
      });
    if (!worn.empty())
      Row<WeaponAssetData>(worn, [this](const WeaponAssetData& row) {
        for (auto& effect : row.equip) rows.Add(effect);
      });
  }
  void AddCollected() {
    for (auto& [key, artifact] : ObjectIn(save, "artifact"))
      for (auto& option : ListIn(artifact.as_object(), "effect")) rows.Add(TextIn(option.as_object(), "sub"));
    // Nested by book, type and slot; at the bottom, "type" names the item and "value" is an index
    // into its collectValue.
    for (auto& [book, types] : ObjectIn(save, "collect"))
      for (auto& [type, things] : types.as_object())
        for (auto& [slot, thing] : things.as_object())
          Row<ItemAssetData>(TextIn(thing.as_object(), "type"), [&](const ItemAssetData& row) {
            rows.Add(row.collectAbility, row.collectValue.at(NumberIn(thing.as_object(), "value")));
          });
  }

  // Four points make one unit. Each unit counts in all four rows, the points beyond in the first ones.
  void AddPoints() {
    struct Points {
      const char *name, *gives;
      int count;
    };
    const Points kinds[] = {{"STR", "STAT_STR", NumberIn(mino, "STR")},
                            {"CON", "STAT_CON", NumberIn(mino, "CON")},
                            {"INT", "STAT_INT", NumberIn(mino, "INT")}};
    // Only whole units go in as the base: 10 points of STR give 2.
    for (auto& kind : kinds) rows.Original(kind.name, static_cast<float>(kind.count >> 2));
    // Moved over now, so that Whole below sees these units together with the bonuses on the same
    // stat.
    all.Add(std::exchange(rows.map, {}));
    for (auto& kind : kinds) {
      const auto& gives = sheets.Share<M::List<EffectValueData>>(kind.gives);
      // If bonuses raise those 2 units to 5, the four rows count 6, 6, 5 and 5 times: 5 for the
      // units, and one more in the first two for the 2 points left over.
      for (int i = 0; i < 4 && i < static_cast<int>(gives.size()); ++i)
        rows.Add(gives[i], static_cast<float>(all.Whole(kind.name) + (i < kind.count % 4)));
    }
    all.Add(std::exchange(rows.map, {}));
  }

  const json::object &save, &mino, &preset;
  const Guild* guild;
  const Sheets& sheets;
  EffectRows rows{"STATS"};
  Stats all;
};

}

// Appends and keeps what was there, so effects of several sources on one stat stand side by side.
void Stats::Add(const M::Dict<std::string, M::List<EffectValueData>>& more) {
  for (auto& [stat, given] : more) {
    auto& known = effects[stat];
    known.insert(known.end(), given.begin(), given.end());
  }
}

// Additions are not multiplied. A base of 100 with ADD 20, OPMUL 0.5 and OMMUL 0.2 gives 20 + 100
// * 1.5 * 0.8 = 140. A stat without effects is 0, and multipliers without a base give 0 as well.
float Stats::operator[](const std::string& stat) const {
  const auto* given = effects.Find(stat);
  if (!given) return 0;
  float original = 0, added = 0, multiplied = 1;
  for (const EffectValueData& effect : *given) {
    if (effect.method == EFFECT_METHOD::ORI) original += effect.value;  // whatever its times
    // Both ends belong to the span, and an end of 0 means that it doesn't run out.
    if (effect.start > now || (effect.end != 0 && effect.end < now)) continue;
    if (effect.method == EFFECT_METHOD::ADD) added += effect.value;
    if (effect.method == EFFECT_METHOD::MUL) multiplied *= effect.value;
    if (effect.method == EFFECT_METHOD::OPMUL) multiplied *= 1 + effect.value;
    // Held at 0, so a reduction beyond the whole can't turn the product negative.
    if (effect.method == EFFECT_METHOD::OMMUL) multiplied *= std::max(1 - effect.value, 0.0f);
  }
  return added + original * multiplied;
}
// In the usual rounding mode, halves go to the even neighbour: 2.5 becomes 2 and 3.5 becomes 4.
int Stats::Whole(const std::string& stat) const { return static_cast<int>(std::nearbyint((*this)[stat])); }

Stats StatsOf(const Player& player, const Sheets& sheets, int64_t now) {
  return Sum(player, sheets, now).Of(player.Level());
}

Stats StatsOf(const MonsterAssetData& row, const Sheets& sheets) {
  EffectRows rows("MONSTER");
  const std::pair<const char*, float> stats[] = {{"MAX_HP", row.hp},
                                                 {"MOVE", row.move},
                                                 {"DETECT", row.detect},
                                                 {"ATTACK", row.attack},
                                                 {"ATTACK_MIN", row.attackMin},
                                                 {"ARMOR_P", row.armorP},
                                                 {"ARMOR_M", row.armorM},
                                                 {"CRIT", row.crit},
                                                 {"CRIT_RES", row.critRes},
                                                 {"EVASION", row.evasion},
                                                 {"ACCURACY", row.accuracy}};
  for (auto& [stat, value] : stats) rows.Original(stat, value);
  for (auto& key : row.stateList)
    if (const auto state = sheets.Find<StateAssetData>(key)) rows.AddSetEffects(state->abilityList);
  // Made for time 0, so of the effects other than base values, one with a later start doesn't
  // count.
  Stats all(0);
  all.Add(rows.map);
  return all;
}

int PowerOf(const Stats& stats, const Sheets& sheets) {
  M::List<double> values;
  // The order of this sheet list is the order in which the formulas get their values.
  for (auto& name : sheets.Share<M::List<std::string>>("EFFECT_CONST")) values.push_back(stats[name]);
  int power = 0;
  // Each part is held between 0 and 1e8 before the cast, so the sum of three fits an int. With 0.0
  // as the first argument of std::max, a result that is not a number becomes 0.
  for (const char* formula : {"ATTACK_P_FORMULA", "ATTACK_M_FORMULA", "ARMOR_FORMULA"})
    power += static_cast<int>(std::min(std::max(0.0, sheets.FormulaOf(formula)(values)), 1e8));
  return power;
}

void Compose(Player& player, const Sheets& sheets, int64_t now) {
  const Stats stats = StatsOf(player, sheets, now);
  json::object& character = player.Character();
  json::array told;  // the others let them walk, and see how hurt they are
  const auto tell = [&](const char* stat, auto before, auto after) {
    if (before != after)
      told.push_back({{"type", "AE"}, {"sender", player.id}, {"sub", stat}, {"data", {{"v", after}}}});
  };
  // These two compare with the old values, so they must come before the lines that overwrite them.
  tell("MOVE", player.Speed(), stats["MOVE"]);
  tell("MAX_HP", player.MostHealth(), stats.Whole("MAX_HP"));
  character["mHP"] = stats.Whole("MAX_HP");
  player.SetSpeed(stats["MOVE"], now);
  player.mostMana = stats.Whole("MAX_MP");
  player.power = PowerOf(stats, sheets);
  // Only lowers: if the most health falls from 500 to 400, somebody with 450 is cut to 400 and the
  // place is told, while somebody with 300 keeps it.
  const auto cap = [&](const char* field, const char* record, int most) {
    if (NumberIn(character, field) <= most) return;
    character[field] = most;
    told.push_back({{"type", record}, {"sender", player.id}, {"data", {{"value", most}}}});
  };
  cap("hp", "FHP", player.MostHealth());
  cap("mp", "FMP", player.mostMana);
  if (player.place && !told.empty()) World::Tell(*player.place, told);
}

void Refill(Player& player, const Sheets& sheets, int64_t now) {
  // Set far too high on purpose: Compose works out the new maxima, cuts both down to them and
  // sends the records.
  player.Character()["hp"] = player.Character()["mp"] = INT32_MAX;
  Compose(player, sheets, now);
}

// Looks at all rows, so their order doesn't matter and several levels can be gained at once. With
// 300 exp, and rows asking 100 for level 4, 250 for 5 and 500 for 6, level 3 becomes 5. The search
// starts from the present level, so nobody sinks.
bool Rise(Player& player, const Sheets& sheets, int64_t now) {
  const int64_t exp = player.Get(&MinoData::exp);
  int level = player.Level();
  for (auto& row : sheets.All<MinoAssetData>())
    if (row->exp <= exp) level = std::max(level, M::ParseNumber<int>(row->key));
  if (level == player.Level()) return false;
  // Before Refill, since the stats are worked out from the level the player has by then.
  player.Set(&MinoData::level, level);
  Refill(player, sheets, now);
  return true;
}

}
