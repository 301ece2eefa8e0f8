// The buttons round the thumb: attack, what fights by itself, and what can be done with the things at hand.
#pragma once
#include "engine/ui/draw.h"
#include "game/world/events/event_buttons.h"
#include "lib/core/refreshable_data.h"
#include "lib/ui/widgets/cells.h"

class GameActionUI : public MUIItem {
 public:
  static constexpr float nearDistance = 1.5f;  // between my character and the edge of a thing
  Ref<Object> autoEffect, CAEffect;            // seen while they are on
  std::string pause;                           // why he doesn't fight by himself just now, a text's key
  Ref<Object> pauseGO;
  Ref<M::Text> tf_pause;
  Ref<Object> strikeGO;  // somebody is aimed at, and nobody has struck yet
  Ref<Object> eventButtonContainer;
  Ref<M::Text> tf_skillIndex;
  Ref<M::Text> tf_potions;  // left
  void SetData();
  void SetAuto(bool isOn), SetCA(bool isOn);  // shows it; the server isn't asked
  void UpdateSkillIndexText();
  void OnSkillIndexChange();
  void OnClickWeapon(), OnClickAuto(), OnClickCA(), OnClickSearch(), OnClickSkillIndex(), OnClickPotion(), OnClickUse(),
      OnHoldUse();
  bool SetNearSpot(const Lease<SpotObject>&);  // false: it is the same as before
  void RefreshEventUI();
  void Clear();
  void Deactivated() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { RefreshEventUI(); }
  FIELDS(GameActionUI, MUIItem, autoEffect, CAEffect, pauseGO, tf_pause, strikeGO, eventButtonContainer, tf_skillIndex,
         tf_potions)
  METHODS(GameActionUI, OnClickWeapon, OnClickAuto, OnClickCA, OnClickSearch, OnClickSkillIndex, OnClickPotion,
          OnClickUse, OnHoldUse)

 private:
  void EndAuto();
  std::string Potion() const;  // that I drink next; none: I have none
  void UpdateAreaEvent(), ShowStrike() const, ShowPotions() const, OpenWorldMap() const;
  void AddAreaButtons(SpotObject&), AddNearButtons(SpotObject&), AddStructureButtons(SpotObject&);
  void AddButton(SpotObject&, const std::string& action, const std::string& eventKey);
  struct Offer {
    Lease<SpotObject> spot;
    std::string action, eventKey;
  };
  Dict<std::string, Offer> offers;  // by what keeps a button the same
  Cells<GameEventButtonUI> buttons;
  List<Lease<SpotObject>> includeAreaSpot;  // my character stands in their areas
  Lease<SpotObject> nearSpot;
  bool isNear = false, carries = false;
  List<std::string> potions;
};
