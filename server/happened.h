// Something happened in a player's life that quests and missions may count.
#pragma once
#include "server/changes.h"

namespace server {

struct World;

// The word is that of the rows' `mission`; a fact is what a condition's `key` names: "KEY", "MAP", "REGION".
void Happened(World&, Changes&, std::string_view word, const M::Dict<std::string, std::string>& facts, int count);

}
