// Who came of a draw; what a box may hold.
#pragma once
#include "engine/ui/draw.h"
#include "game/character/actors/character_ui.h"
#include "lib/ui/mui_item.h"

struct SummonFigure : Component {  // somebody who may come, on the picture of a draw
  Ref<CharacterUI> figure;
  std::string model;
  void Created() override;
  FIELDS(SummonFigure, Component, figure, model)
};

struct SummonCell : MUIItem {  // a companion with its name
  Ref<Text> tf_name;
  Ref<Object> cellContainer;
  void SetData(const std::string& key, bool isPet);
  FIELDS(SummonCell, MUIItem, tf_name, cellContainer)
};
struct AvatarSummonItemUI : MUIItem {  // an avatar in one line
  static constexpr const char* PROPERTY = "PROPERTY";
  Ref<Image> iconImage;
  Ref<Text> tf_name, tf_grade;
  void SetData(const std::string& avatarKey);
  FIELDS(AvatarSummonItemUI, MUIItem, iconImage, tf_name, tf_grade)
};

class SummonResultUI : public MUIItem {
 public:
  Ref<Object> itemContainer, bt_ok;
  float heightWithoutRows = 0, rowHeight = 0;  // of the window, which is as high as it needs to be
  static Lease<MUIItem> Open(bool arePets, const List<std::string>& keys);  // there is one at most
  static void CloseOpen();
  void SetData(const List<std::string>& keys), OnClickOK(), OnClickAgain();
  void OnBack() override { OnClickOK(); }
  void OnDimClick() override {}
  FIELDS(SummonResultUI, MUIItem, itemContainer, bt_ok, heightWithoutRows, rowHeight)
  METHODS(SummonResultUI, OnClickOK, OnClickAgain)

 protected:
  virtual bool ArePets() const = 0;

 private:
  static Task<> ShowButton(Lease<SummonResultUI>);
  List<std::string> _data;
  std::string _wish;  // the product that brought them: something else may be bought meanwhile
};
struct AvatarSummonUI : SummonResultUI {
  FIELDS(AvatarSummonUI, SummonResultUI)

 protected:
  bool ArePets() const override { return false; }
};
struct PetSummonUI : SummonResultUI {
  FIELDS(PetSummonUI, SummonResultUI)

 protected:
  bool ArePets() const override { return true; }
};

struct GachaInfoPopup : MUIItem {
  Ref<Object> container;
  static void Open(const std::string& gachaKey, bool isTrade);
  void SetData(const std::string& gachaKey, bool isTrade);
  FIELDS(GachaInfoPopup, MUIItem, container)
  METHODS(GachaInfoPopup, Open)
};
