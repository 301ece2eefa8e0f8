// What the player aims at: a spot of the place, perhaps with one of its events, or a character.
#pragma once
#include "game/game.h"
#include "lib/presentation/needs.h"

class SpotObject;
struct Character;
struct EventAssetData;

class TargetControl {
 public:
  static Event<Lease<SpotObject>> OnSelectedSpotChange;
  static Lease<Character> SelectedCharacter;
  static Event<> OnTargetGone;  // the selected one has died, or isn't here any longer

  static Lease<SpotObject> SelectedSpotObject(), FocusedSpotObject();
  static const std::string& SelectedEventKey();
  static Ptr<EventAssetData> SelectedEventAssetData();
  static void SetCurrentSpotAndEvent(const std::string& spotKey, const std::string& eventKey);
  static void SetFocusSpot(const Lease<SpotObject>&);
  static void SetCharacter(const Lease<Character>&);
  static bool SetTarget(const Lease<Character>&);  // the player's choice. True: it was selected already
  static void AimAt(const Lease<Character>&);      // for the player, unless he has chosen a foe who is near
  static void Touch(const Lease<Character>&);      // a player: the first one selects, the next one attacks
  static bool IsFoe(const Character&);             // one may strike them here
  static Lease<Character> NextFoe();  // whom to aim at for a player who has chosen nobody. None: nobody matters
  static Lease<SpotObject> DetectNearestTargetSpotObject();  // selects who is for anybody. None: nobody is near
  static Lease<Character> FoeToStrike();  // whom the sword takes, who is selected then. None: nobody is near
  static bool CheckPermission(const std::string& eventKey);
  static void RemoveFocusSpot(const std::string& spotKey), RemoveSelectedSpot(const std::string& spotKey);
  static void LoseTarget();  // it is gone

 private:
  static void SelectSpot(const Lease<SpotObject>&, const std::string& eventKey);
};

class SpotTarget : public Component {  // the mark over the selected character
 public:
  Vec3 offset{0};
  void SetData(const Character&);
  FIELDS(SpotTarget, Component, offset)
};
