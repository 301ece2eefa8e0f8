/*
 * Runs a spot's event from the choice to the server's answer and the animation after it. With a
 * screen, the selection in TargetControl decides what CreateEventUI opens; a choice then goes
 * through CheckSpecialEventAndProcess, perhaps by way of an item picker, to Process. Without one,
 * ProcessDirect sends at once or walks there first. Both paths leave the presentation's name in
 * SelectedEventPresentation just before sending, and the coroutine that plays it takes it out
 * again. Afterwards the event screen makes way for the world.
 */
#include "game/world/events/spot_event_control.h"

#include <boost/json.hpp>

#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/records/place_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/key_value_asset.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/needs.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/nav_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/net/answer.h"
#include "lib/net/request.h"
#include "lib/presentation/particle_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

constinit Lease<MUIItem> SpotEventControl::EventUI;
std::string SpotEventControl::SelectedEventPresentation;

namespace {

constexpr double warpSeconds = 15;    // as long as a request may take
constexpr double gestureSeconds = 2;  // for those that go on until they are ended
constexpr float curtainSeconds = 0.3f;

// Filled by Register. A type without an entry opens no screen.
constinit Dict<SpotEventControl::EVENT_TYPE, SpotEventControl::Opener> openers;

struct {  // the walk towards a spot that is used without a screen
  Lease<SpotObject> spot;
  std::string eventKey;
  Ptr<MCoroutine> walk;
} pending;

Lease<MUIItem> PickItem(SpotObject& spot, const std::string& eventKey) {
  // The picked item is later sent with this index, so one left over from an earlier choice must
  // not remain.
  spot.data->selectedEventIndex = 0;
  auto row = EventAssetData::GetData(eventKey);
  return WorldNeeds::pickItem(row ? row->tag : List<std::string>(), false, &SpotEventControl::SelectPopupClosed);
}

SpotEventControl::Opener OpenerOf(const std::string& action) {
  using Type = SpotEventControl::EVENT_TYPE;
  const auto number = TryNumber<int>(action);
  // A number is taken as the type itself, anything else as its name, and an unknown name counts as
  // COMMON. A number that nobody registered finds no opener.
  const auto type = number ? Type(*number) : ValueNamed<Type>(action).value_or(Type::COMMON);
  if (type == Type::PLANT || type == Type::WATER) return &PickItem;
  const auto* opener = openers.Find(type);
  return opener ? *opener : nullptr;
}

// As the fingers and the screen are while the server carries my character away.
struct Warp {
  Warp() {
    MUIManager::ShowCurtain(Color::Named("ink"), curtainSeconds);
    ApplicationManager::IsEscapeEnable = false;
    const Ref<Object> me = MinoControl::MyMino()->moveTrans;
    ParticleControl::Play("WARP_READY", {.start = me, .source = me});
  }
  Warp(const Warp&) = delete;
  // Undone in the destructor, so the curtain opens and escape works again even if the coroutine is
  // disposed halfway.
  ~Warp() {
    MUIManager::CloseCurtain(curtainSeconds);
    ApplicationManager::IsEscapeEnable = true;
  }
};
Steps Portal() {
  const Warp warp;
  const double end = Time::Now() + warpSeconds;  // the target may be full: then nothing more comes
  while (PlaceControl::State == PLACE_STATE::IN && Time::Now() < end) co_yield nullptr;
}

// The key is taken by value: a reference could dangle once the coroutine has first yielded.
Steps Gesture(std::string key) {
  const Lease<Mino> me = MinoControl::MyMino();
  const auto playing = MCoroutiner::StartCoroutine(me->PlayAnimationStart(key));
  const double end = Time::Now() + gestureSeconds;
  while (playing->state() == COROUTINE_STATE::PROCESSING && Time::Now() < end) co_yield nullptr;
  // An animation that finishes by itself leaves the loop earlier. One still going after two
  // seconds is ended here.
  if (playing->state() == COROUTINE_STATE::PROCESSING) SpotEventControl::EndGesture();
}

Steps Presentation() {
  // Taken out while reading, so one answer's presentation cannot be played a second time.
  const std::string played = std::exchange(SpotEventControl::SelectedEventPresentation, {});
  if (played == "PORTAL")
    co_yield Portal();
  else if (!played.empty() && played != "SKIP" && played != "PASS")
    co_yield Gesture(played);
  // Asked again because the presentation may have carried my character out of the place; then the
  // event scene is left alone.
  if (PlaceControl::State == PLACE_STATE::IN) SpotEventControl::RepresentationEventObject();
}

std::string PresentationOf(const std::string& eventKey, size_t choice) {
  auto row = EventAssetData::GetData(eventKey);
  // A choice beyond the list has no presentation, and nothing is played for it.
  return row && choice < row->presentationList.size() ? row->presentationList[choice] : std::string();
}

void SendDirect(const Lease<SpotObject>& spot, const std::string& eventKey, SpotEventControl::Reply callback) {
  if (!spot || !spot->data) return;
  const std::string& id = spot->data->spot;
  // Structures have their own request and play no presentation.
  if (spot->data->type == SPOT_TYPE::STRUCTURE)
    return Ask("Event.ProcessWithStructure", id, eventKey)->SetShowLoadingUI(false)->Send(callback);
  // Set before sending, because the answer plays it.
  SpotEventControl::SelectedEventPresentation = PresentationOf(eventKey, 0);
  Ask("Event.Process", id, eventKey, 0, std::string())->SetShowLoadingUI(false)->Send([callback](JSONResponse& answer) {
    callback(answer);
    if (answer.IsSuccess()) SpotEventControl::PlayEventPresentation();
  });
}

bool IsInReach(const SpotObject& spot) {
  constexpr float farthest = 3.6f;  // from its middle: the server lets nobody use it from much further
  const Vec3 me = MinoControl::MyMino()->moveTrans->Pos();
  if (glm::distance(me, spot.object->Pos()) > farthest) return false;
  // Both tests must hold. A spot whose middle is 4 away fails the first, however wide it is. At 3
  // away with a radius of 2, the remaining 1 is compared with PROCESS_DISTANCE, if the target
  // position is the middle.
  return glm::distance(me, NavControl::GetTargetPosition(spot)) - spot.radius <= SpotEventControl::PROCESS_DISTANCE;
}

bool IsReady(const SpotObject& spot) { return !spot.data || TimeControl::ServerUTCTime() >= spot.data->delay; }

Steps WalkAndProcess(Lease<SpotObject> spot, std::string eventKey, SpotEventControl::Reply callback) {
  co_yield MinoControl::MoveStart(spot);
  while (spot && IsInReach(*spot) && !IsReady(*spot)) co_yield nullptr;  // what was picked grows again
  // The walk is over, so the next tap on the same spot must not be taken for a repetition of it.
  pending = {};
  // The player may have moved away during the wait, or the spot may be gone. Nothing is sent then.
  if (!spot || !IsInReach(*spot)) co_return;
  MinoControl::MyMino()->LookAt(Lease<Object>(spot->object));
  SendDirect(spot, eventKey, callback);
}

}

