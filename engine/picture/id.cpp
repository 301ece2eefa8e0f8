/*
 * Numbers names from 1 in order of first use; ids hold for one run only.
 */
#include "engine/picture/draw.h"

namespace M {

uint32_t Id(std::string_view name) {
  static auto& ids = *new std::map<std::string, uint32_t, std::less<>>;
  auto found = ids.find(name);
  if (found == ids.end()) found = ids.emplace(name, static_cast<uint32_t>(ids.size() + 1)).first;
  return found->second;
}

}
