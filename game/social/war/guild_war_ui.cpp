/*
 * Shows the guild war's battles, from bidding to the result. GuildWarMainUI makes a GuildWarCell
 * for each configured battle. A cell's Tick works out the phase every second and calls Refresh and
 * Read when something has changed; Read fetches the bids, and Refresh redraws from _bidData,
 * _timeState and _isWithinBidPeriod, which therefore have to be set before it. Answers to bids
 * lead back to Read, so the buttons follow the server's list. GuildWarRewardUI stands apart and
 * shows one finished battle from the values it is given.
 */
#include "game/social/war/guild_war_ui.h"

#include <ranges>

#include "game/data/config/people.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/reward/reward_item_ui.h"
#include "game/social/guild/guild_control.h"
#include "game/social/war/bid_control.h"
#include "game/ui/popups/confirm_popups.h"
#include "game/ui/popups/info_popups.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/widgets/cells.h"

namespace {

constexpr int64_t secondsToAsk = 5;  // whether a statue has fallen

int64_t Left(int64_t time) { return time - TimeControl::ServerUTCTime(); }

void AddRewards(const Dict<std::string, int>& rewards, const Ref<Object>& container) {
  for (auto& [item, count] : rewards)
    if (auto cell = MUIManager::Spawn<RewardItemUI>(container)) cell->SetData(item, count);
}

}

std::span<const GuildWarUI::Page> GuildWarUI::Pages() {
  static constexpr Page all[] = {{"GUILD_WAR_MAIN", &Open<GuildWarMainUI>}};
  return all;
}

// ---------------------------------------------------------------- when to bid

void GuildWarMainUI::Created() {
  MUIItem::Created();
  List<std::string> keys;
  for (auto& [key, battle] : ConfigManager::GUILD_BATTLE) keys.push_back(key);
  FillList<GuildWarCell>(battles, keys);
}
void GuildWarMainUI::Activated() {
  MUIItem::Activated();
  TimeControl::AddSecondChangeAction(this, {this, &GuildWarMainUI::Refresh});
  // The first tick may be up to a second away, so the text is set now.
  Refresh();
}
void GuildWarMainUI::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}
void GuildWarMainUI::Refresh() {
  const auto& period = ConfigManager::GUILD_BATTLE_BID_PERIOD;
  const bool isOpen = period.IsWithinPeriod();
  // Counts down to the end while bidding is open, otherwise to the next start.
  const int64_t left = Left(isOpen ? period.GetEndTime() : period.GetStartTime());
  tf_bidState->text = Format(MLocaleManager::Get(isOpen ? "GUILD_WAR_BIDING" : "GUILD_WAR_BIDING_READY"),
                             MUtilTime::ToTimeString(left));
}
void GuildWarMainUI::OnClickGuildWarNotice() {
  if (auto popup = MUIManager::ShowPopup<GuildWarNoticePopup>()) popup->SetData();
}

void GuildWarJoinCell::SetData(const std::string& guildKey, int power) {
  _guildKey = guildKey;
  tf_name->text = "";
  tf_power->text = NumberText(power, "N0");
  MUtilTransform::RecycleAllChildTransform(flagTrans);
  GuildControl::GetNameAndFlagWithCache(
      guildKey, [use = Lease<GuildWarJoinCell>(this), guildKey](const std::string& name, const std::string& flag) {
        // The cell may show another guild by the time the answer comes; then the answer is
        // dropped.
        if (use && use->_guildKey == guildKey) {
          use->tf_name->text = name;
          GuildControl::SetFlagUI(use->flagTrans, flag);
        }
      });
}

// ---------------------------------------------------------------- one battle

void GuildWarCell::Activated() {
  MUIItem::Activated();
  TimeControl::AddSecondChangeAction(this, {this, &GuildWarCell::Tick});
  // Without a key yet this returns at once, and the call of SetData with a battle does the work
  // instead.
  SetData();
}
void GuildWarCell::Deactivated() {
  // Ends the running reads, so that none of them redraws a cell that is no longer active.
  _reading();
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}

