/*
 * Shows guilds: a flag drawn from a short key, a member's row with its buttons, the tabs of the
 * player's own guild and a popup for any guild. The tabs follow the live MyGuildData; the popup
 * does so only for my own guild and reads another one once through GuildControl. Both hand their
 * members to ShowMembers, and each row then fills in from its user's own record. What may be done
 * to a member is decided when the row is clicked, from my rank at that time.
 */
#include "game/social/guild/guild_info_ui.h"

#include "game/data/config/colors.h"
#include "game/data/config/general.h"
#include "game/data/sheets/place_type.h"
#include "game/social/chat/chat_control.h"
#include "game/social/guild/guild_control.h"
#include "game/social/guild/guild_people_ui.h"
#include "game/social/people/friend_list.h"
#include "game/ui/popups/info_popups.h"
#include "game/ui/widgets/tabs.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/widgets/cells.h"

namespace {

void ShowMembers(const GuildData& guild, const Ref<Object>& container) {  // the highest rank first
  List<std::string> members = guild.member.Keys();
  // The rank is negated so that an ascending sort puts the highest first, and the id settles ties
  // so that rows keep their places between redraws. Ranks b = 0, a = 0 and c = 5 give c, a, b.
  std::ranges::sort(members, {}, [&](auto& id) { return std::pair(-guild.member.At(id).rank, id); });
  FillList<GuildMemberListItemUI>(container, members,
                                  [&](auto& cell, auto& id) { cell.SetData(id, guild.member.At(id)); });
}

}

// ---------------------------------------------------------------- the flag

void GuildFlagUI::SetData(const Ptr<GuildData>& guild) {
  SetData(guild ? guild->flag : "");
  // Set only after the text version of SetData, which clears both the registration and _guildData.
  _guildData = guild;
  if (guild) RegistRefreshableData(guild);
}
void GuildFlagUI::SetData(const std::string& flagStr) {
  ClearAllRefreshableData();
  _guildData = nullptr;
  _flagString = flagStr;
  Refresh();
}
void GuildFlagUI::SetData() { SetData(std::string()); }
void GuildFlagUI::RefreshableDataHandler(RefreshableData<>&, const Events&) {
  // _guildData is there whenever this comes, since SetData registers only for a guild that it has
  // stored.
  _flagString = _guildData->flag;
  Refresh();
}
// The key is cut by position: "31072" gives colour "3", pattern "1", symbol "07" and symbol colour
// "2". A key shorter than five characters gives "0" for colours and pattern, and no symbol.
void GuildFlagUI::Refresh() {
  const bool isWhole = _flagString.size() >= 5;  // a plain key such as "0" has no parts
  const auto part = [&](size_t at, size_t count, const char* none) {
    return isWhole ? _flagString.substr(at, count) : std::string(none);
  };
  SetFlagColor(part(0, 1, "0"));
  SetFlagPattern(part(1, 1, "0"));
  SetFlagSymbol(part(2, 2, ""));
  SetFlagSymbolColor(part(4, 1, "0"));
}
void GuildFlagUI::SetFlagColor(const std::string& number) {
  _flagColorNum = number;
  flag->color = ColorNamed(FLAG_COLOR_PREFIX + number);
}
void GuildFlagUI::SetFlagPattern(const std::string& number) {
  _patternNum = number;
  pattern->sprite = FLAG_PATTERN_PREFIX + number;
}
void GuildFlagUI::SetFlagSymbol(const std::string& number) {
  _symbolNum = number;
  symbol->sprite = number.empty() ? "" : SYMBOL_PREFIX + number;
}
void GuildFlagUI::SetFlagSymbolColor(const std::string& number) {
  _symbolColorNum = number;
  symbol->color = ColorNamed(SYMBOL_COLOR_PREFIX + number);
}

// ---------------------------------------------------------------- a member

