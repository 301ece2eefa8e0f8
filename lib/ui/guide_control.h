// What the guide can point at, by key.
#pragma once
#include "lib/ui/mui_item.h"

namespace M {

struct GuideControl {
  static void SetGuide(const std::string& key, Ref<MUIItem>);  // replaces an earlier one
  static Ref<MUIItem> GetGuide(const std::string& key);
};

}
