// The guilds' war: its battles with who bids for them, what it is about, and how it ended.
#pragma once
#include "engine/ui/draw.h"
#include "game/ui/notices/notice_popup.h"
#include "game/ui/scenes/page_host.h"

namespace M {
// The name alone is enough here, since this header only takes an answer by reference; a source
// file that reads one has to include the full class.
class JSONResponse;
}
// These records appear below only behind pointers and references, so the header gets by with their
// names and does not pull in their files.
struct GuildBattleBidData;
struct GuildBattleInfoData;
struct GuildData;

// The class passes itself to its base as the template argument, so the base can use MODE and
// Pages() of this type without virtual calls.
struct GuildWarUI : PageHost<GuildWarUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::GUILD_WAR;
  static std::span<const Page> Pages();
  FIELDS(GuildWarUI, PageHost)
  METHODS(GuildWarUI, SetUI)
};

struct GuildWarMainUI : MUIItem {
  Ref<Text> tf_bidState;
  Ref<Object> battles;
  void Created() override, Activated() override, Deactivated() override;
  void Refresh(), OnClickGuildWarNotice();
  FIELDS(GuildWarMainUI, MUIItem, tf_bidState, battles)
  METHODS(GuildWarMainUI, OnClickGuildWarNotice)
};

struct GuildWarJoinCell : MUIItem {  // who bids, in the list or as one of the two who would meet
  Ref<Object> flagTrans;
  Ref<Text> tf_name, tf_power;
  void SetData(const std::string& guildKey, int power);
  FIELDS(GuildWarJoinCell, MUIItem, flagTrans, tf_name, tf_power)

 private:
  // The cell's own string: SetData receives the key by reference, and the caller's string need not
  // live as long as the cell.
  std::string _guildKey;
};
struct GuildWarVSCell : MUIItem {
  FIELDS(GuildWarVSCell, MUIItem)
};

class GuildWarCell : public MUIItem {
 public:
  enum class GuildWarTimeState { BeforePeriod, WithinPeriod, AfterPeriod };
  std::string bidKey;  // of the battle
  Ref<Object> rewardContainer, joinRewards, container, go_guildList, go_regist, go_cancel, go_war, emptyGO, winnerGO,
      winnerFlag, lastGO, lastFlag, strangerGO, untilGO;
  Ref<Text> tf_name, tf_cost, tf_time, tf_winner, tf_about, tf_last, tf_nobody;
  Ref<GuildWarJoinCell> mine, rival;  // how we would stand; at last the two who meet
  void Activated() override, Deactivated() override;
  // The SetData without an argument has only the fields to go by, so the one that is told the
  // battle has to come first.
  void SetData(const std::string& battle), SetData(), Refresh(), OnClickBid(), OnClickWar(), OnClickDescription();
  FIELDS(GuildWarCell, MUIItem, bidKey, rewardContainer, joinRewards, container, go_guildList, go_regist, go_cancel,
         go_war, emptyGO, winnerGO, winnerFlag, lastGO, lastFlag, strangerGO, untilGO, tf_name, tf_cost, tf_time,
         tf_winner, tf_about, tf_last, tf_nobody, mine, rival)
  METHODS(GuildWarCell, OnClickBid, OnClickWar, OnClickDescription)

 private:
  using Bidders = std::multimap<int, std::string, std::greater<>>;  // the strongest first
  // Bidders is a multimap because two guilds may be equally strong: with 300, 200 and 200 all
  // three stay, equals in the order they were added, while a plain map would lose the second 200.
  void Read(), Tick(), ShowWinner(), ShowWinnerIs(const Ptr<GuildData>&), ShowBidders(const Bidders&);
  void ShowSides(const Bidders&), ShowLast(const Ptr<GuildData>&);
  bool IsDecided() const, AreWeIn(const Bidders&) const;
  void Changed(JSONResponse&);
  Task<> GetDataAsync(Cancel), ReadLastWinner(Cancel);
  // A bare pointer that owns nothing, unlike the Ptr below: the record has to stay alive elsewhere
  // for as long as the cell uses it. Null means that no battle has been looked up.
  const GuildBattleInfoData* _battleInfoData = nullptr;
  Ptr<GuildBattleBidData> _bidData;  // none: not there yet
  // Kept as a field so that a reading begun in one method can be ended from another.
  Cancel _reading;
  bool isRegisted = false, _isWithinBidPeriod = false;
  GuildWarTimeState _timeState = GuildWarTimeState::BeforePeriod;
};

struct GuildWarNoticePopup : NoticePopup {  // what the war is about
  // Both are static constants because the constructor hands them to the base, which is built
  // before any member of this object exists.
  static constexpr const char *NOTICE = "GUILD_WAR_NOTICE_", *NOTICE_DESCRIPTION = "GUILD_WAR_NOTICE_D_";
  GuildWarNoticePopup() : NoticePopup(NOTICE, NOTICE_DESCRIPTION) {}
  FIELDS(GuildWarNoticePopup, NoticePopup)
};

class GuildWarRewardUI : public MUIItem {  // how it ended
 public:
  using Points = Dict<std::string, int>;  // by guild
  Ref<Text> tf_winGuildName, tf_winGuildPoint, tf_loseGuildName, tf_loseGuildPoint;
  Ref<Object> winGuildFlag, loseGuildFlag, rankRewardGO, rankRewardContainer, joinRewardGO, joinRewardContainer;
  void SetData(const std::string& mapKey, const std::string& winGuildKey, const std::string& loseGuildKey,
               const Points&);
  void OnClickOK();
  // The back key takes the same way out as the button, so whatever OnClickOK does on leaving is
  // done in both cases.
  void OnBack() override { OnClickOK(); }
  FIELDS(GuildWarRewardUI, MUIItem, tf_winGuildName, tf_winGuildPoint, tf_loseGuildName, tf_loseGuildPoint,
         winGuildFlag, loseGuildFlag, rankRewardGO, rankRewardContainer, joinRewardGO, joinRewardContainer)
  METHODS(GuildWarRewardUI, OnClickOK)

 private:
  // False until a result has been set.
  bool _isWin = false;
};