void GuildMemberListItemUI::SetData(const std::string& memberID, const GuildMemberData& member) {
  // Only a row that changes to another member is blanked, so a redraw for the same member doesn't
  // flicker. Its button popup closes too, or it would now act on somebody else.
  if (std::exchange(_memberID, memberID) != memberID) {  // until their record comes
    OnClickEmpty();
    stateGO->SetActive(false);
    for (auto& text : {tf_name, tf_level, tf_state}) text->text = "";
  }
  _memberData = member;
  _userInfoData = UserControl::GetUserInfoData(memberID);
  if (_userInfoData) RegistRefreshableData(_userInfoData);
  Refresh();
}
// Rank and points come from the guild's entry and can be shown at once. The rest needs the user's
// record, and until that is set the texts stay as SetData left them.
void GuildMemberListItemUI::Refresh() {
  rank5->SetActive(_memberData.rank == GuildControl::MASTER);
  rank4->SetActive(_memberData.rank == GuildControl::SUB_MASTER);
  tf_point->text = NumberText(_memberData.tp);
  if (!_userInfoData || !_userInfoData->IsSet()) return;
  tf_level->text = "Lv." + NumberText(_userInfoData->level);
  tf_name->text = _userInfoData->name;
  stateGO->SetActive(_userInfoData->state == "ON");
  tf_state->text = FriendListItemUI::PresenceOf(*_userInfoData);
}
void GuildMemberListItemUI::OnCLickItem() {
  const bool isOurs = GuildControl::MyGuildData && GuildControl::MyGuildData->member.Has(_memberID);
  const bool mayLead = isOurs && GuildControl::MayAccept();
  const bool mayRise = _memberData.rank < GuildControl::SUB_MASTER && _memberData.rank < GuildControl::GetMyRank();
  bt_rank->SetActive(mayLead && mayRise);
  bt_ban->SetActive(mayLead && _memberID != UserControl::userID());
  bt_chat->SetActive(_memberID != UserControl::userID());
  selectPopup->SetActive(true);
}
void GuildMemberListItemUI::OnClickEmpty() { selectPopup->SetActive(false); }
void GuildMemberListItemUI::OnClickInfo() { ShowPlayer(_memberID); }
void GuildMemberListItemUI::OnClickChat() {
  // Copied first, because closing the popup may recycle this row and change its _memberID.
  const std::string member = _memberID;
  if (const auto popup = object->Above<GuildInfoPopup>()) popup->Close();  // it would lie on the chat
  ChatControl::StartPrivateChat(member);
}
void GuildMemberListItemUI::OnClickRank() {
  GuildControl::Rank(_memberID, GuildControl::SUB_MASTER);
  OnClickEmpty();
}
void GuildMemberListItemUI::OnClickBan() { GuildUserCell::AskToBan(_memberID); }

// ---------------------------------------------------------------- my guild, in tabs

