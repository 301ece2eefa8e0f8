// A reward in a row of a list: its icon and "+3", or a box for several.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/ui/mui_item.h"

namespace M {
struct Image;
struct Text;
}

struct InvenItemData;
class SmallItemUI;

class SmallRewardItemUI : public MUIItem {
 public:
  static constexpr const char* TEMPLATE = "Prefab/Common/SmallRewardItemUI";
  enum REWARD_TYPE : int { ONE, MULTI };
  Ref<SmallItemUI> smallItemUI;  // a thing; all else has an icon
  Ref<Image> iconImage;
  Ref<M::Text> tf_count;
  static Lease<SmallRewardItemUI> Create(const Ref<Object>& container, const KeyValueData&);
  void SetData(const KeyValueData&), SetData(const List<KeyValueData>&);
  void OnClickItem();
  FIELDS(SmallRewardItemUI, MUIItem, smallItemUI, iconImage, tf_count)
  METHODS(SmallRewardItemUI, OnClickItem)

 private:
  void ShowIcon(const std::string& sprite);
  REWARD_TYPE _type = ONE;
  List<KeyValueData> _rewardList;
  Ptr<InvenItemData> _thing;  // what a touch tells about
};
