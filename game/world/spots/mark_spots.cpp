/*
 * Adds a mark to the ordinary life of a spot: SetData lets SpotObject take the record and then
 * creates the sign or the circle, and Clear disposes of it again.
 */
#include "game/world/spots/mark_spots.h"

#include "game/battle/skills/apply_shape.h"
#include "game/data/records/character_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_skills.h"
#include "game/world/spots/signboards.h"

void TimeSpot::SetData(const SpotData& newData, bool isRegistRefresh) {
  SpotObject::SetData(newData, isRegistRefresh);
  const std::string* visible = newData.state.Find("VISIBLE");
  // Without a VISIBLE entry the sign is shown; only the value HIDE keeps it away.
  if (!visible || *visible != "HIDE") timeSign = TimeSignboard::Create(*this);
}
void TimeSpot::CloseSign() {
  if (auto sign = std::exchange(timeSign, {})) sign->Dispose();
}
void TimeSpot::Clear() {
  SpotObject::Clear();
  CloseSign();
}
void TimeSpot::Dispose(bool) {
  CloseSign();
  SpotObject::Dispose(false);
}

void AreaCircle::SetData(const SpotData& newData, bool isRegistRefresh) {
  SpotObject::SetData(newData, isRegistRefresh);
  // Reads data after the base has taken the record. Without obj there is no size, and nothing is
  // drawn.
  if (data->obj) shape = ApplyShape::Create({.size = {data->obj->ext.As<float>()}}, 0, object, 0);
}
void AreaCircle::Clear() {
  SpotObject::Clear();
  if (auto drawn = std::exchange(shape, {})) drawn->Dispose();
}
