// The framework's own questions and answers.
#pragma once
#include "lib/ui/mui_item.h"

namespace M {

struct Text;

class MAlert : public MUIItem {
 public:
  Ref<Text> tf_title, tf_description, tf_ok;
  Ref<Object> titleGO;  // the ribbon
  Callback<> callback;
  virtual void InitData(Callback<>, const std::string& title, const std::string& description,
                        const std::string& okLabel);
  void InitData(Callback<>, const std::string& title, const std::string& description);
  void OnOK();
  void OnBack() override;
  FIELDS(MAlert, MUIItem, tf_title, tf_description, tf_ok, titleGO)
  METHODS(MAlert, OnOK)
};

class MConfirm : public MUIItem {
 public:
  Ref<Text> tf_title, tf_description, tf_ok, tf_cancel;
  Ref<Object> titleGO;
  Callback<> okCallback, cancelCallback;
  void InitData(const std::string& title, const std::string& description, const std::string& okLabel,
                const std::string& cancelLabel, Callback<> ok, Callback<> cancel);
  void OnOK(), OnCancel();
  void OnBack() override;
  FIELDS(MConfirm, MUIItem, tf_title, tf_description, tf_ok, tf_cancel, titleGO)
  METHODS(MConfirm, OnOK, OnCancel)

 private:
  void Answer(Callback<>);
};

class ConfirmConditionPopup : public MUIItem {  // the terms, agreed to once
 public:
  static constexpr std::string_view CONDITIONS_KEY = "confirmCondition";
  Ref<Text> tf_title, tf_condition;
  static void CheckCondition(Callback<bool> onConfirm);
  void OnClickOK(), OnClickCancel();
  FIELDS(ConfirmConditionPopup, MUIItem, tf_title, tf_condition)
  METHODS(ConfirmConditionPopup, OnClickOK, OnClickCancel)

 private:
  void Answer(bool);
  static Callback<bool> _onConfirm;
};

struct MGivesWay : Component {  // the window of a screen over the world: there is one window at a time
  Ref<Group> window;
  void EachFrame() override;
  FIELDS(MGivesWay, Component, window)
};

void Toast(const std::string& key);  // a short notice in the player's language

class DisappearAlertUI : public MUIItem {  // one line that goes away by itself
 public:
  static bool (*IsWorldCovered)();  // by a full screen: whoever knows them fills it
  Ref<Text> tf_title;
  static Lease<DisappearAlertUI> Create(const std::string& title,
                                        const std::string& sound = "SAY");  // localised already
  void SetData(const std::string& title);
  FIELDS(DisappearAlertUI, MUIItem, tf_title)
};

}
