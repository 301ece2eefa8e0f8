// Figures in cells. No icon tells one companion from the next, and sixty living ones would be slow: each is
// photographed once.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"

// `path` is that of a body, a pet, a weapon's look or a monster. The picture may come a moment later; without a path
// there is none.
void ShowThumbnail(Image&, const std::string& path);
