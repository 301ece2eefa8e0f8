/*
 * Shows who came of a draw and, in a popup of its own, what a box may hold. SummonResultUI::Open
 * replaces the results still open, picks the window for pets or avatars and fills it with one cell
 * per key. OK leaves the summon scene, while Again buys the remembered product once more.
 * GachaInfoPopup lists the shares that GachaControl works out.
 */
#include "game/economy/summon/summon_results.h"

#include "game/companions/companion_cells.h"
#include "game/data/config/names.h"
#include "game/data/records/companion_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/economy/shop/shop_control.h"
#include "game/economy/summon/gacha_control.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/info/item_info_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/cells.h"

namespace {

constinit Lease<SummonResultUI> opened;

template <class Kind> void AddDrawn(const Ref<Object>& container, const std::string& key) {
  auto drawn = CompanionControl<Kind>::Find(key);
  if (!drawn) {  // only told about
    drawn = Make<typename Kind::Data>();
    drawn->id = key;
  }
  if (auto cell = MUIManager::Spawn<FrameMiniCell<Kind>>(container)) cell->SetData(FrameMiniCell<Kind>::SUMMON, drawn);
}

}

void SummonFigure::Created() { figure->SetModel(model); }

void SummonCell::SetData(const std::string& key, bool isPet) {
  tf_name->text = MLocaleManager::Get(key);
  // A cell may be filled again, and would otherwise show the earlier companion beside the new one.
  MUtilTransform::RecycleAllChildTransform(cellContainer);
  if (isPet)
    AddDrawn<Pets>(cellContainer, key);
  else
    AddDrawn<Avatars>(cellContainer, key);
}

void AvatarSummonItemUI::SetData(const std::string& avatarKey) {
  const auto row = AvatarAssetData::GetData(avatarKey);
  iconImage->sprite = ConfigManager::THUMB_NAIL + avatarKey;
  tf_name->text = MLocaleManager::Get(avatarKey);
  tf_grade->text = row ? MLocaleManager::Get(row->grade) : "";
}

Lease<MUIItem> SummonResultUI::Open(bool arePets, const List<std::string>& keys) {
  CloseOpen();
  if (arePets)
    opened = MUIManager::ShowPopup<PetSummonUI>();
  else
    opened = MUIManager::ShowPopup<AvatarSummonUI>();
  if (opened) opened->SetData(keys);
  return opened;
}
void SummonResultUI::CloseOpen() {
  // Emptied before Close, so the lease never points at results that are on their way out.
  if (auto open = std::exchange(opened, {})) open->Close();
}

void SummonResultUI::SetData(const List<std::string>& keys) {
  _data = keys;
  _wish = ShopControl::LastBuyShopKey;
  bt_ok->SetActive(false);
  FillList<SummonCell>(itemContainer, keys, ArePets());
  constexpr size_t inRow = 3, mostRows = 4;
  // Rounds up to full rows of three: 10 keys need (10 + 2) / 3 = 4. No keys still get one row, and
  // 13 or more stay at four.
  const auto rows = static_cast<float>(std::clamp<size_t>((keys.size() + inRow - 1) / inRow, 1, mostRows));
  RectTrans()->size.y = heightWithoutRows + rows * rowHeight;
  ShowButton(this);
}
// Static, with a lease in place of this, because the window may close during the delay.
Task<> SummonResultUI::ShowButton(Lease<SummonResultUI> results) {
  co_await Delay(0.1f);
  if (results) results->bt_ok->SetActive(true);
}

void SummonResultUI::OnClickOK() {
  Close();
  SubSceneControl::PopSceneData(SCENE_MODE::GACHA);
}
// The next draw takes the place of these results; a refusal leaves them here.
void SummonResultUI::OnClickAgain() {
  const auto row = _wish.empty() ? nullptr : ShopAssetData::GetData(_wish);
  // The last purchase may have been something else entirely; only a product whose place begins
  // with GACHA is bought again.
  if (row && row->place.starts_with("GACHA")) ShopControl::CheckCostAndBuy(*row, false);
}

void GachaInfoPopup::Open(const std::string& gachaKey, bool isTrade) {
  if (auto popup = MUIManager::ShowPopup<GachaInfoPopup>()) popup->SetData(gachaKey, isTrade);
}
void GachaInfoPopup::SetData(const std::string& gachaKey, bool isTrade) {
  MUtilTransform::RecycleAllChildTransform(container);
  // Entries are listed one after another and not merged, so an item found in two of them gets two
  // cells, each with its share of that entry.
  for (auto& chances : GachaControl::GetGachaStatistics(gachaKey))
    for (auto& [item, share] : chances) {
      auto cell = MUIManager::Spawn<InventoryItemCell>(container);
      // One cell that can't be made ends the whole list.
      if (!cell) return;
      cell->SetPercent(item, share, isTrade);
      cell->SetOnClickEvent([](Lease<InventoryItemCell> clicked) {
        ItemInfoControl::ViewItem(clicked->invenItemData());  // the box stays open behind it
      });
    }
}
