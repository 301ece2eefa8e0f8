/*
 * Asks the player for a text, or for consent to spend items, and hands the outcome to one of two
 * callbacks. The static creators show a popup and fill it in; if none could be shown, they skip
 * the filling and return the empty lease. Both callbacks wait in the popup until a button is
 * pressed. That answer empties the other callback and moves its own out before closing, so the
 * popup keeps nothing of its last caller.
 */
#include "game/ui/popups/confirm_popups.h"

#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/data/config/names.h"
#include "game/data/key_value_data_control.h"
#include "game/data/names.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/key_value_asset.h"
#include "game/economy/shop/shop_control.h"
#include "game/items/info/item_info_control.h"
#include "game/progress/mission/mission_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/ui/popups.h"

Lease<ConfirmTextPopup> ConfirmTextPopup::Create(const std::string& description, int lineLimit, int textLimit,
                                                 Answer ok, Callback<> cancel) {
  auto popup = MUIManager::ShowPopup<ConfirmTextPopup>();
  if (popup) popup->SetData(description, lineLimit, textLimit, ok, cancel);
  return popup;
}

void ConfirmTextPopup::Created() {
  MUIItem::Created();
  tf_text->onChange.Add({this, &ConfirmTextPopup::CheckText});
}
void ConfirmTextPopup::SetData(const std::string& description, int lineLimit, int textLimit, Answer ok,
                               Callback<> cancel) {
  this->textLimit = textLimit;
  okCallback = ok;
  cancelCallback = cancel;
  tf_text->lines = std::max(lineLimit, 1);
  tf_text->Set(description);
}
// Runs on a change of the field and writes back what ParseToName makes of the text. With a limit
// of 0 or less the text is left alone.
void ConfirmTextPopup::CheckText(const std::string& text) {
  if (textLimit > 0) tf_text->Set(MUtilString::ParseToName(text, textLimit, true));
}

void ConfirmTextPopup::OnOK() {
  // A banned word returns with both callbacks still in place, so the player can correct the text
  // and press again. The answer carries its own copy of the text and needs nothing from the field
  // of a closing popup.
  const std::string text = tf_text->Get();
  if (BanControl::IsBanWord(text)) return Toast("CAN_NOT_USE_BAN_WORD");
  cancelCallback = {};
  AnswerAndClose([ok = std::exchange(okCallback, {}), text] { ok(text); });
}
void ConfirmTextPopup::OnCancel() {
  okCallback = {};
  AnswerAndClose(std::exchange(cancelCallback, {}));
}

Lease<ConfirmUsePopup> ConfirmUsePopup::Create(const std::string& description, const std::string& itemKey,
                                               int64_t value, Callback<> ok, Callback<> cancel) {
  auto popup = MUIManager::ShowPopup<ConfirmUsePopup>();
  if (popup) popup->SetData(description, itemKey, value, ok, cancel);
  return popup;
}
Lease<ConfirmUsePopup> ConfirmUsePopup::Create(const std::string& description, const std::string& shopKey,
                                               Callback<> ok, Callback<> cancel) {
  // A shop price names its item in sub and holds the amount as text; text that is no number counts
  // as 0.
  const KeyValueAssetData cost = KeyValueDataControl::ToKeyValueAssetData(ShopControl::GetCost(shopKey));
  return Create(description, cost.sub, TryNumber<int64_t>(cost.value).value_or(0), ok, cancel);
}
Lease<ConfirmUsePopup> ConfirmUsePopup::CreateWithFree(const std::string& description, const std::string& missionKey,
                                                       const std::string& itemKey, int64_t value, Callback<> ok,
                                                       Callback<> cancel) {
  // With 2 of 3 uses gone the free form opens and shows 1 / 3. At 3 of 3, or with a limit of 0,
  // the item is asked for instead.
  const auto [used, limit] = MissionControl::GetMissionValueAndLimit(missionKey);
  if (used >= limit) return Create(description, itemKey, value, ok, cancel);
  auto popup = MUIManager::ShowPopup<ConfirmUsePopup>();
  if (popup) popup->SetDataFree(description, used, limit, ok, cancel);
  return popup;
}

void ConfirmUsePopup::Ask(const std::string& description, Callback<> ok, Callback<> cancel) {
  okCallback = ok;
  cancelCallback = cancel;
  tf_description->text = description;
}
void ConfirmUsePopup::SetData(const std::string& description, const std::string& itemKey, int64_t value, Callback<> ok,
                              Callback<> cancel) {
  Ask(description, ok, cancel);
  needCount = value;
  savedCount = ItemInfoControl::GetItemCountWithLong(itemKey);
  const auto item = ItemAssetData::GetData(itemKey);
  // Properties have their pictures under another prefix; an item without a sheet entry gets the
  // thumbnail.
  const bool isProperty = item && item->type == "PROPERTY";
  for (auto& icon : {itemIcon1, itemIcon2}) {
    icon->sprite = (isProperty ? ConfigManager::ICON : ConfigManager::THUMB_NAIL) + itemKey;
    icon->object->SetActive(true);
  }
  tf_needCount->text = NumberText(needCount, "N0");
  tf_saveCount->text = NumberText(savedCount, "N0");
}
void ConfirmUsePopup::SetDataFree(const std::string& description, int used, int limit, Callback<> ok,
                                  Callback<> cancel) {
  Ask(description, ok, cancel);
  // A need of 0 lets OnOK pass without looking at any stock, for a free use costs nothing.
  needCount = 0;
  savedCount = limit;
  for (auto& icon : {itemIcon1, itemIcon2}) icon->object->SetActive(false);
  tf_needCount->text = "1";
  tf_saveCount->text = Format("{0} {1} / {2}", MLocaleManager::Get("FREE"), limit - used, limit);
}

void ConfirmUsePopup::OnOK() {
  // Exactly enough will do: with a need of 100, a stock of 100 passes, while 99 shows the toast
  // and leaves the popup open. The stock is the one read in SetData.
  if (savedCount < needCount) return Toast("NOT_ENOUGH_ITEM");
  cancelCallback = {};
  AnswerAndClose(std::exchange(okCallback, {}));
}
void ConfirmUsePopup::OnCancel() {
  okCallback = {};
  AnswerAndClose(std::exchange(cancelCallback, {}));
}
