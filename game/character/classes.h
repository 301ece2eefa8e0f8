#pragma once

void RegisterCharacters();  // the classes of this room for templates, and the records that move characters
