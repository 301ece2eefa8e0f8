// The registry of controls: it decides when their Init and Dispose run.
#pragma once
#include "engine/base/value.h"

namespace M {

struct ControlType {  // a control is a class of static members; its Dispose tells it from the others
  std::string_view name;
  void (*init)() = nullptr;
  void (*dispose)() = nullptr;
};
template <class Control> ControlType ControlOf(std::string_view name) {
  return {name, &Control::Init, &Control::Dispose};
}

struct ControlManager {
  static void RegistControl(const ControlType&);  // once a run, however often; an error of its Init reaches the caller
  static void DisposeAllControl();                // the last registered first
  static bool IsRegisted(std::string_view name);
};

}
