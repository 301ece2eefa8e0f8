#include "server/run.h"

#include "server/goods.h"
#include "server/happened.h"

namespace server {

namespace {

json::object& Save(Player& player) { return player.state.at("LoadData").as_object(); }

void TellRun(Request& request, json::object run) {
  request.answer.Record({{"type", "IMODEL"}, {"data", {{"args", json::array{"ExplorationData", run}}}}});
  Save(request.player)["explorationData"] = std::move(run);
}

int StepsDone(Player& player, const std::string& region) {
  const json::value* done = Save(player).at("story").as_object().if_contains(region);
  return done ? done->to_number<int>() : 0;
}

}

bool IsRun(const Place& place) { return place.map->type == PLACE_TYPE::STORY; }

void StartRun(Request& request, PLACE_TYPE type, const std::string& region, int step) {
  if (type != PLACE_TYPE::STORY) throw Refusal{"NOT_SUPPORTED"};
  if (step > StepsDone(request.player, region) + 1) throw Refusal{"NOT_ENOUGH_STEP"};
  Place& place = request.world.Run("STORY_" + region + "_" + std::to_string(step), request.player);
  if (request.player.place == &place) throw Refusal{"ALREADY_IN_MAP"};
  TellRun(request, {{"type", "STORY"},
                    {"state", "PLAY"},
                    {"region", region},
                    {"step", step},
                    {"time", request.world.clock.Now()},
                    {"map", place.map->key},
                    {"bag", json::object()},
                    {"battle", json::object()},
                    {"spotMap", json::object()}});
  request.world.Move(request.player, place, request.answer);
}

void EndRun(Request& request, bool isCleared) {
  json::object& run = Save(request.player).at("explorationData").as_object();
  if (!request.player.place || !IsRun(*request.player.place) || run.at("state") != "PLAY") return;
  run["state"] = isCleared ? "DONE" : "FAIL";
  request.answer.Record(
      {{"type", "IFIELD"}, {"data", {{"args", json::array{"ExplorationData", "state", run.at("state")}}}}});
  if (!isCleared) return request.answer.Record({{"type", "FAIL"}, {"data", json::object()}});
  const std::string region(run.at("region").as_string());
  const int step = run.at("step").to_number<int>();
  const bool isFirst = step > StepsDone(request.player, region);
  if (isFirst) {
    Save(request.player).at("story").as_object()[region] = step;
    Give(request.world, request.changes, request.player.place->map->rewards);
  }
  Happened(request.world, request.changes, "STORY", {{"KEY", request.player.place->map->key}, {"REGION", region}}, 1);
  request.answer.Record(
      {{"type", "STORY_CLEAR"}, {"sub", region}, {"data", {{"value", StepsDone(request.player, region)}}}});
}

void LeaveRun(Request& request) {
  if (request.player.place && IsRun(*request.player.place)) TellRun(request, {});
}

}
