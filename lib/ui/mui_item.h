// What every screen, popup, list cell and label derives from.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/rect.h"
#include "lib/core/object_pool.h"
#include "lib/core/refreshable_data.h"
#include "lib/core/state.h"

namespace M {

ENUM(UI_TYPE, NONE = 0, UNDER_UI, UI, ABSOLUTE_UI, POPUP, BILLBOARD)
ENUM(UI_STATE, NONE = 0, ADDED, SHOW, HIDE, REMOVED, TWEEN)
ENUM(GUIDE_TYPE, NONE = 0, KEY, PREFIX)
ENUM(TRANSITION_TYPE, NONE = 0, ALPHA, SCALE, MOVE, MOVE_X, MOVE_Y, MOVE_OFFSET, MOVE_WORLD_OFFSET, SIZE)

struct UITransitionData {  // of one rectangle; all of them run in unscaled time
  Ref<Rect> rectTrans;     // none: the item's own
  bool useStartPos = false;
  Vec3 startPos{0};
  TRANSITION_TYPE showMotionType = TRANSITION_TYPE::NONE;
  Ease showEase = Ease::linear;
  float showDelay = 0, showDuration = .5f;
  TRANSITION_TYPE hideMotionType = TRANSITION_TYPE::NONE;
  Ease hideEase = Ease::linear;
  float hideDelay = 0, hideDuration = .5f;
  Vec3 transitionStartVector{0}, transitionEndVector{0};
  float transitionStartValue = 0, transitionEndValue = 0;
  FIELDS(UITransitionData, rectTrans, useStartPos, startPos, showMotionType, showEase, showDelay, showDuration,
         hideMotionType, hideEase, hideDelay, hideDuration, transitionStartVector, transitionEndVector,
         transitionStartValue, transitionEndValue)
};

struct IGuideTarget {  // something the guide's finger can point at
  virtual ~IGuideTarget() = default;
  virtual Vec2 GuideSourcePosition() const = 0;  // in pixels
  virtual Event<>& GuideEvent() = 0;
};

class MUIItem : public Component, public IGuideTarget, public IObjectPoolItem {
 public:
  GUIDE_TYPE guideType = GUIDE_TYPE::NONE;
  std::string guidePrefix, guideKey;
  Vec2 guideOffset{0};  // from the pivot
  Event<> guideEvent;
  UITransitionData transition;
  List<UITransitionData> transitionList;  // of other rectangles, played together with the first
  bool isSafeArea = false;
  bool transient = false;  // comes and goes by itself: a group of screens doesn't end with it
  bool takesBack = false;  // on the absolute layer: the back key closes it before any scene
  float toSee = 0;  // seconds in which a tap beside this popup doesn't close it: that was meant for something else
  Event<> OnAddedEvent, OnShowEvent, OnHideEvent, OnRemoveEvent, OnBackEvent;  // dropped when the item is disposed

  MUIItem();
  ~MUIItem() override;
  Vec2 GuideSourcePosition() const override;
  Event<>& GuideEvent() override { return guideEvent; }
  void Created() override;  // whoever overrides one of these calls it first
  void Activated() override;
  void Deactivated() override;
  void Destroyed() override;
  void OnRecycle() override;
  virtual void OnDimClick();
  virtual void OnBack();
  virtual void Close();
  virtual void RefreshLocale() {}
  virtual MUIItem* InitUI(UI_TYPE type, int depth, bool useObjectPool);
  using State = MState<MUIItem*, UI_STATE>;
  virtual void StateChangeHandler(State&);
  virtual void Show(Callback<> complete = {});
  virtual void ShowForce(Callback<> complete = {});  // plays the transition even if it is shown already
  virtual void Hide(Callback<> complete = {});
  virtual void Dispose();  // back to the pool, or destroyed. Screens are closed by Close, which ends here
  virtual void RefreshableDataHandler(RefreshableData<>&, const Events&) {}
  virtual void Missed();  // a model has changed while this was hidden: by itself it hears of it now
  virtual void ShowAnimationTween(UITransitionData&);
  virtual void HideAnimationStart(UITransitionData&);

  bool ShowImmediate();  // without a transition; false: it is shown already
  void HideImmediate(), HideWithGroup(Callback<> complete = {});
  void StopTransition(), ClearTransition();
  void SetPopupDim(bool usePopupDim) { dim = usePopupDim; }
  // Models are heard only while the item is active. Without `isAddictive` the new one takes the place of all others.
  void RegistRefreshableData(Ptr<RefreshableData<>>, bool isAddictive = false);
  void UnregistRefreshableData(const Ptr<RefreshableData<>>&), ClearAllRefreshableData();

  UI_TYPE UIType() const { return type; }
  UI_STATE UIState() const { return state.current(); }
  int Depth() const { return depth; }
  bool UseObjectPool() const { return pooled; }
  bool UsePopupDim() const { return dim; }
  bool IsRegistered() const { return registered; }
  bool IsHiddenByItself() const { return hidden; }  // not because its group is
  Ref<Object> GO() const { return object; }
  Ref<Rect> RectTrans() const { return rect; }
  Ref<Group> canvasGroup();
  FIELDS(MUIItem, Component, guideType, guidePrefix, guideKey, guideOffset, guideEvent, transition, transitionList,
         isSafeArea, transient, takesBack, toSee, OnAddedEvent, OnShowEvent, OnHideEvent, OnRemoveEvent, OnBackEvent)
  METHODS(MUIItem, Close, OnBack, OnDimClick)

 protected:
  void TakeNoInput();                                           // until it is shown again; fingers still end here
  template <class Answer> void AnswerAndClose(Answer answer) {  // which may close this itself, or open another like it
    const Lease<MUIItem> self(this);
    answer();
    if (self) self->Close();
  }

 private:
  Task<> ShowAnimationStart(Cancel, Callback<> complete), HideAnimation(Cancel, Callback<> complete);
  void BeginToShow(), ShowAnimationTweenInit(UITransitionData&);
  void Add(Ptr<Tween>);
  bool Moving();
  Ref<Rect> Moved(const UITransitionData&) const;
  void RefreshableDataSetActive(bool);
  void HandleRefresh(RefreshableData<>&, const Events&);

  UI_TYPE type = UI_TYPE::NONE;
  int depth = 0;
  bool pooled = false, dim = false, registered = false, destroyed = false;
  bool disposing = false, hidden = false;
  std::optional<bool> tookInput;  // before it was closed
  double shown = 0;               // when
  State state{this, UI_STATE::NONE};
  Cancel routine;  // the running show or hide
  List<Ptr<Tween>> tweens;
  Ref<Rect> rect;
  Ref<Group> group;
  struct Model {
    Ptr<RefreshableData<>> data;
    bool heard;
    uint32_t refreshes;   // that were heard, or came before
    bool missed = false;  // some, while this was hidden
  };
  List<Model> models;
};

}
