// The shop: draws, packs, goods, crystals. Each page lists the products of its place anew whenever one was bought.
#pragma once
#include "engine/ui/input.h"
#include "game/ui/scenes/page_host.h"

struct ShopAssetData;

struct ShopUI : PageHost<ShopUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::SHOP;
  static std::span<const Page> Pages();
  FIELDS(ShopUI, PageHost)
  METHODS(ShopUI, SetUI)
};

class ShopPage : public MUIItem {
 public:
  Ref<Object> container;
  Dict<std::string, Ref<Object>> subMarks;  // of the chosen entry in the page's own menu; most have none
  void SetData(), OnClickSubMenu(const std::string& sub);
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Build(); }
  void OnRecycle() override;
  FIELDS(ShopPage, MUIItem, container, subMarks)
  METHODS(ShopPage, OnClickSubMenu)

 protected:
  virtual std::string FirstSub() const { return "0"; }
  virtual void AddCells(const List<Ptr<ShopAssetData>>&) = 0;
  virtual std::string Place() const = 0;  // of what is listed, before the sub menu's entry

 private:
  void Build();
  std::string sub;
};

struct ShopGachaUI : ShopPage {
  FIELDS(ShopGachaUI, ShopPage)

 protected:
  std::string FirstSub() const override { return ""; }
  std::string Place() const override { return "GACHA"; }
  void AddCells(const List<Ptr<ShopAssetData>>&) override;
};
struct ShopPremiumUI : ShopPage {
  FIELDS(ShopPremiumUI, ShopPage)

 protected:
  std::string Place() const override { return "PREMIUM_"; }
  void AddCells(const List<Ptr<ShopAssetData>>&) override;
};
struct ShopProductUI : ShopPage {
  FIELDS(ShopProductUI, ShopPage)

 protected:
  std::string Place() const override { return "PRODUCT_"; }
  void AddCells(const List<Ptr<ShopAssetData>>&) override;
};
struct ShopCashUI : ShopPage {
  FIELDS(ShopCashUI, ShopPage)

 protected:
  std::string Place() const override { return "CASH_"; }
  void AddCells(const List<Ptr<ShopAssetData>>&) override;
};
