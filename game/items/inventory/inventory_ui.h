// The bag: what I own and wear, and the forge in all its kinds, each a page.
#pragma once
#include "game/ui/scenes/page_host.h"

struct InventoryUI : PageHost<InventoryUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::INVENTORY;
  static std::span<const Page> Pages();
  static void SetUI(const std::string& tab);
  void OnRecycle() override;
  FIELDS(InventoryUI, PageHost)
  METHODS(InventoryUI, SetUI)
};
