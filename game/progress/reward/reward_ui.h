// What was won, piece by piece. My hero leaps for joy at a feast, not at each handful of gold.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/routines/routine.h"
#include "lib/ui/mui_item.h"

struct ModelViewerUI;

class RewardUI : public MUIItem {
 public:
  static constexpr const char* ADD_ITEM = "ADD_ITEM";
  Ref<Object> itemContainer, bt_ok;
  Ref<ModelViewerUI> hero;  // cheers
  Ref<Object> rays;
  float interval = 0.15f;                      // seconds between two pieces
  float heightWithoutRows = 0, rowHeight = 0;  // of the window, which is as high as it needs to be

  static Lease<RewardUI> Create(const List<KeyValueData>& rewards, Callback<> OnClose = {}, bool isFeast = false);
  static Lease<RewardUI> Create(const Dict<std::string, int>& rewardDic, Callback<> OnClose = {});  // by item
  static Lease<RewardUI> Create(const KeyValueData& reward, Callback<> OnClose = {});
  void SetData(const List<KeyValueData>& rewardData, Callback<> OnClose, bool isFeast);
  void OnClickOK();  // first shows what is still to come, then closes
  void Close() override, OnRecycle() override;
  FIELDS(RewardUI, MUIItem, itemContainer, bt_ok, hero, rays, interval, heightWithoutRows, rowHeight)
  METHODS(RewardUI, OnClickOK)

 private:
  Steps ShowPieces();
  void StopShowing();
  List<KeyValueData> _rewardData;
  Callback<> OnClose;
  Ptr<MCoroutiner> _coroutiner;
  bool _isSkip = false;
};
