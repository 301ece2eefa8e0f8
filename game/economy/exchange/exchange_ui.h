// The exchange: what others sell, what I sell, what I have sold.
#pragma once
#include "game/ui/scenes/page_host.h"

struct ExchangeCalculateUI : MUIItem {  // gold is taken where things are sold: this only says so
  void SetData() {}
  FIELDS(ExchangeCalculateUI, MUIItem)
};
struct ExchangeUI : PageHost<ExchangeUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::TRADE;
  static std::span<const Page> Pages();
  FIELDS(ExchangeUI, PageHost)
  METHODS(ExchangeUI, SetUI)
};
