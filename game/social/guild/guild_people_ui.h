// Who is in my guild, and who would like to be. A touched row opens in place and shows what I may do.
#pragma once
#include "engine/ui/draw.h"
#include "game/data/records/social_data.h"
#include "game/social/guild/guild_control.h"
#include "lib/account/user_control.h"
#include "lib/ui/widgets/cells.h"

class GuildUserCell : public MUIItem {
 public:
  Ref<Text> tf_name, tf_rank, tf_intro, tf_weeklyPoints, tf_totalPoint, tf_state, tf_attend;
  Ref<Text> tf_level, tf_power;  // of who asks to join
  Ref<Text> tf_words;            // the introduction, where the row has no room for all of it
  Ref<Object> selectPopup, bt_chat, bt_rank, bt_rankDown, bt_trans, bt_ban, bt_accept, bt_reject;
  Ref<Object> openGO, mineGO, onlineGO, offlineGO, pointsGO, candidateGO;  // openGO: around an open row
  Ref<Image> rankIcon;
  Color onColor, offColor;  // of the state
  void SetData(const std::string& memberID, const GuildMemberData&);
  void SetData(const std::string& requestID, const GuildRequestData&);
  const std::string& UserID() const { return _userID; }
  bool IsOpen() const;
  void Open();  // says what I may do with them
  static void AskToBan(const std::string& userID);
  void Refresh(), OnClickCell(), OnClickInfo(), OnClickChat(), OnClickRank(), OnClickRankDown(), OnClickTrans();
  void OnClickBan(), OnClickAccept(), OnClickReject(), OnClickEmpty();
  void OnRecycle() override {
    MUIItem::OnRecycle();
    _userID.clear();
  }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  void RefreshLocale() override { Refresh(); }
  FIELDS(GuildUserCell, MUIItem, tf_name, tf_rank, tf_intro, tf_weeklyPoints, tf_totalPoint, tf_state, tf_attend,
         tf_words, selectPopup, bt_chat, bt_rank, bt_rankDown, bt_trans, bt_ban, bt_accept, bt_reject, openGO, mineGO,
         onlineGO, offlineGO, pointsGO, candidateGO, tf_level, tf_power, rankIcon, onColor, offColor)
  METHODS(GuildUserCell, OnClickCell, OnClickInfo, OnClickChat, OnClickRank, OnClickRankDown, OnClickTrans, OnClickBan,
          OnClickAccept, OnClickReject, OnClickEmpty)

 private:
  void SetUser(const std::string& userID, GuildControl::USER_TYPE);
  const std::string& WordsOfTheirs() const;  // whom they are, or why they ask
  GuildControl::USER_TYPE _userType = GuildControl::USER_TYPE::MEMBER;
  std::string _userID;
  GuildMemberData _memberData;
  GuildRequestData _requestData;
  Ptr<UserInfoData> _userInfoData;
};

class GuildUserListUI : public MUIItem {
 public:
  Ref<Object> container;
  void SetData(), Refresh(), OnClickIntro(), OnClickQuit();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  FIELDS(GuildUserListUI, MUIItem, container)
  METHODS(GuildUserListUI, OnClickIntro, OnClickQuit)

 private:
  Cells<GuildUserCell> cells;
};
class GuildRequestListUI : public MUIItem {
 public:
  Ref<Object> container, emptyGO;
  void SetData(), Refresh();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  FIELDS(GuildRequestListUI, MUIItem, container, emptyGO)

 private:
  Cells<GuildUserCell> cells;
};
