// The crystal shop: a few things a day, and one bundle.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/refreshable_data.h"
#include "lib/ui/mui_item.h"

namespace M {
class JSONResponse;
}
class ItemMaterialUI;
struct ModelViewerUI;
struct ProductSetData;

// One place in the day's list. It sends no request itself: a click hands a lease of the cell to
// the handler given in SetData.
class DCrystalShopItemUI : public MUIItem {
 public:
  using Handler = Callback<Lease<DCrystalShopItemUI>>;
  Ref<Object> infoGO, emptyGO;
  Ref<Text> tf_grade, tf_name;
  Ref<ModelViewerUI> model;
  Ref<ItemMaterialUI> price;
  KeyValueData product;
  // Place in the day's products, from 0; the purchase request names the product by it.
  int index = 0;
  void SetData(const KeyValueData& product, int index, Handler onTrade), OnClickBuy();
  FIELDS(DCrystalShopItemUI, MUIItem, infoGO, emptyGO, tf_grade, tf_name, model, price)
  METHODS(DCrystalShopItemUI, OnClickBuy)

 private:
  Handler clicked;
};

class DCrystalShopUI : public MUIItem {
 public:
  Ref<Text> tf_refreshTime, tf_setGrade, tf_setName;
  Ref<Object> container, setInfoGO, setEmptyGO, setItemContainer;
  Ref<ModelViewerUI> setModel;
  Ref<ItemMaterialUI> setPrice;
  void SetData(), Refresh(), OnClickTrade(Lease<DCrystalShopItemUI>), OnClickBuySet();
  // OnRecycle undoes what SetData began: it stops the ticking and gives the cells back.
  void OnRecycle() override, OnBack() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  FIELDS(DCrystalShopUI, MUIItem, tf_refreshTime, tf_setGrade, tf_setName, container, setInfoGO, setEmptyGO,
         setItemContainer, setModel, setPrice)
  METHODS(DCrystalShopUI, OnClickBuySet)

 private:
  void Tick(), ShowSet(), OnRefreshed(JSONResponse&), OnBought(JSONResponse&), OnSetBought(JSONResponse&);
  // Shared with the shop data's own map. A push of the whole shop data may bring other sets, so
  // SetData has to fetch both again.
  Ptr<ProductSetData> products, bundle;
  KeyValueData bought;   // while the answer is awaited
  // Emptied when a request fails, which lets the next tick try again.
  std::string askedFor;  // the day whose wares are awaited or there
};
