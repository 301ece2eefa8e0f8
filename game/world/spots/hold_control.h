// Spots that players carry: each floats over its holder until it is put down.
#pragma once
#include "game/game.h"
#include "lib/presentation/auto_recycle_particle.h"

class SpotObject;
enum class PLACE_TYPE : int;
struct Mino;

class HoldControl {
 public:
  static constexpr const char* HOLD = "HOLD";
  static constexpr float HOLD_SPOT_HEIGHT = 4.6f;
  static Lease<SpotObject> MyHoldSpotObject;

  static void Init(), Dispose();
  static void HoldChanged(SpotObject&), Hold(SpotObject&);
  static void PutDown(SpotObject&);  // where its record says: the map knows only where it was at first

 private:
  struct HoldSpotData {
    Lease<SpotObject> spotObject;
    Lease<AutoRecycleParticle> particle;
    Lease<Mino> holder;  // looked up until found
  };
  static void PlaceOutHandler(), PlaceChangedHandler(const PLACE_TYPE&), FixedStepHandler();
  static void Stop(const HoldSpotData&);
  static Dict<std::string, HoldSpotData> held;  // by spot
};
