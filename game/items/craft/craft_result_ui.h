// What came of several tries, one after the other.
#pragma once
#include "engine/ui/draw.h"
#include "game/items/craft/craft_control.h"
#include "lib/core/routines/routine.h"
#include "lib/ui/mui_item.h"

class CraftResultUI : public MUIItem {
 public:
  static constexpr const char* ADD_ITEM = "ADD_ITEM";
  Ref<Object> itemContainer, bt_ok;
  float interval = 0.15f;  // seconds between two results
  static Lease<CraftResultUI> Create(const CraftResultData&, Callback<> OnClose);
  void SetData(const CraftResultData&, Callback<> OnClose);
  void OnClickOK();  // first shows what is still to come, then closes
  void Close() override;
  FIELDS(CraftResultUI, MUIItem, itemContainer, bt_ok, interval)
  METHODS(CraftResultUI, OnClickOK)

 private:
  Steps ShowResults(CraftResultData);
  Callback<> OnClose;
  Ptr<MCoroutiner> _coroutiner;
  bool _isSkip = false;
};

class CraftEventItemUI : public MUIItem {  // a gain that counts up
 public:
  Ref<Image> icon;
  Ref<Text> tf_title, tf_value;
  float duration = 0.6f;  // seconds
  Ease ease = Ease::outQuad;
  void SetData(const KeyValueData&, int value, float delay), Refresh();
  void OnRecycle() override;
  FIELDS(CraftEventItemUI, MUIItem, icon, tf_title, tf_value, duration, ease)

 private:
  float _shown = 0;
  Ptr<Tween> _counting;
};
