// A player's actor: the body is that of the avatar in use, with the weapon's look, an aura and a pet that trots after.
#pragma once
#include "game/character/actors/character.h"
#include "lib/core/refreshable_data.h"

struct MinoBody;
struct MinoData;
struct PetBody;

struct Mino : Character {
  static constexpr const char* BODY_PATH = "Prefab/Body/";
  static constexpr float APPEAR_DELAY = 2.8f;

  Ref<Object> effectContainer;
  Lease<MinoBody> minoBody;
  Lease<PetBody> petBody;  // stands beside the actor, not below it
  Event<> ON_BODY_CHANGED;

  void Created() override;
  void SetData(const Ptr<CharacterData>&) override;  // Error: only a player's record makes a player
  virtual void SetData(const Ptr<MinoData>&);
  const Ptr<::MinoData>& MinoData() const { return _minoData; }
  void RefreshModel(), CheckAndResetBody(), CheckAndResetWeapon(), ResetEffect(), CheckAndResetPet(), PutPetBeside();
  void SetLayer(int layerNum) { _layerNum = layerNum; }  // of what is spawned from now on
  void Appear() override, Disappear() override;
  void Dispose(bool withEffect);
  void OnRecycle() override;
  FIELDS(Mino, Character, effectContainer)

 protected:
  void Follow(const Ptr<::MinoData>&);
  int _layerNum = 0;
  Ptr<::MinoData> _minoData;

 private:
  void TappedHandler(Vec3);
  void MinoDataRefreshHandler(RefreshableData<>&, const Events&);
  void PresetDataRefreshHandler(RefreshableData<>&, const Events&);
  void LookRefreshHandler(RefreshableData<>&, const Events&);
  static Task<> AppearLater(Lease<Mino>, Cancel);
  std::string _bodyKey, _petKey;
  bool _isChangedBody = false, _isInited = false;
  Cancel appearance;
};

struct MinoTester : Component {  // for looks under construction: dresses its figure and plays a motion when told
  Ref<Mino> mino;
  Dict<std::string, int> customData;
  std::string animationKey;
  bool setAnimation = false;
  void FirstFrame() override;
  void EachFrame() override;
  FIELDS(MinoTester, mino, customData, animationKey, setAnimation)
};

struct MinoPresentation : Mino {  // in a preview: a look without a character
  using Mino::SetData;
  void SetData(const Ptr<::MinoData>&) override;
  FIELDS(MinoPresentation, Mino)
};
