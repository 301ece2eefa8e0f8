// What gives some spots their look: plants that grow up.
#pragma once
#include "game/game.h"
#include "lib/core/object_pool.h"

class SpotObject;

class Plant : public Component {  // a sprout until the spot's duration is over
 public:
  void SetData(SpotObject&), SetPlantActive(bool isGrown), Dispose();
  FIELDS(Plant, Component)

 private:
  void CheckGrown();
  Lease<SpotObject> spotObject;
  std::optional<bool> isActive;  // grown; none: nothing stands there yet
  Lease<Object> plantObject;
};
