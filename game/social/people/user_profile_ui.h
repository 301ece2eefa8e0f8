// Who else is in this place: a figure and a bar of life for each.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/ui/scenes/scene_mode.h"

enum class PLACE_TYPE : int;
struct PlaceInfoData;

class UserProfileItemUI : public MUIItem {  // a slot for one of them
 public:
  Ref<Object> filledGO, emptyGO;
  Ref<ModelViewerUI> modelViewerUI;
  Ref<Text> tf_lv;
  Ref<Slider> hpSlider;
  Lease<Mino> mino;
  Ptr<CharacterData> characterData;
  void SetData(const Lease<Mino>&);  // none: it is free again
  void OnRecycle() override;
  FIELDS(UserProfileItemUI, MUIItem, filledGO, emptyGO, modelViewerUI, tf_lv, hpSlider)

 private:
  void OnHP(Lease<Character>, int);
};

class UserProfileUI : public MUIItem {
 public:
  Ref<Object> mapInfoGO, profileContainer;
  Ref<Text> tf_mapType, tf_mapName;
  Ptr<PlaceInfoData> placeInfoData;
  List<Lease<UserProfileItemUI>> userProfileItemList;
  static Lease<UserProfileUI> Create();
  void SetData();
  void Refresh();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  void OnRecycle() override;
  FIELDS(UserProfileUI, MUIItem, mapInfoGO, profileContainer, tf_mapType, tf_mapName)

 private:
  void OnPlace(const PLACE_TYPE&), OnMode(const SCENE_MODE&), Clear(), Place(const Lease<Mino>&);
};