// ---------------------------------------------------------------- the screen

void SpotEventControl::Register(EVENT_TYPE type, Opener opener) { openers[type] = opener; }

List<Lease<MUIItem>> SpotEventControl::OpenSelected() {
  const auto spot = TargetControl::SelectedSpotObject();
  if (!spot || !spot->data) return {};
  // An area of 0 marks a spot one has to walk to. My character sets out while the screen opens;
  // with an area one is already where the event happens.
  if (spot->data->area == 0) MinoControl::Move(*spot);
  const auto screen = CreateEventUI(*spot, TargetControl::SelectedEventKey());
  return screen ? List<Lease<MUIItem>>{screen} : List<Lease<MUIItem>>();
}
void SpotEventControl::ShowSelectedEvent() {
  // Changing the mode calls OpenSelected through its registered builder. If the mode is already
  // on, the builder is not asked again, so the screen is opened here and added to the scene by
  // hand.
  if (SubSceneControl::CurrentMode() != SCENE_MODE::SPOT_EVENT)
    return SubSceneControl::ShowScene(SCENE_MODE::SPOT_EVENT);
  const auto screens = OpenSelected();
  if (screens.empty()) return RepresentationEventObject();
  SubSceneControl::AddUIItemToCurrentSceneData(screens);
}

bool SpotEventControl::ShowGuildQuest(const SpotObject& spot, const std::string& action) {
  if (action != "GUILD_Q") return false;
  WorldNeeds::showGuildQuest(*spot.data);  // it lies over the world by itself
  return true;
}
Lease<MUIItem> SpotEventControl::CreateEventUI(SpotObject& spot, const std::string& eventKey) {
  CloseEventUI();
  // This is the spot's own event, not the chosen one, and it may lack a row. A guild quest gives
  // back an empty lease, which callers treat as no screen.
  const auto own = EventAssetData::GetDataWithoutError(spot.data->key);
  if (own && ShowGuildQuest(spot, own->action)) return {};
  auto row = EventAssetData::GetData(eventKey);
  // Without an opener EventUI stays empty, as CloseEventUI has just cleared it.
  if (const Opener open = OpenerOf(row ? row->action : "")) EventUI = open(spot, eventKey);
  return EventUI;
}
void SpotEventControl::CloseEventUI() {
  // Emptied first, so that ShowEventUI and HideEventUI no longer reach a screen that is closing.
  const auto open = std::exchange(EventUI, {});
  if (!open) return;
  // While it fades it is no longer the scene's, which would show it again.
  if (const auto& scene = SubSceneControl::CurrentSceneData) std::erase(scene->uiItemList, open);
  open->Close();
}
void SpotEventControl::ShowEventUI() {
  if (EventUI) EventUI->Show();
}
void SpotEventControl::HideEventUI() {
  if (EventUI) EventUI->Hide();
}
// An answer without an object in its extension, or without REWARD in it, gives an empty list.
List<KeyValueData> SpotEventControl::RewardsIn(const JSONResponse& answer) {
  List<KeyValueData> rewards;
  if (const auto* ext = answer.Extention().if_object())
    if (const auto* given = ext->if_contains("REWARD")) FromJson(rewards, *given);
  return rewards;
}
void SpotEventControl::SelectPopupClosed() { SubSceneControl::Back(); }

