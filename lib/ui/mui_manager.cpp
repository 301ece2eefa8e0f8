/*
 * Builds the UI camera and the canvases, then opens screens into one of four stores: under items,
 * screen groups, absolute groups and popups. Open copies or spawns a template under the canvas of
 * its type, lists it, gives it its depth and shows it; Close takes it out of the same store before
 * it hides and disposes it. The stores and the splash and loading leases are shared by the whole
 * program, while the canvases belong to the single instance, so Created has to run first: without
 * an instance, Open returns an empty lease and Close does nothing. The dim and the loading
 * indicator share the canvas of the popups and are moved among them by index whenever the popups
 * change.
 */
#include "lib/ui/mui_manager.h"

#include "engine/app/resources.h"
#include "engine/movement/physics.h"
#include "engine/picture/draw.h"
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "engine/ui/markup/values.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/core/util/transform.h"
#include "lib/ui/covers.h"
#include "lib/ui/popups.h"
#include "lib/ui/screen_groups.h"
#include "lib/ui/widgets/billboards.h"
#include "lib/ui/widgets/inputs.h"
#include "lib/ui/widgets/safe_area.h"

namespace M {

Color MUIManager::DimColor{0, 0, 0, 1};
float MUIManager::DimAlpha = .8f, MUIManager::DimDelay = 0, MUIManager::DimDuration = .4f;
Ease MUIManager::DimEase = Ease::outQuart;
bool MUIManager::IgnoreAlert = false, MUIManager::IsHidePrevPopup = false;
Event<> MUIManager::OnCloseAllPopup, MUIManager::OnAllPopupClosed;
Ref<Object> MUIManager::CurrentDragItem;
Ref<Touches> MUIManager::StandardLayer;

namespace {

// Popups stand in the order of opening, the newest last. Code that indexes the list goes through
// Living(popups) first and then uses the entries without a test.
Screens underItems, popups;
ScreenGroups screens, absolutes;
Lease<MUIItem> splash;
Lease<MLoading> loading;

bool Darkens(const Lease<MUIItem>& item) {  // has a dim of its own; a second one would make the screen black
  // Only the first child is looked at, and both limits are strict: black with alpha .8 counts as a
  // dim, black with alpha .5 doesn't, nor does a grey whose channels add up to .1 or more.
  if (!item || item->IsHiddenByItself() || item->object->Children().empty()) return false;
  const auto cover = item->object->Children().front()->Get<Image>();
  return cover && cover->color.a > .5f && cover->color.r + cover->color.g + cover->color.b < .1f;
}

int Dimmed() {  // the newest shown popup with a dim, counted from 1; 0: none
  // With three popups i takes the values 2, 1 and 0, so the search starts at the newest; the + 1
  // keeps 0 free for "none".
  for (size_t i = Living(popups).size(); i-- > 0;)
    if (popups[i]->UsePopupDim() && !popups[i]->IsHiddenByItself()) return static_cast<int>(i) + 1;
  return 0;
}

void LieBeneath(const Object& popup, Object& dim) {  // whatever else lies there: popups that are just closing do
  const int above = popup.Index();
  // Taking the dim out moves everything after it down by one. A dim at 1 below a popup at 4 goes
  // to 3, for the popup slides to 3 and is pushed back to 4; a dim at 5 above a popup at 2 takes 2
  // itself and pushes the popup to 3.
  dim.SetIndex(dim.Index() < above ? above - 1 : above);
}

void PlaceLoading(const Object& canvas) {  // over all but an alert: that can be answered whatever else is waited for
  if (!loading) return;
  // The number of children is one past the last index, so this asks for the topmost place. An
  // alert is then put back over it by giving the indicator the alert's index.
  loading->object->SetIndex(static_cast<int>(canvas.Children().size()));
  const auto top = MUIManager::CurrentPopup();
  if (top && dynamic_cast<MAlert*>(top.Get())) LieBeneath(*top->object, *loading->object);
}

}

// ---------------------------------------------------------------- building the interface

int MUIManager::UILayerNum() { return LayerNamed(UILayerName); }
MProperty& MUIManager::Templates() { return MProperty::Get("MUIManager", MProperty::RESOURCES); }

void MUIManager::Created() {
  // An instance whose claim fails builds nothing, so there is one set of canvases and one locale
  // handler.
  if (!Claim()) return;
  // Objects that carry an MUIItem are disposed through that item; the result tells the pool
  // whether there was one.
  MObjectPool::DisposeItem = [](Ref<Object> object) {
    auto item = object->Get<MUIItem>();
    if (item) item->Dispose();
    return bool(item);
  };
  object->layer = UILayerNum();
  MakeCamera();
  MakeLight();
  MakeCanvases();
  MLocaleManager::OnRefreshScreen.Add(&MUIManager::RefreshLocale);
}

void MUIManager::MakeCamera() {
  const Vec2 target(ApplicationManager::TargetScreenWidth(), ApplicationManager::TargetScreenHeight());
  // Without a positive width and height the design size stays as it was. This has to come before
  // the camera's size is set below, which is half the design height: 1280 gives 640.
  if (target.x > 0 && target.y > 0) Ui::design = target;
  auto made = Object::New("MUICamera", object);
  made->layer = UILayerNum();
  made->SetLocalPos({0, 0, static_cast<float>(-Templates().GetInt("MUIPlaneDistance", 1000))});
  UICamera = made->Add<Camera>();
  UICamera->order = 10;
  UICamera->clear = Camera::Depth;
  // A mask with one bit for the layer: layer 5 would give 32. The light and the touches are
  // limited to the same layer, so the interface and the world don't mix.
  UICamera->layers = 1u << UILayerNum();
  UICamera->size = Ui::design.y / 2;
  UICamera->nearest = 0;
  UICamera->farthest = static_cast<float>(Templates().GetInt("MUICameraDistance", 2000));
  StandardLayer = made->Add<Touches>();
  StandardLayer->layers = UICamera->layers;
  StandardLayer->Insert(0);
}

void MUIManager::MakeLight() {
  auto& store = MProperty::Get("ApplicationManager", MProperty::RESOURCES);
  // Without the setting UILight stays empty.
  if (!store.GetBool("UseUILight")) return;
  auto made = Object::New("MUILight", object);
  made->layer = UILayerNum();
  made->SetTurn(FromAngles(store.GetVector3("LightRotation")));
  UILight = made->Add<Light>();
  UILight->color = store.GetColor("LightColor");
  UILight->power = store.GetFloat("LightIntencity");
  UILight->layers = 1u << UILayerNum();
}

// Each parent is made before what lies in it. The four canvases hang directly on the manager's
// object; the safe areas lie inside the screen and absolute canvases, and popups have none.
void MUIManager::MakeCanvases() {
  const Anchor fill{Vec2(0), Vec2(1), Vec2(.5f)};
  const auto add = [&](const char* name, Ref<Object> parent) {
    auto made = Object::New(name, parent);
    made->layer = UILayerNum();
    auto rect = made->Add<Rect>();
    rect->at = fill;
    return rect;
  };
  const auto canvas = [&](const char* name, int order) {
    auto rect = add(name, object);
    rect->object->Add<Canvas>()->order = order;
    return rect;
  };
  UICanvasTrans = canvas("MUICanvas", UI_ORDER);
  UIAbsoluteCanvasTrans = canvas("MUIAbsoluteCanvas", ABSOLUTE_ORDER);
  PopupCanvasTrans = canvas("MPopupCanvers", POPUP_ORDER);
  SystemCanvasTrans = canvas("MSystemCanvers", SYSTEM_ORDER);
  SystemCanvasTrans->object->Add<ClickEffecter>();

  UISafeAreaTrans = add("SafeArea", UICanvasTrans->object);
  UISafeArea = UISafeAreaTrans->object->Add<SafeArea>();
  // Made before any screen is opened, so it is the first child of the safe area and later screens
  // follow it.
  UICanvasUnderTrans = add("MUICanvasUnder", UISafeAreaTrans->object);
  UIAbsoluteSafeAreaTrans = add("SafeArea", UIAbsoluteCanvasTrans->object);
  UIAbsoluteSafeArea = UIAbsoluteSafeAreaTrans->object->Add<SafeArea>();

  // The dim has to be a child of the popup canvas, because LieBeneath places it by its index among
  // the popups.
  PopupDim = MDim::CreateDim(UILayerNum(), DimColor, PopupCanvasTrans->object);
  PopupDim->OnClickEvent.Add(&MUIManager::OnDimClick);
  Curtain = MDim::CreateDim(UILayerNum(), DimColor, PopupCanvasTrans->object);
  Curtain->object->name = "CURTAIN";
  // Its own order lifts the curtain over the whole popup canvas, whatever its index is there, yet
  // it stays below the system canvas.
  Curtain->object->Get<Canvas>()->order = CURTAIN_ORDER;
  Curtain->object->Add<Group>()->takes = false;  // it only stops fingers, as the loading indicator does
}

// ---------------------------------------------------------------- opening

// A template is found by its name, wherever it lies below Prefab/UI; the table knows those that lie elsewhere.
std::optional<std::string> MUIManager::GetPath(std::string_view uiName) {
  if (auto path = Templates().GetString(uiName)) return path;
  return Resources::Find("Prefab/UI", uiName);
}

Ref<Object> MUIManager::GetUI(std::string_view uiName) {
  const auto path = GetPath(uiName);
  // An empty path counts as no template. Nothing is logged here, so callers may ask for a name
  // that needn't exist; Known is the one that complains.
  return path && !path->empty() ? Resources::Template(*path) : Ref<Object>();
}

Ref<Object> MUIManager::Known(std::string_view uiName) {
  auto found = GetUI(uiName);
  if (!found) Log(Level::Error, "[MUIManager] no template for " + std::string(uiName));
  return found;
}

Ref<Rect> MUIManager::Parent(UI_TYPE type, bool isSafeArea) const {
  switch (type) {
    case UI_TYPE::UNDER_UI:
      // The flag doesn't matter here, since this parent already lies in the safe area.
      return UICanvasUnderTrans;
    case UI_TYPE::UI:
      return isSafeArea ? UISafeAreaTrans : UICanvasTrans;
    case UI_TYPE::ABSOLUTE_UI:
      return isSafeArea ? UIAbsoluteSafeAreaTrans : UIAbsoluteCanvasTrans;
    default:
      return PopupCanvasTrans;
  }
}

Lease<MUIItem> MUIManager::Open(UI_TYPE type, Pattern pattern, bool useObjectPool, bool useDim) {
  auto manager = Instance();
  if (!manager || !pattern.object) return {};
  const auto known = pattern.object->Get<MUIItem>();
  // The parent must be known before the copy is made, so the safe area flag is read from the
  // template and not from the new item.
  const Ref<Object> parent = manager->Parent(type, known && known->isSafeArea)->object;
  Lease<Object> made;
  if (!useObjectPool)
    made = Object::Copy(pattern.object, parent);
  else if (!known)
    made = MObjectPool::Spawn(pattern.object, parent);
  else if (auto spawned = MObjectPool::Spawn<MUIItem>(pattern.object, parent))
    made = spawned->object;
  if (!made) return {};
  // An object from the pool may still stand where its last use left it, so it gets the transform
  // of the template again.
  MUtilEngine::CopyTransform(*made, *pattern.object);
  Ref<MUIItem> found = made->Get<MUIItem>();
  // A template without an MUIItem gets a plain one on its instance. If that instance comes back
  // from the pool, the item is already there and is used again.
  const Lease<MUIItem> item = found ? found : made->Add<MUIItem>();

  switch (type) {
    case UI_TYPE::UNDER_UI:
      item->InitUI(type, 0, useObjectPool);
      underItems.push_back(item);
      break;
    case UI_TYPE::UI:
      // Screens are numbered before they are added, so the first in a group gets 0 and the third
      // gets 2. Popups are listed first and numbered afterwards, so the first popup gets 1.
      item->InitUI(type, CurrentUIContainerItemCount(), useObjectPool);
      screens.Add(item);
      break;
    case UI_TYPE::ABSOLUTE_UI:
      item->InitUI(type, 0, useObjectPool);
      absolutes.Add(item);
      break;
    default:
      popups.push_back(item);
      item->InitUI(type, PopupCount(), useObjectPool);
      item->SetPopupDim(useDim);
      // The new popup may have landed over the loading indicator, so the indicator is placed
      // again. The popup must be listed by now, for PlaceLoading asks CurrentPopup whether it is
      // an alert.
      PlaceLoading(*parent);
      // The new popup is already the last entry, so PrevPopup is the one right below it.
      if (auto below = PrevPopup(); below && IsHidePrevPopup) below->HideWithGroup();
  }
  // The lease is asked again, because what ran since could have ended the item. Callers have to
  // expect an empty lease, too.
  if (item) item->Show();
  return item;
}

// A billboard goes into none of the stores, so neither CloseAllUI nor the popup functions reach
// it; it ends through Close. The template must carry an MBillboardItem, or nothing is made.
Lease<MUIItem> MUIManager::OpenBillboard(Pattern pattern, Ref<Object> target, bool useObjectPool) {
  if (!Instance() || !pattern.object || !pattern.object->Get<MBillboardItem>()) return {};
  const Ref<Object> parent = MBillboardManager::Instance()->Container();
  Lease<MBillboardItem> item;
  if (useObjectPool)
    item = MObjectPool::Spawn<MBillboardItem>(pattern.object, parent);
  else
    item = Object::Copy(pattern.object, parent)->Get<MBillboardItem>();
  item->targetTrans = target;
  item->InitUI(UI_TYPE::BILLBOARD, PopupCount(), useObjectPool);
  return item;
}

void MUIManager::AddUIWithoutPool(const std::string& uiName) { AddUI(GetUI(uiName), false); }

void MUIManager::LeaveUIContainer() { screens.Replace(); }

// ---------------------------------------------------------------- closing

void MUIManager::Close(Lease<MUIItem> item) {
  if (!item || !Instance()) return;
  switch (item->UIType()) {
    case UI_TYPE::UNDER_UI:
      if (TakeOut(underItems, item)) HideAndDispose(item);
      return;
    case UI_TYPE::UI:
      // A screen that no group holds is still hidden and disposed here; an absolute one is left
      // entirely to its groups.
      if (!screens.Close(item)) HideAndDispose(item);
      return;
    case UI_TYPE::ABSOLUTE_UI:
      return void(absolutes.Close(item));
    case UI_TYPE::POPUP:
      // A popup that is no longer listed ends here, so closing it twice raises no second event. It
      // has to leave the list before PlaceDim and CurrentPopup run, or they would find the closing
      // popup again.
      if (!TakeOut(popups, item)) return;
      HideAndDispose(item);
      PlaceDim();
      if (auto current = CurrentPopup())
        current->Show();
      else
        OnAllPopupClosed();
      return;
    case UI_TYPE::BILLBOARD:
      return HideAndDispose(item);
    case UI_TYPE::NONE:
      return;
  }
}

void MUIManager::CloseAllPopup() {
  // Raised even when no popup is open, unlike OnAllPopupClosed below.
  OnCloseAllPopup();
  // The list is emptied before the first Dispose. Handlers that run meanwhile see no old popups,
  // can open new ones, and can't disturb the loop, which walks its own copy.
  const Screens closed = std::exchange(Living(popups), {});
  if (closed.empty()) return;
  for (auto& popup : closed)
    if (popup) popup->Dispose();
  if (PopupCount() > 0) return;  // one that was opened meanwhile stays, with its dim
  hidePopupDim();
  OnAllPopupClosed();
}

void MUIManager::ClosePopup(const std::string& className) {
  // Close changes popups, so the loop runs over a copy. Each lease is tested, as closing one popup
  // may end another.
  for (auto& popup : Screens(Living(popups)))
    if (popup && popup->GetType().name == className) popup->Close();
}

void MUIManager::CloseLastestPopup() {
  if (auto popup = CurrentPopup()) popup->Close();
}

void MUIManager::CloseAllUI() {
  CloseAllPopup();
  CloseAllUIContainer(false);
}
void MUIManager::CloseAllUIImmediately() {
  CloseAllPopup();
  CloseAllUIContainer(true);
}
void MUIManager::CloseAllUIContainer(bool immediately) {
  // Unless it must be immediate, the top group is first closed by CloseTop; DisposeAll runs either
  // way.
  if (!immediately) screens.CloseTop();
  screens.DisposeAll();
}

void MUIManager::OpenNewUIContainer() { screens.Open(true); }
void MUIManager::CloseUIContainer() {
  screens.CloseTop();
  // CloseTop comes first, so that ShowTop reaches the group that is on top afterwards.
  screens.ShowTop();
}

void MUIManager::HideAllUI() {
  absolutes.HideTop();
  screens.HideTop();
}
void MUIManager::ShowAllUI() {
  absolutes.ShowTop();
  screens.ShowTop();
}

void MUIManager::AddAbsoluteUIContainer() { absolutes.Open(false); }
void MUIManager::OpenNewAbsoluteUIContainer() { absolutes.Open(true); }
void MUIManager::CloseAbsoluteUIContainer() {
  absolutes.CloseTop();
  absolutes.ShowTop();
}
void MUIManager::CloseAllAbsoluteUIContainer() { absolutes.DisposeAll(); }
void MUIManager::HideAbsoluteUIContainer() { absolutes.HideTop(); }
void MUIManager::ShowAbsoluteUIContainer() { absolutes.ShowTop(); }
void MUIManager::CloseAllCurrentAbsoluteUI(const Type& type) {
  // Compares the type itself, so classes derived from it stay open. The list is a copy, which lets
  // Close change the group during the loop.
  for (auto& item : CurrentAbsoluteUIList())
    if (item && &item->GetType() == &type) Close(item);
}

// ---------------------------------------------------------------- what is open

Lease<MUIItem> MUIManager::CurrentPopup() {
  for (size_t i = Living(popups).size(); i-- > 0;)
    if (!popups[i]->IsHiddenByItself()) return popups[i];
  return {};
}
Lease<MUIItem> MUIManager::TakesBack() {
  // Popups come first. Absolute items are asked only while their canvas is active, and must both
  // want the back key and be running; ordinary screens are never returned.
  if (auto popup = CurrentPopup()) return popup;
  if (!ActiveAbsoluteUI()) return {};
  return absolutes.Newest([](const MUIItem& item) { return item.takesBack && item.Running(); });
}
Lease<MUIItem> MUIManager::PrevPopup() {
  // The second newest entry, hidden or not: with three popups, index 1. CurrentPopup, in contrast,
  // skips hidden ones.
  return Living(popups).size() < 2 ? Lease<MUIItem>() : popups[popups.size() - 2];
}
Lease<MUIItem> MUIManager::GetPopup(std::string_view className) {
  // Searches from the oldest, so of two popups of one class the earlier is found.
  for (auto& popup : Living(popups))
    if (popup->GetType().name == className) return popup;
  return {};
}
int MUIManager::PopupCount() { return static_cast<int>(Living(popups).size()); }
Screens MUIManager::CurrentUIList() { return screens.At(0); }
Screens MUIManager::PrevUIList() { return screens.At(1); }
Screens MUIManager::CurrentAbsoluteUIList() { return absolutes.At(0); }
int MUIManager::UIContainerCount() { return static_cast<int>(screens.Count()); }

bool MUIManager::ActiveAbsoluteUI() { return Instance() && Instance()->UIAbsoluteCanvasTrans->object->Active(); }
void MUIManager::SetActiveAbsoluteUI(bool active) {
  if (auto manager = Instance()) manager->UIAbsoluteCanvasTrans->object->SetActive(active);
}

// ---------------------------------------------------------------- covers and questions

void MUIManager::ShowCurtain(Color color, float duration) {
  if (auto manager = Instance()) manager->Curtain->Show(color, 0, duration, Ease::linear);
}
void MUIManager::CloseCurtain(float duration) {
  if (auto manager = Instance()) manager->Curtain->Hide(duration, Ease::linear);
}
bool MUIManager::IsCurtain() { return Instance() && Instance()->Curtain->object->Active(); }

void MUIManager::ShowSplash() {
  // The lease makes a second call harmless while the splash is open, and lets a new one appear
  // once the old one is gone. The name is looked up like that of any other template.
  if (!splash) splash = AddUI(GetUI("SplashResourcePath"), false);
}
void MUIManager::CloseSplash() {
  // Emptied before closing, so that anything run by Close already finds no splash.
  if (auto open = std::exchange(splash, {})) open->Close();
}

void MUIManager::showLoading(float delay, bool withDim) {
  auto manager = Instance();
  if (!manager) return;
  // The indicator is made once, outside the pool, and kept when hidden; later calls only show it
  // again. Dispose lets go of it.
  if (!loading) {
    const auto pattern = Known("Loading");
    const auto made = pattern ? Object::Copy(pattern)->Get<MLoading>() : Ref<MLoading>();
    if (!made) return;
    loading = made;
    loading->SetData(manager->PopupCanvasTrans->object);
    PlaceLoading(*manager->PopupCanvasTrans->object);
  }
  loading->show(delay, withDim);
}
void MUIManager::hideLoading() {
  if (loading) loading->hide();
}

void MUIManager::showPopupDim() {
  auto manager = Instance();
  if (!manager) return;
  const auto isDark = [](const Screens& shown) { return std::any_of(shown.begin(), shown.end(), Darkens); };
  const int dimmed = Dimmed();
  const bool isFirst = dimmed <= 1;  // else it darkens a popup, too
  const bool isDarkBelow = isDark(CurrentUIList()) || isDark(CurrentAbsoluteUIList());
  // With DimAlpha at .8, a first popup over a screen that has its own black dim gets .4, so that
  // the two together don't turn black. A second popup gets the full .8, as there is a popup to
  // darken as well.
  manager->PopupDim->Show(isFirst && isDarkBelow ? DimAlpha / 2 : DimAlpha, DimDelay, DimDuration, DimEase);
  manager->PopupDim->SetDepth(dimmed);
  // Counted from 1, hence the - 1. With 0 no popup wants a dim, and it keeps its place.
  if (dimmed) LieBeneath(*popups[dimmed - 1]->object, *manager->PopupDim->object);
}
void MUIManager::hidePopupDim() {  // soon: the next tap is meant for what lies below
  if (auto manager = Instance()) manager->PopupDim->Hide(DimDuration / 2, DimEase);
}
void MUIManager::PlaceDim() {
  if (Dimmed())
    showPopupDim();
  else
    hidePopupDim();
}
void MUIManager::OnDimClick() {
  if (auto popup = CurrentPopup()) popup->OnDimClick();
}

void MUIManager::ShowAlert(const std::string& title, const std::string& description, Callback callback) {
  ShowAlert(title, description, MLocaleManager::Get("OK"), callback);
}
void MUIManager::ShowAlert(const std::string& title, const std::string& description, const std::string& okLabel,
                           Callback callback) {
  ShowAlert("Alert", title, description, okLabel, callback);
}
void MUIManager::ShowAlert(std::string_view uiName, const std::string& title, const std::string& description,
                           const std::string& okLabel, Callback callback) {
  // The callback isn't called either, so nothing that waits for the answer will go on.
  if (IgnoreAlert) return;
  if (auto alert = ShowPopup<MAlert>(Known(uiName))) alert->InitData(callback, title, description, okLabel);
}

void MUIManager::ShowConfirm(const std::string& title, Callback ok, Callback cancel) {
  ShowConfirm(title, "", ok, cancel);
}
void MUIManager::ShowConfirm(const std::string& title, const std::string& description, Callback ok, Callback cancel) {
  ShowConfirm(title, description, MLocaleManager::Get("OK"), MLocaleManager::Get("CANCEL"), ok, cancel);
}
void MUIManager::ShowConfirm(const std::string& title, const std::string& description, const std::string& okLabel,
                             const std::string& cancelLabel, Callback ok, Callback cancel) {
  if (auto confirm = ShowPopup<MConfirm>(Known("Confirm")))
    confirm->InitData(title, description, okLabel, cancelLabel, ok, cancel);
}

void MUIManager::RefreshLocale() {
  auto manager = Instance();
  if (!manager) return;
  // Walks the object tree and not the stores, so items inside screens that are in no list are
  // reached as well. One refresh may remove a later item, hence the test.
  for (auto& item : manager->object->Below<MUIItem>())
    if (item) Quietly(item->GetType().name, [&] { item->RefreshLocale(); });
}

void MUIManager::Dispose() {
  // Only forgets the popups: they are neither closed nor disposed here, and no event is raised.
  popups.clear();
  if (auto indicator = std::exchange(loading, {})) indicator->Dispose();
}

void OpenByName(const std::string& call) {
  // The text runs as a markup call on the manager's object. Without a manager nothing runs.
  const auto calls = Make<Markup::Calls>();
  calls->where = "OpenByName";
  calls->text = call;
  if (auto manager = MUIManager::Instance()) calls->Run(manager->object, nullptr);
}

}
