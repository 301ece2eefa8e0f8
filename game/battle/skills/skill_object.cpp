/*
 * Shows a skill as an object in the world: SetData turns it, draws its shape where the sheet asks
 * for that, lets it fly and starts the timer whose end removes it through SpotControl. Clear stops
 * whatever of this still runs.
 */
#include "game/battle/skills/skill_object.h"

#include "game/data/records/character_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_skills.h"
#include "game/world/spots/spot_control.h"

void SkillObject::SetData(const SpotData& newData, bool isRegistRefresh) {
  SpotBase::SetData(newData, isRegistRefresh);
  const auto row = data->skill ? SkillAssetData::GetData(data->skill->skillData.key) : nullptr;
  if (!row) return;
  const float degree = glm::degrees(data->skill->rad);
  object->SetTurn(FromAngles({0, degree, 0}));
  if (row->showUI && !row->shape.size.empty()) telegraph = ApplyShape::Create(row->shape, row->ready, object, degree);
  Fly(*row);
  life = Play(object, [](float) {},
              {.seconds = static_cast<float>(row->ready + row->duration) / 1000 + REMOVE_WAIT,
               .pace = Pace::Real,
               .done = {this, &SkillObject::End}});
}

// Sheet times are in milliseconds. With ready 500 and duration 2000 it waits 0.5 s, flies 1.5 s
// and arrives at 2 s, while life runs 2.5 s plus REMOVE_WAIT.
void SkillObject::Fly(const SkillAssetData& row) {
  const auto& speed = data->skill->speed;
  const float seconds = static_cast<float>(row.duration - row.ready) / 1000;
  if (speed.size() < 2 || seconds <= 0) return;
  const Vec3 goal = object->Pos() + Vec3(speed[0], 0, speed[1]) * seconds;
  flight =
      MoveTo(object, goal, {.seconds = seconds, .delay = static_cast<float>(row.ready) / 1000, .ease = Ease::linear});
}
void SkillObject::End() { SpotControl::RemoveSkillObject(*this); }

void SkillObject::Clear() {
  SpotBase::Clear();
  // Each field is emptied before its tween is killed, so a second Clear finds nothing to stop.
  for (auto* tween : {&flight, &life})
    if (auto running = std::exchange(*tween, nullptr)) running->Kill();
  if (auto shown = std::exchange(telegraph, {})) shown->Dispose();
}
