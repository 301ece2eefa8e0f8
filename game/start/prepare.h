// Makes the framework know this game: its classes, sheets and controls.
#pragma once

void PrepareGame();
