/*
 * Parses the settings resource into a shared dictionary, tried again on each call while that is
 * still empty, and converts the requested member into the caller's value.
 */
#include "lib/assets/built_in_control.h"

#include <boost/json.hpp>

#include "engine/app/resources.h"

namespace M {

void BuiltInControl::Read(std::string_view member, void* value, const Type& type) {
  static auto& settings = *new Dict<std::string, boost::json::value>;
  if (settings.empty())
    if (auto text = Resources::Text("Setting/BuiltInSettings")) FromText(settings, *text);
  if (const auto* found = settings.Find(std::string(member)))
    Quietly("BuiltInSettings", [&] { FromJson(value, type, *found); });  // a row that can't be read costs only itself
}

}
