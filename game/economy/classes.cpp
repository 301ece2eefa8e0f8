/*
 * Ties the shops, draws and the exchange to the rest of the game. RegisterEconomy registers the UI
 * types, binds openers to kinds of map spots and builders to scene modes, and fills two hooks, one
 * in ConfigManager and one behind Phone. The small functions before it run later, when a spot or
 * scene is opened, and hand data to a screen only if it could be created.
 */
#include "game/economy/classes.h"

#include "game/data/config/config_manager.h"
#include "game/data/key_value_data_control.h"
#include "game/economy/exchange/exchange_buy_ui.h"
#include "game/economy/exchange/exchange_sale_ui.h"
#include "game/economy/exchange/exchange_ui.h"
#include "game/economy/places/d_crystal_shop_ui.h"
#include "game/economy/places/map_shop_event_ui.h"
#include "game/economy/places/market_event_ui.h"
#include "game/economy/places/place_shops.h"
#include "game/economy/shop/local_store.h"
#include "game/economy/shop/product_cell.h"
#include "game/economy/shop/shop_control.h"
#include "game/economy/shop/shop_event_popup.h"
#include "game/economy/shop/shop_ui.h"
#include "game/economy/summon/gacha_control.h"
#include "game/economy/summon/gacha_ui.h"
#include "game/economy/summon/summon_results.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/places/place_control.h"
#include "lib/net/answer.h"

namespace {

// The spot is passed on because buying and selling share this opener, and the market has to learn
// from it which one was entered.
Lease<MUIItem> OpenMarket(SpotObject& spot, const std::string&) {
  auto market = MUIManager::AddAbsoluteUI<MarketEventUI>();
  if (market) market->SetData(spot);
  return market;
}
Lease<MUIItem> OpenPearls(SpotObject&, const std::string&) {
  auto shop = MUIManager::AddAbsoluteUI<DCrystalShopUI>();
  if (shop) shop->SetData();
  return shop;
}
// The region is read at the moment of opening, so the stand is filled for the place where the
// player then is.
Lease<MUIItem> OpenStand(SpotObject&, const std::string&) {
  auto stand = MUIManager::AddAbsoluteUI<MapShopEventUI>();
  if (stand) stand->SetData(PlaceControl::CurrentRegion());
  return stand;
}
SubSceneControl::Screens BuildSummon() { return {MUIManager::AddUI<Gacha>()}; }
SubSceneControl::Screens BuildOffers() {
  auto offers = MUIManager::AddUI<ShopEventPopup>();
  if (offers) offers->SetData();
  return {offers};
}
// OPEN_TAB is read when the scene is built, so whoever sends the player here has to set it before.
SubSceneControl::Screens BuildTimeSale() {
  auto offers = MUIManager::AddUI<ShopTimeSalePopup>();
  if (offers) offers->SetData(ShopTimeSalePopup::OPEN_TAB);
  return {offers};
}

}

void RegisterEconomy() {
  Register<ShopGachaUI, ShopPremiumUI, ShopProductUI, ShopCashUI>();
  Register<ShopProductNormalCell, ShopProductPackLongCell, ShopProductGachaCell>();
  Register<ShopEventPopup, ShopTimeSalePopup, PackageTimer, SideTabCell, ShopConnect, ShopItemCostLink>();
  Register<Gacha, GachaStage, GachaStone, GachaUI, GachaIllust>();
  Register<SummonFigure, SummonCell, AvatarSummonItemUI, AvatarSummonUI, PetSummonUI, GachaInfoPopup>();
  Register<MarketEventUI, MarketItemUI, MapShopEventUI, DCrystalShopUI, DCrystalShopItemUI>();
  Register<CooperationShopUI, StampShopUI, StructureRuinsShopUI, StructureRuinsShopItemUI>();
  Register<StampCounterUI, ProductEventUI>();
  SpotEventControl::Register(SpotEventControl::EXPLORATION_MAP, &OpenStand);
  SpotEventControl::Register(SpotEventControl::MARKET_DIMENSION, &OpenPearls);
  for (auto kind : {SpotEventControl::MARKET_BUY, SpotEventControl::MARKET_SELL})
    SpotEventControl::Register(kind, &OpenMarket);
  Register<ExchangeBuyUI, ExchangeBuyCell, ExchangeBuyPopup, ExchangeCalculateUI>();
  Register<ExchangeSaleUI, ExchangeSaleCell, ExchangeSalePopup, ExchangeHistoryUI, ExchangeHistoryCell>();
  ExchangeUI::Register();
  ShopUI::Register();
  Gacha::RegisterRecords();
  SubSceneControl::Register(SCENE_MODE::GACHA, &BuildSummon);
  SubSceneControl::Register(SCENE_MODE::EVENT, &BuildOffers);
  SubSceneControl::Register(SCENE_MODE::TIME_PACK, &BuildTimeSale);
  ConfigManager::PrepareGacha = &GachaControl::Prepare;
  // typeid compares the exact type: a plain Phone is replaced by the LocalStore, while an object
  // of a class derived from Phone stays. Phone::It() must already hold an object, since it is
  // dereferenced here.
  if (const Phone& phone = *Phone::It(); typeid(phone) == typeid(Phone)) Phone::It() = Make<LocalStore>();
}
