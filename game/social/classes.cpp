#include "game/social/classes.h"

#include "game/battle/needs.h"
#include "game/social/chat/chat_cell.h"
#include "game/social/chat/chat_main_ui.h"
#include "game/social/chat/chat_scene_ui.h"
#include "game/social/chat/setting_control.h"
#include "game/social/chat/watch_popup.h"
#include "game/social/guild/guild_control.h"
#include "game/social/people/friends_control.h"
#include "game/ui/needs.h"
#include "game/world/needs.h"
#include "lib/core/invoke_control.h"
#include "lib/ui/classes.h"

namespace {

void RegistCalls() {
  InvokeControl::Regist<FriendsControl>(InvokeControl::ALL);
  InvokeControl::Regist<ChatBoxUI>(InvokeControl::SERVER, {"CreateWithMessageKey"});
}

}

void RegisterSocial() {
  Register<ChatSceneCoverUI, ChatSceneUI, ChatCell, ChatBanCell, ChatMainUI, ChatBoxUI, WatchPopup, WatchCell>();
  InvokeControl::Collections.push_back(&RegistCalls);
  ChatControl::RegisterAddresses();
  ScreenNeeds::makeChat = []() -> Lease<MUIItem> { return ChatSceneUI::Create(); };
  WorldNeeds::sendSystemChat = &ChatControl::SendSystemChat;
  BattleNeeds::isWatched = [](const std::string& userID) { return SettingControl::WatchData->watch.Has(userID); };
  BattleNeeds::isEnemyGuild = &GuildControl::IsEnemyGuild;
}
