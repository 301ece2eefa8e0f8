// Characters inside screens: a pet, a monster or an avatar's body stands in the rectangle of its item.
#pragma once
#include "engine/ui/draw.h"
#include "game/character/actors/mino.h"
#include "lib/ui/mui_item.h"

struct CharacterUI : MUIItem {
  enum TYPE { PLAYER, MONSTER, PET };
  Ref<Animator> animator;  // of the shown model, for screens that play it

  static std::string PathOf(TYPE, const std::string& key);  // of its model; empty: no such row
  void SetData(TYPE, const std::string& key);               // an avatar may be written KEY,level; empty: nobody
  void SetModel(const std::string& path);                   // whoever the server's sheets know
  void SetLayerAndSort();
  void SetWeapon(const std::string& weaponKey);  // in a player's hand
  void SetLook(const MinoData&);                 // whose hair and face the avatar has
  void Gesture(int number) const;                // as figure.states has them
  FIELDS(CharacterUI, MUIItem)

 private:
  Ref<MinoBody> Body() const;  // none: nobody, or no player's
  Ref<Object> _character;
};

struct MinoUI : MUIItem {  // whose record is looked at
  Ref<M::Text> tf_title;

  static Lease<MinoUI> Create(Ptr<MinoData>);  // in place of the screen before
  void SetData(Ptr<MinoData>);
  void Dispose() override;
  FIELDS(MinoUI, MUIItem, tf_title)

 private:
  Ptr<MinoData> _minoData;
};
