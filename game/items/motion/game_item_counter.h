// A thing and how many of it, as a figure in front of a screen.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/ui/mui_item.h"

class GameItemCounter : public MUIItem {
 public:
  static constexpr Vec3 ITEM_POSITION{-20, 0, 0};
  Ref<Text> tf_count;
  static Lease<GameItemCounter> CreateAbsoluteUI(), CreateWithParent(const Ref<Object>& parent);
  void SetData(const KeyValueData&, Vec3 scale);
  void JumpAndDestroy(Vec3 target, Callback<> completeHandler);
  const KeyValueData& data() const { return _data; }
  FIELDS(GameItemCounter, MUIItem, tf_count)

 private:
  void Landed();
  Ref<Object> _itemTrans;
  KeyValueData _data;
  Callback<> _completeHandler;
};
