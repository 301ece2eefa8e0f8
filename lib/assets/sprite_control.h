// Pictures by name: a sprite is its name, so these look whether there is one.
#pragma once
#include <string>

namespace M {

struct SpriteControl {
  static std::string GetSprite(std::string name);  // empty: there is none; "(Clone)" behind the name doesn't count
  // The one in the player's language, else the one in `defaultCode`.
  static std::string GetSpriteFromResourceWithLocale(const std::string& path, const std::string& defaultCode = "en");
};

}
