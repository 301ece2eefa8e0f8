/*
 * Fills the round event buttons and decides what a tap on one does. SetData ties a button to a
 * spot and an event and starts the cooldown if the spot's delay still lies ahead of the server's
 * time. A tap checks that same delay again, then either sends the deed straight through
 * SpotEventControl or selects spot and event in TargetControl. The info button only does the
 * latter.
 */
#include "game/world/events/event_buttons.h"

#include "game/character/control/target_control.h"
#include "game/data/config/names.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/ui/popups.h"

void GameEventButtonUI::SetData(SpotObject& spot, const std::string& newAction, const std::string& key) {
  spotObject = &spot;
  action = newAction;
  eventKey = key;
  // COMMON takes its icon from the key alone, GET from both, the rest from the action: GET with
  // the key WOOD ends in "GET_WOOD", WORK with the same key in "WORK".
  icon->sprite = ConfigManager::ICON + (action == "COMMON" ? key : action == "GET" ? action + "_" + key : action);
  RefreshLocale();
  const auto row = EventAssetData::GetDataWithoutError(key);
  durationTime = row ? row->duration : 0;
  // A button that is filled again may still be running the cooldown of its former spot.
  EndCoolDown();
  if (TimeControl::ServerUTCTime() < spot.data->delay) StartCoolDown(row ? row->delay : 0);
}

void GameEventButtonUI::RefreshLocale() {
  // The first key with a text wins, from the most particular to the most general. If none has one,
  // the label keeps what it had.
  for (const std::string& deed : {eventKey, action, std::string("COMMON")})  // fell, pick: "take" says too little
    if (const auto words = MLocaleManager::GetOrNull("DO_" + deed)) {
      tf_label->text = *words;
      return;
    }
}

void GameEventButtonUI::StartCoolDown(int whole) {
  const float left = static_cast<float>(spotObject->data->delay - TimeControl::ServerUTCTime());
  coolDownGO->SetActive(true);
  // With 3000 ms left of 12000 the image starts at 0.25 and empties in 3 seconds. A rest without a
  // known length starts full, and one longer than the sheet says is capped at 1.
  coolDownImage->amount = whole > 0 ? std::min(left / static_cast<float>(whole), 1.0f) : 1;
  coolDown = To(coolDownImage, &Image::amount, 0,
                {.seconds = left / 1000, .ease = Ease::linear, .done = {this, &GameEventButtonUI::EndCoolDown}});
}
void GameEventButtonUI::EndCoolDown() {
  // The field is emptied before Kill, so a second call finds nothing left to end.
  if (auto running = std::exchange(coolDown, nullptr)) running->Kill();
  coolDownGO->SetActive(false);
}
void GameEventButtonUI::OnRecycle() {
  EndCoolDown();
  MUIItem::OnRecycle();
}

void GameEventButtonUI::OnClickButton() {
  if (!spotObject || !spotObject->data) return;
  if (TimeControl::ServerUTCTime() < spotObject->data->delay) return Toast("NOT_READY");
  EndCoolDown();  // a phone that slept has missed it
  if (SpotEventControl::ShowGuildQuest(*spotObject, action)) return;
  if (action == "HOLD") return SpotEventControl::Hold(*spotObject);
  if (action == "PUT") return SpotEventControl::Put(*spotObject);
  const bool isDirect = action == "WORK" || action == "GET" || action == "DRINK" || action == "READY";
  // Other actions need a screen, which the selection leads to.
  if (!isDirect) return TargetControl::SetCurrentSpotAndEvent(spotObject->data->spot, eventKey);
  if (durationTime <= 0) return SpotEventControl::ProcessDirect(*spotObject, eventKey);
  SpotEventControl::ProcessDirectWithDuration(*spotObject, eventKey, durationTime);
}

void GameEventInfoButtonUI::SetData(SpotObject& spot, const std::string& action, const std::string& key) {
  spotObject = &spot;
  eventKey = key;
  icon->sprite = ConfigManager::ICON + action + INFO_SUFFIX;
}
void GameEventInfoButtonUI::OnClickButton() {
  if (spotObject && spotObject->data) TargetControl::SetCurrentSpotAndEvent(spotObject->data->spot, eventKey);
}
