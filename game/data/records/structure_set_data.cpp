/*
 * Merges a received list of structures into the held one by id: those no longer listed are
 * dropped, the rest updated in place and new ones appended.
 */
#include "game/data/records/structure_set_data.h"

void StructureSetData::SetData(Ptr<const StructureSetData> data) {
  if (!data) return;
  const auto find = [](const List<Ptr<StructureData>>& list, const std::string& id) {
    return std::find_if(list.begin(), list.end(), [&](auto& structure) { return structure->id == id; });
  };
  const auto& wanted = data->structureList;
  std::erase_if(structureList, [&](auto& held) { return find(wanted, held->id) == wanted.end(); });
  for (auto& structure : wanted) {
    const auto held = find(structureList, structure->id);
    // The pointer is copied out first, because push_back may invalidate `held`.
    const Ptr<StructureData> mine = held == structureList.end() ? Make<StructureData>() : *held;
    if (held == structureList.end()) structureList.push_back(mine);
    mine->SetData(structure);
  }
  Refresh();
}
