// Popups that the settings open: the language, and a coupon's code.
#pragma once
#include "game/game.h"
#include "lib/ui/widgets/cells.h"

namespace M {
// Declared here only by name, since a Ref member needs no more; the .cpp file includes the full
// types.
struct Text;
struct TextField;
}

class LanguageCell : public MUIItem {
 public:
  using OnClickEvent = Callback<Lease<LanguageCell>>;
  Ref<Text> tf_language;
  Ref<Object> selectGO;
  // Kept as it was configured. Its user changes the case: upper for the text's key, lower for the
  // locale.
  std::string code;
  void SetData(const std::string& code, OnClickEvent);
  void SetSelect(bool isSelect) { selectGO->SetActive(isSelect); }
  void OnClick() { clicked(this); }
  FIELDS(LanguageCell, MUIItem, tf_language, selectGO)
  METHODS(LanguageCell, OnClick)

 private:
  // Set by SetData, which has to come before the first click.
  OnClickEvent clicked;
};
class LanguagePopup : public MUIItem {
 public:
  Ref<Object> container;
  static std::string NameKey(const std::string& code);  // of the text that names a language
  void SetData(), OnClickCell(Lease<LanguageCell>);
  FIELDS(LanguagePopup, MUIItem, container)

 private:
  Cells<LanguageCell> cells;
};

class CouponUI : public MUIItem {
 public:
  Ref<TextField> tf_couponCode;
  void SetData(), OnOK();
  void OnCancel() { Close(); }
  FIELDS(CouponUI, MUIItem, tf_couponCode)
  METHODS(CouponUI, OnOK, OnCancel)
};
