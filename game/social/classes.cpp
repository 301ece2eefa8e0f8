/*
 * Makes the social classes, scenes and records known to the rest of the game, all through
 * RegisterSocial. Cells and screens are registered by type, scene modes are tied to functions that
 * build or open their screens, and the controls add their own record handlers and addresses.
 * RegistCalls is only put on InvokeControl's list here, not run.
 */
#include "game/social/classes.h"

#include "game/social/chat/chat_cell.h"
#include "game/social/chat/chat_control.h"
#include "game/social/chat/chat_main_ui.h"
#include "game/social/chat/chat_scene_ui.h"
#include "game/social/chat/line_items.h"
#include "game/social/chat/setting_control.h"
#include "game/social/chat/watch_popup.h"
#include "game/social/guild/guild_control.h"
#include "game/social/guild/guild_info_ui.h"
#include "game/social/guild/guild_list_ui.h"
#include "game/social/guild/guild_main_ui.h"
#include "game/social/guild/guild_make_ui.h"
#include "game/social/guild/guild_people_ui.h"
#include "game/social/guild/guild_quest_ui.h"
#include "game/social/guild/guild_spin_ui.h"
#include "game/social/guild/guild_ui.h"
#include "game/social/mail/mail_ui.h"
#include "game/social/mail/message_rank_popup.h"
#include "game/social/mail/message_ui.h"
#include "game/social/people/friend_list.h"
#include "game/social/people/friends_control.h"
#include "game/social/people/my_board_popup.h"
#include "game/social/people/user_profile_ui.h"
#include "game/social/rank/league_ui.h"
#include "game/social/rank/rank_board_ui.h"
#include "game/social/rank/rank_event_ui.h"
#include "game/social/rank/rank_ui.h"
#include "game/social/war/bid_control.h"
#include "game/social/war/guild_war_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/events/spot_event_control.h"
#include "game/world/needs.h"
#include "lib/core/invoke_control.h"
#include "lib/ui/classes.h"

namespace {

// FriendsControl is registered under ALL with no list of names, while ChatBoxUI goes under SERVER
// with a single method named. A new ChatBoxUI call has to be added to that list.
void RegistCalls() {
  InvokeControl::Regist<FriendsControl>(InvokeControl::ALL);
  InvokeControl::Regist<ChatBoxUI>(InvokeControl::SERVER, {"CreateWithMessageKey"});
}

// Builds the screen afresh and fills it with the friends' list. AddUI may give nothing, so the
// data is set only on a screen that is there.
SubSceneControl::Screens BuildFriends() {
  auto friends = MUIManager::AddUI<FriendListPopupUI>();
  if (friends) friends->SetData(FriendListPopupUI::FRIENDS_LIST, FriendsControl::FriendsData());
  return {friends};
}
SubSceneControl::Screens BuildMessages() {
  auto messages = MUIManager::AddUI<MessageUI>();
  // The kind of message isn't passed in but read from SocialControl, so whoever opens this scene
  // must set CurrentMessageType beforehand.
  if (messages) messages->SetData(SocialControl::CurrentMessageType);
  return {messages};
}

}

// Meant to be called once, since a second call would put RegistCalls into Collections twice. A new
// cell or screen of this room belongs in one of these lists.
void RegisterSocial() {
  Register<ChatSceneCoverUI, ChatSceneUI, ChatCell, ChatBanCell, ChatMainUI, ChatBoxUI, WatchPopup, WatchCell>();
  Register<GuildMainUI, GuildBuffCell, GuildListSlotCell, GuildDonationPopup, GuildDungeonUI, GuildMasterUI>();
  Register<GuildListUI, GuildListCell, GuildRankCell, GuildJoinMessage>();
  Register<GuildMakeUI, GuildNameUI, GuildMarkPopup, GuildMarkCell>();
  Register<GuildInfoUI, GuildInfoPopup, GuildMemberListItemUI, GuildFlagUI>();
  Register<GuildUserListUI, GuildRequestListUI, GuildUserCell>();
  GuildUI::Register();
  // The same screen serves a second scene mode besides its default one.
  GuildUI::Register(SCENE_MODE::GUILD_FIRST);
  SubSceneControl::Register(SCENE_MODE::GUILD_NAME, &GuildNameUI::Open);
  Register<GuildWarMainUI, GuildWarCell, GuildWarJoinCell, GuildWarVSCell, GuildWarNoticePopup, GuildWarRewardUI>();
  GuildWarUI::Register();
  GuildControl::RegisterRecords();
  BidControl::RegisterRecords();
  SocialControl::RegisterRecords();
  Register<FriendListPopupUI, FriendListItemUI, MyBoardPopup, MyBoardItemUI>();
  Register<UserProfileUI, UserProfileItemUI, ChatMessageMainItemUI, ChannelItemUI, VoteItemUI>();
  Register<MailCommonUI, MailShopUI, MailCell, MailRankItemUI, MessageRankPopup, MessageUI, NoticeUI>();
  MailUI::Register();
  SubSceneControl::Register(SCENE_MODE::FRIENDS, &BuildFriends);
  SubSceneControl::Register(SCENE_MODE::MESSAGE, &BuildMessages);
  SpotEventControl::Register(SpotEventControl::BOARD, &MyBoardPopup::Open);
  Register<DayButtonItemUI, DailyLeagueUI, LeagueJoinItemUI, LeagueMissionItemUI, LeagueRankItemUI,
           LeagueRankRewardItemUI>();
  Register<RankItemUI, RankRewardItemUI, GuildQuestUI, GuildSpinUI>();
  Register<RankingBattlePointUI, RankingLevelUI, RankingPVPUI, RankingCell, RankBoardUI, RankBoardItemUI>();
  Register<TopRankItemUI, RankTapItemUI, RankRewardPopup, RankRewardPopupItemUI, RankFishUI>();
  RankUI::Register();
  // A function pointer is stored instead of calling RegistCalls here, which leaves the moment to
  // InvokeControl.
  InvokeControl::Collections.push_back(&RegistCalls);
  ChatControl::RegisterAddresses();
  // A hook for the world's code, which can open the guild quest through this pointer without
  // knowing the social classes.
  WorldNeeds::showGuildQuest = &GuildQuestUI::Create;
}
