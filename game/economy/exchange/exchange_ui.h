// The exchange: what others sell, what I sell, what I have sold.
#pragma once
#include "game/ui/scenes/page_host.h"

struct ExchangeUI : PageHost<ExchangeUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::TRADE;
  static std::span<const Page> Pages();
  FIELDS(ExchangeUI, PageHost)
  METHODS(ExchangeUI, SetUI)
};
