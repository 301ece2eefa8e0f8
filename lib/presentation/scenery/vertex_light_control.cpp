/*
 * Keeps the active lamps in lists by priority and derives from them a short list of the first few,
 * which a hidden component uploads for all materials in each late frame. Lamps add and remove
 * themselves as they are activated and deactivated, and each such change rebuilds the short list.
 * Position, colour and strength are read at upload time, so changing them needs no call here,
 * while a priority must go through its setter.
 */
#include "lib/presentation/scenery/vertex_light_control.h"

namespace M {

constinit SortedDict<int, List<Ref<VertexPointLight>>> VertexLightControl::lightDic;
constinit List<Ref<VertexPointLight>> VertexLightControl::sortedLightList;

namespace {

struct LampUpload : Component {  // hands the lamps to the picture, once a frame
  void LateFrame() override {
    static const uint32_t count = Id("VERTEXTLIGHT_COUNT"), places = Id("VERTEXTLIGHT_POSITION"),
                          colors = Id("VERTEXTLIGHT_COLOR");
    List<Vec4> at, shine;
    for (auto& light : VertexLightControl::sortedLightList) {
      // A lamp destroyed since the last Sort may still be listed.
      if (!light) continue;
      const Color& color = light->color;
      at.push_back(Vec4(light->object->Pos(), light->range));
      shine.push_back(Vec4(Vec3(color.r, color.g, color.b) * light->intansity, 1));
    }
    // The number goes out even when it is 0, for otherwise the last lamp would seem to shine on;
    // places and colours then stay as they were.
    const Vec4 number(static_cast<float>(at.size()));
    Material::SetForAll(count, {&number, 1});
    if (at.empty()) return;
    Material::SetForAll(places, at);
    Material::SetForAll(colors, shine);
  }
};
constinit Ref<LampUpload> upload;

}

void VertexLightControl::Init() {
  // While the uploader lives, a second call changes nothing.
  if (upload) return;
  lightDic.clear();
  auto object = Object::New("VertexLightControl");
  object->survives = true;
  upload = object->Add<LampUpload>();
  for (auto& light : Object::All<VertexPointLight>()) AddPointLight(light);  // those that have shone through a restart
}
void VertexLightControl::Dispose() {
  if (upload) upload->object->Destroy();
  upload = nullptr;
}

void VertexLightControl::AddPointLight(Ref<VertexPointLight> light) {
  auto& same = lightDic[light->Priority()];
  if (std::find(same.begin(), same.end(), light) == same.end()) same.push_back(light);
  Sort();
}
void VertexLightControl::RemovePointLight(Ref<VertexPointLight> light) {
  if (auto* same = lightDic.Find(light->Priority())) std::erase(*same, light);
  Sort();
}
// Goes through the priorities from low to high, and within one in the order of adding. With three
// lamps at 0 and two at 1, the three and the first of the two are taken. Dead references take up
// no place.
void VertexLightControl::Sort() {
  sortedLightList.clear();
  for (auto& [priority, lights] : lightDic)
    for (auto& light : lights)
      if (light && sortedLightList.size() < applyLightCount) sortedLightList.push_back(light);
}

void VertexPointLight::Activated() {
  _isRegisted = true;
  VertexLightControl::AddPointLight(this);
}
void VertexPointLight::Deactivated() {
  _isRegisted = false;
  VertexLightControl::RemovePointLight(this);
}
void VertexPointLight::SetPriority(int priority) {
  if (priority == priority_) return;
  // It must leave under its old priority, because RemovePointLight looks for the list by the
  // present one. Added again, it stands last among its equals.
  if (_isRegisted) VertexLightControl::RemovePointLight(this);
  priority_ = priority;
  if (_isRegisted) VertexLightControl::AddPointLight(this);
}

void VertexPointLightBlinker::FixedStep() {
  if (auto strength = Step(); strength && vertexLight) vertexLight->intansity = *strength;
}

}
