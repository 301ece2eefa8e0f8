// Somebody who plays for hours by the server's own rules, as a sensible person does, and faster than the clock: what
// becomes of players by the numbers in the sheets. What is no fight (a talk, a visit, a story) takes a minute.
#pragma once
#include "game/data/config/companions.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "tests/server/servers.h"

namespace server {

class Career {
 public:
  explicit Career(uint64_t luck = 1) { world.luck = Luck(luck); }
  void PlayUntil(int minute);
  int Level() const { return me.Level(); }
  int Power() const;
  int64_t Have(const std::string& key) const;
  std::string Next() const;  // what there is to do: a chapter, a piece of gear, an artifact
  const World& TheWorld() const { return world; }

  struct Chapter {
    std::string key;
    int minute, level, power;  // when it was over
    std::string boss;
    int tries;  // to beat him
  };
  M::List<Chapter> chapters;
  M::Dict<int, int> levels;  // the minute in which each was reached
  int64_t earned = 0;        // gold
  int falls = 0, wishes = 0;

 private:
  int Minute() const { return static_cast<int>((world.clock.Now() - newYear2026) / 60'000); }
  bool Ask(std::string_view address, const json::array& arguments);  // false: it was refused
  void Note(), Pass(int seconds), Play();

  M::Ptr<QuestAssetData> Quest() const;  // the chapter's; none: the story is over
  void End(const QuestAssetData&), Do(const QuestAssetData&);

  void GoTo(const std::string& map), Drink(), Rest();
  bool Dares(const MapAssetData&) const;
  const MapAssetData& Ground(const std::string& foe) const;
  std::string Source(const std::string& good) const, Missing() const;
  Monster* Nearest(const std::string& foe) const;
  void Hunt(std::string foe), Challenge(const MonsterAssetData&);

  void Improve(), Make(), Dress(), Forge(), Learn(), Train(), Collect();
  template <class Row> void Choose(const char* set, const char* merge, const char* wear);
  int CountOfTier(const ItemAssetData& atLeast) const;
  M::Ptr<RecipeAssetData> NextPiece() const;
  const M::Dict<std::string, ArtifactAssetData>& Artifacts() const;
  std::string NextArtifact() const;
  const json::object& Worn() const { return me.Model("Preset").at("equip").as_object(); }
  const json::object& Things() const { return me.Model("InventoryData").at("changeableItemDic").as_object(); }

  Servers servers;
  std::unique_ptr<Visitor> line = servers.Join("u1");
  World& world = servers.game->TheWorld();
  Player& me = servers.Of("u1");
  M::Dict<std::string, int> respect;  // the power with which one dares again to go to a place, or up to a boss
  std::string boss;                   // of this chapter
  int tries = 0;                      // to beat him
  int improved = -100;                // the minute
  int64_t gold = Have("GOLD");
};

}
