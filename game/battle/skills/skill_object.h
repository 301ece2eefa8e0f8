// A skill that lies on the ground or flies over it. What it hits, the server tells.
#pragma once
#include "engine/app/tween.h"
#include "game/battle/skills/apply_shape.h"
#include "game/data/sheets/asset_skills.h"
#include "game/world/spots/spot_object.h"

class SkillObject : public SpotBase {
 public:
  static constexpr float REMOVE_WAIT = 0.3f;  // seconds after its time
  void SetData(const SpotData& newData, bool isRegistRefresh) override;
  void Refresh() override {}
  void Clear() override;
  FIELDS(SkillObject, SpotBase)

 private:
  void Fly(const SkillAssetData&), End();
  Lease<ApplyShape> telegraph;
  Ptr<Tween> flight, life;
};