void GuildWarCell::SetData(const std::string& battle) {
  bidKey = battle;
  SetData();
}
// Starts the cell afresh, for a new battle as well as for a new week. With _bidData null, Refresh
// does nothing, so the buttons and the lists stay hidden until Read has brought the bids.
void GuildWarCell::SetData() {
  if (bidKey.empty()) return;
  isRegisted = false;
  _bidData = nullptr;
  for (auto& part : {go_war, go_regist, go_cancel, go_guildList, emptyGO, winnerGO}) part->SetActive(false);
  _isWithinBidPeriod = ConfigManager::GUILD_BATTLE_BID_PERIOD.IsWithinPeriod();
  _battleInfoData = ConfigManager::GUILD_BATTLE.Find(bidKey);
  for (auto& container : {rewardContainer, joinRewards}) MUtilTransform::RecycleAllChildTransform(container);
  tf_name->text = MLocaleManager::Get(bidKey);
  tf_about->text = MLocaleManager::Get(bidKey + "_DESC");
  lastGO->SetActive(false);
  ShowSides({});
  if (_battleInfoData) {
    AddRewards(_battleInfoData->win, rewardContainer);
    AddRewards(_battleInfoData->join, joinRewards);
    tf_cost->text = NumberText(_battleInfoData->cost);
  }
  // Tick comes before Read because it sets _timeState, by which Refresh decides what to show once
  // the bids are there.
  Tick();
  Read();
}
void GuildWarCell::Read() {
  // Ends the read before it, so a slow older answer cannot replace a newer one. Last week's winner
  // is asked for until it is on show, then no more until SetData hides it.
  _reading();
  GetDataAsync(_reading = {});
  if (!lastGO->Active()) ReadLastWinner(_reading);
}
Task<> GuildWarCell::ReadLastWinner(Cancel) {
  try {
    const std::string winner = co_await BidControl::LastWinner(bidKey);
    if (!winner.empty()) GuildControl::GetGuildData(winner, {Lease<GuildWarCell>(this), &GuildWarCell::ShowLast});
  } catch (const std::exception&) { LogCaught("GuildWarCell.ReadLastWinner"); }
}
void GuildWarCell::ShowLast(const Ptr<GuildData>& guild) {
  lastGO->SetActive(bool(guild));
  if (guild) {
    GuildControl::SetFlagUI(lastFlag, guild->flag);
    tf_last->text = guild->name;
  }
}
Task<> GuildWarCell::GetDataAsync(Cancel) {
  try {
    // If this throws, the bids read before stay, and so does what is on screen.
    _bidData = co_await BidControl::GetBidDataAsync(bidKey);
  } catch (const std::exception&) { co_return LogCaught("GuildWarCell.GetDataAsync"); }
  Refresh();
}

// A statue may fall long before the battle's time is over.
bool GuildWarCell::IsDecided() const { return _bidData && !_bidData->win.empty(); }

void GuildWarCell::Tick() {
  if (!_battleInfoData) return;
  const bool isOfLastWeek = _bidData && _bidData->weeklyID != BidControl::WeekOf(TimeControl::ServerUTCTime());
  // SetData clears _bidData before it calls Tick again, so this branch is not taken a second time
  // and the two do not call each other endlessly.
  if (isOfLastWeek) return SetData();
  using enum GuildWarTimeState;
  const auto& time = _battleInfoData->time;
  const int64_t untilStart = Left(time.GetStartTime());
  const auto state = untilStart > 0 ? BeforePeriod : Left(time.GetEndTime()) > 0 ? WithinPeriod : AfterPeriod;
  untilGO->SetActive(state == BeforePeriod);
  // A known winner ends the battle here too: with ten minutes left and win filled in, the text is
  // already BATTLE_ENDED.
  tf_time->text = state == BeforePeriod
                      ? MUtilTime::ToTimeString(untilStart) + " " + MLocaleManager::Get("LEFT")
                      : MLocaleManager::Get(state == WithinPeriod && !IsDecided() ? "NOW_BATTLE" : "BATTLE_ENDED");
  const bool isBidding = ConfigManager::GUILD_BATTLE_BID_PERIOD.IsWithinPeriod();
  const bool wasBidding = std::exchange(_isWithinBidPeriod, isBidding);
  const bool hasMoved = _bidData && strangerGO->Active() != GuildControl::MyGuildID().empty();  // let in, or expelled
  // The exchange has to stay first: behind another condition of the || it could be skipped, and
  // _timeState would keep the old phase.
  if (std::exchange(_timeState, state) != state || wasBidding != isBidding || hasMoved) {
    Refresh();
    return Read();
  }
  const bool isFought = state == WithinPeriod && !IsDecided();
  // Whole server seconds are counted: at second 100 the remainder is 0 and the cell reads, at 101
  // to 104 it does not.
  if (isFought && TimeControl::ServerUTCTime() / TimeControl::SEC_TIMESTAMP % secondsToAsk == 0) Read();
}

