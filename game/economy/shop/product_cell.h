// A product in a list: its price, how often and how long it may still be bought. It follows the server's clock.
#pragma once
#include "game/items/cells/item_material_ui.h"
#include "lib/ui/widgets/buttons.h"

class InventoryItemCell;
struct ShopAssetData;

class ProductCell : public MUIItem {
 public:
  Ref<ItemMaterialUI> price;
  Ref<Text> tf_title, tf_special, tf_countLimit, tf_timeLimit, tf_mile;  // `tf_special`: a price that is no thing
  Ref<Object> CountLimitGO, TimeLimitGO, soldOutGO, MileGO, buyGO;
  Ref<Object> filmGO;  // it is paid by watching one; a template may lack it
  virtual void SetData(const Ptr<ShopAssetData>&);
  virtual void Refresh(), OnClickBuy();
  FIELDS(ProductCell, MUIItem, price, tf_title, tf_special, tf_countLimit, tf_timeLimit, tf_mile, CountLimitGO,
         TimeLimitGO, soldOutGO, MileGO, buyGO, filmGO)
  METHODS(ProductCell, OnClickBuy)

 protected:
  bool IsLevelTooLow() const;
  Ptr<ShopAssetData> row;

 private:
  void ShowPrice(), Tick();
  int bought = 0;  // as it is shown
};

struct ShopProductNormalCell : ProductCell {
  Ref<InventoryItemCell> rewardCell;
  Ref<Object> LevelLimitGO;
  Ref<Text> tf_levelLimit;
  void SetData(const Ptr<ShopAssetData>&) override;
  void Refresh() override, OnClickBuy() override;
  FIELDS(ShopProductNormalCell, ProductCell, rewardCell, LevelLimitGO, tf_levelLimit)
};

struct ShopProductPackLongCell : ProductCell {  // several things at once, with a picture of their own
  Ref<Object> artGO, rewardContainer;
  Ref<Object> prevLimitGO;  // the product before it comes first
  Ref<Text> tf_prev;
  void SetData(const Ptr<ShopAssetData>&) override;
  void Refresh() override;
  FIELDS(ShopProductPackLongCell, ProductCell, artGO, rewardContainer, prevLimitGO, tf_prev)
};

// Once or ten times the same draw: a pair of products, KEY_1 and KEY_10.
class ShopProductGachaCell : public MUIItem {
 public:
  Ref<Text> tf_title, tf_summonCount, tf_summonLeft, tf_timeLimit;
  Ref<ItemMaterialUI> price1, price10;
  Ref<Object> artGO, TimeLimitGO;
  static std::string TemplateOf(const std::string& base);
  void SetData(const std::string& base), Refresh();
  void Activated() override, OnRecycle() override;
  void OnClickOdds(), OnClickBuy(), OnClickBuyTen();
  FIELDS(ShopProductGachaCell, MUIItem, tf_title, tf_summonCount, tf_summonLeft, tf_timeLimit, price1, price10, artGO,
         TimeLimitGO)
  METHODS(ShopProductGachaCell, OnClickOdds, OnClickBuy, OnClickBuyTen)

 private:
  void Tick();
  Ptr<ShopAssetData> one, ten;
};
