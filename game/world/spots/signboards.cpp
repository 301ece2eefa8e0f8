/*
 * Fills two kinds of billboard that hang over a spot. In both, Create asks MUIManager for a board
 * and hands it to SetData only if one came, so callers may get none. SpotSignboard counts down
 * through an action run each second, which takes itself off when the time is over. TimeSignboard
 * works out its text every frame, since it also shows tenths.
 */
#include "game/world/spots/signboards.h"

#include "game/data/records/character_data.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/world/spots/spot_object.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/mui_manager.h"

// ---------------------------------------------------------------- the sign of a spot

Lease<SpotSignboard> SpotSignboard::Create(SpotObject& spot) {
  auto board = MUIManager::AddBillboard<SpotSignboard>("Prefab/Common/SpotSignboard", spot.object);
  if (board) board->SetData(spot);
  return board;
}

void SpotSignboard::SetData(SpotObject& spot) {
  spotObject = &spot;
  targetCamera = CameraControl::MainCamera();
  targetTrans = spot.object;
  targetOffset = {0, spot.height, 0};
  // The same board can be given another record, or another spot after OnRecycle, so focus,
  // selection and gauge start switched off.
  SetFocus(false);
  SetSelect(false);
  gaugeGO->SetActive(false);
  if (TimeControl::ServerUTCTime() < spot.data->duration)
    TimeControl::AddSecondChangeAction(this, {Lease<SpotSignboard>(this), &SpotSignboard::CountDown});
  // Called at once so that the right time shows before the first second has passed.
  CountDown();
  Refresh();
}

void SpotSignboard::CountDown() {
  // A spot that has gone counts as 0 left, which hides the time and removes the action.
  const int64_t left = spotObject && spotObject->data ? spotObject->data->duration - TimeControl::ServerUTCTime() : 0;
  activeLeftTimeGO->SetActive(left > 0);
  if (left > 0)
    tf_activeLeftTime->text = MUtilTime::ToShortestTimeString(left);
  else
    TimeControl::RemoveSecondChangeAction(this);
}

void SpotSignboard::Refresh() {
  if (!spotObject || !spotObject->data) return;
  tf_name->text = MLocaleManager::Get(spotObject->data->key);
  // Type X with key Y gives SPOT_X_Y. Without a row the icon keeps the sprite it had.
  if (auto row = EventAssetData::GetData(spotObject->data->key)) icon->sprite = "SPOT_" + row->type + "_" + row->key;
}

void SpotSignboard::SetSelect(bool isSelected) { targetIconGO->SetActive(isSelected); }

void SpotSignboard::StopTweens() {
  for (auto* tween : {&nameTween, &iconTween})
    if (auto running = std::exchange(*tween, nullptr)) running->Kill();
  // A tween stopped halfway would leave its own scale behind, so both are set back to full size.
  tf_name->object->SetScale(Vec3(1));
  icon->object->SetScale(Vec3(1));
}
void SpotSignboard::SetFocus(bool isFocused) {
  tf_name->object->SetActive(isFocused);
  StopTweens();
  if (!isFocused) return;
  // Has to follow StopTweens, which sets the scale to 1: the name grows from nothing.
  tf_name->object->SetScale(Vec3(0));
  nameTween = ScaleTo(tf_name->object, Vec3(1), {.seconds = 0.5f, .ease = Ease::outBack});
  iconTween = PunchScale(icon->object, Vec3(0.3f), 10, 1, {.seconds = 0.5f});
}

void SpotSignboard::OnRecycle() {
  StopTweens();
  spotObject = {};
  MBillboardItem::OnRecycle();
}

// ---------------------------------------------------------------- the time to an event

Lease<TimeSignboard> TimeSignboard::Create(SpotObject& spot) {
  auto board = MUIManager::AddBillboard<TimeSignboard>(spot.object);
  if (board) board->SetData(spot);
  return board;
}
void TimeSignboard::SetData(SpotObject& spot) {
  targetCamera = CameraControl::MainCamera();
  targetTrans = spot.object;
  // Without obj the event time is 0, which is long past, so the text stays empty.
  eventTime = spot.data->obj ? spot.data->obj->ext.As<int64_t>() : 0;
}
void TimeSignboard::EachFrame() {
  const int64_t left = eventTime - TimeControl::ServerUTCTime();
  // Time is in milliseconds and cut, not rounded: 12345 gives 12 seconds and 345 / 100 = 3 tenths.
  tf_time->text = left > 0 ? Format(timeFormat, left / 1000, left % 1000 / 100) : "";
}
