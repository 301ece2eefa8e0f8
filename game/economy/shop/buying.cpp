// The one way to buy something: questions first, then the request, then what came of it.
#include "engine/app/phone.h"
#include "game/data/sheets/asset_economy.h"
#include "game/economy/shop/ads_control.h"
#include "game/economy/shop/shop_control.h"
#include "game/items/info/item_info_control.h"
#include "game/progress/reward/reward_ui.h"
#include "game/ui/popups/confirm_popups.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/net/request.h"
#include "lib/ui/popups.h"

namespace {

// Returns false so that a check can tell the player and end the purchase in one statement.
bool Refuse(const std::string& why) {
  DisappearAlertUI::Create(why, "SAY_NOT");
  return false;
}

// For a good X the hint is the text X_FROM; without one the general sentence stands alone.
std::string TooLittle(const std::string& good) {  // and where it comes from, if that isn't known to all
  const auto source = MLocaleManager::GetOrNull(good + "_FROM");
  return MLocaleManager::Get("NOT_ENOUGH_PROPERTY") + (source ? " " + *source : "");
}
std::string WhyNot(const ShopAssetData& row, PRODUCT_STATE state) {
  // Level and count have their own texts. Whatever else blocks a product is taken as a matter of
  // time, told apart by whether its start is still ahead.
  switch (state) {
    case PRODUCT_STATE::LEVEL_LIMIT:
      return Format(MLocaleManager::Get("LOCK_LEVEL"), row.level);
    case PRODUCT_STATE::COUNT_LIMIT:
      return Format(MLocaleManager::Get("PURCHASE_COUNT"), ShopControl::GetBuyCount(row.key), row.count);
    default:
      return MLocaleManager::Get(ProductRules::IsBefore(row, TimeControl::ServerUTCTime()) ? "NOT_READY"
                                                                                           : "PERIOD_EXPIRED");
  }
}

bool AskForCash(const ShopAssetData& row, int64_t missing, bool withRewardUI, ShopControl::Reply reply) {
  // `cash` is the price of one missing unit: with a cost of 10, 7 held and `cash` 5, the question
  // offers 3 units for 15.
  const int64_t price = row.cash * missing;
  const std::string question = Format(MLocaleManager::Get("SHOP_BUY_WITH_CASH"), MLocaleManager::Get(row.cost.sub),
                                      missing, MLocaleManager::Get("CASH"), price);
  // A yes goes to BuyInternal and not to Buy, whose cost check would refuse the very shortage that
  // is being paid for. The key is copied because the popup outlives the reference to the row.
  ConfirmUsePopup::Create(question, "CASH", price,
                          [=, product = row.key] { ShopControl::BuyInternal(product, withRewardUI, reply); }, {});
  // False, as nothing has been ordered until the player agrees.
  return false;
}

void TellBought(const ShopAssetData& row) {
  DisappearAlertUI::Create(row.rewardType == "MAIL"
                               ? MLocaleManager::Get("SHOP_REWARD_MAIL")
                               : MLocaleManager::Get(row.key) + MLocaleManager::Get("SHOP_BUY_DONE"),
                           "BUY");
}

// The server gives what was paid for, perhaps later; any other outcome the phone's shop has told already.
Task<> Pay(Ptr<ShopAssetData> row, ShopControl::Reply reply) {
  // Starts as Failed, so an exception ends like a payment that didn't go through. The caller still
  // gets a reply in the usual form, built here because this path sends no Shop.Buy request.
  auto paid = Phone::Failed;
  try {
    paid = co_await Phone::It()->Buy(row->key, UserControl::userID());
  } catch (...) { LogCaught("ShopControl.Pay"); }
  const auto answer = Make<JSONResponse>();
  if (paid == Phone::Paid)
    answer->SetData(R"({"code":"OK"})");
  else
    answer->SetErrorData("NOT_PAID", JSONResponse::INFO);
  reply(*answer);
  if (paid == Phone::Paid) TellBought(*row);
}

}

