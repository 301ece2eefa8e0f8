// What timelines, guides and chat bubbles find in the world by name.
#pragma once
#include "engine/app/object.h"

namespace M {

struct ObjectControl {
  static void Regist(const std::string& key, Ref<Component>);  // replaces an earlier one
  static void Unregist(const std::string& key);
  static Lease<Component> GetObject(const std::string& key);  // none: unknown, or gone since
  static Ref<Object> Where(const std::string& key);           // the object that it belongs to
};

}
