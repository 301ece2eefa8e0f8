/*
 * Opens the item picker as soon as it is given a spot, goes back when the picker reports that it
 * closed, and takes a picker still open down with itself.
 */
#include "game/world/events/plant_event_ui.h"

#include "game/data/records/place_data.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/needs.h"
#include "game/world/spots/spot_object.h"

void PlantEventUI::SetData(SpotObject& spot, const std::string&) {
  spot.data->selectedEventIndex = 0;
  picker = WorldNeeds::pickItem(containsTag, false, {Lease<PlantEventUI>(this), &PlantEventUI::SelectPopupClosed});
}
void PlantEventUI::SelectPopupClosed() {
  picker = {};
  SpotEventControl::SelectPopupClosed();
}
void PlantEventUI::Close() {
  // Emptied before closing, so the picker is closed once at most.
  if (auto open = std::exchange(picker, {})) open->Close();
  MUIItem::Close();
}
