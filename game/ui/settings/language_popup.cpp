/*
 * Fills the language popup and sends a coupon's code to be redeemed. Each cell hands itself to
 * LanguagePopup when clicked, which marks it and sets the locale at once, with no step to confirm.
 */
#include "game/ui/settings/language_popup.h"

#include "engine/base/text.h"
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/data/config/general.h"
#include "lib/app/game_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/net/answer.h"
#include "lib/ui/popups.h"

void LanguageCell::SetData(const std::string& itsCode, OnClickEvent onClick) {
  code = itsCode;
  clicked = onClick;
  tf_language->text = MLocaleManager::Get(LanguagePopup::NameKey(code));
}

std::string LanguagePopup::NameKey(const std::string& code) {
  return std::string(MLocaleManager::LANGUAGE) + Upper(code);
}
void LanguagePopup::SetData() {
  cells.Fill(container, ConfigManager::LANGUAGE, [this](LanguageCell& cell, const std::string& code) {
    cell.SetData(code, {this, &LanguagePopup::OnClickCell});
    // Both sides are compared in lower case, so a configured "EN" matches the current "en".
    if (Lower(code) == MLocaleManager::ISOCode()) cells.Choose(&cell);
  });
}
void LanguagePopup::OnClickCell(Lease<LanguageCell> cell) {
  cells.Choose(cell);
  MLocaleManager::SetISOCode(Lower(cell->code));
}

void CouponUI::SetData() { tf_couponCode->Set(""); }
void CouponUI::OnOK() {
  const std::string code(Trim(tf_couponCode->Get()));
  if (code.empty()) return;
  // The answer comes later, when the popup may be gone, so its lease is tested. A failure closes
  // the popup too, but without the toast.
  GameControl::RedeemCoupon(code, [use = Lease<CouponUI>(this)](JSONResponse& response) {
    if (response.IsSuccess()) Toast("SHOP_REWARD_MAIL");
    if (use) use->Close();
  });
}
