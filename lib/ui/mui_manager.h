// Owns the canvases and opens, stacks and closes every screen.
#pragma once
#include "lib/core/singleton.h"
#include "lib/ui/screen_groups.h"

namespace M {

struct Camera;
struct Light;
struct Touches;
class MDim;
class MLoading;
class MProperty;
class SafeArea;

// The functions are mostly static so that they can be called from anywhere; the stores of open
// screens live in the source file, and the instance holds the camera, canvases and dims. Those
// that need a canvas look the instance up first and do nothing without one.
class MUIManager : public MSingletonWithComponent<MUIManager> {
 public:
  using Callback = M::Callback<>;
  // The higher order lies on top. The wide gaps leave room for canvases in between without
  // crossing into the next kind.
  static constexpr int UI_ORDER = 0, ABSOLUTE_ORDER = 10000, POPUP_ORDER = 20000, CURTAIN_ORDER = 30000,
                       GUIDE_ORDER = 31000, SYSTEM_ORDER = 32000;
  static constexpr std::string_view UILayerName = "UI";
  static int UILayerNum();
  static Color DimColor;
  static float DimAlpha, DimDelay, DimDuration;
  static Ease DimEase;
  // IgnoreAlert drops alerts together with their callbacks, but not confirms. IsHidePrevPopup
  // hides the popup below whenever a new one opens.
  static bool IgnoreAlert, IsHidePrevPopup;
  // The first is raised at the start of CloseAllPopup, even if none is open; the second when
  // closing leaves no shown popup.
  static Event<> OnCloseAllPopup, OnAllPopupClosed;
  static Ref<Object> CurrentDragItem;
  static Ref<Touches> StandardLayer;

  using Pattern = MObjectPool::Pattern;
  // Without a pattern the template table tells that of the class. None: there is no template, or the screen is no T.
#define M_OPENS(Name, kind)                                                                       \
  template <class T = MUIItem> static Lease<T> Name(Pattern pattern, bool useObjectPool = true) { \
    return Open(UI_TYPE::kind, pattern, useObjectPool).template As<T>();                          \
  }                                                                                               \
  template <class T, std::same_as<bool> B = bool> static Lease<T> Name(B useObjectPool = true) {  \
    return Open(UI_TYPE::kind, GetUI<T>(), useObjectPool).template As<T>();                       \
  }
  // Each line makes two overloads. The one without a pattern accepts nothing but a real bool:
  // otherwise a pattern that converts to bool could be taken for the pool flag. AddUI<T>(false)
  // thus opens the template of T without the pool.
  M_OPENS(AddUI, UI)
  M_OPENS(AddAbsoluteUI, ABSOLUTE_UI)
  M_OPENS(AddUnderUI, UNDER_UI)
#undef M_OPENS
  template <class T = MUIItem>
  static Lease<T> ShowPopup(Pattern pattern, bool useObjectPool = true, bool useDim = true) {
    // The cast comes after opening, so an empty result doesn't prove that nothing was opened: a
    // template with another class is on display all the same.
    return Open(UI_TYPE::POPUP, pattern, useObjectPool, useDim).template As<T>();
  }
  // Takes a real bool only, for the same reason as the overloads above. The dim stays at its
  // default, on.
  template <class T, std::same_as<bool> B = bool> static Lease<T> ShowPopup(B useObjectPool = true) {
    return Open(UI_TYPE::POPUP, GetUI<T>(), useObjectPool).template As<T>();
  }
  template <class T = MUIItem> static Lease<T> SwitchUI(Pattern pattern, bool useObjectPool = true) {
    // Has to come before Open, which numbers the new screen by the group that is current then and
    // adds it there.
    LeaveUIContainer();
    return Open(UI_TYPE::UI, pattern, useObjectPool).template As<T>();
  }
  template <class T> static Lease<T> AddBillboard(Ref<Object> target, bool useObjectPool = true) {
    return OpenBillboard(GetUI<T>(), target, useObjectPool).template As<T>();
  }
  template <class T> static Lease<T> AddBillboard(Pattern pattern, Ref<Object> target, bool useObjectPool = true) {
    return OpenBillboard(pattern, target, useObjectPool).template As<T>();
  }
  static void AddUIWithoutPool(const std::string& uiName);
  // Cells and other items inside screens: shown, but closed by themselves and not known here.
  template <class T> static Lease<T> Spawn(Ref<Object> parent, bool copyTemplateLocalTrans = false) {
    return Spawn<T>(TypeName<T>(), parent, copyTemplateLocalTrans);
  }
  template <class T>
  static Lease<T> Spawn(std::string_view uiName, Ref<Object> parent, bool copyTemplateLocalTrans = false) {
    // Known logs a missing template. The item enters no store, so it gets no depth here and
    // CloseAllUI doesn't look for it.
    Lease<T> item = MObjectPool::Spawn<T>(Known(uiName), parent, copyTemplateLocalTrans);
    if (item) item->Show();
    return item;
  }

