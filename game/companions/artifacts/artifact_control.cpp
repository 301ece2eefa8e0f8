/*
 * Looks up my artifacts, works out what the next change costs, and sends the requests to change or
 * lock options.
 */
#include "game/companions/artifacts/artifact_control.h"

#include "game/data/config/companions.h"
#include "game/data/data_control.h"
#include "game/data/records/companion_data.h"
#include "game/data/records/load_data.h"

// An entry without options counts as not opened. The pointer leads into my save, so look it up
// again after an answer has come.
const ArtifactData* ArtifactControl::Find(const std::string& artifactID) {
  const ArtifactData* mine = DataControl::MyLoadData->artifact.Find(artifactID);
  return mine && !mine->effect.empty() ? mine : nullptr;
}

Dict<std::string, int> ArtifactControl::GetCost(const std::string& artifactID) {
  const ArtifactAssetData* row = ConfigManager::ARTIFACT.Find(artifactID);
  if (!row) return {};
  const ArtifactData* mine = Find(artifactID);
  if (!mine) return row->open;
  const auto locked =
      static_cast<size_t>(std::count_if(mine->loc.begin(), mine->loc.end(), [](bool is) { return is; }));
  Dict<std::string, int> cost;
  if (locked >= mine->effect.size()) return cost;
  // The number of locked options picks the amount, and the last one holds for any beyond it. With
  // amounts 10, 20, 30, one lock costs 20 and four locks cost 30.
  for (auto& [item, amounts] : row->cost)
    if (!amounts.empty()) cost[item] = amounts[std::min(locked, amounts.size() - 1)];
  return cost;
}

void ArtifactControl::Change(const std::string& artifactID, Reply reply) {
  Ask("Artifact.Change", artifactID)->Send(std::move(reply));
}
void ArtifactControl::Lock(const std::string& artifactID, const List<bool>& locks, Reply reply) {
  Ask("Artifact.Lock", artifactID, locks)->Send(std::move(reply));
}
