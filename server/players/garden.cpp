/*
 * Keeps what is sown on an island in its owner's record and turns it into the spots that guests
 * see. The record holds a seed and a time of ripeness for each bed; sowing and clearing change it
 * first, then rebuild the spot from it.
 */
#include "server/players/garden.h"

#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_world.h"
#include "lib/core/util/text.h"
#include "server/economy/goods.h"

namespace server {

namespace {

// An island has the id of its owner, who must be among the players.
json::object& Garden(const World& world, const Place& island) { return world.players.At(island.id)->garden; }

json::object BedOf(const World& world, const Place& island, const std::string& bed) {
  SpotInfoData info = island.map->mapData.spotDataMap.At(bed);
  const json::value* plant = Garden(world, island).if_contains(bed);
  if (!plant) return island.MakeSpot(bed, info, world.sheets);
  // info is a copy, so the map's own data keeps its event.
  info.fix = plant->at("seed").as_string();  // the event of a plant is called as its seed
  json::object spot = island.MakeSpot(bed, info, world.sheets);
  spot["duration"] = spot["delay"] = plant->at("ripe");
  return spot;
}

void Renew(Request& request, const std::string& bed) {  // something else stands there now, for everybody
  Place& island = *request.player.place;
  // The first record is taken with the bed gone, the second with its new spot, and they are sent
  // in that order.
  island.spots.erase(bed);
  json::array records{island.SpotRecord(bed)};
  island.spots[bed] = BedOf(request.world, island, bed);
  records.push_back(island.SpotRecord(bed));
  for (auto& record : records) request.answer.Record(record.as_object());
  request.world.Tell(island, records, &request.player);
}

}

void ShowGarden(const World& world, Place& island) {
  for (auto& plant : Garden(world, island)) {
    const std::string bed(plant.key()), seed(plant.value().at("seed").as_string());
    // A plant whose bed or seed no longer exists is skipped but stays in the record.
    if (island.spots.contains(bed) && world.sheets.Find<EventAssetData>(seed))
      island.spots[bed] = BedOf(world, island, bed);
  }
}

void Sow(Request& request, const std::string& bed, const std::string& seed) {
  const auto plant = request.world.sheets.Find<EventAssetData>(seed);
  if (!plant || plant->type != "PLANT") throw Refusal{"WRONG_ARGUMENT"};
  Pay(request.world, request.changes, {{seed, 1}});
  // Sown at 1000 with a delay of 500, it is ripe at 1500.
  const int64_t ripe = request.world.clock.Now() + plant->delay;
  Garden(request.world, *request.player.place)[bed] = {{"seed", seed}, {"ripe", ripe}};
  Renew(request, bed);
}
void ClearBed(Request& request, const std::string& bed) {
  Garden(request.world, *request.player.place).erase(bed);
  Renew(request, bed);
}

}