  static Ref<Object> GetUI(std::string_view uiName);
  // The name of the class serves as the name of the template, so renaming a class means renaming
  // its template or its table entry.
  template <class T> static Ref<Object> GetUI() { return GetUI(TypeName<T>()); }
  static std::optional<std::string> GetPath(std::string_view uiName);
  static MProperty& Templates();

  static void Close(Lease<MUIItem>);
  static void CloseAllPopup(), CloseLastestPopup();
  static void ClosePopup(const std::string& className);  // exactly that class
  // Goes by the exact name, so popups derived from T stay open.
  template <class T> static void CloseAllPopup() { ClosePopup(std::string(TypeName<T>())); }
  static void CloseAllUI(), CloseAllUIImmediately(), CloseAllUIContainer(bool immediately);
  static void OpenNewUIContainer(), CloseUIContainer(), HideAllUI(), ShowAllUI();
  static void CloseUIContainerStatic() { CloseUIContainer(); }
  static void AddAbsoluteUIContainer(), OpenNewAbsoluteUIContainer(), CloseAbsoluteUIContainer(),
      CloseAllAbsoluteUIContainer(), HideAbsoluteUIContainer(), ShowAbsoluteUIContainer();
  template <class T> static void CloseAllCurrentAbsoluteUI() { CloseAllCurrentAbsoluteUI(TypeOf<T>()); }

  static Lease<MUIItem> CurrentPopup();  // the newest that isn't hidden with its scene
  static Lease<MUIItem> PrevPopup(), GetPopup(std::string_view className);
  static Lease<MUIItem> TakesBack();  // whom the back key closes. None: the scenes hear it
  template <class T> static Lease<T> GetPopup() { return GetPopup(TypeName<T>()).template As<T>(); }
  static int PopupCount();
  // Handed out by value: a caller may close screens while walking through one, but changing it
  // changes nothing here.
  static Screens CurrentUIList(), PrevUIList(), CurrentAbsoluteUIList();  // empty without one
  static int UIContainerCount();
  // Also the depth that the next screen gets, counted from 0.
  static int CurrentUIContainerItemCount() { return static_cast<int>(CurrentUIList().size()); }
  static int CurrentAbsoluteUIContainerItemCount() { return static_cast<int>(CurrentAbsoluteUIList().size()); }
  static bool ActiveAbsoluteUI();
  static void SetActiveAbsoluteUI(bool);

  static void ShowCurtain(Color, float duration), CloseCurtain(float duration);
  static bool IsCurtain();
  static void ShowSplash(), CloseSplash();
  // Calls aren't counted here: after two calls to show, a single hide already reaches the
  // indicator.
  static void showLoading(float delay, bool withDim), hideLoading();
  static void showPopupDim(), hidePopupDim(), OnDimClick();
  static void PlaceDim();  // under the newest shown popup that wants it, or nowhere
  static void ShowAlert(const std::string& title, const std::string& description, Callback = {});
  static void ShowAlert(const std::string& title, const std::string& description, const std::string& okLabel, Callback);
  static void ShowAlert(std::string_view uiName, const std::string& title, const std::string& description,
                        const std::string& okLabel, Callback);
  static void ShowConfirm(const std::string& title, Callback ok, Callback cancel);
  static void ShowConfirm(const std::string& title, const std::string& description, Callback ok, Callback cancel);
  static void ShowConfirm(const std::string& title, const std::string& description, const std::string& okLabel,
                          const std::string& cancelLabel, Callback ok, Callback cancel);
  static void RefreshLocale();  // tells every item, shown or not
  static void Dispose();

  // These are filled by Created and stay empty in an instance that failed to claim its place.
  Ref<Camera> UICamera;
  Ref<Light> UILight;
  Ref<Rect> UICanvasTrans, UISafeAreaTrans, UICanvasUnderTrans, UIAbsoluteCanvasTrans, UIAbsoluteSafeAreaTrans,
      PopupCanvasTrans, SystemCanvasTrans;
  Ref<SafeArea> UISafeArea, UIAbsoluteSafeArea;
  // PopupDim wanders among the popups; Curtain keeps its own canvas order above them.
  Ref<MDim> PopupDim, Curtain;

  void Created() override;
  METHODS(MUIManager, AddUIWithoutPool, HideAllUI, ShowAllUI, CloseUIContainerStatic, CloseAllUI, CloseAllUIImmediately,
          ClosePopup)

 private:
  // The last argument matters only for popups.
  static Lease<MUIItem> Open(UI_TYPE, Pattern, bool useObjectPool, bool useDim = true);
  static Lease<MUIItem> OpenBillboard(Pattern, Ref<Object> target, bool useObjectPool);
  static Ref<Object> Known(std::string_view uiName);  // logs a name without a template
  static void LeaveUIContainer();
  static void CloseAllCurrentAbsoluteUI(const Type&);
  Ref<Rect> Parent(UI_TYPE, bool isSafeArea) const;
  void MakeCamera(), MakeLight(), MakeCanvases();
};

// "ShopUI.SetUI(GACHA)": a screen of a room that this one doesn't know. What nobody has built is a line in the log.
void OpenByName(const std::string& call);

}
