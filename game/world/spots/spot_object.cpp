/*
 * Builds what a spot looks like on the map around a private copy of its record, and takes it down
 * again for the pool. SetData fills the copy and then adds the figure, plant or board. Later
 * changes to the copy arrive in RefreshDataHandler, which turns states into the template's events
 * and leaves other fields to Refresh. Dispose ends it: after a dissolve, if wanted, the object is
 * recycled, and OnRecycle leads to Clear.
 */
#include "game/world/spots/spot_object.h"

#include "engine/sound/sound.h"
#include "game/character/actors/character.h"
#include "game/character/actors/mino.h"
#include "game/character/actors/overlays.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/character/simulation/simulate_control.h"
#include "game/data/config/hero.h"
#include "game/data/data_control.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/needs.h"
#include "game/world/spots/hold_control.h"
#include "game/world/spots/plant.h"
#include "game/world/spots/signboards.h"
#include "game/world/spots/spot_control.h"
#include "lib/core/model_control.h"
#include "lib/core/time_control.h"
#include "lib/core/util/utils.h"
#include "lib/ui/object_control.h"

namespace {

constexpr float dissolveSeconds = 1.5f;
constexpr float gaugeAbove = 0.3f, gaugeWidth = 2.4f, bossGaugeWidth = 3;

}

// ---------------------------------------------------------------- the record

void SpotBase::SetData(const SpotData& newData, bool isRegistRefresh) {
  // Clear is virtual, so a SpotObject that is filled again while in use also gives back its former
  // figure, props and gauge here.
  Clear();
  data = Make<SpotData>();
  UpdateSpotData(newData);
  ObjectControl::Regist(data->spot, this);
  if (!data->key.empty()) ObjectControl::Regist(data->key, this);
  // With isRegistRefresh false, later changes to the record go unheard, and Activated does not
  // subscribe either, because isHeard stays false.
  Subscribe(isRegistRefresh);
}

// Keeps one instance per part and copies new values into it, so whoever holds the pointer sees
// them in place. A part missing from the incoming record is left as it was, not removed.
template <class T> void SpotBase::TakeSimulated(Ptr<T>& mine, const Ptr<T>& theirs) {
  if (!theirs) return;
  const bool isNew = !mine;
  if (isNew) {
    mine = Make<T>();
    mine->Init(data->spot, object);
  }
  mine->SetData(theirs);
  // Handed over once only, and after it is filled, so the simulation does not start from an empty
  // part.
  if (isNew) SimulateControl::AddSimulateData(data->spot, mine);
}

// Needs data to exist already, which is why SetData makes it first.
void SpotBase::UpdateSpotData(const SpotData& from) {
  SpotData& mine = *data;
  // The plain fields go first, because TakeSimulated and the registrations below read the spot's
  // id from the own copy.
  mine.TakePlain(from);
  if (from.structure) {
    if (!mine.structure) mine.structure = Make<StructureData>();
    mine.structure->SetData(from.structure);
  }
  TakeSimulated(mine.character, from.character);
  TakeSimulated(mine.obj, from.obj);
  TakeSimulated(mine.skill, from.skill);
  ModelControl::Regist(mine.spot, data);
  if (mine.character) ModelControl::Regist(mine.character->id, mine.character);  // a monster's id is its spot's, too
  data->Refresh();
  UpdateStateData();
}

void SpotBase::Clear() {
  // With the states forgotten, the next record fires its events anew, even where a value equals
  // the last spot's.
  currentStateDic.clear();
  if (!data) return;
  Subscribe(false);
  // From here on the object counts as pooled, while gone keeps the record alive for the calls
  // below.
  const Ptr<SpotData> gone = std::exchange(data, nullptr);
  ModelControl::Unregist(gone->spot, gone.Get());
  // Another spot may live under the same id by now.
  if (gone->character) {
    ModelControl::Unregist(gone->character->id, gone->character.Get());
    SimulateControl::RemoveSimulateData(gone->spot, gone->character);
  }
  if (gone->obj) SimulateControl::RemoveSimulateData(gone->spot, gone->obj);
  if (gone->skill) SimulateControl::RemoveSimulateData(gone->spot, gone->skill);
}