void SpotEventControl::EndGesture() {
  const auto me = MinoControl::MyMino();
  me->PlayAnimation("ACTION_END");
  me->PlayAnimation(IAnimationMoveable::IDLE);
}

// Leaves the event. If it is the current mode, the base scene takes over; if another scene lies
// over it, its entry is removed so that it does not come back later.
void SpotEventControl::RepresentationEventObject() {
  const bool isShown = SubSceneControl::CurrentMode() == SCENE_MODE::SPOT_EVENT;
  if (isShown)
    SubSceneControl::ShowBaseScene(false);
  else
    SubSceneControl::PopSceneData(SCENE_MODE::SPOT_EVENT);
}

// ---------------------------------------------------------------- choosing

void SpotEventControl::CheckSpecialEventAndProcess() {
  const auto spot = TargetControl::SelectedSpotObject();
  const auto row = TargetControl::SelectedEventAssetData();
  if (!spot || !row) return RepresentationEventObject();
  const int index = spot->data->selectedEventIndex;
  bool isAsked = false;
  if (index >= 0 && index < static_cast<int>(row->resultList.size()))
    for (auto& result : row->resultList[index].results) {
      const bool isMeal = result.type == "MEAL";
      // Only these two kinds of result need an item from the player: a MEAL one tagged FOOD, the
      // other one with the tag named in its sub.
      if (!isMeal && result.type != "USE_ITEM_WITH_TAG") continue;
      const auto picker = WorldNeeds::pickItem({isMeal ? "FOOD" : result.sub}, false, &SpotEventControl::ShowEventUI);
      isAsked = isAsked || picker;
    }
  // With a picker open, sending waits for SelectedItemWithChoiceEvent. If none could be opened the
  // event goes out without an item, and an index of -1 is sent as 0.
  if (!isAsked) Process(std::max(index, 0), "", {}, true, true);
}

void SpotEventControl::SelectedItemWithChoiceEvent(const std::string& item) {
  MUIManager::ClosePopup("ItemSelectPopupUI");
  const auto spot = TargetControl::SelectedSpotObject();
  Process(spot ? spot->data->selectedEventIndex : 0, item, {}, true, true);
}

