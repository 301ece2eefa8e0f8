/*
 * Renders a model with its own camera into a picture that the UI displays. Created builds the
 * stage; the SetData forms clear it, make a new picture, spawn a pooled model and hand it to Put.
 * Items and presentation models are also scaled to fit, and turning acts on the container rather
 * than the model. Two small companions switch emotion marks and label motion buttons.
 */
#include "game/presentation/model_viewer_ui.h"

#include "engine/app/app.h"
#include "engine/movement/physics.h"
#include "game/companions/dragons/dragon.h"
#include "game/data/data_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_items.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"

// Scales the object evenly until its collider's box fits into size and returns that scale. Without
// a collider it returns 1 and leaves the object alone.
float SizeFitter(Object& object, Vec3 size) {
  auto collider = object.Get<Collider>();
  if (!collider) return 1;
  // Measured at a global scale of 1, so a scale left from earlier use doesn't distort the result.
  MUtilTransform::SetGlobalScale(object, Vec3(1));
  const Box bounds = collider->Bounds();
  // The lower bound keeps a flat box from causing a division by zero.
  const Vec3 room = size / glm::max(bounds.max - bounds.min, Vec3(1e-5f));
  // The tightest axis decides: a box of 2 x 5 x 4 in a size of 10 has room 5, 2 and 2.5, so the
  // scale is 2.
  const float scale = std::min({room.x, room.y, room.z});
  object.SetScale(Vec3(scale));
  return scale;
}

// The stage stands below the world, where no other camera looks.
void ModelViewerUI::Created() {
  MUIItem::Created();
  auto stage = Object::New("ModelViewer");
  stage->survives = true;
  stage->SetPos({0, -5000, 0});
  _modelContainer = Object::New("modelContainer", stage);
  _camera = Object::New("camera", stage)->Add<Camera>();
  _camera->only = _modelContainer;
  _camera->background = {0, 0, 0, 0};
  _camera->fov = FOV;
  _camera->object->SetLocalPos(cameraLocalPos);
  _camera->object->SetLocalTurn(FromAngles(cameraLocalRot));
  // Off until there is a picture to draw into, the same condition SetOn checks.
  _camera->Enable(false);
}
void ModelViewerUI::Destroyed() {
  MUIItem::Destroyed();
  // The stage was created apart from this UI object, so it has to be destroyed explicitly; it is
  // the container's parent.
  if (_modelContainer) _modelContainer->Parent()->Destroy();
}
void ModelViewerUI::Activated() {
  MUIItem::Activated();
  // Visibility switches the camera's object, SetOn and SetOff its component, so a viewer that was
  // set off stays off when its page returns.
  _camera->object->SetActive(true);
}
void ModelViewerUI::Deactivated() {
  MUIItem::Deactivated();
  if (_camera) _camera->object->SetActive(false);
}
void ModelViewerUI::OnRecycle() {
  MUIItem::OnRecycle();
  Clear();
}

void ModelViewerUI::CreateRenderTexture() {
  // At least one pixel each way, even if the size is zero.
  const glm::ivec2 pixels = glm::max(textureSize * textureResolution, Vec2(1));
  _camera->target = Picture::New(pixels.x, pixels.y);
  if (rawImage) rawImage->picture = _camera->target;
  SetOn();
}
void ModelViewerUI::SetOn() { _camera->Enable(bool(_camera->target)); }
void ModelViewerUI::SetOff() { _camera->Enable(false); }

void ModelViewerUI::Clear() {
  SetOff();
  MUtilTransform::RecycleAllChildTransform(_modelContainer);
  _model = nullptr;
  // Undoes the turning by drag or rotation, so the next model starts from the configured angle.
  _modelContainer->SetLocalTurn(FromAngles(modelContainerRot));
  _camera->target = nullptr;
  if (rawImage) rawImage->picture = nullptr;
}