void SpotBase::Subscribe(bool hears) {
  // Deactivated unsubscribes without touching isHeard, so Activated can tell whether there was a
  // subscription to restore.
  isHeard = hears;
  if (!data) return;
  if (hears)
    data->SubscribeOnlyOne({this, &SpotBase::RefreshDataHandler});
  else
    data->Unsubscribe({this, &SpotBase::RefreshDataHandler});
}
void SpotBase::Activated() {
  if (isHeard) Subscribe(true);
}
void SpotBase::Deactivated() {
  if (data) data->Unsubscribe({this, &SpotBase::RefreshDataHandler});
}

// What the server says of this spot alone holds as well when the place is built anew.
void SpotBase::TellPlace() const {
  const auto& place = DataControl::placeData;
  const auto* record = place ? place->spotMap.Find(data->spot) : nullptr;
  if (record && *record) {
    (*record)->state = data->state;
    (*record)->ev = data->ev;
  }
}

// However many other fields changed, Refresh runs once, at the end. A holderid goes to HoldControl
// instead, but only if this is a SpotObject; otherwise it counts as another field.
void SpotBase::RefreshDataHandler(SpotData&, const Events& events) {
  TellPlace();
  bool others = false;
  for (auto& event : events) {
    if (auto* carried = event.field == "holderid" ? As<SpotObject>() : nullptr) {
      HoldControl::HoldChanged(*carried);
      continue;
    }
    if (event.field != "state") {
      others = true;
      continue;
    }
    // A removed state falls back to the template's default: with the default "shut", removing the
    // key calls ChangeState(key, "shut"). A key unknown to the template becomes the empty string.
    const auto* value = event.type == REFRESH_TYPE::REMOVE ? nullptr : event.As<std::string>();
    const auto* row = stateEvent.Find(event.key);
    ChangeState(event.key, value ? *value : row ? row->defaultItem : "");
  }
  if (others) Refresh();
}

// Fires only where the wanted value differs from the current one. After Clear nothing is current,
// so each state in the template fires once, with its default if the record is silent; a second
// call with the same record fires nothing.
void SpotBase::UpdateStateData() {
  for (auto& [key, row] : stateEvent) {
    const std::string* value = data->state.Find(key);
    const std::string wanted = value ? *value : row.defaultItem;
    const std::string* current = currentStateDic.Find(key);
    if (!current || *current != wanted) ChangeState(key, wanted);
  }
}
void SpotBase::ChangeState(const std::string& key, const std::string& value) {
  // Stored before the events run, so a handler that asks GetCurrentState gets the new value.
  // Values without events are remembered too.
  currentStateDic[key] = value;
  auto* row = stateEvent.Find(key);
  if (auto* events = row ? row->item.Find(value) : nullptr) (*events)();
}

// ---------------------------------------------------------------- the thing

void SpotObject::Created() {
  if (!CameraTarget) CameraTarget = object;
  auto tap = object->Get<Tap>();
  if (!tap) tap = object->Add<Tap>();
  tap->onTap.Add({this, &SpotObject::TappedHandler});
}

void SpotObject::SetData(const SpotData& newData, bool isRegistRefresh) {
  // State events already fire in here, before SetByType has brought a figure or a board, so they
  // cannot count on either.
  SpotBase::SetData(newData, isRegistRefresh);
  SetByType();
  Refresh();
}

void SpotObject::SetByType() {
  switch (data->type) {
    case SPOT_TYPE::CHARACTER:
      if (data->character) SetCharacter();
      return;
    case SPOT_TYPE::PLANT:
      if (!plant) plant = object->Add<Plant>();
      return plant->SetData(*this);
    case SPOT_TYPE::STRUCTURE:
    case SPOT_TYPE::TIME:
    case SPOT_TYPE::AREA:
      return;
    default:
      // A spot with an area of its own gets no board, and an existing board is kept.
      if (isSignboard && data->area == 0 && !signBoard) signBoard = SpotSignboard::Create(*this);
  }
}

namespace {
Task<> DisposeNextFrame(Lease<SpotObject> spot) {  // it may still be set up
  // If the object is recycled during this frame, the lease reads as none and the next user of the
  // object is left alone.
  co_await NextFrame();
  if (spot) spot->Dispose(true);
}
}
void SpotObject::OnFall() { DisposeNextFrame(this); }

