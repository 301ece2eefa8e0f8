// Stand-in until the frame is there.
#include "engine/app/app.h"

namespace M {
[[gnu::weak]] std::optional<std::string> App::Setting(std::string_view) { return {}; }
}
