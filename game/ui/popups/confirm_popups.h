// Questions that many features ask: a text that others will read, or items to be spent.
#pragma once
#include "game/game.h"
#include "lib/ui/mui_manager.h"

namespace M {
struct Image;
struct Text;
struct TextField;
}

// Asks for a text. The ok callback receives it as it stands in the field, once the check for
// banned words has passed; going back counts as a cancel.
class ConfirmTextPopup : public MUIItem {
 public:
  using Answer = Callback<const std::string&>;
  Ref<TextField> tf_text;
  Ref<Text> tf_ok, tf_cancel;
  Answer okCallback;
  Callback<> cancelCallback;
  int textLimit = 0;  // in wide letters; 0: the text stays as it was typed

  // Passes a text limit of 0, which switches CheckText off.
  static Lease<ConfirmTextPopup> Create(const std::string& description, int lineLimit, Answer ok, Callback<> cancel) {
    return Create(description, lineLimit, 0, ok, cancel);
  }
  static Lease<ConfirmTextPopup> Create(const std::string& description, int lineLimit, int textLimit, Answer ok,
                                        Callback<> cancel);
  // A lineLimit below 1 is raised to 1.
  void SetData(const std::string& description, int lineLimit, int textLimit, Answer ok, Callback<> cancel);
  void OnOK(), OnCancel();
  // Connects CheckText here and not in SetData, which would add the handler again with every
  // filling.
  void Created() override;
  void OnBack() override { OnCancel(); }
  FIELDS(ConfirmTextPopup, MUIItem, tf_text, tf_ok, tf_cancel)
  METHODS(ConfirmTextPopup, OnOK, OnCancel)

 private:
  void CheckText(const std::string&);
};

// Asks before items are spent and shows the need beside the stock. It only compares the two:
// nothing is deducted here, that is left to the ok callback.
class ConfirmUsePopup : public MUIItem {
 public:
  Ref<Text> tf_description, tf_needCount, tf_saveCount, tf_ok, tf_cancel;
  Ref<Image> itemIcon1, itemIcon2;
  Callback<> okCallback, cancelCallback;
  // What OnOK compares. In the free form they hold 0 and the limit of uses, not amounts of an
  // item.
  int64_t needCount = 0, savedCount = 0;

  static Lease<ConfirmUsePopup> Create(const std::string& description, const std::string& itemKey, int64_t value,
                                       Callback<> ok, Callback<> cancel);
  static Lease<ConfirmUsePopup> Create(const std::string& description, const std::string& shopKey, Callback<> ok,
                                       Callback<> cancel);
  // Free as often a day as the mission allows.
  static Lease<ConfirmUsePopup> CreateWithFree(const std::string& description, const std::string& missionKey,
                                               const std::string& itemKey, int64_t value, Callback<> ok,
                                               Callback<> cancel);
  void SetData(const std::string& description, const std::string& itemKey, int64_t value, Callback<> ok,
               Callback<> cancel);
  // Expects used to be below limit, as CreateWithFree makes sure, because limit - used is shown as
  // what is left.
  void SetDataFree(const std::string& description, int used, int limit, Callback<> ok, Callback<> cancel);
  void OnOK(), OnCancel();
  void OnBack() override { OnCancel(); }
  FIELDS(ConfirmUsePopup, MUIItem, tf_description, tf_needCount, tf_saveCount, tf_ok, tf_cancel, itemIcon1, itemIcon2)
  METHODS(ConfirmUsePopup, OnOK, OnCancel)

 private:
  // The part both forms share. Each form then sets counts and icons itself, even their visibility,
  // since the other form may have been shown before.
  void Ask(const std::string& description, Callback<> ok, Callback<> cancel);
};
