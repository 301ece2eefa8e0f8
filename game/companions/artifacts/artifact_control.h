// Artifacts: opened with things, their options rolled anew while locked ones stay.
#pragma once
#include "game/data/records/companion_data.h"
#include "lib/net/request.h"

struct ArtifactControl {
  static constexpr const char *SOURCE = "ARTIFACT", *ARTIFACT = "ARTIFACT_";
  using Reply = Callback<JSONResponse&>;
  static const ArtifactData* Find(const std::string& artifactID);        // none: it isn't opened
  static Dict<std::string, int> GetCost(const std::string& artifactID);  // of the next change; empty: all is locked
  static void Change(const std::string& artifactID, Reply);
  static void Lock(const std::string& artifactID, const List<bool>&, Reply);
};
