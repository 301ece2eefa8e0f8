// Walks my character: at once, by the stick or to a tapped point, and tells the server.
#pragma once
#include "game/character/simulation/ai.h"

class AIMy : public AIBase {
 public:
  void SetData(CharacterData&) override;
  void Simulate() override;
  void MoveTo(Vec3 target, bool isTargetClear) override;
  void MoveStopWithSync() override;
  void MoveSync(bool isTargetClear);  // where it stands, and the points it goes to

 private:
  void ApplyJoystic(), MoveDirection(Vec2 direction), ForgetGoal();
  int64_t _nextMoveSyncMinTime = 0;
  bool _prevJoystickActive = false;
  Vec3 _lastMoveDirTarget{0};
};
