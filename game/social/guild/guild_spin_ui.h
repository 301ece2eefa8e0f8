// A wheel of prizes that a guild's members may turn.
#pragma once
#include "game/game.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/prize_wheel.h"

class GuildSpinUI : public MUIItem {
 public:
  static constexpr const char* GUILD_SPIN = "GUILD_SPIN";  // the product that pays for one turn
  std::string oddKey;
  Ref<DeterministicWheel> wheel;
  Color color1, color2;  // by turns
  bool isReady = true;
  void SetData(), OnClickSpin(), Spin(const std::string& result);
  void Activated() override, Deactivated() override;
  FIELDS(GuildSpinUI, MUIItem, oddKey, wheel, color1, color2)
  METHODS(GuildSpinUI, OnClickSpin)

 private:
  void OnSpinComplete();
  Task<> Rest();
};
