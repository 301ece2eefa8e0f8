// A stone that opens into an avatar or a pet.
#pragma once
#include "engine/base/task.h"
#include "engine/picture/models/figure.h"
#include "engine/ui/input.h"
#include "game/game.h"

struct GachaStone : Component {
  enum GACHA_TYPE { AVATAR, PET };
  enum MODE { DRAGGED, TAPPED };
  static Event<Ref<GachaStone>> OnClickGachaStone;
  Ref<Figure> stone;
  Ref<Object> shadowGO, characterContainer;
  Ref<Tap> tapGesture;
  std::string normalEffect, highEffect;

  void SetData(GACHA_TYPE, MODE, const std::string& key), SetEmpty();
  Task<> GachaOpen(Cancel, bool withEffect);  // once
  void PlaySound() const;                     // half a second before it shows who was in it
  const std::string& GachaKey() const { return _gachaKey; }
  bool IsHighGrade() const { return _isHighGrade; }
  bool IsOpen() const { return _isOpen; }
  void Created() override;
  FIELDS(GachaStone, Component, stone, shadowGO, characterContainer, normalEffect, highEffect)

 private:
  void OnTap(Vec3), ShowStone(bool), ShowCharacter();
  GACHA_TYPE _gachaType = AVATAR;
  MODE _mode = TAPPED;
  std::string _gachaKey, prefab;  // empty: nobody is in it
  bool _isHighGrade = false, _isOpen = false, isTapped = false, isOpening = false;
};
