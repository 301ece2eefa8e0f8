// Whoever changes the world's numbers sees here what becomes of a player: `bench curve`. One lives by the server's own
// rules: hunts what the story asks for, rests when hurt, makes and strengthens gear, trains with the gold that is left.
// What is no fight (a talk, a visit, a story to the end, wood and herbs on the way) takes a minute and always succeeds.
#include "bench/curve.h"

#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/grade.h"
#include "game/data/sheets/place_type.h"
#include "server/economy/goods.h"
#include "server/fights/monsters.h"
#include "server/fights/stats.h"
#include "server/happened.h"
#include "tests/server/servers.h"

namespace {

using namespace server;

class Bot {
 public:
  void LiveUntil(int minute) {
    for (; minutes < minute; ++minutes) Minute();
  }
  void Tell() const {
    std::printf("%4d h  %5d  %5d  %7lld  %5d  %s\n", minutes / 60, me.Level(), Power(),
                static_cast<long long>(CountOf(me, "GOLD")), falls, chapter.c_str());
  }

 private:
  int Power() const { return PowerOf(StatsOf(me, world.sheets, world.clock.Now()), world.sheets); }
  std::string Ask(std::string_view address, json::array arguments) {
    const std::string code = servers.Ask(*line, address, std::move(arguments));
    line->heard.clear();
    return code;
  }

  void Minute() {
    if (minutes % 5 == 0) Ask("Rank.Refresh", {}), Improve(), Reconsider();
    if (minutes % 30 == 0) Gather();
    TakeRewards();
    const auto quest = Quest();
    const std::string foe = quest && quest->mission == "F_KILL" ? quest->condition[0].condition.value : "";
    if (quest && foe.empty() && std::exchange(done, chapter) != chapter) return Do(*quest), Wait(60);
    Hunt(foe);
  }

  // ---------------------------------------------------------------- the story

  const json::array& Quests() const { return me.Model("QuestSetData").at("mainList").as_array(); }
  M::Ptr<QuestAssetData> Quest() {  // none: the story is over
    for (auto& quest : Quests())
      if (!quest.at("reward").as_bool())
        return world.sheets.Find<QuestAssetData>(chapter = TextIn(quest.as_object(), "key"));
    return {};
  }
  void TakeRewards() {
    for (size_t i = 0; i < Quests().size(); ++i) {
      const json::object& quest = Quests()[i].as_object();
      if (!quest.at("reward").as_bool() && NumberIn(quest, "value") >= NumberIn(quest, "target"))
        return void(Ask("Quest.GetMainReward", {i}));
    }
  }
  void Do(const QuestAssetData& quest) {
    if (quest.mission == "STEP")
      return void(Ask("Game.NextTutorial", {NumberIn(me.Model("QuestSetData"), "step") + 1}));
    Facts facts;
    for (auto& condition : quest.condition) facts[condition.key] = condition.condition.value;
    Changes changes(world, me);
    Happened(world, changes, quest.mission, facts, std::stoi(quest.value));
  }

  // ---------------------------------------------------------------- fights

  std::string HomeOf(const std::string& foe) const {  // where it lives, best where one may stay
    std::string home = "FOREST_1";
    for (auto& map : world.sheets.All<MapAssetData>())
      if (std::ranges::any_of(map->mapData.spotDataMap, [&](auto& spot) { return spot.second.fix == foe; })) {
        if (map->type <= PLACE_TYPE::OPEN) return map->key;
        if (map->type == PLACE_TYPE::TIME) home = map->key;
      }
    return home;
  }
  void GoTo(const std::string& map) {
    if (me.place->map->key == map) return;
    json::array& won = me.Model("LoadData").at("clear").as_array();
    if (const auto row = world.sheets.Find<MapAssetData>(map); row && !row->limit.empty())
      if (std::ranges::find(won, json::value(row->limit)) == won.end()) won.emplace_back(row->limit);
    Ask("Place.Move", {map});
  }
  std::string Ground(const std::string& foe) const {  // where they are strong enough to look for it, or to grow
    const int power = static_cast<int>(Power() / caution);
    const std::string home = HomeOf(foe);
    auto best = world.sheets.Find<MapAssetData>(home);
    if (!foe.empty() && best->recommend <= power) return home;
    for (auto& map : world.sheets.All<MapAssetData>())
      if (map->type == PLACE_TYPE::OPEN && map->recommend <= power)
        if (best->recommend > power || map->recommend > best->recommend) best = map;
    return best->key;
  }
  void Hunt(const std::string& foe) {
    const std::string home = Ground(foe);
    for (int second = 0; second < 60; ++second) {
      const float health = static_cast<float>(me.Health()) / static_cast<float>(me.MostHealth());
      isResting = health < (isResting ? 0.95f : 0.35f);
      GoTo(isResting ? World::home : home);
      if (!isResting && !me.IsDead() && second % 10 == 0) Seek(foe);
      Wait(1);
    }
  }
  void Seek(const std::string& foe) {
    constexpr float near = 10, range = 20;
    for (auto& monster : me.place->monsters)
      if (monster->row->key == foe && !monster->isGone && !monster->IsDead()) {
        const M::Vec2 there(monster->info.pos);
        if (glm::distance(there, me.At(world.clock.Now())) > near) me.Stand(there + M::Vec2(3, 0));
        break;
      }
    if (me.autoRange == 0) Ask("Mino.Auto", {true, range});
  }
  void Wait(int seconds) {
    for (; seconds > 0; --seconds) {
      const bool wasDead = me.IsDead();
      servers.game->Advance(1000), servers.game->Poll();
      falls += me.IsDead() && !wasDead;
    }
    line->heard.clear();
  }

