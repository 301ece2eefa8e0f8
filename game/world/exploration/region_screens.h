// Where one can explore: the regions' signs over the world map, and a region's areas to choose from.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/widgets/billboards.h"

struct ExplorationAssetData;
struct MapAssetData;

// After Create a sign is blank until SetData. OnClick doesn't look at the hero's level itself but
// goes by what the last Refresh found.
class ExplorationSignboard : public MBillboardItem {
 public:
  Ref<Text> tf_title, tf_state;
  Ref<Image> icon;
  static Lease<ExplorationSignboard> Create();
  void SetData(Ptr<ExplorationAssetData>);
  void Refresh(), OnClick();
  void Activated() override;
  FIELDS(ExplorationSignboard, MBillboardItem, tf_title, tf_state, icon)
  METHODS(ExplorationSignboard, OnClick)

 private:
  Ptr<ExplorationAssetData> region;
  // False until a Refresh with a region, so an early tap ends in the alert and never reads the
  // missing region.
  bool isDiscovered = false;
};

// Knows its number and colours but not which area is selected: ExplorationMapUI keeps that and
// calls SetActive on the old and the new button.
class ExplorationAreaButtonUI : public MUIItem {
 public:
  Ref<Text> tf_area;
  Ref<Image> icon, border;
  Color activeTextColor, textColor, activeButtonColor, buttonColor;
  void SetData(int areaNum, bool isActive, Callback<int> onClick);
  void SetActive(bool);
  // Needs SetData first, which provides the handler.
  void OnClick() { handler(areaNumber); }
  FIELDS(ExplorationAreaButtonUI, MUIItem, tf_area, icon, border, activeTextColor, textColor, activeButtonColor,
         buttonColor)
  METHODS(ExplorationAreaButtonUI, OnClick)

 private:
  int areaNumber = 0;
  Callback<int> handler;
};

// SetData picks the region and builds the buttons; Refresh fills in the selected area alone, so a
// tap on a button doesn't rebuild them.
class ExplorationMapUI : public MUIItem {
 public:
  static constexpr const char *FIND_ANIMAL = "FIND_ANIMAL", *FIND_OBJECT = "FIND_OBJECT";
  Ref<Text> tf_title, tf_recommendLevel, tf_recommendValue, tf_animal, tf_object, tf_description, tf_choice;
  Ref<Object> buttonContainer, monsterContainer, itemContainer;  // monsterContainer stays empty
  Ref<Rect> content;
  void SetData(Ptr<ExplorationAssetData>);
  void Refresh(), OnClickArea(int area);
  void OnClickSelect() {}
  int SelectedArea() const { return selectedArea; }
  FIELDS(ExplorationMapUI, MUIItem, tf_title, tf_recommendLevel, tf_recommendValue, tf_animal, tf_object,
         tf_description, tf_choice, buttonContainer, monsterContainer, itemContainer, content)
  METHODS(ExplorationMapUI, OnClickSelect)

 private:
  Ptr<ExplorationAssetData> region;
  // In the order of the areas, without gaps: area 3 is at index 2.
  List<Lease<ExplorationAreaButtonUI>> buttons;
  int selectedArea = 1;
};

class ExplorationDetailUI : public MUIItem {
 public:
  Ref<Object> cover;  // takes the touches while something moves
  static Lease<ExplorationDetailUI> Create(Ptr<MapAssetData>);
  void SetData(Ptr<MapAssetData> newMap) { map = std::move(newMap); }
  // Created calls this, so the cover must be bound by then.
  void SetAnimating(bool isAnimating) { cover->SetActive(isAnimating); }
  void Created() override;
  const Ptr<MapAssetData>& Map() const { return map; }
  FIELDS(ExplorationDetailUI, MUIItem, cover)

 private:
  // Empty until SetData, which Create calls after Created has run.
  Ptr<MapAssetData> map;
};
