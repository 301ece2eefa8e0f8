/*
 * Shows friends, friend requests and found players in one popup, and rows that also serve guild
 * requests. The popup's type follows the selected tab: OnTab sets it, and Refresh picks the
 * matching IDs and fills the rows. A row gets its player by ID, and then follows changes, or
 * ready-made from a search. Both forms end in Begin, which keeps or resets the row's tools before
 * Refresh draws it. Clicks go on to FriendsControl, GuildControl, ChatControl or PlaceControl.
 */
#include "game/social/people/friend_list.h"

#include "game/data/config/people.h"
#include "game/data/records/social_data.h"
#include "game/social/chat/chat_control.h"
#include "game/social/guild/guild_control.h"
#include "game/ui/popups/info_popups.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/ui/widgets/tabs.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/scrolling.h"

// ---------------------------------------------------------------- one player

std::string FriendListItemUI::PresenceOf(const UserInfoData& user) {
  if (user.state == "ON") return MLocaleManager::Get("USER_STATE_ON");
  // A last time ahead of the server's clock counts as just now instead of giving a negative span.
  const int64_t away = std::max<int64_t>(TimeControl::ServerUTCTime() - user.last, 0);
  return Format(MLocaleManager::Get("USER_STATE_OFF"), MUtilTime::ToShortestTimeString(away));
}
Lease<FriendListItemUI> FriendListItemUI::Create(const Ref<Object>& container) {
  return MObjectPool::Spawn<FriendListItemUI>(TEMPLATE, container);
}

void FriendListItemUI::SetData(TYPE type, const std::string& userID) {
  Begin(type, userID, UserControl::GetUserInfoData(userID));
  // Rows by ID redraw when the player's data changes.
  if (_data) RegistRefreshableData(_data);
}
void FriendListItemUI::SetData(const std::string& userID, const Ptr<UserInfoData>& found) {
  // A search result is drawn as handed over and not registered for changes.
  Begin(FRIEND, userID, found);
}
void FriendListItemUI::Begin(TYPE type, const std::string& userID, const Ptr<UserInfoData>& data) {
  _type = type;
  _data = data;
  const FRIEND_STATE state = FriendsControl::GetState(userID);
  // Compared before the old values are overwritten. A refill with the same player in the same
  // state keeps the tools as the user left them, and keeps _isAsked as well.
  const bool isSame = _userID == userID && _state == state;
  _userID = userID;
  _state = state;
  if (!isSame) {
    // At first the tools are open where there is something to decide, and closed for a friend.
    toolsGO->SetActive(type == GUILD_REQUEST || state != FRIEND_STATE::FRIEND);
    _isAsked = false;
  }
  Refresh();
}

void FriendListItemUI::Refresh() {
  // Until the data has arrived, texts stay empty and the offline sign shows, without a last time.
  const bool isKnown = _data && !_data->name.empty(), isOn = isKnown && _data->state == "ON";
  tf_level->text = isKnown ? "Lv." + NumberText(_data->level) : "";
  tf_nick->text = isKnown ? _data->name : "";
  tf_guild->text = isKnown ? _data->guild : "";
  onlineGO->SetActive(isOn);
  offlineGO->SetActive(!isOn);
  tf_state->object->SetActive(isOn);
  tf_lastTime->object->SetActive(isKnown && !isOn);
  if (isKnown) (isOn ? tf_state : tf_lastTime)->text = PresenceOf(*_data);

  const bool isFriendRow = _type == FRIEND;
  // Asked anew, since the state may have changed since Begin stored it.
  const FRIEND_STATE state = FriendsControl::GetState(_userID);
  chatGO->SetActive(isFriendRow);
  followGO->SetActive(isFriendRow && state == FRIEND_STATE::FRIEND);
  // Guild requests have both buttons. In a friend row, REQUEST shows both too, NONE only the one
  // for adding, and FRIEND only the one for removing.
  removeGO->SetActive(!isFriendRow || state != FRIEND_STATE::NONE);
  // Once a request was sent the button for adding goes, so that it is not sent twice.
  addGO->SetActive(!isFriendRow || (state != FRIEND_STATE::FRIEND && !_isAsked));
}

void FriendListItemUI::OnClick() {
  toolsGO->SetActive(!toolsGO->Active());
  if (toolsGO->Active()) ShowWhole(*RectTrans());
}
void FriendListItemUI::OnClickProfile() { ShowPlayer(_userID); }
void FriendListItemUI::OnClickRemove() {
  // _userID may stand in any friend state here, so the guild request is settled before that state
  // is looked at.
  if (_type == GUILD_REQUEST) return GuildControl::Refuse(_userID);
  const FRIEND_STATE state = FriendsControl::GetState(_userID);
  // The state is read once for both tests, so refusing a request cannot run on into the question
  // about deleting. For NONE nothing happens.
  if (state == FRIEND_STATE::REQUEST) FriendsControl::Refuse(_userID);
  if (state == FRIEND_STATE::FRIEND) FriendsControl::AskToDelete(_userID);
}
void FriendListItemUI::OnClickAdd() {
  if (_type == GUILD_REQUEST) return GuildControl::Accept(_userID);
  // If the other side has already asked, adding means accepting, not sending a request of one's
  // own.
  if (FriendsControl::GetState(_userID) == FRIEND_STATE::REQUEST) return FriendsControl::Accept(_userID);
  FriendsControl::Request(_userID, {Lease<FriendListItemUI>(this), &FriendListItemUI::OnAsked});
}
void FriendListItemUI::OnAsked(JSONResponse&) {
  // Holds until Begin gives the row another player or finds another state.
  _isAsked = true;
  Refresh();
}
void FriendListItemUI::OnClickChat() {
  const std::string user = _userID;      // this row closes with its screen
  SubSceneControl::ShowBaseScene(true);  // the chat lies over the world: neither this list nor the menu may cover it
  ChatControl::StartPrivateChat(user);
}
void FriendListItemUI::OnClickFollow() { PlaceControl::Follow(_userID); }