  void Reconsider() {  // whoever has gained nothing grows where it is easier
    const auto now = me.Mino().at("exp").to_number<int64_t>();
    if (std::exchange(gained, now) == now) caution += 0.25f;
    if (std::exchange(triedIn, chapter) != chapter) caution = 1;
  }

  // ---------------------------------------------------------------- gear

  void Gather() {  // what the day has earned, and friends for the crystals among it
    for (auto& mission : world.sheets.All<MissionAssetData>())
      if (NumberIn(MissionOf(world, me, *mission), "value") > 0) Ask("Mission.GetReward", {mission->key});
    for (const char* wish : {"SUM_AVA_1", "SUM_PET_1"})
      if (CountOf(me, "CASH") >= 10) Ask("Shop.Buy", {wish});
    Wear<AvatarAssetData>("AvatarSetData", "Avatar.SetAvatar"), Wear<PetAssetData>("PetSetData", "Pet.SetPet");
  }
  template <class Row> void Wear(const char* set, const char* address) {  // the highest
    M::Ptr<Row> best;
    for (auto& [key, mine] : me.Model(set).at("data").as_object())
      if (const auto row = world.sheets.Find<Row>(key))
        if (!best || GradeNamed(row->grade) > GradeNamed(best->grade)) best = row;
    if (best) Ask(address, {best->key});
  }
  void Improve() {
    {
      Changes changes(world, me);
      Give(world, changes, {{"WOOD", 3}, {"STONE", 3}, {"HERB", 3}});
    }
    for (auto& recipe : world.sheets.All<RecipeAssetData>())
      if (const auto made = world.sheets.Find<ItemAssetData>(recipe->key); made && made->category == "EQUIP")
        if (made->tier > TierOf(made->type) &&
            Ask("Item.Craft", {recipe->key, 1, json::array(recipe->goods.size(), 0)}) == "OK")
          Wear(*made);
    const json::object worn = me.Model("Preset").at("equip").as_object();  // a piece may break
    for (auto& [slot, id] : worn)
      if (CountOf(me, "STONE_R") > 0) Ask("Item.Reinforce", {id, "STONE_R"});
    for (const char* stat : {"STR", "CON"})
      if (CountOf(me, "GOLD") > savings) Ask("Mino.StatUp", {stat, 3});
  }
  int TierOf(const std::string& type) const {  // of the best that they have
    int best = 0;
    for (auto& [id, thing] : Things())
      if (const auto row = world.sheets.Find<ItemAssetData>(TextIn(thing.as_object(), "key")); row && row->type == type)
        best = std::max(best, row->tier);
    return best;
  }
  void Wear(const ItemAssetData& made) {
    for (auto& [id, thing] : Things())
      if (TextIn(thing.as_object(), "key") == made.key) return void(Ask("Item.Equip", {id}));
  }
  const json::object& Things() const { return me.Model("InventoryData").at("changeableItemDic").as_object(); }

  static constexpr int savings = 800;  // for the next piece of gear
  Servers servers;
  std::unique_ptr<Visitor> line = servers.Join("u1");
  World& world = servers.game->TheWorld();
  Player& me = servers.Of("u1");
  int minutes = 0, falls = 0;
  bool isResting = false;
  std::string chapter, triedIn, done;
  int64_t gained = -1;  // experience, when it was looked at last
  float caution = 1;    // how much stronger than a place's mark one wants to be
};

}

void TellTheCurve() {
  Bot bot;
  std::printf("after    level  power     gold  falls  chapter\n");
  for (int hours : {1, 3, 10}) bot.LiveUntil(hours * 60), bot.Tell(), std::fflush(stdout);
}
