// Popups that tell something and are closed again.
#pragma once
#include "engine/base/value.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/popups.h"

namespace M {
struct Image;
struct Picture;
}
struct ItemAssetData;

void ShowPlayer(const std::string& userID);  // who somebody else is

class DesPopup : public MUIItem {
 public:
  Ref<Text> tf_description, tf_ok;
  Callback<> okCallback;
  void InitData(const std::string& description, const std::string& okLabel, Callback<> ok);
  void OnOK();
  void OnBack() override { OnOK(); }
  FIELDS(DesPopup, MUIItem, tf_description, tf_ok)
  METHODS(DesPopup, OnOK)
};

class InfoPopupUI : public MAlert {  // an alert with a picture, which its title names
 public:
  Ref<Object> imageGO;
  Ref<Image> image;
  using MAlert::InitData;
  void InitData(Callback<>, const std::string& title, const std::string& description,
                const std::string& okLabel) override;
  void OnDimClick() override {}  // it has to be read
  void OnRecycle() override;
  FIELDS(InfoPopupUI, MAlert, imageGO, image)

 private:
  std::string pictured;
};

class SimpleAlert : public MUIItem {
 public:
  Ref<Text> tf_title, tf_description;
  void SetData(const std::string& titleKey, const std::string& descriptionKey, Callback<> closeCallback = {});
  FIELDS(SimpleAlert, MUIItem, tf_title, tf_description)
};

class OptionInfoItem : public MUIItem {
 public:
  Ref<Text> tf_option, tf_value;
  Ref<Image> image;
  void SetData(const std::string& option, float value);
  FIELDS(OptionInfoItem, MUIItem, tf_option, tf_value, image)

 private:
  std::optional<Color> usual;  // of its picture
};
class OptionInfoPopup : public MUIItem {  // how likely each option is
 public:
  Ref<Object> contents;
  Dict<std::string, float> data;
  void SetData(const Dict<std::string, float>& data);
  FIELDS(OptionInfoPopup, MUIItem, contents)
};

class WherePopup : public MUIItem {  // where an item is found
 public:
  Ref<Object> itemContainer;
  void SetData(const ItemAssetData&);
  FIELDS(WherePopup, MUIItem, itemContainer)
};
