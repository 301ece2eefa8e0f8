// All that somebody has built.
#pragma once
#include "game/data/records/place_data.h"

struct StructureSetData : RefreshableData<StructureSetData> {
  List<Ptr<StructureData>> structureList;
  void SetData(Ptr<const StructureSetData>) override;  // those that stay keep their records
  FIELDS(StructureSetData, structureList)
};
