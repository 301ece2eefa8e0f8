#pragma once

void TellTheCurve(int luck);  // of the world: what a player has reached after some hours
