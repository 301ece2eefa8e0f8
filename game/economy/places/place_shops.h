// Shops that belong to a place: they list the products of their row's `place` for the levels that the rows name.
#pragma once
#include "game/economy/shop/product_cell.h"
#include "lib/assets/key_value_data.h"

struct KeyValueItemUI;
struct MinoData;
struct PropertyData;

class PlaceShop : public MUIItem {
 public:
  Ref<Object> container;
  void OnRecycle() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Build(); }
  FIELDS(PlaceShop, MUIItem, container)

 protected:
  virtual const char* Place() const { return "RUINS"; }
  virtual void Fill(const List<Ptr<ShopAssetData>>&);
  void Build();
};

struct CooperationShopUI : PlaceShop {
  void SetData();
  FIELDS(CooperationShopUI, PlaceShop)

 protected:
  const char* Place() const override { return "COOPERATION"; }
};
struct StampShopUI : PlaceShop {
  void SetData();
  FIELDS(StampShopUI, PlaceShop)
};
class StructureRuinsShopUI : public PlaceShop {
 public:
  void SetData(const Ptr<MinoData>&);
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;  // a character changes with each point
  FIELDS(StructureRuinsShopUI, PlaceShop)

 protected:
  void Fill(const List<Ptr<ShopAssetData>>&) override;

 private:
  int level = 0;  // for which it is built
};

struct StructureRuinsShopItemUI : ProductCell {
  Ref<Image> image;
  Ref<KeyValueItemUI> rewardItem;
  Ref<Text> tf_reward, tf_buy;
  void SetData(const Ptr<ShopAssetData>&) override, OnClickBuy() override;
  FIELDS(StructureRuinsShopItemUI, ProductCell, image, rewardItem, tf_reward, tf_buy)
};

struct StampCounterUI : MUIItem {  // earned stamps are tide pearls
  Ref<Text> tf_label, tf_count;
  void SetData(const Ptr<PropertyData>&), Refresh();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(StampCounterUI, MUIItem, tf_label, tf_count)

 private:
  Ptr<PropertyData> property;
};

struct ProductEventUI : MUIItem {  // one product in a word
  Ref<Image> image;
  Ref<Text> tf_product;
  void SetData(const KeyValueData* entry);  // none: nobody knows yet
  FIELDS(ProductEventUI, MUIItem, image, tf_product)
};
