// The engine's classes that templates name.
#pragma once
#include "engine/base/type.h"

namespace M {

void RegisterEngine();  // once is enough
bool IsOfEngine(const Type&);

}
