// What there is to read of a thing or a skill, in blocks, and the rows that tell where a thing is found.
#pragma once
#include "engine/ui/draw.h"
#include "game/items/inventory/inven_item_data.h"
#include "lib/ui/mui_item.h"

struct RecipeAssetData;
struct MinoSkillAssetData;

ENUM(SOURCE_TYPE, MAP, DUNGEON, ACHIEVEMENT, COLLECT, RECIPE, REGION, SHOP, BOX, MISSION)

struct ItemInformation : Component {
  static constexpr const char *DECO = "DECO", *DECO_DESCRIPTION = "DECO_ITEM_D", *TAG_CHAR = "#";
  Ref<Object> tagGO, tagTransform, descriptionGO, effectGO, effectTransform, sourceGO, sourceTransform, regionGO;
  Ref<Text> tf_description;
  // Which blocks: ItemInfoControl::INFORMATION_TYPE, added up.
  void SetData(const InvenItemData&, int informationTypes), SetData(const ItemAssetData&, int informationTypes);
  void SetData(const MinoSkillAssetData&, int informationTypes);
  FIELDS(ItemInformation, Component, tagGO, tagTransform, descriptionGO, effectGO, effectTransform, sourceGO,
         sourceTransform, regionGO, tf_description)

 private:
  void ShowBlocks(int informationTypes, int known), ShowText(const ItemAssetData&);
};

struct ItemDescriptionCell : MUIItem {
  Ref<Text> tf_description;
  void SetData(const std::string& text) { tf_description->text = text; }
  FIELDS(ItemDescriptionCell, MUIItem, tf_description)
};

class ItemSourceCell : public MUIItem {  // one place where a thing is found, and the way there
 public:
  Ref<Image> icon;
  Ref<Text> tf_source;
  Ref<Object> bt_move;
  Dict<std::string, int> lockDic;  // by kind of source: the level that opens it
  // `sub`: the map, mission, box, page of the shop or kind of recipe; `key`: the recipe.
  void SetData(SOURCE_TYPE, const std::string& sub, const std::string& key = {});
  void OnClickMove();
  static std::string GetMapName(const std::string& mapKey);
  FIELDS(ItemSourceCell, MUIItem, icon, tf_source, bt_move, lockDic)
  METHODS(ItemSourceCell, OnClickMove)

 private:
  std::string Title() const;
  SOURCE_TYPE _type = SOURCE_TYPE::MAP;
  std::string _sub, _key;
};

struct ItemSourcePopup : MUIItem {
  Ref<Object> sourceContainer, emptyGO;
  void SetData(const ItemAssetData&);
  FIELDS(ItemSourcePopup, MUIItem, sourceContainer, emptyGO)
};
