// The classes of the common screens, which templates name.
#pragma once

void RegisterGameScreens();
