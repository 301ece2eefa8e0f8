/*
 * Plays the clips of a scripted scene and decides when its timeline stands still. A camera clip
 * starts a camera move and can hold the scene at its own end until the camera arrives or is taken
 * away. A call clip turns text into calls of registered methods. An interaction clip stops the
 * scene at once and leaves a coroutine asking IsReleased until the answer is yes. The clips work
 * on the timeline through its speed alone, so holds aren't counted: one Release ends whatever was
 * holding it.
 */
#include "game/presentation/timeline_clips.h"

#include "engine/ui/markup/template.h"
#include "engine/ui/markup/values.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/maps/map_control.h"
#include "game/world/needs.h"
#include "lib/app/game_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/invoke_control.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/timeline_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/object_control.h"

// While this is null, a TALK clip counts as released, so a scene runs on without its talk.
// RegisterProgress enters the real function.
constinit bool (*TimelineNeeds::showTalk)(const std::string& key, Callback<> onEnd) = nullptr;

namespace {

void Hold(const Ref<Timeline>& timeline) {
  if (timeline) timeline->speed = 0;
}
// Sets the speed to 1, not to what it was before Hold.
void Release(const Ref<Timeline>& timeline) {
  if (timeline) timeline->speed = 1;
}

}

// ---------------------------------------------------------------- camera

struct CameraPlayableAsset::Journey : Counted {  // thrown away unfinished when something else takes the camera
  Ptr<CameraPlayableAsset> clip;
  bool hasArrived = false;
  explicit Journey(CameraPlayableAsset* clip) : clip(clip) {}
  // Dropping the last callback that holds the journey is the sign that the camera was taken over.
  // The flag keeps a journey that did arrive from reporting Replaced as well.
  ~Journey() override {
    if (!hasArrived) clip->Replaced();
  }
  void Arrive() {
    hasArrived = true;
    clip->Arrived();
  }
};

Ref<Object> CameraPlayableAsset::Target() const {
  if (targetType == CLIP_TARGET::MY_CHARACTER) return ObjectControl::Where(MY_CHARACTER_KEY);
  if (targetName.empty()) return {};
  return targetType == CLIP_TARGET::OBJECT ? ObjectControl::Where(targetName) : Object::Named(targetName);
}

void CameraPlayableAsset::Begin(Timeline& scene) {
  // Must be set first, since arrive can run before Begin returns, and Arrived uses it.
  timeline = &scene;
  const auto rig = CameraControl::MainCameraSet;
  // Without a camera set nothing would ever arrive, so the move counts as done and Finish won't
  // hold the scene.
  if (!rig) return void(moveCompleted = true);
  const auto journey = Make<Journey>(this);
  const Callback<> arrive(journey.Get(), &Journey::Arrive);
  if (mode == CAMERA_CLIP_MODE::SINGLE) return rig->SetCameraMovingMode(key, Target(), arrive, true);
  auto sequence = rig->PlaySequence(key, Target());
  // A sequence that is missing or already over has no completion left to wait for.
  if (!sequence || sequence->state() == COROUTINE_STATE::DONE)
    arrive();
  else
    sequence->OnComplete([arrive] { arrive(); });
}
void CameraPlayableAsset::Finish(Timeline&, bool reachedEnd) {
  // With length=1 and a camera that needs 1.5 seconds, the scene stops at 1. Arrived then starts
  // it again at 1.5 if completeAction is RESUME. A camera that was quicker has set moveCompleted,
  // and nothing stops.
  if (!reachedEnd || !pauseWithPlay || moveCompleted) return;
  holds = true;
  Hold(timeline);
}
void CameraPlayableAsset::Arrived() {
  moveCompleted = true;
  if (completeAction == COMPLETE_ACTION::RESUME) Release(timeline);
  if (completeAction == COMPLETE_ACTION::PAUSE) Hold(timeline);
}
void CameraPlayableAsset::Replaced() {
  moveCompleted = true;
  // Releases only a hold of its own; otherwise it could start a scene that another clip is
  // holding.
  if (holds) Release(timeline);
}

// ---------------------------------------------------------------- calls

namespace {

// Owns a value whose type is known only at run time. A copy would drop the same value twice, which
// is why CallByName keeps these behind unique_ptr.
struct Argument {  // made for one call
  const Type& type;
  void* made;
  explicit Argument(const Type& type) : type(type), made(type.make()) {}
  ~Argument() { type.drop(made); }
};

void Read(Argument& argument, std::string_view text, const Ref<Object>& near) {
  if (argument.type.kind != Type::Link) return Markup::ReadValue(argument.made, argument.type, text, near);
  // A link whose object isn't registered stays as make() left it.
  if (auto object = ObjectControl::Where(std::string(text)))
    argument.type.bind(argument.made, Markup::FaceOf(object, argument.type), object->GetLife());
}

// "MY_MINO:Character.LookAt(90)". A method that nobody has registered is passed over.
void CallByName(std::string_view text, const Ref<Object>& near) {
  // In "MY_MINO:Character.LookAt(90)" the colon is at 7 and the bracket at 24, which gives the
  // target MY_MINO and the key Character.LookAt. A colon behind the bracket belongs to the values.
  const size_t bracket = std::min(text.find('('), text.size()), colon = text.substr(0, bracket).find(':');
  const std::string target(colon == text.npos ? "" : text.substr(0, colon));
  const size_t start = colon == text.npos ? 0 : colon + 1;
  const std::string key(text.substr(start, bracket - start));
  const auto* invokable = InvokeControl::InvokableDataDic.Find(key);
  if (!invokable) return;

  const Method& method = *invokable->method;
  List<std::string_view> words;
  // Takes the last character for the closing bracket. With "()" or no bracket at all there are no
  // words.
  if (bracket + 2 < text.size()) words = Markup::Split(text.substr(bracket + 1, text.size() - bracket - 2), ',');
  List<std::unique_ptr<Argument>> values;
  List<void*> pointers;
  for (size_t i = 0; i < method.takes.size(); ++i) {
    values.push_back(std::make_unique<Argument>(method.takes[i]()));
    // Values the text leaves out keep what make() gave them, and surplus words are ignored.
    if (i < words.size()) Read(*values.back(), words[i], near);
    pointers.push_back(values.back()->made);
  }
  const auto object = ObjectControl::GetObject(target);
  // Stays null too when the object found isn't of the type that owns the key.
  void* self = object ? object->GetType().As(object.Get(), invokable->type->id) : nullptr;
  if (!method.alone && !self) throw Error(key + " needs an object");
  if (self) invokable->type->FindMethod(method.name, &self);  // a base may own the method
  method.call(self, pointers.data());
}

}

