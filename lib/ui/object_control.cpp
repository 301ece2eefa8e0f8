/*
 * Keeps components under text keys in one shared table; it holds leases, so registering doesn't
 * keep anything alive.
 */
#include "lib/ui/object_control.h"

namespace M {

namespace {
Dict<std::string, Lease<Component>> objects;
}

void ObjectControl::Regist(const std::string& key, Ref<Component> object) {
  // An empty key is ignored, so nameless objects can't replace each other.
  if (!key.empty()) objects[key] = object;
}
void ObjectControl::Unregist(const std::string& key) { objects.Remove(key); }

Lease<Component> ObjectControl::GetObject(const std::string& key) {
  const auto* found = objects.Find(key);
  return found ? *found : Lease<Component>();
}
Ref<Object> ObjectControl::Where(const std::string& key) {
  const auto component = GetObject(key);
  return component ? component->object : nullptr;
}

}
