// Offers with a page of their own each, and what such pages are made of: buttons that sell one product.
#pragma once
#include "engine/base/value.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

class ItemMaterialUI;
struct ShopAssetData;

class SideTabCell : public MUIItem {
 public:
  using Handler = Callback<Lease<SideTabCell>>;
  Ref<Text> tf_selected, tf_deselected;
  Ref<Object> selectGO, deselectGO;
  Ptr<ShopAssetData> row;
  void SetData(const Ptr<ShopAssetData>&, Handler onClick), SetSelect(bool), OnClick();
  void RefreshLocale() override;
  FIELDS(SideTabCell, MUIItem, tf_selected, tf_deselected, selectGO, deselectGO)
  METHODS(SideTabCell, OnClick)

 private:
  Handler clicked;
};

class OfferPages : public MUIItem {  // a tab for each product, and below them the page that its row names
 public:
  Ref<Object> tabContainer, contentContainer;
  void OnClickTab(Lease<SideTabCell>);
  void OnBack() override, OnRecycle() override;
  FIELDS(OfferPages, MUIItem, tabContainer, contentContainer)

 protected:
  void SetPages(const List<Ptr<ShopAssetData>>&, const std::string& first);  // empty: whichever comes first

 private:
  void Empty();
  Lease<SideTabCell> selected;
};
struct ShopEventPopup : OfferPages {  // what is always on offer
  static std::string OPEN_TAB;
  void SetData();
  FIELDS(ShopEventPopup, OfferPages)
};
struct ShopTimeSalePopup : OfferPages {  // what is offered to me alone, for some hours
  static std::string OPEN_TAB;
  void SetData(const std::string& openTab);
  FIELDS(ShopTimeSalePopup, OfferPages)
};

struct PackageTimer : Component {  // sells such a package as long as it runs
  std::string packageKey;
  Ref<Text> tf_time, tf_about;
  Ref<ItemMaterialUI> price;
  Ref<Object> btn_buy, goods;
  void Activated() override, Deactivated() override;
  void Refresh(), Buy();
  FIELDS(PackageTimer, Component, packageKey, tf_time, tf_about, price, btn_buy, goods)
  METHODS(PackageTimer, Buy)

 private:
  void Tick();
  Ptr<ShopAssetData> row;
};

struct ShopConnect : Component {
  std::string shopKey;
  Ref<Object> limitGO;  // seen while it can't be bought
  Ref<Object> goods;
  Ref<Text> tf_about;
  Ref<ItemMaterialUI> price;
  void Activated() override { Refresh(); }
  void Refresh(), Buy();
  FIELDS(ShopConnect, Component, shopKey, limitGO, goods, tf_about, price)
  METHODS(ShopConnect, Buy)

 private:
  Ptr<ShopAssetData> row;
};

struct ShopItemCostLink : Component {
  static constexpr const char* FREE = "FREE";
  std::string productKey;
  bool withRewardUI = false;
  Ref<Image> icon;
  Ref<Text> tf_cost;
  void Created() override { Refresh(); }
  void SetData(const std::string& product), Refresh(), OnClickShopItem();
  FIELDS(ShopItemCostLink, Component, productKey, withRewardUI, icon, tf_cost)
  METHODS(ShopItemCostLink, OnClickShopItem)
};