void InvokePlayableAsset::Begin(Timeline& scene) {
  const bool isSet = GameControl::StateDic.Has(gameState);
  if ((condition == INVOKE_CONDITION::INCLUDE && !isSet) || (condition == INVOKE_CONDITION::EXCLUDE && isSet)) return;
  for (const std::string& call : invokeDataList) CallByName(call, scene.object);
}

// ---------------------------------------------------------------- waits

void InteractionPlayableAsset::Begin(Timeline& scene) {
  // The scene stops before anything is asked, and the listeners are in place before the coroutine
  // starts, so an event during its first step isn't lost.
  Hold(&scene);
  if (type == INTERACTION_TYPE::TIMELINE_EVENT)
    TimelineControl::TimelineEvent.Add({this, &InteractionPlayableAsset::OnTimelineEvent});
  if (type == INTERACTION_TYPE::MAP_STATE) MapControl::OnMapStateChange.Add({this, &InteractionPlayableAsset::Done});
  wait = MCoroutiner::StartCoroutine(Wait(&scene));
}

Steps InteractionPlayableAsset::Wait(Ref<Timeline> scene) {
  while (scene && !IsReleased()) co_yield nullptr;
  Forget();
  Release(scene);
}
void InteractionPlayableAsset::Finish(Timeline&, bool reachedEnd) {
  if (reachedEnd) return;  // a clip without length ends where it begins, and holds the scene all the same
  // A clip broken off early must end its coroutine, or that would go on asking and later release
  // the timeline.
  if (auto unfinished = std::exchange(wait, nullptr)) unfinished->Dispose();
  Forget();
}
void InteractionPlayableAsset::Forget() {
  TimelineControl::TimelineEvent.Remove({this, &InteractionPlayableAsset::OnTimelineEvent});
  MapControl::OnMapStateChange.Remove({this, &InteractionPlayableAsset::Done});
}
void InteractionPlayableAsset::OnTimelineEvent(const std::string& key) {
  if (key == timelineEvent) isDone = true;
}

// False means not yet: IsReleased leaves isShown unset and tries again.
bool InteractionPlayableAsset::ShowGuide() {
  const Callback<> done(this, &InteractionPlayableAsset::Done);
  if (type == INTERACTION_TYPE::GUIDE_DRAG) return GuideControl::ShowGuide(guideKey, tip, drag, done, delay);
  if (type == INTERACTION_TYPE::GUIDE) return GuideControl::ShowGuide(guideKey, tip, done, delay);
  const auto object = ObjectControl::Where(guideKey);
  if (!object) {  // it has gone on the camera's way there
    Done();
    return true;
  }
  if (!SubSceneControl::IsBaseMode(SubSceneControl::state.Current())) return false;  // a full screen covers it
  GuideControl::SetGuide(guideKey, Make<GuideData>(object, guideEvent));
  return GuideControl::ShowGuide(guideKey, tip, done);
}

// Talks and guides that can't be shown yet are tried again, or the scene would wait for ever.
bool InteractionPlayableAsset::IsReleased() {
  using enum INTERACTION_TYPE;
  const Callback<> done(this, &InteractionPlayableAsset::Done);
  switch (type) {
    case NONE:
      return true;
    case TALK:
      // isShown keeps a talk that has opened from being opened again while the player reads it.
      if (!isShown) isShown = !TimelineNeeds::showTalk || TimelineNeeds::showTalk(talkKey, done);
      return isDone || !TimelineNeeds::showTalk;
    case GUIDE:
    case GUIDE_OBJECT:
    case GUIDE_DRAG:
      if (!isShown) isShown = ShowGuide();
      return isDone;
    case INFO:
      if (!std::exchange(isShown, true))
        MUIManager::ShowAlert("InfoPopupUI", infoKey, infoKey, MLocaleManager::Get("OK"), done);
      return isDone;
    case STEP:
      // Reaching or passing the step is enough: with step=3, tutorial step 2 waits, while 3 and 4
      // go on.
      return WorldNeeds::tutorialStep && step <= static_cast<float>(WorldNeeds::tutorialStep());
    case SUB_SCENE:
      return SubSceneControl::CurrentMode() == scene;
    case MAP_STATE:
      return isDone || mapStateCondition.empty();
    case TIMELINE_EVENT:
      return isDone;
    case ZERO_POPUP:
      return MUIManager::PopupCount() == 0;
    case MAIN_ZERO_POPUP:
      return MUIManager::PopupCount() == 0 && SubSceneControl::IsBaseMode(SubSceneControl::CurrentMode());
  }
  return true;
}
