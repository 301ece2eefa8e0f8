/*
 * Plays a hero's whole career on the server without a client, to measure how long it takes.
 * PlayUntil repeats Play, which improves the gear every few minutes and otherwise follows the open
 * quest: it takes the reward, fights, or does what the mission asks. Requests go through Ask,
 * whose refusals steer many of the choices, and time goes by in Pass. Both call Note, which keeps
 * count of gold and levels. Defeats are remembered in "respect", so that he comes back stronger.
 */
#include "tests/server/career.h"

#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/grade.h"
#include "game/data/sheets/place_type.h"
#include "server/economy/goods.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/happened.h"
#include "server/requests/request.h"

namespace server {

int Career::Power() const { return PowerOf(StatsOf(me, world.sheets, world.clock.Now()), world.sheets); }
int64_t Career::Have(const std::string& key) const { return CountOf(me, key); }

// ---------------------------------------------------------------- time

bool Career::Ask(std::string_view address, const json::array& arguments) {  // as over the line, but at once
  // Writing the arguments out and reading them back gives the request the kinds of values it would
  // get from a client. A refusal is an ordinary answer, false; other exceptions go through.
  try {
    AskFor(world, me, address, json::parse(json::serialize(arguments)).as_array());
    Note();
    return true;
  } catch (const Refusal&) { return false; }
}

void Career::Note() {
  const int64_t now = Have("GOLD");
  // Adds up what comes in and ignores what is spent. From 100 to 150 gold earns 50, down to 120
  // earns nothing, and up to 130 earns 10, because the last amount is replaced each time.
  earned += std::max<int64_t>(now - std::exchange(gold, now), 0);
  if (!levels.Has(Level())) levels[Level()] = Minute();
}
void Career::Pass(int seconds) {
  for (; seconds > 0; --seconds) {
    const bool wasDead = me.IsDead();
    // Nothing is really sent over this connection, so it is marked as just heard from, lest the
    // server take it for silent.
    me.connection->lastHeard = world.clock.Now();
    servers.game->Advance(1000);
    servers.game->Poll();
    // Counts the step from alive to dead, not each second he lies there.
    falls += me.IsDead() && !wasDead;
    // Nobody reads these messages, and over a career of many hours they would pile up.
    line->heard.clear();
    Note();
  }
}

void Career::PlayUntil(int minute) {
  while (Minute() < minute) Play();
}
// One move in the game, of no fixed length: it may be a request that takes no time or a boss's
// fight of 15 minutes. PlayUntil can therefore end later than the minute it was given.
void Career::Play() {
  constexpr int betweenImprovements = 5;
  if (Minute() - improved >= betweenImprovements) Improve();
  const auto quest = Quest();
  if (!quest) return Hunt("");
  // The server decides whether the quest is done: if it grants the reward the chapter is closed,
  // and if it refuses there is still something to do.
  if (Ask("Quest.GetMainReward", {0})) return End(*quest);
  if (quest->mission != "F_KILL") return Do(*quest);
  const auto foe = world.sheets.Find<MonsterAssetData>(quest->condition[0].condition.value);
  if (foe->type == "BOSS")
    Challenge(*foe);
  else
    Hunt(foe->key);
}

// ---------------------------------------------------------------- the story

M::Ptr<QuestAssetData> Career::Quest() const {
  // The first main quest whose reward hasn't been taken. The one that waits for NEW_TALES counts
  // as none, so from there on Play just hunts and Next() names gear and artifacts.
  const json::array& quests = me.Model("QuestSetData").at("mainList").as_array();
  const auto open = std::ranges::find_if(quests, [](auto& quest) { return !quest.at("reward").as_bool(); });
  if (open == quests.end()) return {};
  const auto row = world.sheets.Find<QuestAssetData>(TextIn(open->as_object(), "key"));
  const bool isLast = !row->condition.empty() && row->condition[0].condition.value == "NEW_TALES";
  return isLast ? nullptr : row;
}
std::string Career::Next() const {
  if (const auto quest = Quest()) return quest->key;
  if (const auto piece = NextPiece()) return piece->key;
  const std::string artifact = NextArtifact();
  return artifact.empty() ? "" : "ARTIFACT_" + artifact;
}

// Takes boss and tries along and clears them, so that the next chapter begins with none.
void Career::End(const QuestAssetData& quest) {
  chapters.push_back({quest.key, Minute(), Level(), Power(), std::exchange(boss, ""), std::exchange(tries, 0)});
}

void Career::Do(const QuestAssetData& quest) {
  // Goes over a copy, since a granted request may change what is worn, and stops at the first
  // piece that is accepted.
  const auto works = [&](const char* with, const char* stone) {  // on whatever is worn, if there is a stone
    return std::ranges::any_of(json::object(Worn()), [&](auto& worn) { return Ask(with, {worn.value(), stone}); });
  };
  if (quest.mission == "REINFORCE") return works("Item.Reinforce", "STONE_R") ? Pass(10) : Hunt("");
  if (quest.mission == "ENCHANT") return works("Item.Enchant", "STONE_E") ? Pass(10) : Hunt("");
  if (quest.mission == "QUEST_OFFER") {
    const std::string good = quest.condition[0].condition.value;
    const int count = std::stoi(quest.value);
    // Until there is enough to offer, he hunts a monster that leaves this good.
    return Have(good) < count ? Hunt(Source(good)) : void(Ask("Item.Offer", {{{good, count}}, json::array()}));
  }
  // What remains needs a person's hands, such as a talk or a walk. It is charged with a minute and
  // then simply reported as done; the reward is taken in a later Play.
  Pass(60);
  if (quest.mission == "STEP") {
    End(quest);
    return void(Ask("Game.NextTutorial", {NumberIn(me.Model("QuestSetData"), "step") + 1}));
  }
  Facts facts;
  for (auto& condition : quest.condition) facts[condition.key] = condition.condition.value;
  Changes changes(world, me);
  Happened(world, changes, quest.mission, facts, std::stoi(quest.value));
}

// ---------------------------------------------------------------- fights

void Career::GoTo(const std::string& map) {
  constexpr int journey = 5;
  if (me.place->map->key == map) return;
  json::array& won = me.Model("LoadData").at("clear").as_array();
  const auto row = world.sheets.Find<MapAssetData>(map);
  // A closed map is opened by entering its key among the cleared ones, at a price of two minutes,
  // instead of playing what would open it.
  if (!row->limit.empty() && std::ranges::find(won, json::value(row->limit)) == won.end()) {
    won.emplace_back(row->limit);
    Pass(120);
  }
  Ask("Place.Move", {map});
  Pass(journey);
}
void Career::Drink() {
  // Below half: 49 of 100 drinks, 50 doesn't.
  if (!me.IsDead() && me.Health() * 2 < me.MostHealth()) Ask("Item.Use", {"POTION", 2});
}
void Career::Rest() {
  GoTo(World::home);
  while (me.Health() < me.MostHealth() * 0.95) Pass(1);
}

// Wants the power recommended for the map and, after a fall there, the higher one noted in
// "respect". Having fallen with 120 he returns at 120 * 21 / 20 = 126.
bool Career::Dares(const MapAssetData& map) const {
  const int* hurt = respect.Find(map.key);
  return Power() >= std::max(map.recommend, hurt ? *hurt : 0);
}
const MapAssetData& Career::Ground(const std::string& foe) const {  // where it lives, else where one grows best
  const auto row = world.sheets.Find<MonsterAssetData>(foe);
  const auto home = row ? world.sheets.Find<MapAssetData>(row->map) : nullptr;
  if (home && Dares(*home)) return *home;
  // The open map with the highest recommendation he dares. ISLAND is where the search starts, and
  // it stays the answer if he dares nothing better, so there is always a ground. An empty or
  // unknown foe ends up here, too.
  auto best = world.sheets.Find<MapAssetData>("ISLAND");
  for (auto& map : world.sheets.All<MapAssetData>())
    if (map->type == PLACE_TYPE::OPEN && map->recommend > std::max(best->recommend, 1) && Dares(*map)) best = map;
  return *best;
}
// Bosses have a type and are passed over, so the answer is somebody who can be hunted again and
// again. It is empty if none leaves the good.
std::string Career::Source(const std::string& good) const {  // who leaves it
  for (auto& loot : world.sheets.All<LootAssetData>())
    if (const auto foe = world.sheets.Find<MonsterAssetData>(loot->key); foe && foe->type.empty())
      if (loot->resultMap.Has(good)) return foe->key;
  return "";
}
std::string Career::Missing() const {  // for the next piece of gear, or the next artifact
  const auto piece = NextPiece();
  // Counts the first choice for each good, as Make() does when it sends zeros.
  for (size_t i = 0; piece && i < piece->goods.size(); ++i)
    if (Have(piece->goods[i][0]) < piece->count[i][0]) return piece->goods[i][0];
  const std::string artifact = piece ? "" : NextArtifact();
  if (!artifact.empty())
    for (auto& [good, count] : Artifacts().At(artifact).open)
      if (Have(good) < count) return good;
  return "";
}
Monster* Career::Nearest(const std::string& foe) const {
  Monster* nearest = nullptr;
  const auto far = [&](const Monster& monster) {
    return glm::distance(M::Vec2(monster.info.pos), me.At(world.clock.Now()));
  };
  for (auto& monster : me.place->monsters)
    if (monster->row->key == foe && !monster->isGone && !monster->IsDead())
      if (!nearest || far(*monster) < far(*nearest)) nearest = monster.get();
  return nearest;
}

void Career::Hunt(std::string foe) {  // a minute's
  constexpr float near = 10, range = 20;
  // If the foe is unknown, or lives where he doesn't dare to go yet, he gathers for his gear
  // instead. That may again give no name; then nobody is sought, and he fights whoever is near on
  // the best ground.
  if (const auto row = world.sheets.Find<MonsterAssetData>(foe); !row || Ground(foe).key != row->map)
    foe = Source(Missing());
  const MapAssetData& ground = Ground(foe);
  if (me.Health() * 10 < me.MostHealth() * 9) Rest();
  GoTo(ground.key);
  for (int second = 0; second < 60; ++second) {
    if (second % 10 == 0) {
      // Every ten seconds he is put 3 beside the nearest one if it is more than 10 away. Without
      // any, "there" is where he stands and he stays. The automatic fight is switched on again if
      // something has ended it.
      const Monster* wanted = Nearest(foe);
      const M::Vec2 there = wanted ? M::Vec2(wanted->info.pos) : me.At(world.clock.Now());
      if (glm::distance(there, me.At(world.clock.Now())) > near) me.Stand(there + M::Vec2(3, 0));
      if (me.autoRange == 0) Ask("Mino.Auto", {true, range});
    }
    Pass(1);
    if (me.IsDead()) respect[ground.key] = Power() * 21 / 20;
    // Breaks off below a third of his health; the next Hunt begins with a rest when less than nine
    // tenths are left.
    if (me.IsDead() || me.Health() * 3 < me.MostHealth()) return;
  }
}

void Career::Challenge(const MonsterAssetData& row) {
  constexpr int potions = 10;
  const int* hurt = respect.Find(row.key);
  // Maps and monsters share "respect". The boss's map must be dared and the power noted at the
  // last defeat be reached, otherwise he gathers strength first.
  if (Ground(row.key).key != row.map || (hurt && *hurt > Power())) return Hunt("");
  // Makes what is lacking: with 3 in the bag, 7 more.
  if (Have("POTION") < potions) Ask("Item.Craft", {"POTION", potions - Have("POTION"), {1}});
  Rest();
  GoTo(row.map);
  const Monster* foe = Nearest(row.key);
  if (!foe) return Hunt("");
  me.Stand(M::Vec2(foe->info.pos) + M::Vec2(3, 0));
  Ask("Mino.Auto", {true, 20});
  Ask("Mino.SetTarget", {foe->id});
  boss = row.key;
  ++tries;
  for (int second = 0; second < 900 && !me.IsDead() && !foe->IsDead(); ++second) {
    Pass(1);
    Drink();
  }
  // With 600 of 1000 left to the boss he wants a tenth more power before he returns; with 400 left
  // he may try again as he is.
  if (foe->Health() * 2 > foe->MostHealth()) respect[row.key] = Power() * 11 / 10;  // else once more: it is hurt
}

// ---------------------------------------------------------------- gear

void Career::Improve() {
  // Taken before the rest and the minute at home, so the interval runs from one start to the next.
  improved = Minute();
  Rest();
  Pass(60);
  {
    Changes changes(world, me);
    Give(world, changes, {{"WOOD", 3}, {"STONE", 3}, {"HERB", 3}});  // from the way
  }
  // The order matters: what is made can be worn, and what is worn is then forged. Training comes
  // after them, with the gold that is left.
  Make();
  Dress();
  Forge();
  Learn();
  Train();
  Collect();
}

int Career::CountOfTier(const ItemAssetData& atLeast) const {
  return static_cast<int>(std::ranges::count_if(Things(), [&](auto& thing) {
    const auto row = world.sheets.Find<ItemAssetData>(TextIn(thing.value().as_object(), "key"));
    return row && row->type == atLeast.type && row->tier >= atLeast.tier;
  }));
}
void Career::Make() {  // what is better than all of its kind
  for (auto& recipe : world.sheets.All<RecipeAssetData>()) {
    const auto made = world.sheets.Find<ItemAssetData>(recipe->key);
    // Rings fill two slots, so a second one of the same tier is still worth making.
    if (made && made->category == "EQUIP" && CountOfTier(*made) < (made->type == "RING" ? 2 : 1))
      Ask("Item.Craft", {recipe->key, 1, json::array(recipe->goods.size(), 0)});
  }
}
void Career::Dress() {
  // Sorted downwards by kind and tier, so the best of each kind comes first and takes the slot. Of
  // rings of tier 3, 2 and 1, the first goes to RING1 and the second to RING2; the third finds
  // RING2 taken.
  std::multimap<std::pair<std::string, int>, std::string, std::greater<>> best;
  for (auto& [id, thing] : Things())
    if (const auto row = world.sheets.Find<ItemAssetData>(TextIn(thing.as_object(), "key")))
      best.emplace(std::pair(row->type, row->tier), id);
  json::object worn;
  for (auto& [what, id] : best) {
    const std::string slot = what.first != "RING" ? what.first : worn.contains("RING1") ? "RING2" : "RING1";
    if (!worn.contains(slot)) worn[slot] = id;
  }
  Ask("Item.Equips", {worn});
}
void Career::Forge() {  // as long as nothing breaks
  constexpr int safe = 6, forRings = 15;
  for (const char* slot : {"WEAPON", "ARMOR", "HELMET", "RING1", "RING2"})
    if (const json::value* id = Worn().if_contains(slot)) {
      // A copy of the id, as the requests below may change the object it stands in.
      const std::string thing(id->as_string());
      while (NumberIn(Things().at(thing).as_object(), "lv") < safe && Ask("Item.Reinforce", {thing, "STONE_R"})) {}
      const bool isPlain = !Things().at(thing).at("addition").as_object().contains("ENCHANT");
      // Enchants while more than 15 stones are there, so a stock of them is kept back.
      if (isPlain && Have("STONE_E") > forRings) Ask("Item.Enchant", {thing, "STONE_E"});
    }
}

void Career::Learn() {  // of what gear leaves
  while (Ask("Mino.EffectUp", {"P_HP"})) {}
  for (auto& skill : world.sheets.All<MinoSkillAssetData>()) {
    const json::value* known = me.Mino().at("skill").as_object().if_contains(skill->category);
    const json::value* level = known ? known->at("skillMap").as_object().if_contains(skill->key) : nullptr;
    // Levels count from 0: a skill not yet known asks for the goods at 0, one known at level 2 for
    // those at 3. Past the end of the list it is fully learned.
    const size_t next = level ? level->to_number<size_t>() + 1 : 0;
    if (next >= skill->goods.size()) continue;
    bool isSpare = true;
    for (size_t i = 0; i < skill->goods[next].size(); ++i)
      isSpare = isSpare && Have(skill->goods[next][i][0]) >= 2 * skill->count[next][i][0];
    if (isSpare) Ask("Mino.LearnSkill", {skill->category, skill->key, next, json::array(skill->goods[next].size(), 0)});
  }
  Ask("Mino.RegistSkill", {"FIRE", 0, "A1"});
  Ask("Mino.RegistSkill", {"WAVE", 0, "A2"});
}
int64_t GoldFor(const RecipeAssetData& recipe) {
  for (size_t i = 0; i < recipe.goods.size(); ++i)
    if (recipe.goods[i][0] == "GOLD") return recipe.count[i][0];
  return 0;
}
// One piece of that tier is enough here, also for rings, unlike in Make(). A recipe without gold
// counts as costing 0 and so comes first.
M::Ptr<RecipeAssetData> Career::NextPiece() const {  // the cheapest that is better than all of its kind
  M::Ptr<RecipeAssetData> next;
  for (auto& recipe : world.sheets.All<RecipeAssetData>()) {
    const auto made = world.sheets.Find<ItemAssetData>(recipe->key);
    if (made && made->category == "EQUIP" && CountOfTier(*made) == 0)
      if (!next || GoldFor(*recipe) < GoldFor(*next)) next = recipe;
  }
  return next;
}
const M::Dict<std::string, ArtifactAssetData>& Career::Artifacts() const {
  return world.sheets.Share<M::Dict<std::string, ArtifactAssetData>>("ARTIFACT");
}
std::string Career::NextArtifact() const {  // that isn't open yet
  for (auto& [key, row] : Artifacts())
    if (!me.Model("LoadData").at("artifact").as_object().contains(key)) return key;
  return "";
}
void Career::Train() {
  const auto piece = NextPiece();
  // Saves for the next piece: if it costs 500, 800 are kept. STR is raised until this is reached
  // or the server refuses, and CON and INT get what is left.
  const int64_t kept = 300 + (piece ? GoldFor(*piece) : 0);
  for (const char* stat : {"STR", "CON", "INT"})
    while (Have("GOLD") > kept && Ask("Mino.StatUp", {stat, 1})) {}
}

// ---------------------------------------------------------------- the day

template <class Row> void Career::Choose(const char* set, const char* merge, const char* wear) {  // the rarest
  M::Ptr<Row> best;
  // A copy again, since merging changes the set while it is gone through. What a merge newly adds
  // is looked at the next time.
  for (auto& [key, mine] : json::object(me.Model(set).at("data").as_object())) {
    while (Ask(merge, {key})) {}
    const auto row = world.sheets.Find<Row>(key);
    if (row && (!best || GradeNamed(row->grade) > GradeNamed(best->grade))) best = row;
  }
  if (best) Ask(wear, {best->key});
}
void Career::Collect() {
  for (auto& mission : world.sheets.All<MissionAssetData>())
    while (!mission->values.empty() && Ask("Mission.GetReward", {mission->key})) {}
  for (auto& card : world.sheets.All<IllustrationAssetData>())
    if (!me.Model("LoadData").at("core").as_object().contains(card->key)) Ask("Mino.ActiveCore", {card->key, 1});
  // A granted purchase adds one, a refused one nothing.
  for (const char* wish : {"SUM_AVA_1", "SUM_PET_1", "SUM_OLD_1"}) wishes += Ask("Shop.Buy", {wish});
  // Artifacts wait until no better gear is left to make, the same order in which Missing() gathers
  // for them.
  if (!NextPiece()) Ask("Artifact.Change", {NextArtifact()});
  Choose<AvatarAssetData>("AvatarSetData", "Avatar.Merge", "Avatar.SetAvatar");
  Choose<PetAssetData>("PetSetData", "Pet.Merge", "Pet.SetPet");
}

}