void GuildWarCell::Refresh() {
  if (!_bidData || !_battleInfoData) return;
  const std::string start = BidControl::WeekOf(_battleInfoData->time.GetStartTime()),
                    end = BidControl::WeekOf(_battleInfoData->time.GetEndTime()), mine = GuildControl::MyGuildID();
  // A battle that starts and ends in one week, but not in the present one, is over for this week,
  // even if no winner is known. One that runs across two weeks counts as done only through its
  // winner.
  const bool isWarDoneThisWeek =
      IsDecided() || (start == end && start != BidControl::WeekOf(TimeControl::ServerUTCTime()));
  isRegisted = !mine.empty() && _bidData->list.Has(mine);
  MUtilTransform::RecycleAllChildTransform(container);
  emptyGO->SetActive(false);
  winnerGO->SetActive(false);
  Bidders bidders;
  // Power becomes the key here, since AreWeIn, ShowSides and ShowBidders take the first entries
  // for the strongest.
  for (auto& [guild, power] : _bidData->list) bidders.emplace(power, guild);
  ShowSides(bidders);
  if (isWarDoneThisWeek) {
    for (auto& part : {go_war, go_regist, go_cancel, go_guildList}) part->SetActive(false);
    return ShowWinner();
  }
  go_war->SetActive(_timeState == GuildWarTimeState::WithinPeriod && AreWeIn(bidders));
  // Bidding and cancelling exclude each other through isRegisted, and both vanish when the period
  // ends.
  go_regist->SetActive(_isWithinBidPeriod && !isRegisted);
  go_cancel->SetActive(_isWithinBidPeriod && isRegisted);
  go_guildList->SetActive(!bidders.empty());
  ShowBidders(bidders);
}
bool GuildWarCell::AreWeIn(const Bidders& bidders) const {  // one of the two who meet
  // With a single bidder this yields one entry, so a guild without an opponent still counts as in.
  const auto opponents = bidders | std::views::values | std::views::take(2);
  return isRegisted && std::ranges::count(opponents, GuildControl::MyGuildID()) > 0;
}
// We, and the strongest of the others. Once nobody bids any more, the two who meet.
void GuildWarCell::ShowSides(const Bidders& bidders) {
  const auto& ours = GuildControl::MyGuildData;
  const std::string& us = GuildControl::MyGuildID();
  // Take A with 900, B with 700 and us with 500. During bidding we stand against A; afterwards A
  // stands against B, as we are not among the two. Had we 800, we would stand against A in both
  // cases.
  const bool isOfOthers = !us.empty() && !_isWithinBidPeriod && !bidders.empty() && !AreWeIn(bidders);
  const std::string& first = isOfOthers ? bidders.begin()->second : us;
  const auto strongest = std::ranges::find_if(bidders, [&](auto& bidder) { return bidder.second != first; });
  mine->object->SetActive(isOfOthers || (!us.empty() && ours));
  rival->object->SetActive(strongest != bidders.end());
  strangerGO->SetActive(us.empty());
  // _bidData is tested first because SetData calls this without bids, when _battleInfoData may be
  // null as well.
  const bool isToCome =  // and whoever likes can still bid for it
      _bidData && ConfigManager::GUILD_BATTLE_BID_PERIOD.GetStartTime() < _battleInfoData->time.GetStartTime();
  tf_nobody->object->SetActive(isToCome && !isOfOthers && !rival->object->Active());
  tf_nobody->text = MLocaleManager::Get(_isWithinBidPeriod ? "GUILD_WAR_NO_RIVAL" : "GUILD_WAR_BEST");
  // Our own side is active only if MyGuildData is there, so ours can be read here; the other way
  // in takes the power from the bidders. In the same way strongest is read only when it is not the
  // end.
  if (mine->object->Active()) mine->SetData(first, isOfOthers ? bidders.begin()->first : ours->power);
  if (rival->object->Active()) rival->SetData(strongest->second, strongest->first);
}
void GuildWarCell::ShowBidders(const Bidders& bidders) {  // once nobody bids any more, the two who meet
  int shown = 0;
  for (auto& [power, guild] : bidders) {
    // With bids of 900, 700 and 500 the closed list shows 900, the VS cell and 700. A single
    // bidder gets no VS cell, as that is added just before the second.
    if (!_isWithinBidPeriod && shown == 2) break;
    if (!_isWithinBidPeriod && shown == 1) MUIManager::Spawn<GuildWarVSCell>(container);
    if (auto cell = MUIManager::Spawn<GuildWarJoinCell>(container)) cell->SetData(guild, power);
    ++shown;
  }
}
void GuildWarCell::ShowWinner() {
  // The time can be over without a winner; then the empty sign stands in its place.
  if (_bidData->win.empty()) return emptyGO->SetActive(true);
  GuildControl::GetGuildData(_bidData->win, {Lease<GuildWarCell>(this), &GuildWarCell::ShowWinnerIs});
}
void GuildWarCell::ShowWinnerIs(const Ptr<GuildData>& guild) {
  // A winner whose guild cannot be had is shown like no winner at all.
  emptyGO->SetActive(!guild);
  winnerGO->SetActive(bool(guild));
  if (guild) {
    GuildControl::SetFlagUI(winnerFlag, guild->flag);
    tf_winner->text = guild->name;
  }
}

