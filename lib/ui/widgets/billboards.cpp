/*
 * Holds billboards over their targets by projecting a point in the world through the camera and
 * placing the screen at that pixel. Items enter the manager when their state becomes ADDED and
 * leave it at REMOVED; containers made here are added directly. The manager then moves the visible
 * ones in LateFrame and sorts them by depth.
 */
#include "lib/ui/widgets/billboards.h"

#include "engine/picture/camera.h"
#include "engine/ui/input.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/mui_manager.h"

namespace M {

// ---------------------------------------------------------------- one

bool MBillboardItem::IsIn(const std::string& layer) const {
  return std::find(layerList.begin(), layerList.end(), layer) != layerList.end();
}

Ref<Camera> MBillboardItem::GetTargetCamera() { return CameraControl::MainCamera(); }

void MBillboardItem::PositionUpdate() {
  // Asked again on each update until there is a camera.
  if (!targetCamera) targetCamera = GetTargetCamera();
  // Without a camera, or a target to follow, the item stays where it last stood.
  if (!targetCamera || (followMode == TARGET_TRANSFORM && !targetTrans)) return;
  // The offset counts only when following an object.
  const Vec3 place = followMode == TARGET_POSITION ? targetPosition : targetTrans->Pos() + targetOffset;
  const Vec3 pixel = targetCamera->ToPixel(place);
  constexpr float away = 1e5f;  // what lies behind the camera would show up mirrored
  object->SetPos(pixel.z > 0 ? Ui::ToWorld(Vec2(pixel), pixel.z) : Vec3(away));
}

void MBillboardItem::StateChangeHandler(State& state) {
  MUIItem::StateChangeHandler(state);
  const auto manager = MBillboardManager::Instance();
  if (!manager) return;
  if (state.current() == UI_STATE::ADDED) manager->Add(this);
  if (state.current() == UI_STATE::REMOVED) {
    targetTrans = {};
    manager->Remove(*this);
  }
}

// ---------------------------------------------------------------- all

void MBillboardManager::InternalInit() {
  container = Object::New("BillboardContainer", MUIManager::Instance()->UICanvasTrans->object);
  container->layer = MUIManager::UILayerNum();
  container->Add<Rect>();
  container->SetIndex(0);  // beneath every screen
}

// A list of its own, so Show and Hide can walk it while items come and go.
MBillboardManager::Items MBillboardManager::In(const std::string& layer) const {
  Items found;
  for (auto& item : items)
    if (item && item->IsIn(layer)) found.push_back(item);
  return found;
}

void MBillboardManager::Add(Lease<MBillboardItem> item) {
  item->object->SetParent(container, true);
  // Signs get the target as it is now; a later change of targetTrans doesn't reach them.
  for (auto& sign : item->object->Below<SignOf>()) sign->thing = item->targetTrans;
  // Before Show, so it doesn't appear in a wrong place first.
  item->PositionUpdate();
  items.push_back(item);
  if (item->IsIn(MBillboardItem::ALLWAYS_ON) || item->IsIn(layer))
    item->Show();
  else
    item->object->SetActive(false);
}
void MBillboardManager::Remove(const MBillboardItem& gone) {
  // Sweeps out expired leases as well.
  std::erase_if(items, [&](auto& item) { return !item || item.Get() == &gone; });
}

void MBillboardManager::Show(const std::string& next) {
  if (next == layer) return;
  // Hide clears the layer, so the new name is set after it and before the items show.
  Hide();
  layer = next;
  for (auto& item : In(layer))
    if (item) item->Show();
}
void MBillboardManager::Hide() {
  // The layer is already empty while its items hide.
  for (auto& item : In(std::exchange(layer, "")))
    if (item) item->Hide();
}

void MBillboardManager::LateFrame() {  // after the camera has moved
  // Items of other layers aren't moved until their layer is the current one.
  for (auto& item : Items(items))
    if (item && (item->IsIn(MBillboardItem::ALLWAYS_ON) || item->IsIn(layer))) item->PositionUpdate();
  PutNearestOnTop();
}
// An insertion sort, farthest first, so the nearest is drawn last. Depths 9, 4, 6: the 6 passes
// the 4, stops at the 9 and goes to index 1, giving 9, 6, 4. Equal depths keep their order and
// don't flicker.
void MBillboardManager::PutNearestOnTop() {  // few change places from one frame to the next
  const auto& signs = container->Children();
  for (size_t i = 1; i < signs.size(); ++i) {
    // A copy, because SetIndex reorders the very list that signs refers to.
    const Ref<Object> sign = signs[i];
    size_t place = i;
    while (place > 0 && signs[place - 1]->LocalPos().z < sign->LocalPos().z) --place;
    if (place < i) sign->SetIndex(static_cast<int>(place));
  }
}

void MBillboardManager::ShowBillboard(const std::string& layer) {
  if (auto manager = Instance()) manager->Show(layer);
}
void MBillboardManager::HideAllBillboard() {
  if (auto manager = Instance()) manager->Hide();
}
void MBillboardManager::ForceUpdate() {
  // The whole work of a frame, places and order, done at once.
  if (auto manager = Object::Any<MBillboardManager>()) manager->LateFrame();
}
void MBillboardManager::CloseAllImmediatly() {
  const auto manager = Object::Any<MBillboardManager>();
  if (!manager) return;
  manager->layer.clear();
  // The list is emptied first, so a Remove called during Dispose doesn't erase from the list being
  // walked.
  for (auto& item : std::exchange(manager->items, {}))
    if (item) item->Dispose();
}

Lease<MBillboardItem> MBillboardManager::CreateBillboardContainer(Ref<Object> target, Vec3 offset,
                                                                  const std::string& layer) {
  const auto made = Object::New("BILLBOARD_CONTAINER");
  made->Add<Rect>();
  const auto item = made->Add<MBillboardItem>();
  item->targetTrans = target;
  item->targetOffset = offset;
  item->layerList.push_back(layer);
  // Comes after the target and offset are set, because Add places the item at once.
  Instance()->Add(item);
  return item;
}
Lease<MBillboardItem> MBillboardManager::CreateAllwaysOnBillboardContainer(Ref<Object> target, Vec3 offset) {
  return CreateBillboardContainer(target, offset, MBillboardItem::ALLWAYS_ON);
}

}
