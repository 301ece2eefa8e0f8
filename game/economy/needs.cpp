/*
 * Starting values: the odds hooks are null until set, the other two do nothing and can be called
 * at once.
 */
#include "game/economy/needs.h"

constinit void (*EconomyNeeds::showAvatarOdds)(const std::string&) = nullptr;
constinit void (*EconomyNeeds::showPetOdds)(const std::string&) = nullptr;
constinit void (*EconomyNeeds::announceNewCompanions)(bool, const List<std::string>&) = [](bool, auto&) {};
constinit void (*EconomyNeeds::addDrawn)(const Ref<Object>&, const std::string&, bool) = [](auto&, auto&, bool) {};
