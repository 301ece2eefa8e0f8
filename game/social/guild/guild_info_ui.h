// A guild at a glance: mine in tabs, any other in a popup; and its flag drawn from five letters.
#pragma once
#include "engine/ui/draw.h"
#include "game/data/records/social_data.h"
#include "lib/account/user_control.h"
#include "lib/ui/mui_item.h"

class TabUI;

class GuildFlagUI : public MUIItem {  // colour, pattern, two letters of the symbol, its colour
 public:
  // "FLAG_" also begins the pattern and symbol prefixes, so a test for it alone would match
  // "FLAG_BG_A" as well; look for the longer prefixes first.
  static constexpr const char *FLAG_COLOR_PREFIX = "FLAG_", *FLAG_PATTERN_PREFIX = "FLAG_BG_",
                              *SYMBOL_PREFIX = "FLAG_ICON_", *SYMBOL_COLOR_PREFIX = "SYMBOL_";
  Ref<Image> flag, pattern, symbol;
  void SetData(const Ptr<GuildData>&), SetData(const std::string& flagStr), SetData(), Refresh();
  // Joins the parts in a fixed order: "A", "B", "CD" and "E" give "ABCDE". It reads the four parts
  // and not _flagString, so a string set whole must be split into them before it can be read back;
  // a part still empty makes the result shorter.
  std::string GetFlagString() const { return _flagColorNum + _patternNum + _symbolNum + _symbolColorNum; }
  void SetFlagColor(const std::string&), SetFlagPattern(const std::string&), SetFlagSymbol(const std::string&),
      SetFlagSymbolColor(const std::string&);
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  FIELDS(GuildFlagUI, MUIItem, flag, pattern, symbol)

 private:
  Ptr<GuildData> _guildData;
  std::string _flagString, _flagColorNum, _patternNum, _symbolNum, _symbolColorNum;
};

class GuildMemberListItemUI : public MUIItem {
 public:
  Ref<Text> tf_level, tf_name, tf_point, tf_state;
  Ref<Object> stateGO, rank5, rank4, selectPopup, bt_info, bt_chat, bt_rank, bt_ban;
  void SetData(const std::string& memberID, const GuildMemberData&), Refresh();
  void OnCLickItem(), OnClickInfo(), OnClickChat(), OnClickRank(), OnClickBan(), OnClickEmpty();
  // Forgets the member when the row goes back for reuse, so its next user doesn't start with the
  // old id. _memberData and _userInfoData keep their last values until they are overwritten.
  void OnRecycle() override {
    MUIItem::OnRecycle();
    _memberID.clear();
  }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(GuildMemberListItemUI, MUIItem, tf_level, tf_name, tf_point, tf_state, stateGO, rank5, rank4, selectPopup,
         bt_info, bt_chat, bt_rank, bt_ban)
  METHODS(GuildMemberListItemUI, OnCLickItem, OnClickInfo, OnClickChat, OnClickRank, OnClickBan, OnClickEmpty)

 private:
  std::string _memberID;
  // Held by value: later changes to the guild's own record don't show here until it is assigned
  // again.
  GuildMemberData _memberData;
  Ptr<UserInfoData> _userInfoData;
};

class GuildInfoUI : public MUIItem {
 public:
  enum class STATE { GUILD_INFO, GUILD_MEMBER, GUILD_SETTING } state = STATE::GUILD_INFO;
  enum class MEMBER_TYPE { MEMBER, REQUEST };
  Ref<TabUI> tabUI;
  Ref<Object> infoGO, memberGO, settingGO, bt_change, memberContainer, bt_memberList, bt_requestList, settingContainer,
      bt_settingClose;
  Ref<GuildFlagUI> guildFlagUI;
  Ref<Text> tf_guildName, tf_guildLevel, tf_guildMemberCount, tf_guildRank, tf_msg;
  void Created() override;
  void SetData(), Refresh(), OnClickMember(), OnClickMemberRequest(), OnClickSettingClose();
  static void OnClickMoveToGuild();      // into its place
  static void OnClickChangeGuildInfo();  // its flag and words
  // Redraws whatever the event was, so Refresh must stand being called at any time and repeatedly.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  // Repeats the names of STATE; a state added to the enum has to be added here as well.
  NAMES(STATE, GUILD_INFO, GUILD_MEMBER, GUILD_SETTING)
  FIELDS(GuildInfoUI, MUIItem, tabUI, infoGO, memberGO, settingGO, bt_change, memberContainer, bt_memberList,
         bt_requestList, settingContainer, bt_settingClose, guildFlagUI, tf_guildName, tf_guildLevel,
         tf_guildMemberCount, tf_guildRank, tf_msg)
  METHODS(GuildInfoUI, OnClickMember, OnClickMemberRequest, OnClickSettingClose, OnClickMoveToGuild,
          OnClickChangeGuildInfo)

 private:
  void ShowInfo(const GuildData&), ShowPeople(const GuildData&);
  // A Lease and not a Ref: test it before use, as the item may be gone by then.
  Lease<MUIItem> _settingUIItem;
  MEMBER_TYPE _memberType = MEMBER_TYPE::MEMBER;
};

// ShowPopup alone leaves it without a guild: whoever opens it must call SetData with a key next,
// as GuildRow::OnClickInfo does.
class GuildInfoPopup : public MUIItem {
 public:
  Ref<Text> tf_guildName, tf_guildLevel, tf_guildMemberCount, tf_guildRank, tf_msg;
  Ref<Object> flagContainer, memberContainer;
  void SetData(const std::string& guildKey), Refresh();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(GuildInfoPopup, MUIItem, tf_guildName, tf_guildLevel, tf_guildMemberCount, tf_guildRank, tf_msg, flagContainer,
         memberContainer)

 private:
  // Takes the pointer as GuildControl::GetGuildData hands it to its callbacks, which elsewhere
  // test it for null before using it.
  void Arrived(const Ptr<GuildData>&);
  std::string _guildKey;
  Ptr<GuildData> _guildData;
};
