// What a player's actor is seen by: the avatar's body with a weapon in its hand, and the pet.
#pragma once
#include "engine/movement/animator.h"
#include "engine/picture/models/figure.h"
#include "engine/ui/markup/template.h"
#include "game/game.h"
#include "lib/core/object_pool.h"

struct Character;
struct MinoData;

struct Custom : Component {  // what of a body the player may colour
  List<Ref<Figure>> meshFilterList;
  std::string part = "hair";  // as the table of models calls it
  std::string choice;         // of the player's look: which of the colours
  List<Color> colors;
  void SetData(Color color) {
    for (auto& figure : meshFilterList) figure->tint[part] = _color = color;
  }
  void SetLook(const MinoData&);
  FIELDS(Custom, Component, meshFilterList, part, choice, colors)

 private:
  Color _color;
};

struct MinoBody : Component {
  static constexpr const char* WEAPON_PATH = "Prefab/Weapon_skin/";
  Ref<Animator> animator;
  Ref<Object> rightHandTrans, weaponGO;  // the weapon that belongs to the body
  Lease<Object> customWeaponGO;          // the look that takes its place
  Vec3 oriScale{1};                      // when it faces right
  List<Ref<Custom>> customs;
  Ref<Clips> blow;  // the arc that a weapon leaves in the air

  void Created() override;
  void SetLayer(int layerNum) { object->LayerTree(layerNum); }
  float RoomForHat() const;            // the scale at which a hat fits where a bare head does
  Ref<Figure> Body() const;            // what it holds is another
  void SetLook(const MinoData& mino);  // hair, brows and beard, colours, a scarf
  void SetWeapon(const std::string& weaponLookKey, int layerNum), ResetWeapon(), HideWeapon();
  void FootL(), FootR(), Apply(), Guard(), Strike();  // its clips call here; the sound is the actor's
  FIELDS(MinoBody, Component, rightHandTrans, weaponGO, customs, blow)
  METHODS(MinoBody, FootL, FootR, Apply, Guard, Strike)
};

struct PetBody : Component {
  float followDistance = 2, smoothTime = 0.3f;
  Ref<Animator> animator;
  Vec3 oriScale{1};

  void Created() override;
  void EachFrame() override;
  void SetFollowTarget(const Lease<Character>&);  // none: it stays where it is put
  void SetOwner(const MinoData&);                 // whose scarf it wears
  void SetLayer(int layerNum) { object->LayerTree(layerNum); }
  FIELDS(PetBody, Component, followDistance, smoothTime)

 private:
  Lease<Object> followTarget;
  Vec3 velocity{0};
};
