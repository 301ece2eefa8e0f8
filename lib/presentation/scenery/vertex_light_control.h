// Cheap lamps: the four that matter most light everything around them.
#pragma once
#include "lib/presentation/scenery/sky.h"

namespace M {

struct VertexPointLight : Component {
  Color color;
  float range = 10, intansity = 1;
  int Priority() const { return priority_; }
  void SetPriority(int);  // the lower, the earlier
  void Activated() override;
  void Deactivated() override;
  FIELDS(VertexPointLight, Component, color, range, intansity, priority_)

 private:
  bool _isRegisted = false;
  int priority_ = 1;
};

struct VertexLightControl {
  static constexpr size_t applyLightCount = 4;
  static SortedDict<int, List<Ref<VertexPointLight>>> lightDic;  // by priority
  static List<Ref<VertexPointLight>> sortedLightList;            // the first ones
  static void Init(), Dispose();
  static void AddPointLight(Ref<VertexPointLight>), RemovePointLight(Ref<VertexPointLight>);

 private:
  static void Sort();
};

struct VertexPointLightBlinker : Component, Blinker {
  Ref<VertexPointLight> vertexLight;
  void FixedStep() override;
  FIELDS(VertexPointLightBlinker, Component, Blinker, vertexLight)
};

}
