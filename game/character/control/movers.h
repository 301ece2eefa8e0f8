// Which mover walks whom.
#pragma once

struct CharacterData;

void MakeMover(CharacterData&);  // in place of the one before
