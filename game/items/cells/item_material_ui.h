// Prices and materials, coloured by what I own.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/core/refreshable_data.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/mui_item.h"

struct InvenItemData;

class ItemMaterialUI : public MUIItem {  // one price or material; follows
 public:
  enum MATERIAL_TYPE { PROPERTY, ITEM } materialType = ITEM;
  enum STATE { LESS, ENOUGH } state = LESS;
  Ref<Image> image;
  Ref<Text> tf_value;
  Ref<MAlarmUI> alarmUI;       // a template may lack these
  Ref<Image> boarder, button;  // in the item's grade; turns to linen while I have too little
  Color lessColor, enoughColor;
  std::string pattern = "0";  // of the number
  std::string materialKey;
  void SetData(const std::string& key, int64_t need), Refresh(), OnClickItem();
  void SetWord(const std::string&);  // in place of a number: money's price, or "Buy"
  bool CheckMaterial();              // false: it has said what is short
  void Activated() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(ItemMaterialUI, MUIItem, image, tf_value, alarmUI, boarder, button, lessColor, enoughColor, pattern)
  METHODS(ItemMaterialUI, OnClickItem)

 private:
  Ptr<InvenItemData> _invenItemData;
  int64_t _materialValue = 0;
};

struct ValueCheakUI : MUIItem {  // 3/5
  Ref<Image> BG;
  Ref<Object> enableGO, disableGO;
  Ref<Text> tf_value;
  bool isEnable = false;
  void SetData(int64_t current, int64_t need) { SetData({}, current, need); }
  void SetData(const std::string& label, int64_t current, int64_t need);
  FIELDS(ValueCheakUI, MUIItem, BG, enableGO, disableGO, tf_value)
};

struct CompareValueUI : MUIItem {  // +2,500
  Ref<Image> valueBG;
  Ref<Text> tf_value;
  static Lease<CompareValueUI> Show(float value, float height, const Ref<Object>& parent);
  void SetData(float value), SetHeight(float height);
  FIELDS(CompareValueUI, MUIItem, valueBG, tf_value)
};
