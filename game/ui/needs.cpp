/*
 * Gives every pointer a default that does nothing, so callers need no null test.
 */
#include "game/ui/needs.h"

#include "lib/ui/mui_item.h"

constinit void (*ScreenNeeds::showQuests)() = [] {};
constinit Lease<MUIItem> (*ScreenNeeds::makeChat)() = [] { return Lease<MUIItem>(); };
constinit Lease<MUIItem> (*ScreenNeeds::makeDuel)() = [] { return Lease<MUIItem>(); };
