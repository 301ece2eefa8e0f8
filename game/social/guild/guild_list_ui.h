// Guilds by their strength: to join one, or to see where mine stands.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/social/guild/guild_control.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/buttons.h"

// The derived SetData methods call ShowGuild, which also stores the key that clicks use later; a
// row has to be filled before it can be clicked.
class GuildRow : public MUIItem {  // what both lists tell of a guild
 public:
  Ref<Object> guildContainer;
  Ref<Text> tf_name, tf_level, tf_master, tf_notes, tf_power, tf_memberCount;
  void OnClickInfo();
  FIELDS(GuildRow, MUIItem, guildContainer, tf_name, tf_level, tf_master, tf_notes, tf_power, tf_memberCount)
  METHODS(GuildRow, OnClickInfo)

 protected:
  void ShowGuild(const std::string& guildKey, const GuildData&);
  std::string _guildKey;
};

class GuildListCell : public GuildRow {
 public:
  // Put before a state it makes the key of the locale text; OnClickJoin cuts the same prefix off,
  // so both must use this constant.
  static constexpr const char* GUILD_JOIN_STATE_ = "GUILD_JOIN_STATE_";
  Ref<Text> tf_condition;
  Ref<MButton> bt_join;
  void SetData(const std::string& guildKey, const GuildData&), OnClickJoin();
  FIELDS(GuildListCell, GuildRow, tf_condition, bt_join)
  METHODS(GuildListCell, OnClickJoin)

 private:
  // The whole locale key, prefix included. It is settled in SetData and not worked out anew on a
  // click, so it is as recent as the last drawing.
  std::string _state;
};
class GuildRankCell : public GuildRow {
 public:
  Ref<Text> tf_rank;
  Ref<Object> mineGO;
  void SetData(const std::string& guildKey, const GuildData&, int rank);
  FIELDS(GuildRankCell, GuildRow, tf_rank, mineGO)
};

class GuildListUI : public MUIItem {
 public:
  enum class TYPE { JOIN, RANK };
  Ref<Object> joinLabelGO, rankLabelGO, guildContainer, emptyGO;
  Ref<TextField> if_search;
  void Created() override;
  void SetData(const std::string& tab), SetData(TYPE), OnReturnSearch();
  // Runs when my own guild record changes, such as the pending request, which alters the state of
  // the join cells.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Draw(); }
  // The texts are written by code, so the rows must be filled again to appear in the new language.
  void RefreshLocale() override { Draw(); }
  FIELDS(GuildListUI, MUIItem, joinLabelGO, rankLabelGO, guildContainer, emptyGO, if_search)
  METHODS(GuildListUI, OnReturnSearch)

 private:
  void Found(const GuildControl::Guilds&), Draw(), AddAsked();
  Lease<GuildListCell> AddJoinCell(const std::string& key, const GuildData&);
  TYPE _type = TYPE::JOIN;
  // True from the start of a request until its result or failure; meanwhile new searches and the
  // empty notice are held back.
  bool _isSearching = false;
  GuildControl::Guilds _searchingDic;  // the last result
  int _drawing = 0;                    // which one it is: late answers belong to an earlier one
};

class GuildJoinMessage : public MUIItem {
 public:
  Ref<TextField> if_message;
  static void Create(Callback<const std::string&> onClickOK);
  void SetData(Callback<const std::string&> onClickOK), OnClickOK();
  FIELDS(GuildJoinMessage, MUIItem, if_message)
  METHODS(GuildJoinMessage, OnClickOK)

 private:
  // OnClickOK moves it out before calling it, which leaves this empty until the next SetData.
  Callback<const std::string&> _onClickOK;
};
