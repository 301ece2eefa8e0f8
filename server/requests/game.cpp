#include "engine/base/hold.h"
#include "server/fights/assist.h"
#include "server/requests/mail.h"
#include "server/requests/request.h"

namespace server {

namespace {

void SetFCM(Request& request) {  // never in the account's record, which others can read
  request.player.pushToken = request.Text(0);
  request.world.changed();
}

void RedeemCoupon(Request& request) {                // once a player; the gift comes by mail
  static constexpr std::string_view gold = "HONEY";  // the one that developers know
  const std::string code = request.Text(0);
  if (code != gold) throw Refusal{"WRONG_COUPON"};
  if (!request.player.coupons.emplace(code, request.world.clock.Now()).second) throw Refusal{"USED_COUPON"};
  SendMail(request.world, request.player, {.kind = "COUPON", .gifts = {{"ADD_ITEM", "GOLD", 100}}, .lives = 0});
}

void GetOtherLoadData(Request& request) {  // whose stats and gear somebody looks at
  auto* other = request.world.players.Find(request.Text(0));
  if (!other) throw Refusal{"NOT_FOUND_DATA"};
  request.answer.data = (*other)->Model("LoadData");
}

void SetAssist(Request& request) {  // on; tell me of my death, of its end: both need a phone; the least health
  if (request.On(0)) return WantAssist(request, request.Number(3));
  request.player.assist.isWanted = false;
}

}

std::span<const Address> GameRequests() {
  static constexpr Argument aToken{Argument::text, 0, Player::longestToken};
  static constexpr Address all[] = {{"Game.SetFCM", SetFCM, {Maybe(aToken)}},
                                    {"Game.RedeemCoupon", RedeemCoupon, {aKey}},
                                    {"Game.SetAssist", SetAssist, {aFlag, aFlag, aFlag, aNumber}},
                                    {"Game.GetOtherLoadData", GetOtherLoadData, {aKey}}};
  return all;
}

}
