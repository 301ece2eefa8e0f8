/*
 * Shows an event's choices as buttons and passes the chosen one on. EventUI spawns one button for
 * each result set of the event's row, hidden at first, and a coroutine reveals them one after
 * another. A tap comes back with the button's index, is confirmed first if it leads to failure,
 * and is then written into the spot's selectedEventIndex, where SpotEventControl reads it. The
 * buttons list costs and results as message items. Buttons and items are recycled, so a button
 * clears its old content before it is filled.
 */
#include "game/world/events/event_ui.h"

#include "game/character/stats/effect_value_control.h"
#include "game/data/config/colors.h"
#include "game/data/key_value_data_control.h"
#include "game/data/parse_control.h"
#include "game/data/records/chat_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_world.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/needs.h"
#include "game/world/spots/spot_object.h"
#include "lib/app/locale_manager.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

// ---------------------------------------------------------------- the event

void EventUI::SetData(SpotObject& spot, const std::string& key) {
  spotObject = &spot;
  eventKey = key;
  tf_title->text = MLocaleManager::Get(key);
  StartShowing();
}
// The old coroutine must stop before its buttons are recycled, or it would go on revealing buttons
// that are already back in the pool.
void EventUI::StartShowing() {
  StopShowing();
  MUtilTransform::RecycleAllChildTransform(buttonContainer);
  showing = MCoroutiner::StartCoroutine(ShowButtons());
}

// Each has its place from the start: none slips away from a thumb when the next one shows.
Steps EventUI::ShowButtons() {
  const auto row = EventAssetData::GetData(eventKey);
  if (!row) co_return;
  List<Lease<EventChoiceButtonUI>> buttons;
  for (int i = 0; i < static_cast<int>(row->resultList.size()); ++i) {
    auto button = MObjectPool::Spawn<EventChoiceButtonUI>("Prefab/Event/EventChoiceButtonUI", buttonContainer);
    if (!button) co_return;
    // The position in resultList becomes the button's index and returns through OnClickHandler, so
    // it must not be counted differently.
    button->SetData(row->resultList[i], i, {this, &EventUI::OnClickHandler});
    button->SetSeen(false);
    buttons.push_back(button);
  }
  const auto wait = Make<MCoroutineTime>(buttonShowDelay);
  for (auto& button : buttons) {
    // The wait comes before each button, the first one included.
    co_yield wait;
    // The lease is checked because a button can go during the wait.
    if (button) button->SetSeen(true);
  }
}
void EventUI::StopShowing() {
  if (auto routine = std::exchange(showing, nullptr)) routine->Dispose();
}
void EventUI::Activated() {
  MUIItem::Activated();
  // Activation may come before SetData; then there is no event to show yet. Later activations
  // build the buttons anew, since Deactivated has stopped the coroutine.
  if (spotObject) StartShowing();
}
void EventUI::Deactivated() {
  MUIItem::Deactivated();
  StopShowing();
}

void EventUI::OnClickHandler(int index) {
  const auto row = EventAssetData::GetData(eventKey);
  if (!row || !row->resultList.at(index).Leads("FAIL")) return Choose(index);
  // The dialog may outlive this screen, so its answer goes through a lease and does nothing once
  // the screen is gone.
  const Lease<EventUI> self(this);
  MUIManager::ShowConfirm(MLocaleManager::Get("EXPLORATION_QUIT_TITLE"), MLocaleManager::Get("EXPLORATION_QUIT_D"),
                          [=] {
                            if (self) self->Choose(index);
                          },
                          {});
}
void EventUI::Choose(int index) {
  const Lease<EventUI> self(this);
  // Must be stored before the next call, which reads the index back from the selected spot.
  if (spotObject && spotObject->data) spotObject->data->selectedEventIndex = index;
  SpotEventControl::CheckSpecialEventAndProcess();
  // Processing can close this screen, hence the lease. It is hidden, not closed, because an item
  // picker is given ShowEventUI to bring it back.
  if (self) Hide();
}
void EventUI::OnClickUseItemHandler(int) {
  const auto row = EventAssetData::GetData(eventKey);
  // Hides only if a picker did open; otherwise the player would be left with neither screen.
  if (WorldNeeds::pickItem(row ? row->tag : List<std::string>(), true, &SpotEventControl::ShowEventUI)) Hide();
}
void EventUI::OnClickClose() { SubSceneControl::Back(); }

