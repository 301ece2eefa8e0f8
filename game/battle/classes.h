#pragma once

void RegisterBattle();  // everything of this room that others find by name