// Without a row for the monster's key there is no figure, and TappedHandler then treats the spot
// as a plain thing.
void SpotObject::SetCharacter() {
  auto row = MonsterAssetData::GetData(data->character->key);
  if (!character && row) character = MObjectPool::Spawn<Character>("Prefab/Monster/" + row->prefab, object, true, true);
  if (!character) return;
  MUtils::AddOnlyOne(character->OnFall, {Lease<SpotObject>(this), &SpotObject::OnFall});
  // The figure shares the instance that TakeSimulated gave to the simulation, not a further copy.
  character->SetData(data->character);
  character->SetSpotOject(this);
  SetHPGauge();
}

// Needs the figure, since the gauge hangs on its moveTrans and takes its height: one 1.5 high
// carries the gauge at 1.8. Keys in HP_HIDE get none.
void SpotObject::SetHPGauge() {
  const auto& shown = data->character;
  const bool isBoss = shown->type == SIMULATE_TYPE::BOSS;
  const auto& hidden = ConfigManager::HP_HIDE;
  if (!isBoss && shown->type != SIMULATE_TYPE::MONSTER) return;
  if (std::find(hidden.begin(), hidden.end(), shown->key) != hidden.end()) return;
  if (!hpGauge) hpGauge = MObjectPool::Spawn<HPGauge>("Prefab/UI/character/actors/HPGauge", character->moveTrans);
  if (!hpGauge) return;
  hpGauge->SetData(isBoss ? HPGauge::BOSS : HPGauge::NORMAL, character->height + gaugeAbove,
                   isBoss ? bossGaugeWidth : gaugeWidth);
  hpGauge->name->key = shown->key;
  hpGauge->name->SetData();
  shown->SubscribeOnlyOne({this, &SpotObject::HPHandler});
  // Called by hand so that the gauge shows the present hit points without waiting for a change.
  HPHandler(*shown, {});
}
void SpotObject::HPHandler(CharacterData& shown, const Events&) {
  if (!hpGauge) return;
  // std::clamp needs a low bound that is not above the high one, hence the inner max. With a
  // maximum of 100, 120 shows as 100 and -5 as 0.
  hpGauge->SetValue(shown.MaxHP(), std::clamp(shown.hp, 0, std::max(shown.MaxHP(), 0)));
  hpGauge->object->SetActive(shown.hp > 0);
}
// Must run while data is still there, or the handler would stay subscribed; Clear therefore calls
// it before SpotBase::Clear.
void SpotObject::CloseHPGauge() {
  if (data && data->character) data->character->Unsubscribe({this, &SpotObject::HPHandler});
  MObjectPool::Recycle(std::exchange(hpGauge, {}));
}

void SpotObject::Refresh() {
  if (!data) return;
  // A time of 0 means no end. The other branch also stops the check for a record that had an end
  // and lost it.
  if (data->time != 0)
    TimeControl::AddSecondChangeAction(this, {this, &SpotObject::CheckTime});
  else
    TimeControl::RemoveSecondChangeAction(this);
  ShowSubObjects();
}

// Each further event may stand beside the thing as a prop.
void SpotObject::ShowSubObjects() {
  for (auto& [key, prop] : subObjectDic)
    if (!data->ev.Has(key)) {
      MObjectPool::Recycle(prop);
      subObjectDic.Remove(std::string(key));
    }
  for (auto& [key, event] : data->ev) {
    // The spot's own key is the thing itself. With key A, events A, B and C and a prop for B, only
    // C is spawned.
    if (key == data->key || subObjectDic.Has(key)) continue;
    auto row = EventAssetData::GetData(key);
    if (!row || row->prefab.empty()) continue;
    if (auto prop = MObjectPool::Spawn(SpotControl::OBJECT_PATH + ("Sub/" + row->prefab), object, true))
      subObjectDic[key] = prop;
  }
}

