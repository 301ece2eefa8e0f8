/*
 * Plays a draw from the record that reports it to the popup with its results. Create waits through
 * Open until the summon scene is current, SetData resets the screen and puts the keys on the
 * stage, and Begin runs the camera before the overlay comes. From there a tap, a drag or a skip
 * opens stones, and these paths end in CompleteWhenDone, which shows the results once no stone is
 * left to open. The waiting tasks of a draw share the token playing, which is cancelled and
 * renewed before the next draw touches the state.
 */
#include "game/economy/summon/gacha.h"

#include "game/companions/avatar_control.h"
#include "game/companions/pet_control.h"
#include "game/economy/summon/gacha_ui.h"
#include "game/economy/summon/summon_results.h"
#include "game/ui/notices/top_alarm_cell.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/utils.h"
#include "lib/net/records/record_player.h"
#include "lib/presentation/auto_recycle_particle.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/mui_manager.h"

namespace {

Cancel& Opening() {  // the draw that waits for a screen
  static Cancel& opening = *new Cancel;
  return opening;
}

Gacha::Keys KeysIn(const RecordItemData& item) {
  Gacha::Keys all;
  for (std::string_view key : Split(item.sub, ',')) all.emplace_back(key);
  return all;
}

// Empty while another scene is current or the summon scene has no item yet; Open uses that to know
// it must try again.
Lease<Gacha> Shown() {
  const auto& scene = SubSceneControl::CurrentSceneData;
  const bool isHere = scene && scene->mode == SCENE_MODE::GACHA && !scene->uiItemList.empty();
  return isHere ? scene->uiItemList[0].As<Gacha>() : Lease<Gacha>();
}

}

// ---------------------------------------------------------------- how it begins

void Gacha::RegisterRecords() {
  CommandRecordPlayer::Register("SUMMON_AVATAR", [](CommandRecordPlayer&, const RecordItemData& item) {
    Create(GachaStone::AVATAR, KeysIn(item));
  });
  CommandRecordPlayer::Register(
      "SUMMON_PET", [](CommandRecordPlayer&, const RecordItemData& item) { Create(GachaStone::PET, KeysIn(item)); });
}

void Gacha::Create(GachaStone::GACHA_TYPE type, const Keys& keys) {
  SummonResultUI::CloseOpen();
  if (type == GachaStone::PET)
    PetControl::CheckNewPet(keys);
  else
    AvatarControl::CheckNewAvatar(keys);  // told afterwards
  // The old wait is cancelled first, then the token is renewed: a cancelled one handed to Open
  // would stop the new draw as well.
  Opening()();
  Opening() = Cancel();
  Open(Opening(), type, keys);
}
Task<> Gacha::Open(Cancel, GachaStone::GACHA_TYPE type, Keys keys) {
  // One try a frame, so at 60 frames a second it gives up after about ten seconds.
  for (int most = 600; most > 0; --most) {  // another screen may just be opening
    SubSceneControl::ShowScene(SCENE_MODE::GACHA);
    if (const auto scene = Shown()) co_return scene->SetData(type, keys);
    co_await NextFrame();
  }
}

void Gacha::SetData(GachaStone::GACHA_TYPE type, const Keys& keys) {
  // Tasks of an earlier draw must stop before the fields change, or an old OpenAll could clear the
  // new list of stones.
  playing();
  playing = Cancel();
  CloseOverlay();
  if (auto open = std::exchange(illustration, {})) open->Close();
  _gachaType = type;
  _data = keys;
  _isSkip = isCompleted = false;
  takesBack = true;
  _readyGachaStoneList.clear();
  _selectedGachaStone = {};
  ShowImmediate();
  if (!stage) stage = MObjectPool::Spawn<GachaStage>(STAGE);
  // Without a stage there is nothing to open, so the results come at once.
  if (!stage) return GachaCompleted();
  stage->standardLayer->Insert(1);
  // The event is static and SetData can run again on the same screen; a second subscription would
  // handle one tap twice.
  MUtils::AddOnlyOne(GachaStone::OnClickGachaStone, {Lease<Gacha>(this), &Gacha::OnClickGachaStone});
  SetNoise(Vec3(0));
  if (keys.size() == 1)
    FillOne();
  else
    FillTen();
  Begin(playing);
}

