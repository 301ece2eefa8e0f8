/*
 * Checks sprite names against the known sprites and picks a language variant by adding a code to
 * the path.
 */
#include "lib/assets/sprite_control.h"

#include "engine/ui/draw.h"
#include "lib/app/locale_manager.h"

namespace M {

std::string SpriteControl::GetSprite(std::string name) {
  constexpr std::string_view copy = "(Clone)";
  if (name.ends_with(copy)) name.resize(name.size() - copy.size());
  return Sprites::Size(name) ? name : "";
}

std::string SpriteControl::GetSpriteFromResourceWithLocale(const std::string& path, const std::string& defaultCode) {
  const std::string local = path + MLocaleManager::ISOCode();
  // The fallback is returned without a check that it exists.
  return Sprites::Size(local) ? local : path + defaultCode;
}

}
