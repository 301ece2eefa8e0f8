/*
 * Answers price and payment from the product table and a confirm window. Buy turns the window's
 * two callbacks into one awaited result.
 */
#include "game/economy/shop/local_store.h"

#include "game/data/sheets/asset_economy.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/net/request.h"
#include "lib/ui/mui_manager.h"

std::string LocalStore::Price(std::string_view product) {
  const auto row = ShopAssetData::GetDataWithoutError(std::string(product));
  // The table holds hundredths: 499 becomes "$4.99". An unknown product gives an empty text.
  return row ? "$" + NumberText(row->cost.value / 100.0, "F2") : "";
}

Task<Phone::Payment> LocalStore::Buy(std::string product, std::string) {
  // Both callbacks hold this pending result; a yes finishes it only when the server has answered,
  // a no at once as Cancelled.
  const Later<Payment> payment;
  MUIManager::ShowConfirm(
      MLocaleManager::Get(product), Price(product),
      [product, payment] {
        Ask("Store.Buy", product)->Send([payment](JSONResponse& answer) {
          payment.Finish(answer.IsSuccess() ? Paid : Failed);
        });
      },
      [payment] { payment.Finish(Cancelled); });
  co_return co_await payment.task;
}
