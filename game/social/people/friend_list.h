// The player's friends, who would like to be one, and a search for others.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/game.h"
#include "game/social/people/friends_control.h"
#include "lib/account/user_control.h"
#include "lib/ui/widgets/cells.h"

class TabUI;

// Two paths fill a row: by an ID alone, or by an ID with a record already at hand. Later changes
// of data or language end in the same Refresh.
class FriendListItemUI : public MUIItem {  // one player. A touch opens what can be done about a friend
 public:
  static constexpr const char* TEMPLATE = "Prefab/Common/FriendListItemUI";
  enum TYPE : int { FRIEND, GUILD_REQUEST };
  Ref<Text> tf_level, tf_nick, tf_guild, tf_state, tf_lastTime;
  Ref<Object> onlineGO, offlineGO, toolsGO, removeGO, addGO, chatGO, followGO;
  // Static and fed by the record alone, so the text can be had without a row.
  static std::string PresenceOf(const UserInfoData&);  // "here now", "3h ago"
  static Lease<FriendListItemUI> Create(const Ref<Object>& container);

  // Short form for someone who is a friend already. A guild request has to name its type, or the
  // row is treated as FRIEND.
  void SetData(const std::string& userID) { SetData(FRIEND, userID); }
  void SetData(TYPE, const std::string& userID);                      // follows the player's record
  void SetData(const std::string& userID, const Ptr<UserInfoData>&);  // as it was found
  // Refers to the row's own string, which OnRecycle empties. Copy it before doing anything that
  // may recycle the row.
  const std::string& UserID() const { return _userID; }
  void OnClick(), OnClickProfile(), OnClickRemove(), OnClickAdd(), OnClickChat(), OnClickFollow();
  // The events are ignored and the whole row is drawn again, so Refresh has to bear being run
  // repeatedly on a filled row.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  void RefreshLocale() override { Refresh(); }
  // Of the row's own state just the ID is emptied; _type, _state, _isAsked and _data keep their
  // values, so whoever fills the row again has to set them.
  void OnRecycle() override {
    MUIItem::OnRecycle();
    _userID.clear();
  }
  FIELDS(FriendListItemUI, MUIItem, tf_level, tf_nick, tf_guild, tf_state, tf_lastTime, onlineGO, offlineGO, toolsGO,
         removeGO, addGO, chatGO, followGO)
  METHODS(FriendListItemUI, OnClick, OnClickProfile, OnClickRemove, OnClickAdd, OnClickChat, OnClickFollow)

 private:
  void Begin(TYPE, const std::string& userID, const Ptr<UserInfoData>&), Refresh();
  void OnAsked(JSONResponse&);
  TYPE _type = FRIEND;
  FRIEND_STATE _state{};
  bool _isAsked = false;  // to be a friend, just now
  std::string _userID;
  Ptr<UserInfoData> _data;
};

class FriendListPopupUI : public MUIItem {
 public:
  enum TYPE : int { FRIENDS_LIST, REQUEST_FRIENDS, SEARCH_FRIENDS };
  TYPE type = FRIENDS_LIST;
  Ref<Text> tf_title, tf_searchTip, tf_search, tf_empty;
  Ref<Object> searchGO, friendsItemContainer, emptyGO, meetGO;
  Ref<TextField> if_search;
  Ref<TabUI> tabUI;
  void SetData(TYPE, const Ptr<FriendsData>&);
  void SetMode(TYPE), OnClickSearch(), OnClickMeet(), OnClickClose();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  void RefreshLocale() override { Refresh(); }
  void Created() override, Deactivated() override;
  // The names are listed by hand, so a mode added to TYPE has to be added here too.
  NAMES(TYPE, FRIENDS_LIST, REQUEST_FRIENDS, SEARCH_FRIENDS)
  FIELDS(FriendListPopupUI, MUIItem, tf_title, tf_searchTip, tf_search, tf_empty, searchGO, friendsItemContainer,
         emptyGO, meetGO, if_search, tabUI)
  METHODS(FriendListPopupUI, OnClickSearch, OnClickMeet, OnClickClose)

 private:
  using Found = Dict<std::string, Ptr<UserInfoData>>;
  void OnTab(const std::string&);
  // The submitted text is dropped: submitting the field and pressing the button take the same
  // path.
  void OnSubmit(const std::string&) { OnClickSearch(); }
  void Refresh(), Search(const std::string& name), OnFound(const Found&);
  Ptr<FriendsData> _data;
  bool _isSearching = false;
  // Keyed, so one key can't bring the same player in twice.
  Found _searchingDic;
  Cells<FriendListItemUI> cells;
};
