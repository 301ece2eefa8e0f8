/*
 * Builds one card per ruin quest and keeps each card in step with server time and with the
 * player's stock of the item asked for. Filling a card first puts its state back to NONE. The
 * refresh that follows picks WAIT or PROCEED_WITH_OFFER from the quest's time, and the state
 * handler slides the ticket out or in to match. While a card waits, its fixed step writes the
 * countdown and refreshes the card once the time has passed.
 */
#include "game/progress/quest/ruins_ui.h"

#include "game/data/config/names.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inventory_control.h"
#include "game/ui/popups/info_popups.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

constexpr const char* cardTemplate = "Prefab/GameScene/QuestItemUI";
constexpr float slideSeconds = 0.4f;

}

void RuinsUI::SetData(const QuestSetData& set) {
  // Old cards leave first, since the container may still hold those of an earlier call and the
  // loop below only adds.
  MUtilTransform::RecycleAllChildTransform(questItemContainer);
  for (auto& quest : set.ruin)
    if (auto card = MObjectPool::Spawn<QuestItemUI>(cardTemplate, questItemContainer)) {
      card->SetData(quest);
      card->ShowImmediate();
    }
}

void RuinsUI::OnBack() { SubSceneControl::Back(); }  // it belongs to a spot

// ---------------------------------------------------------------- one card

void QuestItemUI::Created() {
  MUIItem::Created();
  // The handler also receives the state before, which OnState needs to tell a freshly filled card
  // from one that is merely changing.
  State.AddStateChangeWithPrevHandler({this, &QuestItemUI::OnState});
}

void QuestItemUI::SetData(const Ptr<QuestData>& quest) {
  _data = quest;
  // The guide finds a card by prefix and quest index, so index 3 is registered under the prefix
  // followed by 3.
  GuideControl::SetGuide(guidePrefix + std::to_string(quest->index), this);
  tf_waiting->text = MLocaleManager::Get("QUEST_WAIT");
  // The card comes from a pool and may still carry the state of its last quest. NONE makes the
  // next state count as the first one, so the ticket starts from its hidden place.
  State.SetState(QUEST_STATE::NONE);
  RefreshAll();
}

void QuestItemUI::RefreshAll() {
  if (_data->ext.empty()) return;
  // Just the first entry of ext is shown and asked for; further ones would be ignored.
  const auto& [item, count] = *_data->ext.begin();
  requestCount = count;
  _invenItemData = InventoryControl::GetInvenItemData(item);
  RegistRefreshableData(_data);
  RegistRefreshableData(_invenItemData, true);
  itemImage->sprite = ConfigManager::THUMB_NAIL + item;
  tf_itemName->text = MLocaleManager::Get(item);
  ItemInfoControl::SetItemGradeText(item, tf_grade);
  const auto row = ItemAssetData::GetData(item);
  // The experience is the item's value times the amount asked for: a value of 5 and a request of
  // 10 show 50. An item without a row shows 0.
  rewardItemUI->SetData(KeyValueData{ADD_EXP, "", row ? row->value * requestCount : 0});
  Refresh();
}
void QuestItemUI::Refresh() {
  if (!_invenItemData) return;
  const bool isEnough = _invenItemData->value >= requestCount;
  valueCheakUI->SetData(_invenItemData->value, requestCount);
  bt_sendGO->SetActive(isEnough);
  bt_whereGO->SetActive(!isEnough);
  // With a time of 1000 the card waits at 999 and takes offers from 1000 on.
  SetState(TimeControl::ServerUTCTime() < _data->time ? QUEST_STATE::WAIT : QUEST_STATE::PROCEED_WITH_OFFER);
}
void QuestItemUI::RefreshableDataHandler(RefreshableData<>& model, const Events&) {
  // Two records report here and are told apart by address. A changed quest may ask for another
  // item, so everything is read again; a changed stock touches just the amounts, buttons and
  // state.
  if (&model == _data.Get())
    RefreshAll();
  else
    Refresh();
}

void QuestItemUI::FixedStep() {
  if (State.Current() != QUEST_STATE::WAIT) return;
  const int64_t left = _data->time - TimeControl::ServerUTCTime();
  // By now the server time is past the quest's time, so the refresh moves the state out of WAIT
  // and this countdown stops.
  if (left < 0) return RefreshAll();
  tf_waitingTime->text = MUtilTime::ToShortTimeString(left);
}

// ---------------------------------------------------------------- its ticket

void QuestItemUI::SetState(QUEST_STATE state) { State.SetState(state); }

void QuestItemUI::OnState(const QUEST_STATE& state, const QUEST_STATE& before) {
  if (state == QUEST_STATE::NONE) return;
  const bool isWaiting = state == QUEST_STATE::WAIT || state == QUEST_STATE::PRESENTATION;
  // A fresh card places its ticket without a slide, so a waiting card shows no movement and a
  // ready one slides in from the hidden place.
  if (before == QUEST_STATE::NONE) ticketTrans->pos = hideTicketPos;
  waitingGO->SetActive(isWaiting);
  // DONE starts no slide, so the ticket stays where it is.
  if (isWaiting)
    SlideTicket(hideTicketPos);
  else if (state != QUEST_STATE::DONE)
    SlideTicket(showTicketPos);
}
void QuestItemUI::SlideTicket(Vec2 to) {
  To(ticketTrans, &Rect::pos, to, {.seconds = slideSeconds, .ease = Ease::outQuart});
}

// ---------------------------------------------------------------- its buttons

void QuestItemUI::OnClickQeustItem() {
  if (_invenItemData) ItemInfoControl::OnClickItem(_invenItemData);
}
void QuestItemUI::OnClickWhere() {
  const auto row = _invenItemData ? _invenItemData->itemAssetData() : nullptr;
  // Without a row the lease is empty and no popup opens.
  if (auto popup = row ? MUIManager::ShowPopup<WherePopup>() : Lease<WherePopup>()) popup->SetData(*row);
}
void QuestItemUI::OnClickCancel() {
  if (State.Current() == QUEST_STATE::WAIT || State.Current() == QUEST_STATE::PRESENTATION) return;
  // PRESENTATION hides the ticket at once, before the request goes out, and the check above then
  // turns down a second touch.
  SetState(QUEST_STATE::PRESENTATION);
  QuestControl::RuinCancel(*_data);
}
void QuestItemUI::OnClickOffer() {
  if (!_invenItemData || State.Current() == QUEST_STATE::WAIT) return;
  // The send button is hidden when the stock is short, but the amount is checked again at the
  // moment of the touch.
  if (_invenItemData->value < requestCount) return Toast("NOT_ENOUGH_REQUEST_ITEM");
  QuestControl::RuinOffer(*_data, {});
}
