#include "lib/ui/guide_control.h"

namespace M {

namespace {
Dict<std::string, Ref<MUIItem>> targets;
}

void GuideControl::SetGuide(const std::string& key, Ref<MUIItem> target) { targets[key] = target; }

Ref<MUIItem> GuideControl::GetGuide(const std::string& key) {
  const Ref<MUIItem>* found = targets.Find(key);
  return found ? *found : Ref<MUIItem>();
}

}
