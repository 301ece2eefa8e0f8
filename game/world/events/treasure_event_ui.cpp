/*
 * Fills a slider over searchDuration seconds and then sends choice 0 for the spot through
 * SpotEventControl. StopSearch runs before a new search and on closing, so one tween at most is
 * held.
 */
#include "game/world/events/treasure_event_ui.h"

#include <boost/json.hpp>

#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/data/records/place_data.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_object.h"
#include "lib/net/socket_control.h"
#include "lib/presentation/particle_control.h"

void TreasureEventUI::SetData(SpotObject& spot, const std::string&) {
  // Without this a second call during a search would leave two tweens writing to the same slider.
  StopSearch();
  RegistRefreshableData(spot.data);
  slider->value = 0;
  search = To(slider, &Slider::value, 1,
              {.seconds = searchDuration, .ease = Ease::linear, .done = {this, &TreasureEventUI::Found}});
  const Ref<Object> me = MinoControl::MyMino()->moveTrans;
  ParticleControl::Play("DOT_CIRCLE", {.start = me, .source = me});
  SocketControl::PublishToChannel("ANIM", PlaceControl::PlaceID(), {{"d", "COLLECT"}});  // the others see it too
}
void TreasureEventUI::Found() { SpotEventControl::Process(0, "", {}, true, true); }

void TreasureEventUI::StopSearch() {
  // The field is emptied before Kill, so a repeated call finds null and does nothing.
  if (auto running = std::exchange(search, nullptr)) running->Kill();
}
void TreasureEventUI::Close() {
  StopSearch();
  SpotEventControl::EndGesture();
  MUIItem::Close();
}
