// Stands in for a phone's shop where there is none: asks on the screen, and the game server believes it.
#pragma once
#include "engine/app/phone.h"
#include "game/game.h"

struct LocalStore : Phone {
  std::string Price(std::string_view product) override;
  Task<Payment> Buy(std::string product, std::string userId) override;
};
