/*
 * Keeps the values of materials by id. A lookup tries the material's own values, then those set
 * for all; Get takes the first number found, or 0 if there is none.
 */
#include "engine/app/resources.h"
#include "engine/picture/draw.h"

namespace M {

namespace {

std::map<uint32_t, std::vector<Vec4>>& ForAll() {
  static auto& values = *new std::map<uint32_t, std::vector<Vec4>>;
  return values;
}

}

// An own list hides the common one even when it is empty.
const std::vector<Vec4>* Material::Find(uint32_t id) const {
  if (auto own = values.find(id); own != values.end()) return &own->second;
  auto all = ForAll().find(id);
  return all == ForAll().end() ? nullptr : &all->second;
}
float Material::Get(uint32_t id) const {
  auto* found = Find(id);
  return found && !found->empty() ? found->front().x : 0;
}
void Material::Set(uint32_t id, float value) { values[id] = {Vec4(value)}; }
void Material::Set(uint32_t id, std::span<const Vec4> list) { values[id].assign(list.begin(), list.end()); }
void Material::Switch(uint32_t id, bool on) { Set(id, on ? 1.0f : 0.0f); }
void Material::SetForAll(uint32_t id, std::span<const Vec4> list) { ForAll()[id].assign(list.begin(), list.end()); }

// Whoever asks for a name shares one material, so a value set on it shows everywhere. A load that
// gave null is tried again at the next call.
Ptr<Material> Material::Named(std::string_view name) {
  static auto& all = *new Dict<std::string, Ptr<Material>>;
  Ptr<Material>& material = all[std::string(name)];
  if (!material) material = Resources::Load<Material>("M/Materials/" + std::string(name));
  return material;
}

}
