// States that characters carry for a time: stun, blessings, readiness. The server decides them.
#pragma once
#include "engine/app/object.h"
#include "game/game.h"

struct CharacterData;
struct StateAssetData;
struct StateData;

class ExplorationStateControl {
 public:
  static constexpr const char *STUN = "STUN", *NEGATIVE = "NEGATIVE", *SET_EFFECT = "SET_EFFECT";

  static bool IsHarmPassing;  // it is put on or taken away right now: what it costs is no lost power
  // `end`: ms of the server; 0: without end. False: it is over already.
  static bool SetState(CharacterData&, const std::string& stateKey, int64_t end);
  static void DeleteState(CharacterData&, const std::string& stateKey);
  static void DeleteStateType(CharacterData&, const std::string& stateType);  // what such an occasion takes away
  static void CheckAndEndState(CharacterData&);
  static void SetEffect(CharacterData&, const std::string& stateKey, bool isRefresh);
  static const StateData* GetState(const CharacterData&, const std::string& key);
  static bool IsState(const CharacterData&, const std::string& key), IsState(const std::string& key);
  static void SetAbilityUI(const Ptr<StateAssetData>&, const Ref<Object>& container);
};
