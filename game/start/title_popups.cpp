#include "game/start/title_popups.h"

#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"

// Stand-ins: plain alerts until each has a screen of its own.

void ShowQueue(int people) { MUIManager::ShowAlert(MLocaleManager::Get("PLAYER_QUEUE"), std::to_string(people)); }
void ShowBan(const AccountData& account) { MUIManager::ShowAlert(MLocaleManager::Get("BAN_" + account.state), ""); }
void ShowMaintenance(const ServerInfoData&) { MUIManager::ShowAlert(MLocaleManager::Get("NOTI_MAINTENANCE"), ""); }
void ShowServerList() {}
