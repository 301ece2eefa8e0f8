// A draw, seen: one stone or ten on a stage of their own, tapped or dragged open until companions stand there.
#pragma once
#include "engine/ui/input.h"
#include "game/economy/summon/gacha_stone.h"
#include "lib/presentation/camera/game_camera_moving.h"
#include "lib/ui/mui_item.h"

class GachaIllust;
class GachaUI;

struct GachaStage : Component {  // lies in the world, where a metre is a metre
  Ref<GameCameraMoving> gameCamera;
  Ref<Touches> standardLayer;
  Ref<Object> oneGO, tenGO, effectContainer;
  Ref<GachaStone> oneGachaStone;
  List<Ref<GachaStone>> temGachaStone;
  std::string normalEffect, highEffect;  // of a stone that was dragged open
  void Created() override {
    gameCamera = object->Get<GameCameraMoving>();
    standardLayer = object->Get<Touches>();
  }
  FIELDS(GachaStage, Component, oneGO, tenGO, effectContainer, oneGachaStone, temGachaStone, normalEffect, highEffect)
};

class Gacha : public MUIItem {
 public:
  enum MODE { ONE, TEN, SELECT };  // SELECT: one of the ten stands alone, to be dragged
  using Keys = List<std::string>;
  using Stone = Ref<GachaStone>;
  static constexpr const char* STAGE = "Prefab/GameScene/GachaStage";
  static constexpr const char *GACHA_START = "GACHA_START", *GACHA_END = "GACHA_END";

  static void RegisterRecords();
  static void Create(GachaStone::GACHA_TYPE, const Keys&);  // as soon as a full screen can open
  void SetData(GachaStone::GACHA_TYPE, const Keys&);        // also while an earlier draw still plays
  void Skip(), DragOpen(), SetSelectMode(Stone), GachaCompleted();
  void SetNoise(Vec3);  // shakes and draws near
  MODE Mode() const { return _mode; }
  GachaStone::GACHA_TYPE GachaType() const { return _gachaType; }

  void Activated() override, Deactivated() override, OnBack() override, Close() override, Dispose() override;
  FIELDS(Gacha, MUIItem)

 private:
  static Task<> Open(Cancel, GachaStone::GACHA_TYPE, Keys);
  Task<> Begin(Cancel), OpenInPlace(Cancel, Stone), OpenDragged(Cancel), OpenAll(Cancel);
  void FillOne(), FillTen(), OnClickGachaStone(Stone), ShowOverlay(), CloseOverlay(), CompleteWhenDone();
  void ShowStage(bool one);

  Lease<GachaStage> stage;
  Lease<GachaUI> _gachaUI;
  Lease<GachaIllust> illustration;
  Keys _data;
  MODE _mode = ONE;
  GachaStone::GACHA_TYPE _gachaType = GachaStone::AVATAR;
  Stone _selectedGachaStone;
  List<Stone> _readyGachaStoneList;  // not yet open
  bool _isSkip = false, isCompleted = false;
  Cancel playing;  // all that waits, of the draw that is shown
};