void Gacha::ShowStage(bool one) {
  stage->oneGO->SetActive(one);
  stage->tenGO->SetActive(!one);
}
void Gacha::FillOne() {
  _mode = ONE;
  _selectedGachaStone = stage->oneGachaStone;
  ShowStage(true);
  _selectedGachaStone->SetData(_gachaType, GachaStone::DRAGGED, _data[0]);
  _readyGachaStoneList = {_selectedGachaStone};
}
void Gacha::FillTen() {
  _mode = TEN;
  ShowStage(false);
  // Goes by the stones of the stage, not by the keys: three keys on ten stones leave seven empty,
  // and those never enter the ready list.
  for (size_t i = 0; i < stage->temGachaStone.size(); ++i) {
    const Stone stone = stage->temGachaStone[i];
    if (i >= _data.size()) {
      stone->SetEmpty();
      continue;
    }
    stone->SetData(_gachaType, GachaStone::TAPPED, _data[i]);
    _readyGachaStoneList.push_back(stone);
  }
}

Task<> Gacha::Begin(Cancel) {
  const auto rig = CameraControl::GetCameraSet(
      Ref<ICameraMoving>::Raw(static_cast<ICameraMoving*>(stage->gameCamera.Get()), stage->gameCamera.GetLife()));
  const auto way = rig ? rig->PlaySequence(GACHA_START, Vec3(0), Vec3(0)) : nullptr;
  // No rig or no sequence counts as finished, so the overlay still comes.
  co_await Until([way] { return !way || way->state() != COROUTINE_STATE::PROCESSING; });
  ShowOverlay();
  CompleteWhenDone();  // there may be nobody at all
}

// ---------------------------------------------------------------- opening

void Gacha::OnClickGachaStone(Stone stone) {
  if (_isSkip || _mode != TEN) return;
  if (stone->IsHighGrade())
    SetSelectMode(stone);
  else
    OpenInPlace(playing, stone);
}
Task<> Gacha::OpenInPlace(Cancel cancel, Stone stone) {
  co_await stone->GachaOpen(cancel, true);
  // Leaves the list only after it has opened, so the results can't cover a stone that is still
  // closed.
  std::erase(_readyGachaStoneList, stone);
  CompleteWhenDone();
}

// The large stone is a different object from the one tapped. It borrows the key, and while it is
// selected CompleteWhenDone holds the results back, even if the tapped stone was the last in the
// list.
void Gacha::SetSelectMode(Stone stone) {
  CloseOverlay();
  _mode = SELECT;
  ShowStage(true);
  _selectedGachaStone = stage->oneGachaStone;
  _selectedGachaStone->SetData(_gachaType, GachaStone::DRAGGED, stone->GachaKey());
  // Opened without effect while the ten are hidden, so its companion already stands there when
  // they return.
  stone->GachaOpen(playing, false);
  std::erase(_readyGachaStoneList, stone);
  ShowOverlay();
}

void Gacha::DragOpen() {
  if (_selectedGachaStone) OpenDragged(playing);
}
Task<> Gacha::OpenDragged(Cancel cancel) {
  // With the overlay gone neither a second drag nor Back can start this again.
  CloseOverlay();
  const Stone stone = _selectedGachaStone;
  const std::string& effect = stone->IsHighGrade() ? stage->highEffect : stage->normalEffect;
  if (auto played = AutoRecycleParticle::Create(effect, stage->effectContainer))
    played->object->LayerTree(stage->object->layer);
  co_await Delay(1);
  SetNoise(Vec3(0));
  stone->PlaySound();
  // Not awaited: the companion appears 0.5 s into the 0.8 s below and is seen for 0.3 s before the
  // next step. From release to results a single stone takes 1 + 0.8 + 0.6 = 2.4 s.
  stone->GachaOpen(cancel, false);
  co_await Delay(0.8f);
  if (_mode == SELECT) {
    // Pets have no illustration; they and a popup that fails to open go straight back to the ten.
    if (_gachaType == GachaStone::AVATAR && (illustration = MUIManager::ShowPopup<GachaIllust>())) {
      illustration->SetData(stone->GachaKey());
      // Waits on its own copy of the lease, which turns empty when the popup is gone.
      co_await Until([open = illustration] { return !open; });
    }
    _mode = TEN;
    _selectedGachaStone = {};
    ShowStage(false);
    ShowOverlay();
    co_await Delay(0.6f);
  } else {
    co_await Delay(0.6f);
    _readyGachaStoneList.clear();
    _selectedGachaStone = {};
  }
  CompleteWhenDone();
}

