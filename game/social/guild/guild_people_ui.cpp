/*
 * Fills the list of members and the list of those who ask to join, both with the same kind of row,
 * and opens a touched row to offer what my rank allows. Each list listens to the guild's data and
 * refills itself when its own field or the whole guild changes. A row gets its guild record from
 * the list, but name, level, power and presence from the player's own data, to which it listens
 * itself. The buttons only pass the user's ID on; the records held here are not edited by them.
 */
#include "game/social/guild/guild_people_ui.h"

#include "game/data/config/general.h"
#include "game/data/records/social_data.h"
#include "game/social/chat/chat_control.h"
#include "game/social/people/friend_list.h"
#include "game/ui/popups/confirm_popups.h"
#include "game/ui/popups/info_popups.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/widgets/scrolling.h"

using USER_TYPE = GuildControl::USER_TYPE;

namespace {

bool Tells(const Events& events, std::string_view field) {  // of it, or of the whole guild
  return std::ranges::any_of(events, [&](auto& event) { return event.field.empty() || event.field == field; });
}

}

// ---------------------------------------------------------------- one of them

void GuildUserCell::SetData(const std::string& memberID, const GuildMemberData& member) {
  _memberData = member;
  SetUser(memberID, USER_TYPE::MEMBER);
}
void GuildUserCell::SetData(const std::string& requestID, const GuildRequestData& request) {
  _requestData = request;
  SetUser(requestID, USER_TYPE::REQUEST);
}
void GuildUserCell::SetUser(const std::string& userID, USER_TYPE type) {
  // A row that gets another user is closed and emptied, because Refresh leaves name, state, level
  // and power alone until that user's data is set. The same user keeps an open row open through a
  // refill. OnRecycle clears the ID, so a reused row counts as new.
  if (std::exchange(_userID, userID) != userID) {
    OnClickEmpty();
    onlineGO->SetActive(false);
    for (auto& text : {tf_name, tf_state, tf_level, tf_power}) text->text = "";
  }
  _userType = type;
  _userInfoData = UserControl::GetUserInfoData(userID);
  // From here on a change of the player's data calls Refresh through RefreshableDataHandler.
  if (_userInfoData) RegistRefreshableData(_userInfoData);
  Refresh();
}

// The record not in use may be left from an earlier user of the row, so the type decides which one
// is read.
const std::string& GuildUserCell::WordsOfTheirs() const {
  return _userType == USER_TYPE::MEMBER ? _memberData.msg : _requestData.msg;
}
void GuildUserCell::Refresh() {
  const bool isMember = _userType == USER_TYPE::MEMBER;
  const int rank = isMember ? _memberData.rank : 0;
  mineGO->SetActive(_userID == UserControl::userID());
  rankIcon->sprite = "ICON_G_RANK_" + NumberText(rank);
  tf_rank->text = isMember ? MLocaleManager::Get("G_RANK_" + NumberText(rank)) : "-";
  tf_intro->text = MUtilString::OneLine(WordsOfTheirs());
  tf_intro->object->SetActive(!tf_intro->text.empty());
  // The week's share is the total less wp: a tp of 1200 with a wp of 900 shows 300.
  tf_weeklyPoints->text = isMember ? NumberText(_memberData.tp - _memberData.wp, "N0") : "-";
  tf_totalPoint->text = isMember ? NumberText(_memberData.tp, "N0") : "-";
  // Attendance is the ID of a day, so yesterday's stops counting without being reset.
  const bool attended = isMember && _memberData.aID == TimeControl::GetDailyID();
  tf_attend->text = attended ? MLocaleManager::Get("ATTEND") : "-";
  for (auto& object : {pointsGO, tf_rank->object, tf_attend->object})
    object->SetActive(isMember);  // a line of dashes tells nothing
  candidateGO->SetActive(!isMember);
  // What the guild's record tells is already shown by now; the rest waits for the player's data.
  if (!_userInfoData || !_userInfoData->IsSet()) return;
  tf_level->text = "Lv." + NumberText(_userInfoData->level);
  tf_power->text = NumberText(_userInfoData->power, "N0");
  const bool isOn = _userInfoData->state == "ON";
  tf_name->text = _userInfoData->name;
  tf_state->text = FriendListItemUI::PresenceOf(*_userInfoData);
  tf_state->color = isOn ? onColor : offColor;
  onlineGO->SetActive(isOn);
  offlineGO->SetActive(!isOn);
}

