// What came of several tries, one after the other.
#pragma once
#include "game/items/craft/craft_control.h"
#include "lib/core/routine.h"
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