void SpotEventControl::Process(int choice, const std::string& data, Reply callback, bool showLoading,
                               bool autoPresentation) {
  const auto spot = TargetControl::SelectedSpotObject();  // it may have gone while an item was picked
  const std::string eventKey = TargetControl::SelectedEventKey();
  if (!spot || !spot->data || eventKey.empty()) return RepresentationEventObject();
  // The spot is held as a lease, since it may vanish before the answer comes.
  const auto onAnswer = [callback, autoPresentation, spot](JSONResponse& answer) {
    callback(answer);
    if (!autoPresentation) return;
    if (!answer.IsSuccess()) return RepresentationEventObject();
    // Must come before the presentation starts, which empties the name tested here.
    if (spot && !SelectedEventPresentation.empty()) spot->onUse();
    // The rewards are read now and copied into the callback, because they are shown only after the
    // presentation.
    PlayEventPresentation([rewards = RewardsIn(answer)] {
      if (!rewards.empty()) WorldNeeds::showRewards(rewards);
    });
  };
  // The id is copied now, so the request can still go out if the spot disappears during the walk.
  // The presentation is named only on sending, not when the choice is made.
  const auto send = [=, id = spot->data->spot] {
    SelectedEventPresentation = PresentationOf(eventKey, static_cast<size_t>(std::max(choice, 0)));
    Ask("Event.Process", id, eventKey, choice, data)->SetShowLoadingUI(showLoading)->Send(onAnswer);
  };
  if (IsInReach(*spot)) return send();
  // Who chooses on the way gets there first, and whoever has walked off meanwhile comes back.
  const bool isZone = spot->data->area != 0;
  MCoroutiner::StartCoroutine(isZone ? MinoControl::MyMino()->WaitForStop() : MinoControl::MoveStart(spot), send);
}

Ptr<MCoroutine> SpotEventControl::PlayEventPresentation(Callback<> done) {
  return MCoroutiner::StartCoroutine(Presentation(), [done] { done(); });
}

// ---------------------------------------------------------------- without a screen

void SpotEventControl::ProcessDirect(SpotObject& spot, const std::string& eventKey, Reply callback) {
  if (pending.walk) {
    // A second tap on the same deed lets the walk go on; a tap on another one replaces it.
    if (pending.spot == Lease<SpotObject>(&spot) && pending.eventKey == eventKey) return;
    pending.walk->Dispose();
    pending = {};
  }
  // A spot with an area needs neither a walk nor the check for reach and delay.
  if (spot.data->area != 0) return SendDirect(&spot, eventKey, callback);
  if (IsInReach(spot) && IsReady(spot)) {
    MinoControl::MyMino()->LookAt(Lease<Object>(spot.object));
    return SendDirect(&spot, eventKey, callback);
  }
  const auto walk = MCoroutiner::CreateCoroutine(WalkAndProcess(&spot, eventKey, callback));
  // Noted before Start, since the walk clears pending when it is done. In the other order, a walk
  // that ended at once would leave a stale entry, and further taps on that deed would be ignored.
  pending = {&spot, eventKey, walk};
  walk->Start();
}
void SpotEventControl::ProcessDirectWithDuration(SpotObject& spot, const std::string& eventKey, int) {
  ProcessDirect(spot, eventKey);  // the server keeps the time
}

void SpotEventControl::Hold(SpotObject& spot) {
  const std::string* lock = spot.GetCurrentState("LOCK");
  // The message belongs to the kind of spot: a key CHEST asks for CHEST_LOCK. Without a LOCK state
  // the request goes out.
  if (lock && *lock == "LOCK") return Toast(spot.data->key + "_LOCK");
  Ask("Event.Hold", spot.data->spot)->SetShowLoadingUI(false)->Send();
}
void SpotEventControl::Put(SpotObject& spot) { Ask("Event.Put", spot.data->spot)->SetShowLoadingUI(false)->Send(); }

bool SpotEventControl::HasTagWithSpotMainEvent(const SpotObject& spot, const std::string& tag) {
  auto row = EventAssetData::GetData(spot.data->key);
  return row && std::find(row->tag.begin(), row->tag.end(), tag) != row->tag.end();
}
