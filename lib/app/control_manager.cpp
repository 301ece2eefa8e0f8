#include "lib/app/control_manager.h"

#include <algorithm>

namespace M {

namespace {

constinit List<ControlType> registered;  // the last one is the youngest

}

bool ControlManager::IsRegisted(std::string_view name) {
  return std::any_of(registered.begin(), registered.end(),
                     [&](const ControlType& control) { return control.name == name; });
}

void ControlManager::RegistControl(const ControlType& control) {
  if (IsRegisted(control.name)) return;
  registered.push_back(control);  // first: what its Init registers is disposed before it
  if (control.init) control.init();
}

void ControlManager::DisposeAllControl() {
  while (!registered.empty()) {
    ControlType control = registered.back();
    registered.pop_back();
    if (control.dispose) Quietly(std::string(control.name) + ".Dispose", control.dispose);
  }
}

}