void GuildUserCell::OnClickCell() {
  // My own row doesn't open, as its buttons are for dealing with others.
  if (_userID == UserControl::userID()) return;
  if (IsOpen()) return OnClickEmpty();
  Open();
  // Comes after Open(), when the parts that need room are active.
  ShowWhole(*RectTrans());
}
bool GuildUserCell::IsOpen() const { return selectPopup->Active(); }
void GuildUserCell::Open() {
  const int mine = GuildControl::GetMyRank();
  const bool isMember = _userType == USER_TYPE::MEMBER;
  // Rank must be strictly lower: with mine at 1, a member of rank 0 can be acted on and another of
  // rank 1 can't. isDeputy may read an old record in a request's row, so it counts only together
  // with isBelow.
  const bool isBelow = isMember && _memberData.rank < mine, isDeputy = _memberData.rank == GuildControl::SUB_MASTER;
  const bool mayAccept = !isMember && GuildControl::MayAccept();
  bt_accept->SetActive(mayAccept);
  bt_reject->SetActive(mayAccept);
  bt_rank->SetActive(isBelow && !isDeputy);
  bt_rankDown->SetActive(isBelow && isDeputy);
  bt_trans->SetActive(isBelow);
  bt_ban->SetActive(isBelow);
  selectPopup->SetActive(true);
  openGO->SetActive(true);
  tf_words->text = WordsOfTheirs();
  // Asked with a width far beyond any row, the text says how wide it is unwrapped. That is scaled
  // by fit / px: 400 wanted at a px of 20 and a fit of 15 counts as 300.
  const float least = tf_intro->Wants({1e5f, 0}).x * tf_intro->fit / tf_intro->px;
  // The words are repeated below only if they are too wide for the row or OneLine has altered
  // them.
  const bool isWhole = least <= tf_intro->object->Get<Rect>()->Size().x && tf_words->text == tf_intro->text;
  tf_words->object->SetActive(!isWhole);
}
void GuildUserCell::OnClickEmpty() {
  for (auto& object : {selectPopup, openGO, tf_words->object}) object->SetActive(false);
}

void GuildUserCell::OnClickInfo() { ShowPlayer(_userID); }
void GuildUserCell::OnClickChat() { ChatControl::StartPrivateChat(_userID); }
void GuildUserCell::OnClickRank() { GuildControl::Rank(_userID, GuildControl::SUB_MASTER); }
// Goes straight to rank 0, not one step down.
void GuildUserCell::OnClickRankDown() { GuildControl::Rank(_userID, 0); }
void GuildUserCell::OnClickTrans() {  // a slip of the thumb would give the guild away
  // The ID is copied, since the row may hold somebody else by the time the question is answered.
  MUIManager::ShowConfirm(MLocaleManager::Get("GUILD_TRANS_CONFIRM"), [id = _userID] { GuildControl::Trans(id); }, {});
}
void GuildUserCell::OnClickBan() { AskToBan(_userID); }
void GuildUserCell::AskToBan(const std::string& userID) {
  MUIManager::ShowConfirm(MLocaleManager::Get("GUILD_BAN_CONFIRM"), [userID] { GuildControl::Ban(userID); }, {});
}
void GuildUserCell::OnClickAccept() { GuildControl::Accept(_userID); }
void GuildUserCell::OnClickReject() { GuildControl::Refuse(_userID); }

// ---------------------------------------------------------------- members

void GuildUserListUI::SetData() {
  cells.Clear();
  if (GuildControl::MyGuildData) RegistRefreshableData(GuildControl::MyGuildData);
  Refresh();
}
void GuildUserListUI::RefreshableDataHandler(RefreshableData<>&, const Events& events) {
  if (Tells(events, "member")) Refresh();
}
void GuildUserListUI::Refresh() {
  if (!GuildControl::MyGuildData) return;
  const auto& members = GuildControl::MyGuildData->member;
  // Sorts by rank, then by tp, highest first: (1, 50) comes before (0, 900), and that before (0,
  // 300). It has to be a multimap, as a map would drop one of two members with equal rank and
  // points.
  std::multimap<std::pair<int, int>, std::string, std::greater<>> byRank;
  for (auto& [id, member] : members) byRank.emplace(std::pair(member.rank, member.tp), id);
  List<std::string> ids;
  for (auto& [rank, id] : byRank) ids.push_back(id);
  cells.Fill(container, ids, [&](GuildUserCell& cell, const std::string& id) { cell.SetData(id, members.At(id)); });
}

void GuildUserListUI::OnClickIntro() {
  const Lease<GuildUserListUI> use(this);
  const auto write = [use](const std::string& text) {
    // The Lease lets the answer arrive after the list has gone.
    GuildControl::ChangeMemberIntro(text, {use, &GuildUserListUI::Refresh});
  };
  ConfirmTextPopup::Create(GuildControl::GetMyIntro(), 3, ConfigManager::Number("GUILD_NOTI_MAX"), write, {});
}
void GuildUserListUI::OnClickQuit() {
  const auto quit = [] { GuildControl::Quit([](JSONResponse&) { SubSceneControl::PopAllScene(true); }); };
  MUIManager::ShowConfirm(MLocaleManager::Get("GUILD_QUIT_CONFIRM"), quit, {});
}

// ---------------------------------------------------------------- who asks

void GuildRequestListUI::SetData() {
  cells.Clear();
  if (GuildControl::MyGuildData) RegistRefreshableData(GuildControl::MyGuildData);
  Refresh();
}
void GuildRequestListUI::RefreshableDataHandler(RefreshableData<>&, const Events& events) {
  if (Tells(events, "request")) Refresh();
}
void GuildRequestListUI::Refresh() {
  const auto& guild = GuildControl::MyGuildData;
  // Set before the test for a guild, so that having none shows the empty sign too.
  emptyGO->SetActive(!guild || guild->request.empty());
  if (!guild) return;
  cells.Fill(container, guild->request.Keys(),
             [&](GuildUserCell& cell, const std::string& id) { cell.SetData(id, guild->request.At(id)); });
}
