// My character has fallen: the server lets it rise in a moment.
#pragma once
#include "game/game.h"
#include "lib/ui/mui_item.h"

namespace M {
struct Text;
}

class FallDownUI : public MUIItem {
 public:
  static constexpr const char* DAILY_DIRECT_RIVIVAL_COUNT = "D_REVIVAL_DIRECT";
  static Lease<FallDownUI> fallDownUI;
  Ref<Text> tf_time;
  static void Create();  // there is one at most
  void SetData(), Dispose() override;
  void OnBack() override {}  // it tells where the hero is
  FIELDS(FallDownUI, MUIItem, tf_time)

 private:
  Task<> Count(Cancel);
  Cancel counting;
};
