// What the title says when the way into the world is closed.
#pragma once
#include "game/game.h"
#include "lib/account/auth_control.h"
#include "lib/account/server_info.h"

void ShowQueue(int people);
void ShowBan(const AccountData&);
void ShowMaintenance(const ServerInfoData&);
void ShowServerList();
