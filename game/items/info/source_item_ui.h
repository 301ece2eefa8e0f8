// A foe, a find, a recipe, a region or a building that a thing comes from, and the way there.
#pragma once
#include "engine/ui/draw.h"
#include "game/items/info/item_information.h"

class SourceItemUI : public MUIItem {
 public:
  static constexpr const char* EXPLORATION_PUBLIC = "EXPLORATION_PUBLIC";
  Ref<Image> thumbnail;
  Ref<Text> tf_name, tf_move;
  Ref<Object> bt_move;
  void SetData(SOURCE_TYPE, const std::string& key), OnClick();
  bool IsMonster() const;
  FIELDS(SourceItemUI, MUIItem, thumbnail, tf_name, tf_move, bt_move)
  METHODS(SourceItemUI, OnClick)

 private:
  SOURCE_TYPE _type = SOURCE_TYPE::COLLECT;
  std::string _sourceKey, _mapKey;
};
