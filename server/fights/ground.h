// Skills that aim at no one: they are cast first, work on their user, or lie on the ground and strike who stands there.
#pragma once
#include "game/data/sheets/asset_skills.h"

namespace server {

struct Player;
struct World;

// `angle`: radians, counter-clockwise from the right of the map. A step, a stun or death breaks the cast, without cost.
void UseOnGround(World&, Player&, const M::Ptr<SkillAssetData>&, int level, float angle);

// Whoever stands so far away is struck by it, or near enough for what works on its user.
bool Reaches(const SkillAssetData&, M::Vec2 way);

// From `place` along `angle`, whoever stands `there`: in a circle around it, or in the strip before it, a unit wide.
bool IsStruck(const ShapeData&, M::Vec2 place, float angle, M::Vec2 there);

}
