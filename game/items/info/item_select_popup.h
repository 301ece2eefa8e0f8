// My things to choose one from: for an event, for a run, as a present; or several to hand in for a quest.
#pragma once
#include "game/data/records/quest_data.h"
#include "game/items/info/item_info_control.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/inputs.h"
#include "lib/ui/widgets/scrolling.h"

class InventoryItemCell;
class ItemSelectPopupUI;
struct ItemInformation;

// The count lives in the cell and not in the popup, so a new filling of the list starts each
// choice at 0.
class ItemSelectItemUI : public MUIItem {  // one of them
 public:
  Ref<InventoryItemCell> inventoryItemUI;
  Ref<Text> tf_title, tf_button;
  Ref<ItemInformation> itemInformation;
  Ref<Image> button;
  Ref<ScrollConflictManager> scrollConflictManager;  // a template may lack it
  Color normalColor, selectedColor;
  void SetData(ITEM_SELECT_TYPE, const Ptr<InvenItemData>&, Lease<ItemSelectPopupUI>);
  void SelectCount(int count), Select(), OnClickSelect();
  // Goes through SelectCount so that the colour, the number and the popup's total follow.
  void Deselect() { SelectCount(0); }
  int SelectedCount() const { return _selectedCount; }
  const Ptr<InvenItemData>& invenItemData() const { return _invenItemData; }
  FIELDS(ItemSelectItemUI, MUIItem, inventoryItemUI, tf_title, tf_button, itemInformation, button,
         scrollConflictManager, normalColor, selectedColor)
  METHODS(ItemSelectItemUI, OnClickSelect)

 private:
  ITEM_SELECT_TYPE _itemSelectType = ITEM_SELECT_TYPE::OFFER;
  Ptr<InvenItemData> _invenItemData;
  int _selectedCount = 0;
  // Tested before use, as the cell doesn't keep the popup open.
  Lease<ItemSelectPopupUI> _popupUI;
};

// Opened in two ways: by tags, for the type given, or by quest and key, which is OFFER whatever
// else was shown before. Both end in Refresh, which builds the list anew.
class ItemSelectPopupUI : public MUIItem {
 public:
  using Row = Ptr<InvenItemData>;
  Ref<Object> itemContainer, offerGO, emptyGO;
  Ref<Text> tf_offer, tf_close;
  Ref<Scroll> scrollRect;
  // onItemSelect is called for GIFT only. The other types pass the choice on elsewhere.
  void SetData(ITEM_SELECT_TYPE, const List<std::string>& tags, Callback<Row> onItemSelect = {});
  void SetData(const Ptr<QuestData>&, const std::string& key);  // to hand in
  void Refresh(), RefreshOfferCount(), OnClickItem(const Row&), OnClickSelect();
  void OnClickClose() { OnBack(); }
  FIELDS(ItemSelectPopupUI, MUIItem, itemContainer, offerGO, emptyGO, tf_offer, tf_close, scrollRect)
  METHODS(ItemSelectPopupUI, OnClickSelect, OnClickClose)

 private:
  // What the quest still lacks: a target of 10 with a value of 7 leaves 3. Without a quest it is
  // 0, so any choice counts as too many.
  int Wanted() const { return _questData ? _questData->target - _questData->value : 0; }
  int Chosen() const;
  ITEM_SELECT_TYPE _selectType = ITEM_SELECT_TYPE::OFFER;
  List<std::string> _tags;
  // When not empty it decides the search, and _tags are not looked at.
  std::string _key;
  Ptr<QuestData> _questData;
  Callback<Row> _onItemSelect;
  List<Lease<ItemSelectItemUI>> itemSelectItemUIList;
};

// Gives its number to the callback on OK only; cancelling closes it without a call, so the cell
// keeps its count.
class ItemSelectSliderUI : public MUIItem {  // how many
 public:
  Ref<Text> tf_grade, tf_title, tf_count, tf_minValue, tf_maxValue;
  Ref<Image> icon;
  Ref<MSlider> slider;
  static Lease<ItemSelectSliderUI> Create(const Ptr<InvenItemData>&, Callback<int>, int count);
  void SetData(const Ptr<InvenItemData>&, Callback<int>, int count);
  void OnValueChange(float), OnClickOk();
  // Moves the slider and not _count, so that knob and number stay together. OnValueChange refuses
  // what falls outside the range.
  void OnClickMinus() { slider->SetValue(static_cast<float>(_count - 1)); }
  void OnClickPlus() { slider->SetValue(static_cast<float>(_count + 1)); }
  void OnClickCancel() { OnBack(); }
  FIELDS(ItemSelectSliderUI, MUIItem, tf_grade, tf_title, tf_count, tf_minValue, tf_maxValue, icon, slider)
  METHODS(ItemSelectSliderUI, OnValueChange, OnClickOk, OnClickMinus, OnClickPlus, OnClickCancel)

 private:
  // The last value that OnValueChange accepted, and the one OnClickOk hands over.
  int _count = 1;
  Callback<int> _callback;
};
