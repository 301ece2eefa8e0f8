// Who has won a duel. Whoever closes it leaves the arena.
#pragma once
#include "engine/ui/draw.h"
#include "game/character/actors/character_ui.h"

struct PVPResultUI : MUIItem {
  Ref<CharacterUI> winCharacterUI, loseCharacterUI;
  Ref<M::Text> tf_winName, tf_loseName;
  bool result = false;  // mine is the victory
  Lease<Mino> other;
  std::string otherName;  // empty: not known yet

  static void Open(bool won);
  void SetData(bool won), OnClickShare(), OnBack() override;
  FIELDS(PVPResultUI, MUIItem, winCharacterUI, loseCharacterUI, tf_winName, tf_loseName)
  METHODS(PVPResultUI, OnClickShare)

 private:
  void Place(bool asWinner, const std::string& name, const MinoData&);
  bool hasLeft = false;
};
