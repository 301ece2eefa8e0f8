// The game's own classes stand in no namespace and use the framework's names as they are.
#pragma once

namespace M {}
using namespace M;
