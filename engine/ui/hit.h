// What lies under a finger.
#pragma once
#include "engine/ui/input.h"

namespace M {

struct Struck {
  Lease<Object> node;
  bool takes = true;  // false: it only stops the finger
  Vec3 point{0};      // in the world
  explicit operator bool() const { return bool(node); }
};
// `least`: struck unless something lies in front of it there, also where it doesn't reach any more.
Struck StrikeScreens(Vec2 pixel, const Object* least = nullptr);
Struck StrikeWorld(const Touches&, Vec2 pixel);

bool Catches(const Object&);               // one of its components takes an act, or it `hits`
bool Takes(const Object&, Act);            // with what is active and enabled on it
Ref<Object> Taker(Ref<Object> from, Act);  // from there upwards

}
