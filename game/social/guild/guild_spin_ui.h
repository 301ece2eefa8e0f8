// A wheel of prizes that a guild's members may turn.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/prize_wheel.h"

namespace M {
class JSONResponse;
}
class ItemMaterialUI;

class GuildSpinUI : public MUIItem {
 public:
  static constexpr const char* GUILD_SPIN = "GUILD_SPIN";  // the product that pays for one turn
  std::string oddKey;
  Ref<DeterministicWheel> wheel;
  Ref<ItemMaterialUI> price;
  Ref<Text> tf_turns;    // taken today
  Color color1, color2;  // by turns
  bool isReady = true;
  void SetData(), Refresh(), OnClickSpin(), Spin(const std::string& result);
  void Activated() override, Deactivated() override, OnBack() override;
  void RefreshLocale() override { Refresh(); }
  FIELDS(GuildSpinUI, MUIItem, oddKey, wheel, price, tf_turns, color1, color2)
  METHODS(GuildSpinUI, OnClickSpin)

 private:
  void OnBought(JSONResponse&), OnSpinComplete(), ShowPrize();
  Task<> Rest();
  List<KeyValueData> prize;  // until it has been shown
};