// ---------------------------------------------------------------- the screen

void FriendListPopupUI::Created() {
  MUIItem::Created();
  tabUI->TabChange.Add({this, &FriendListPopupUI::OnTab});
  if_search->onSubmit.Add({this, &FriendListPopupUI::OnSubmit});
}

void FriendListPopupUI::SetData(TYPE shown, const Ptr<FriendsData>& friendsData) {
  type = shown;
  // Set before the tab is selected, because OnTab refreshes from it.
  _data = friendsData;
  _isSearching = false;
  // Results of an earlier use are dropped, so the search tab starts with a new search.
  _searchingDic.clear();
  cells.Clear();
  if_search->Set("");
  RegistRefreshableData(_data);
  tabUI->SetSelectedTab(std::string(NameOf(type)));
  Refresh();
}

void FriendListPopupUI::Deactivated() {
  if (type == REQUEST_FRIENDS)
    AlarmControl::ReadAlarm(FriendsControl::REQUEST_ALARM_PATH);  // those that came meanwhile
  MUIItem::Deactivated();
}

void FriendListPopupUI::SetMode(TYPE mode) {
  // type is not set here; it follows in OnTab from the name of the tab.
  if (type != mode) tabUI->SetSelectedTab(std::string(NameOf(mode)));
}
void FriendListPopupUI::OnTab(const std::string& tab) {
  // A tab name that is no TYPE falls back to the friends list.
  type = ValueNamed<TYPE>(tab).value_or(FRIENDS_LIST);
  // An empty name is searched only while there are no results, so coming back to the tab keeps
  // those already found.
  if (type == SEARCH_FRIENDS && _searchingDic.empty()) Search("");  // somebody to meet
  // The tab can change before SetData has handed over any data, and Refresh dereferences it.
  if (_data) Refresh();
}

void FriendListPopupUI::Refresh() {
  searchGO->SetActive(type == SEARCH_FRIENDS);
  tf_title->object->SetActive(type == FRIENDS_LIST);
  tf_searchTip->text = MLocaleManager::Get("SEARCH_FRIENDS_TIP");
  tf_search->text = MLocaleManager::Get("SEARCH");
  const auto& most = ConfigManager::FRIENDS_MAX_COUNT_LIST;
  // The limit is the first entry of the list: 12 friends and a first entry of 50 fill in 12 and
  // 50. An empty list gives 0.
  tf_title->text = Format(MLocaleManager::Get("MY_FRIENDS"), _data->friends.size(), most.empty() ? 0 : most.front());
  // Requests on screen count as seen; Deactivated clears the alarm once more for those that came
  // in while the tab was open.
  if (type == REQUEST_FRIENDS) AlarmControl::ReadAlarm(FriendsControl::REQUEST_ALARM_PATH);
  const bool isSearch = type == SEARCH_FRIENDS;
  const auto ids = isSearch               ? _searchingDic.Keys()
                   : type == FRIENDS_LIST ? _data->friends.Keys()
                                          : _data->request.Keys();
  // Found players bring their data along, so it is passed on; the other tabs have only IDs and let
  // the row fetch the rest.
  cells.Fill(friendsItemContainer, ids, [&](FriendListItemUI& cell, const std::string& id) {
    if (isSearch)
      cell.SetData(id, _searchingDic.At(id));
    else
      cell.SetData(id);
  });
  emptyGO->SetActive(ids.empty());
  meetGO->SetActive(type == FRIENDS_LIST);
  tf_empty->text = MLocaleManager::Get("FRIENDS_LIST_EMPTY");
}

void FriendListPopupUI::OnClickSearch() {
  // Spaces around the name are dropped, and a name of spaces alone gets the hint instead of a
  // search.
  const std::string name(Trim(if_search->Get()));
  if (name.empty())
    Toast("ENTER_THE_TEXT");
  else
    Search(name);
}
void FriendListPopupUI::OnClickMeet() { SetMode(SEARCH_FRIENDS); }
void FriendListPopupUI::Search(const std::string& name) {
  // One search at a time: a call made while another is under way is dropped, not queued. Both
  // OnFound and the failure callback must clear the flag, or no later search would start.
  if (std::exchange(_isSearching, true)) return;
  const Lease<FriendListPopupUI> use(this);
  UserControl::FindSimpleUserDataOnce(name, {use, &FriendListPopupUI::OnFound}, [use](const std::string&) {
    if (use) use->_isSearching = false;
  });
}
void FriendListPopupUI::OnFound(const Found& found) {
  _isSearching = false;
  _searchingDic = found;
  // The player should not meet himself among the results.
  _searchingDic.Remove(UserControl::userID());
  Refresh();
}
void FriendListPopupUI::OnClickClose() { SubSceneControl::Back(); }
