/*
 * Fills a hand-placed spot from its map data and shows a preview of what will stand there. SetData
 * copies the fields first, because SetEventType and SetDumy both look up the event named by `fix`.
 */
#include "game/world/maps/spot_info.h"

#include "engine/app/resources.h"
#include "game/data/sheets/asset_world.h"
#include "lib/app/locale_manager.h"

void SpotInfo::SetData(const SpotInfoData& data) {
  object->SetPos({data.pos.x, 0, data.pos.y});
  group = data.group;
  scatter = data.scatter;
  startTime = data.startTime;
  respawn = data.respawn;
  area = data.area;
  fix = data.fix;
  count = data.count;
  val = data.val;
  SetEventType();
  SetDumy();
}

// A type that is already set stays. Otherwise it follows from `fix`: none means EVENT, a known
// event gives its own type, and an unknown one leaves the type empty.
void SpotInfo::SetEventType() {
  if (!eventType.empty()) return;
  if (fix.empty())
    eventType = "EVENT";
  else if (const auto row = EventAssetData::GetDataWithoutError(fix))
    eventType = row->type;
}

void SpotInfo::SetDumy() {
  // Goes through a copy of the list, since destroying a child changes the children being walked.
  for (auto& child : List<Ref<Object>>(object->Children())) child->DestroyNow();
  const auto row = fix.empty() ? nullptr : EventAssetData::GetDataWithoutError(fix);
  if (!row || row->prefab.empty()) return;
  // Monsters are found by their group, other things by their prefab; still, a row without a prefab
  // has no preview, even a monster's.
  const std::string path = row->type == "MONSTER" ? "Monster/" + row->group : "Object/" + row->prefab;
  if (const auto pattern = Resources::Template("Prefab/" + path))
    Object::Copy(pattern, object);
  else
    Log(Level::Warning, "not found Resources : " + path);
}

void BuildTimelineUI::SetData(const std::string& key, float width, const Ref<Object>& parent) {
  object->SetParent(parent);
  tf_title->text = MLocaleManager::Get(key);
  layout->least.x = width;
}