void SpotObject::TappedHandler(Vec3) {
  if (!data) return;
  if (!character) return TargetControl::SetCurrentSpotAndEvent(data->spot, "");
  // Copied first, so the id stays valid whatever SetTarget sets off.
  const std::string target = data->character->id;
  if (TargetControl::SetTarget(character)) MinoControl::SetTarget(target, {});
}
// An area may settle the click by itself. Otherwise a spot without an action, one to HOLD, or any
// during the lessons is only walked to; the rest become the current spot with their own event.
void SpotObject::OnClickSpot() {
  auto row = EventAssetData::GetData(data->key);
  const bool offers = row && !row->action.empty() && row->action != "HOLD";
  const bool opens = offers && WorldNeeds::AreLessonsOver();  // whoever learns to walk only walks there
  if (data->area != 0 && WalkInto(opens)) return;
  if (!opens) return MinoControl::Move(*this);
  TargetControl::SetCurrentSpotAndEvent(data->spot, data->key);
}
bool SpotObject::LeadsOut() const {
  return std::ranges::any_of(data->ev, [](auto& event) {
    const auto row = EventAssetData::GetData(event.first);
    return row && row->action == WAY_OUT;
  });
}
// True: there is nothing else to do.
bool SpotObject::WalkInto(bool opens) {
  constexpr float depth = 0.7f;  // of its radius: on the rim one stands outside, now and then; in the middle is a post
  const Vec3 middle = object->Pos(), way = MinoControl::MyMino()->moveTrans->Pos() - middle;
  // Measured on the ground, so a difference in height does not put anyone outside.
  const float distance = glm::length(Vec2(way.x, way.z));
  const bool isOutside = distance > data->area, leadsOut = LeadsOut();
  if (isOutside)
    MinoControl::Move(middle + way * (depth * data->area / distance), false, true);
  else if (leadsOut)
    SubSceneControl::ShowScene(SCENE_MODE::MAP);  // once more
  // False lets OnClickSpot go on: outside an area that opens something the walk has begun and the
  // event still follows. With an area of 10 and the hero 20 away, the factor is 0.35 and the walk
  // ends 7 from the middle.
  const bool isDone = leadsOut || (isOutside && !opens);
  if (isDone)
    SubSceneControl::PopSceneData(SCENE_MODE::SPOT_EVENT);  // of another thing. Just after it no map would open
  return isDone;
}
void SpotObject::SetSelect(bool isSelected) {
  if (signBoard) signBoard->SetSelect(isSelected);
}
void SpotObject::SetFocus(bool isFocused) {
  if (signBoard) signBoard->SetFocus(isFocused);
}
void SpotObject::CloseSignBoard() {
  if (auto board = std::exchange(signBoard, {})) {
    board->HideImmediate();
    board->Dispose();
  }
}

void SpotObject::CheckTime() {
  // Strictly less: a spot with time 100 is still there when the server's clock reads 100.
  if (data && data->time < TimeControl::ServerUTCTime()) SpotControl::SetEventData(data->spot, nullptr);
}

Ref<Object> SpotObject::Seen() const { return character ? character->object : object; }
Ref<MaterialPropertyTweener> SpotObject::Tweener() {
  const Ref<Object> seen = Seen();
  auto tweener = seen->Get<MaterialPropertyTweener>();
  return tweener ? tweener : seen->Add<MaterialPropertyTweener>();
}
void SpotObject::DissolveShow() { Tweener()->ShowWithDissolve(0, dissolveSeconds); }
void SpotObject::DissolveHide(Callback<> done) {
  auto hiding = Tweener()->HideWithDissolve(0, dissolveSeconds);
  // With no dissolve under way there is no end to wait for, so done runs at once; otherwise
  // Dispose would never recycle the object.
  if (!hiding || hiding->state() != COROUTINE_STATE::PROCESSING) return done();
  hiding->OnComplete([done] { done(); });
}
void SpotObject::PlaySound(const std::string& soundKey) { Sound::PlayAt(soundKey, object->Pos()); }

void SpotObject::Dispose(bool dissolve) {
  // Stopped before the dissolve, or CheckTime could remove the spot again each second while it
  // fades.
  TimeControl::RemoveSecondChangeAction(this);
  CloseSignBoard();
  const Lease<SpotObject> self(this);  // by the end of the dissolve it may be another spot's
  if (dissolve && isDisolve)
    DissolveHide([self] { MObjectPool::Recycle(self); });
  else
    MObjectPool::Recycle(self);
}
void SpotObject::Clear() {
  TimeControl::RemoveSecondChangeAction(this);
  CloseSignBoard();
  CloseHPGauge();
  if (plant) plant->Dispose();
  SpotBase::Clear();
  // Asked before character is given up; afterwards Seen would return the spot's own object and the
  // figure would go back to its pool still dissolved.
  const Ref<Object> seen = Seen();
  if (auto tweener = seen->Get<MaterialPropertyTweener>()) tweener->Reset();  // whoever comes next is seen whole
  if (auto animator = object->Get<Animator>()) animator->Reset();
  MObjectPool::Recycle(std::exchange(character, {}));
  for (auto& [key, prop] : std::exchange(subObjectDic, {})) MObjectPool::Recycle(prop);
}