void GuildWarCell::Changed(JSONResponse&) { Read(); }  // refused, too: another member was quicker
void GuildWarCell::OnClickBid() {
  const BidControl::Reply changed{Lease<GuildWarCell>(this), &GuildWarCell::Changed};
  if (GuildControl::MyGuildID().empty()) return Toast("NEED_GUILD_JOIN");
  // Withdrawing needs no confirmation and comes before the check for other bids, so a guild's own
  // bid can be taken back whatever else it has bid for.
  if (isRegisted) return BidControl::Cancel(bidKey, changed);
  if (BidControl::HasUserBidOnOtherGuildWar(bidKey)) return Toast("ALREADY_BID_REGISTED");
  ConfirmUsePopup::Create(MLocaleManager::Get("GUILD_WAR_BIDING_CONFIRM"), BidControl::COIN, _battleInfoData->cost,
                          [key = bidKey, changed] { BidControl::Regist(key, changed); }, {});
}
void GuildWarCell::OnClickWar() { PlaceControl::Move(PLACE_TYPE::GUILD_WAR, bidKey, 0, true); }
void GuildWarCell::OnClickDescription() {
  if (auto popup = MUIManager::ShowPopup<DesPopup>())
    popup->InitData(MLocaleManager::Get(bidKey + "_DESC"), MLocaleManager::Get("OK"), {});
}

// ---------------------------------------------------------------- how it ended

void GuildWarRewardUI::SetData(const std::string& mapKey, const std::string& winGuildKey,
                               const std::string& loseGuildKey, const Points& points) {
  struct Side {
    Ref<Text>&name, &point;
    Ref<Object>& flag;
  };
  const auto show = [&](const Side& side, const std::string& guild) {
    const int* reached = points.Find(guild);
    side.name->text = "";
    side.point->text = guild.empty() ? "" : NumberText(reached ? *reached : 0, "N0");
    MUtilTransform::RecycleAllChildTransform(side.flag);
    GuildControl::GetNameAndFlagWithCache(
        guild, [use = Lease<GuildWarRewardUI>(this), text = side.name, container = side.flag](auto& name, auto& flag) {
          if (use) {
            text->text = name;
            GuildControl::SetFlagUI(container, flag);
          }
        });
  };
  // Without the test for empty, a player with no guild would win a battle that nobody won, as both
  // keys would be empty.
  _isWin = !winGuildKey.empty() && winGuildKey == GuildControl::MyGuildID();
  show({tf_winGuildName, tf_winGuildPoint, winGuildFlag}, winGuildKey);
  const std::string& mine = GuildControl::MyGuildID();  // none: I was expelled meanwhile
  // A guild that did not win sees itself on this side, whatever loseGuildKey says. The winner, and
  // a player without a guild, see the loser that was reported.
  show({tf_loseGuildName, tf_loseGuildPoint, loseGuildFlag}, _isWin || mine.empty() ? loseGuildKey : mine);
  MUtilTransform::RecycleAllChildTransform(rankRewardContainer);
  MUtilTransform::RecycleAllChildTransform(joinRewardContainer);
  rankRewardGO->SetActive(_isWin);
  joinRewardGO->SetActive(true);
  const GuildBattleInfoData* battle = ConfigManager::GUILD_BATTLE.Find(mapKey);
  // An unknown map, such as the empty key ShowResult passes without one, leaves the names and
  // points but no rewards.
  if (!battle) return;
  // The winner gets both lists; the one for joining is shown to either side.
  if (_isWin) AddRewards(battle->win, rankRewardContainer);
  AddRewards(battle->join, joinRewardContainer);
}
void GuildWarRewardUI::OnClickOK() {
  Close();
  ExplorationControl::ClearExploration();
}
