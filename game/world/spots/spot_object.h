// What stands on the map: a thing, a monster, a mark on the ground. Each keeps its own copy of the spot's record.
#pragma once
#include "engine/ui/input.h"
#include "game/game.h"
#include "lib/core/object_pool.h"
#include "lib/core/refreshable_data.h"
#include "lib/presentation/material_property_tweener.h"

struct Character;
struct CharacterData;
struct HPGauge;
struct SpotData;
class Plant;
class SpotSignboard;

class SpotBase : public Component, public IObjectPoolItem {
 public:
  struct StateEventItem {  // what the template does when a state changes
    std::string defaultItem;
    Dict<std::string, Event<>> item;  // by the state's value
    FIELDS(StateEventItem, defaultItem, item)
  };
  Dict<std::string, StateEventItem> stateEvent;
  Ptr<SpotData> data;  // none: in the pool

  virtual void SetData(const SpotData& newData, bool isRegistRefresh);
  virtual void Refresh() = 0;
  virtual void ChangeState(const std::string& stateKey, const std::string& stateValue);
  virtual void Clear();
  void UpdateSpotData(const SpotData&);
  const std::string* GetCurrentState(const std::string& stateKey) const { return currentStateDic.Find(stateKey); }
  void OnRecycle() override { Clear(); }
  void Activated() override, Deactivated() override;
  FIELDS(SpotBase, Component, stateEvent)

 private:
  void Subscribe(bool), RefreshDataHandler(SpotData&, const Events&), UpdateStateData(), TellPlace() const;
  template <class T> void TakeSimulated(Ptr<T>& mine, const Ptr<T>& theirs);
  Dict<std::string, std::string> currentStateDic;
  bool isHeard = false;  // changes of the own record
};

class SpotObject : public SpotBase {
 public:
  static constexpr const char* WAY_OUT = "WORLD";  // what is done in an area that leads to the world map
  Dict<std::string, Lease<Object>> subObjectDic;   // by event key
  Ref<Object> CameraTarget;
  float radius = 1, height = 2;  // its reach; where its board hangs
  bool isDisolve = true, isSignboard = true;
  Event<> onUse;  // I have done something here that shows
  Lease<Character> character;
  Lease<HPGauge> hpGauge;          // over a monster
  Lease<SpotSignboard> signBoard;  // what a thing offers, over it

  void Created() override;
  void SetData(const SpotData& newData, bool isRegistRefresh) override;
  void Refresh() override;
  void Clear() override;
  virtual void Dispose(bool dissolve);
  void OnClickSpot(), SetSelect(bool), SetFocus(bool);
  bool LeadsOut() const;
  void DissolveShow(), DissolveHide(Callback<> done = {}), PlaySound(const std::string& soundKey);
  FIELDS(SpotObject, SpotBase, CameraTarget, radius, height, isDisolve, isSignboard, onUse)
  METHODS(SpotObject, OnClickSpot, DissolveShow, PlaySound)

 private:
  void TappedHandler(Vec3), CheckTime(), SetByType(), SetCharacter(), OnFall(), CloseSignBoard(), ShowSubObjects();
  void SetHPGauge(), HPHandler(CharacterData&, const Events&), CloseHPGauge();
  bool WalkInto(bool opens);
  Ref<Plant> plant;
  Ref<Object> Seen() const;  // what dissolves
  Ref<MaterialPropertyTweener> Tweener();
};
