// The recipes, a page for each kind.
#pragma once
#include "game/ui/scenes/page_host.h"

ENUM(CRAFT_TYPE, ITEM, SKILL, CHARM, EQUIP, EVENT, SEASON, EVENT2)

struct CraftUI : PageHost<CraftUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::CRAFT;
  static constexpr std::string_view MENU = "CRAFT_";
  static std::span<const Page> Pages();
  static const Page& First();                      // with something to make
  static void SetUI(const std::string& kind);      // or the first one
  static void ShowRecipe(const std::string& key);  // chosen, on its page
  FIELDS(CraftUI, PageHost)
  METHODS(CraftUI, SetUI, ShowRecipe)
};