bool ShopControl::CheckCostAndBuy(const ShopAssetData& row, bool withRewardUI, Reply reply) {
  // The order matters: an unmet predecessor is told first, then a closed state, then a shortage
  // that CASH can fill. Only then does Buy check the cost itself.
  if (!IsPrevComplete(row))
    return Refuse(Format(MLocaleManager::Get("SHOP_PREV_PRODUCT_REQUIRED"), MLocaleManager::Get(row.prev)));
  const PRODUCT_STATE state = GetProductState(row);
  // Products paid with other goods go on in any state, and the server's answer decides.
  if (state != PRODUCT_STATE::AVAILABLE && (row.cost.type == PURCHASE || row.cost.type == ADS))
    return Refuse(WhyNot(row, state));  // nobody pays or watches for what the server would refuse
  // A `cash` of 0 means that missing units can't be bought, so the shortage is left to Buy.
  if (row.cash != 0)
    if (const int64_t missing = row.cost.value - ItemInfoControl::GetItemCountWithLong(row.cost.sub); missing > 0)
      return AskForCash(row, missing, withRewardUI, reply);
  return Buy(row.key, withRewardUI, reply);
}

// True means that the purchase was passed on, not that it succeeded; the outcome comes through
// `reply`. False covers an unknown product, a refusal and an opened question, after which a yes
// may still buy.
bool ShopControl::Buy(const std::string& product, bool withRewardUI, Reply reply) {
  const auto row = ShopAssetData::GetData(product);
  if (!row) return false;
  const std::string& spent = row->cost.sub;
  // Copies product, flag and reply, because a popup or a video calls it long after this method has
  // returned.
  const auto buy = [=] { BuyInternal(product, withRewardUI, reply); };
  // Too little CASH leads to an offer to open the recharge shop; any other shortage is only
  // explained.
  if (!CheckCost(product)) {
    if (spent != "CASH") return Refuse(TooLittle(spent));
    MUIManager::ShowConfirm(MLocaleManager::Get("MOVE_TO_BUY_CASH"), [] { OpenByName("ShopUI.SetUI(RECHARGE)"); }, {});
    return false;
  }
  if (spent == "CASH" || spent == "DCASH" || spent == "MILE") {
    ConfirmUsePopup::Create(MLocaleManager::Get(product), product, buy, {});
    return false;
  }
  // Real money goes through Pay and the phone's shop, never through `buy`. A video runs `buy` only
  // if it was watched to the point of success.
  if (row->cost.type == PURCHASE)
    Pay(row, reply);
  else if (row->cost.type == ADS)
    AdsControl::ShowRewardedVideo([buy](bool watched) {
      if (watched) buy();
    });
  else
    buy();
  return true;
}

// Skips the cost check and the questions; the request goes out at once.
bool ShopControl::BuyWithAdditionalCash(const std::string& product, bool withRewardUI, Reply reply) {
  BuyInternal(product, withRewardUI, reply);
  return true;
}
bool ShopControl::BuyAgain(Reply reply) {
  // Repeats the key that BuyInternal kept, with all checks run anew. False if nothing was bought
  // yet or the row is gone.
  const auto row = LastBuyShopKey.empty() ? nullptr : ShopAssetData::GetData(LastBuyShopKey);
  return row && CheckCostAndBuy(*row, false, reply);
}

void ShopControl::BuyInternal(const std::string& product, bool withRewardUI, Reply reply) {
  const auto row = ShopAssetData::GetData(product);
  if (!row) return;
  // Time packs have a request of their own and aren't remembered for BuyAgain.
  const bool isPackage = row->place == "TIME_PACK";
  if (!isPackage) LastBuyShopKey = product;
  Ask(isPackage ? "Shop.BuyTimePackage" : "Shop.Buy", product)->Send([=](JSONResponse& answer) {
    // The caller hears of the answer first, on failure too; the reward window or notice follows
    // only on success.
    reply(answer);
    if (answer.IsSuccess()) BuyInternalDone(*row, withRewardUI);
  });
}

void ShopControl::BuyInternalDone(const ShopAssetData& row, bool withRewardUI) {
  if (row.place == "GUILD") return;  // the wheel tells it when it stands still
  // Mail is always told by a notice, since its rewards aren't in hand yet. Otherwise the reward
  // window opens if the caller wants it or the row's type is REWARD.
  if (row.rewardType != "MAIL" && (withRewardUI || row.rewardType == "REWARD"))
    return void(RewardUI::Create(row.rewards));
  TellBought(row);
}
