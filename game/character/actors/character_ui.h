// Characters inside screens: a pet, a monster or an avatar's body stands in the rectangle of its item.
#pragma once
#include "game/character/actors/mino.h"
#include "lib/ui/mui_item.h"

struct CharacterUI : MUIItem {
  enum TYPE { PLAYER, MONSTER, PET };
  Ref<Animator> animator;  // of the shown model, for screens that play it

  void SetData(TYPE, const std::string& key);  // an avatar may be written KEY,level; empty: nobody
  void SetLayerAndSort();
  void SetWeapon(const std::string& weaponKey);  // in a player's hand
  FIELDS(CharacterUI, MUIItem)

 private:
  Ref<Object> _character;
};
