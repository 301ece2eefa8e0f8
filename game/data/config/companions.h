// Rules of avatars, pets and collections.
#pragma once
#include "game/data/sheets/grade.h"

struct ArtifactAssetData {
  GRADE grade = GRADE::COMMON;
  Dict<std::string, int> open;        // cost of unlocking it
  Dict<std::string, List<int>> cost;  // of the next slot, by slots opened
  FIELDS(ArtifactAssetData, grade, open, cost)
};
struct CollectionAssetData {
  int tab = 0;
  std::string grade;
  Dict<std::string, int> slot;  // how many items of each type fill it
  FIELDS(CollectionAssetData, tab, grade, slot)
};

namespace ConfigManager {

extern Dict<std::string, ArtifactAssetData> ARTIFACT;
extern Dict<std::string, CollectionAssetData> COLLECTION;
extern Dict<std::string, List<int>> AVATAR_MERGE, PET_MERGE;
extern Dict<std::string, Dict<std::string, int>> AVATAR_EXCHANGE, PET_EXCHANGE;
extern int AVATAR_LINK_MAX;

}