// ---------------------------------------------------------------- a choice

void EventChoiceButtonUI::SetLabel(const std::string& label) {
  tf_label->text = label.empty() ? "" : MLocaleManager::Get(label);
}
void EventChoiceButtonUI::SetHelp(const std::string& choice) {
  // Help is offered only where a text exists: a choice OPEN needs one under HELP_OPEN. An empty
  // helpID hides the mark.
  helpID = MLocaleManager::GetOrNull(HELP + choice) ? HELP + choice : "";
  helpGO->SetActive(!helpID.empty());
}
void EventChoiceButtonUI::OnClickHelp() { ParseControl::ShowHelp(helpID); }

void EventChoiceButtonUI::SetData(const EventResultSetAssetData& set, int index, Callback<int> onClick) {
  Clear();
  choiceIndex = index;
  _onClick = std::move(onClick);
  // Set before AddLines, which tells from this sprite which colour the lines need.
  object->Get<Image>()->sprite = set.Leads("CLEAR") ? "key" : "soft";
  SetLabel(set.choice.empty() ? "" : CHOICE + set.choice);
  SetHelp(set.choice);
  // Costs come first, then what the choice gives.
  AddLines(set.use);
  AddLines(set.results);
}
void EventChoiceButtonUI::SetData(const EventResultSetAssetData& set, Callback<int> onClick) {
  Clear();
  _onClick = std::move(onClick);
  // This form shows the results without the costs, and a set without a choice name gets a plain
  // OK.
  SetLabel(set.choice.empty() ? "OK" : CHOICE + set.choice);
  SetHelp(set.choice);
  AddLines(set.results);
}
void EventChoiceButtonUI::SetData(const std::string& label, int index, Callback<int> onClick) {
  Clear();
  choiceIndex = index;
  _onClick = std::move(onClick);
  SetLabel(label);
}

void EventChoiceButtonUI::AddLines(const List<KeyValueAssetData>& rows) {
  const bool isHoney = object->Get<Image>()->sprite == "key";  // there one reads ink alone
  for (auto& [type, line] : KeyValueDataControl::ToChatDataDic(rows, EffectValueControl::MyEffectValueSetData())) {
    auto item = MUIManager::Spawn<EventMessageItemUI>(messageContainer);
    if (!item) return;
    item->SetData(*line);
    // After SetData, which sets the sender's colour itself and would undo this.
    if (isHoney) item->tf_sender->color = Color::Named("ink");
  }
  // The new lines were added behind the label, so it is moved back to the last place among its
  // siblings.
  labelTrans->SetIndex(static_cast<int>(labelTrans->Parent()->Children().size()) - 1);
}

// Only transparent, not inactive, so the button keeps its place in the layout. Taps are switched
// off with it, or an invisible choice could be made.
void EventChoiceButtonUI::SetSeen(bool isSeen) {
  canvasGroup()->alpha = isSeen ? 1 : 0;
  canvasGroup()->takes = isSeen;
}
void EventChoiceButtonUI::OnClick() { _onClick(choiceIndex); }
void EventChoiceButtonUI::Clear() {
  tf_label->text.clear();
  helpID.clear();
  helpGO->SetActive(false);
  MUtilTransform::RecycleAllChildTransform(messageContainer);
}
void EventChoiceButtonUI::OnRecycle() {
  Clear();
  // A button in the pool must not hold on to the screen it last served.
  _onClick = {};
  MUIItem::OnRecycle();
}

void EventMessageItemUI::SetData(const ChatData& line) {
  tf_sender->text = line.id;
  tf_message->text = line.msg;
  const std::string kind(NameOf(static_cast<ChannelData::TYPE>(line.type)));
  tf_sender->color = ColorNamed("CHAT_" + kind, tf_sender->color);
}