// Leaves an empty stage with the camera on. The other forms build on it, and ItemMotionUI uses it
// alone to put its own models into the container.
void ModelViewerUI::SetData() {
  Clear();
  CreateRenderTexture();
}
void ModelViewerUI::SetData(const Ptr<MinoData>& mino) { ShowMino(mino, VIEWER_TYPE::MINO); }
void ModelViewerUI::SetData(const Ptr<DragonData>& data) {
  SetData();
  auto dragon = MObjectPool::Spawn<Dragon>(std::string(PT_MODEL_PATH) + "DR_AGON", _modelContainer);
  if (!dragon) return;
  dragon->SetData("", data);
  Put(VIEWER_TYPE::DR_AGON, dragon->object);
}
void ModelViewerUI::SetData(const std::string& presentationKey) {
  if (presentationKey == USER) return SetData(DataControl::MyMinoData);
  SetData();
  Put(VIEWER_TYPE::PT_MODEL, MObjectPool::Spawn(PT_MODEL_PATH + presentationKey, _modelContainer));
  if (_model) SizeFitter(*_model, maxSize);
}
void ModelViewerUI::Cheer() {
  SetData(USER);
  Gesture(2);
}
void ModelViewerUI::Gesture(int number) const {
  if (!_model) return;
  for (auto& animator : _model->Below<Animator>()) PlayGesture(*animator, number);
}
void ModelViewerUI::Move(const std::string& clip) const {
  if (!_model) return;
  for (auto& animator : _model->Below<Animator>()) animator->Add(clip);
}
void ModelViewerUI::SetData(const ItemAssetData& item) {
  if (item.type == ARMOR) {
    auto dummy = Make<MinoData>(MinoData::DUMY);
    dummy->customData = DataControl::MyMinoData->customData;
    dummy->preset->ava = DataControl::MyMinoData->preset->ava;
    dummy->refreshableDataState = REFRESHABLE_DATA_STATE::SETTED_DATA;
    // ShowMino prepares the stage itself, so this path leaves before the SetData() below.
    return ShowMino(dummy, VIEWER_TYPE::ARMOR);
  }
  SetData();
  Put(VIEWER_TYPE::ITEM, MObjectPool::Spawn(ITEM_MODEL_PATH + item.key, _modelContainer));
  if (!_model) return;
  const auto centers = Resources::Load<ItemModelData>("Setting/ItemModel");
  const Vec3* center = centers ? centers->center.Find(item.key) : nullptr;
  const float scale = SizeFitter(*_model, maxSize);
  // The center belongs to the unscaled model, so it is scaled as well: a center of (0, 2, 0) at
  // scale 3 moves the model to (0, -6, 0). Without an entry the model's origin stays in the
  // middle.
  _model->SetLocalPos(center ? *center * -scale : Vec3(0));
  _model->SetLocalTurn(FromAngles(Vec3(0)));
}

void ModelViewerUI::ShowMino(const Ptr<MinoData>& mino, VIEWER_TYPE type) {
  SetData();
  auto shown = MObjectPool::Spawn<MinoPresentation>(std::string(PT_MODEL_PATH) + "MINO", _modelContainer);
  if (!shown) return;
  shown->SetData(mino);
  Put(type, shown->object);
}
// Accepts a failed spawn: _model is then null, which Gesture, Move and the fitting steps check
// before they touch it.
void ModelViewerUI::Put(VIEWER_TYPE type, Lease<Object> model) {
  _viewerType = type;
  _model = model;
  if (!_model) return;
  _model->SetLocalPos(Vec3(0));
  _model->LayerTree(LayerNamed("Presentation"));
}

void ModelViewerUI::Turn(float degrees) {
  // Multiplied on the right, so the turn is about the container's own vertical axis even when
  // modelContainerRot tilts it.
  _modelContainer->SetLocalTurn(_modelContainer->LocalTurn() * FromAngles({0, degrees, 0}));
}
void ModelViewerUI::EachFrame() {
  if (itemContainerRotateSpeed != 0) Turn(itemContainerRotateSpeed * Time::Frame());
}
// Claims the whole drag from beginning to end, though On acts on Drag alone.
bool ModelViewerUI::Takes(Act act) const {
  return isDragable && (act == Act::BeginDrag || act == Act::Drag || act == Act::EndDrag);
}
void ModelViewerUI::On(Act act, const Pointer& pointer) {
  // Moving the pointer 10 to the right turns the model by -10 degrees.
  if (isDragable && act == Act::Drag) Turn(-pointer.move.x);
}

// ---------------------------------------------------------------- its companions

void EmotionContainer::Created() {
  // A template may leave several marks active, so all are hidden before one is chosen; an entry
  // may also be empty.
  for (auto& [name, mark] : emotionDic)
    if (mark) mark->SetActive(false);
  SetEmotion(EMOTION_TYPE::NONE);
}
Ref<Object> EmotionContainer::Mark(EMOTION_TYPE emotion) const {
  const auto* found = emotionDic.Find(std::string(NameOf(emotion)));
  return found ? *found : Ref<Object>();
}
void EmotionContainer::SetEmotion(EMOTION_TYPE emotion) {
  // The old mark goes off before the new one comes on, so setting the same emotion again leaves it
  // visible.
  if (auto before = Mark(currentEmotion)) before->SetActive(false);
  // An emotion without a mark becomes NONE, which may itself have no mark; then nothing is shown.
  currentEmotion = Mark(emotion) ? emotion : EMOTION_TYPE::NONE;
  if (auto now = Mark(currentEmotion)) now->SetActive(true);
}

// The key is both kept in motionKey and looked up as the title's text.
void MotionButtonItemUI::SetData(const std::string& key) {
  motionKey = key;
  if (tf_title) tf_title->text = MLocaleManager::Get(key);
}
