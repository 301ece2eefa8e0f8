/*
 * Defines the hooks through which items reach other rooms; each starts as null, so test it before
 * a call.
 */
#include "game/items/needs.h"

constinit List<Dict<std::string, float>> (*ItemNeeds::boxContents)(const std::string&) = nullptr;
constinit void (*ItemNeeds::showBoxOdds)(const std::string&, bool) = nullptr;
constinit void (*ItemNeeds::showInExchange)(const Ptr<InvenItemData>&) = nullptr;
constinit bool (*ItemNeeds::canBuy)(const std::string&) = nullptr;
constinit void (*ItemNeeds::buy)(const std::string&, Callback<>) = nullptr;