void Gacha::OnBack() {  // first one sees who came
  if (_gachaUI) Skip();
}
void Gacha::Skip() {
  takesBack = false;
  CloseOverlay();
  // A stone that stands alone opens as if dragged; after SELECT the rest of the ten come back and
  // can be skipped in turn.
  if (_mode != TEN) return DragOpen();
  _isSkip = true;
  OpenAll(playing);
}
Task<> Gacha::OpenAll(Cancel cancel) {
  // Walks a copy, because an OpenInPlace begun by a tap may erase from the list during the delays.
  // Its stone ignores the second GachaOpen.
  for (const Stone& stone : List<Stone>(_readyGachaStoneList)) {
    stone->GachaOpen(cancel, true);
    co_await Delay(0.1f);
  }
  _readyGachaStoneList.clear();
  CompleteWhenDone();
}

void Gacha::CompleteWhenDone() {
  // isCompleted matters when a tapped stone finishes during a skip: OpenInPlace and OpenAll may
  // both arrive here with an empty list.
  if (_readyGachaStoneList.empty() && !_selectedGachaStone && !isCompleted) GachaCompleted();
}
void Gacha::GachaCompleted() {
  isCompleted = true;
  takesBack = false;
  CloseOverlay();
  const auto results = SummonResultUI::Open(_gachaType == GachaStone::PET, _data);
  // The player may have left for another scene, which must not inherit these results.
  if (results && Shown().Get() == this) SubSceneControl::AddUIItemToCurrentSceneData({results});  // they go with it
  if (stage) stage->gameCamera->SetMode(GACHA_END, {});
}

// ---------------------------------------------------------------- the screen

void Gacha::SetNoise(Vec3 offset) {
  if (stage) stage->gameCamera->noiseTrans->SetLocalPos(offset);
}
void Gacha::ShowOverlay() {
  CloseOverlay();
  takesBack = true;
  _gachaUI = MUIManager::AddUI<GachaUI>();
  if (_gachaUI) _gachaUI->SetData(this);
}
void Gacha::CloseOverlay() {
  // The member is emptied before Close runs, so a call that comes back here finds nothing to close
  // twice.
  if (auto open = std::exchange(_gachaUI, {})) open->Close();
}

void Gacha::Activated() {
  MUIItem::Activated();
  // The stage lies in the world and not under this item, so it has to be shown and hidden by hand.
  if (stage) {
    stage->object->SetActive(true);
    stage->standardLayer->Insert(1);
  }
  MUIManager::SetActiveAbsoluteUI(false);
}
void Gacha::Deactivated() {
  if (stage) stage->object->SetActive(false);
  MUIManager::SetActiveAbsoluteUI(true);
  MUIItem::Deactivated();
}
void Gacha::Close() {  // also in the middle of it
  MUIItem::Close();
  TopAlarmCell::ShowStart();  // what those who are new give for good
}
void Gacha::Dispose() {
  // Cancelled before the stage is given back, so no waiting task moves a stage that another draw
  // may hold.
  playing();
  playing = Cancel();
  CloseOverlay();
  if (auto open = std::exchange(illustration, {})) open->Close();
  if (auto left = std::exchange(stage, {})) {
    // The pool hands the stage out again as it was left, so a shaken camera is put back first.
    left->gameCamera->noiseTrans->SetLocalPos(Vec3(0));
    MObjectPool::Recycle(left);
  }
  MUIItem::Dispose();
}