void GuildInfoUI::Created() {
  MUIItem::Created();
  // Added once at creation, so that repeated calls of SetData don't stack up handlers.
  tabUI->TabChange.Add([this](const std::string&) { Refresh(); });
}
void GuildInfoUI::SetData() {
  for (auto& content : {infoGO, memberGO, settingGO}) content->SetActive(false);
  const std::string first(NameOf(STATE::GUILD_INFO));
  // If the first tab is already selected there is no change of tab to bring the redraw, so Refresh
  // is called directly.
  if (tabUI->SelectedTab() == first)
    Refresh();
  else
    tabUI->SetSelectedTab(first);
  if (GuildControl::MyGuildData) RegistRefreshableData(GuildControl::MyGuildData);
}
void GuildInfoUI::Refresh() {
  const auto guild = GuildControl::MyGuildData;
  // A tab name that matches no STATE falls back to the info page.
  state = ValueNamed<STATE>(tabUI->SelectedTab()).value_or(STATE::GUILD_INFO);
  infoGO->SetActive(state == STATE::GUILD_INFO);
  memberGO->SetActive(state == STATE::GUILD_MEMBER);
  settingGO->SetActive(state == STATE::GUILD_SETTING);
  if (state == STATE::GUILD_SETTING) MUtilTransform::RecycleAllChildTransform(settingContainer);
  if (guild && state == STATE::GUILD_INFO) ShowInfo(*guild);
  if (guild && state == STATE::GUILD_MEMBER) ShowPeople(*guild);
}
void GuildInfoUI::ShowInfo(const GuildData& guild) {
  guildFlagUI->SetData(GuildControl::MyGuildData);
  tf_guildName->text = guild.name;
  tf_msg->text = guild.msg;
  tf_guildLevel->text = "Lv." + NumberText(GuildControl::GetLevel());
  tf_guildMemberCount->text = NumberText(guild.member.size());
  // The rank is compared here directly because MaySet would show its refusal each time the page is
  // drawn.
  bt_change->SetActive(GuildControl::GetMyRank() >= ConfigManager::Number("GUILD_SETTING_RANK"));
}
void GuildInfoUI::ShowPeople(const GuildData& guild) {
  const bool areMembers = _memberType == MEMBER_TYPE::MEMBER;
  bt_memberList->SetActive(areMembers);
  bt_requestList->SetActive(!areMembers);
  // Members and requests share one container, so the rows of the other list have to go first.
  MUtilTransform::RecycleAllChildTransform(memberContainer);
  if (areMembers) return ShowMembers(guild, memberContainer);
  for (auto& [userID, request] : guild.request)
    if (auto row = FriendListItemUI::Create(memberContainer)) row->SetData(FriendListItemUI::GUILD_REQUEST, userID);
}
void GuildInfoUI::OnClickMember() {
  _memberType = MEMBER_TYPE::MEMBER;
  Refresh();
}
void GuildInfoUI::OnClickMemberRequest() {
  _memberType = MEMBER_TYPE::REQUEST;
  Refresh();
}
void GuildInfoUI::OnClickSettingClose() {
  // The field is emptied before Dispose, so a second click finds nothing to dispose of.
  if (auto shown = std::exchange(_settingUIItem, {})) shown->Dispose();
  bt_settingClose->SetActive(false);
}
void GuildInfoUI::OnClickChangeGuildInfo() { OpenByName("GuildUI.SetUI(GUILD_MAIN)"); }
void GuildInfoUI::OnClickMoveToGuild() { PlaceControl::Move(PLACE_TYPE::GUILD, GuildControl::MyGuildID(), 0, true); }

// ---------------------------------------------------------------- any guild

void GuildInfoPopup::SetData(const std::string& guildKey) {
  _guildKey = guildKey;
  const bool isMine = GuildControl::MyGuildData && guildKey == GuildControl::MyGuildID();
  // Blanks the popup at once for another guild, so the last guild's words aren't seen while the
  // read is under way. With an empty key or no connection no answer comes and it stays blank.
  Arrived(isMine ? GuildControl::MyGuildData : nullptr);
  if (isMine) return RegistRefreshableData(_guildData);  // I may change its people here
  GuildControl::GetGuildData(guildKey, {Lease<GuildInfoPopup>(this), &GuildInfoPopup::Arrived});
}
void GuildInfoPopup::Arrived(const Ptr<GuildData>& guild) {
  _guildData = guild;
  Refresh();
}
void GuildInfoPopup::Refresh() {
  MUtilTransform::RecycleAllChildTransform(flagContainer);
  for (auto& text : {tf_guildName, tf_guildLevel, tf_guildMemberCount, tf_msg}) text->text = "";
  // Without a guild there is nothing to fill, so the old member rows are taken away here.
  if (!_guildData) return MUtilTransform::RecycleAllChildTransform(memberContainer);
  GuildControl::SetFlagUI(flagContainer, _guildData->flag);
  tf_guildName->text = _guildData->name;
  tf_msg->text = _guildData->msg;
  // The level is reckoned from this guild's exp; GetLevel without an argument would give that of
  // my own.
  tf_guildLevel->text = "Lv." + NumberText(GuildControl::GetLevel(_guildData->exp));
  tf_guildMemberCount->text = NumberText(_guildData->member.size());
  ShowMembers(*_guildData, memberContainer);
}
