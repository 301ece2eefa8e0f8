#pragma once

void TellTheCurve();  // of the world: what a player has reached after some hours
