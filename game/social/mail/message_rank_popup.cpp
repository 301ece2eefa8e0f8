/*
 * Shows a ranking letter as a row in the mail list and as a popup with the standings. The row's
 * click passes its mail on to the popup, which looks up the match and redraws when that changes.
 * Both use UntilReward to choose between waiting and ready, the row in ShowTimeLeft and the popup
 * in its own EachSecond. Taking the reward goes through MailControl::Receive.
 */
#include "game/social/mail/message_rank_popup.h"

#include <boost/json.hpp>

#include "game/data/config/general.h"
#include "game/progress/reward/reward_ui.h"
#include "game/progress/reward/small_reward_item_ui.h"
#include "game/social/mail/mail_control.h"
#include "game/social/rank/league_control.h"
#include "game/social/rank/rank_rows.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/ui/popups.h"

namespace {

constexpr const char* DESCRIPTION = "_D";

std::string Day(int64_t time) { return TimeControl::ToLocalDateFormat(time, "yyyy-MM-dd"); }

// Until the last days before its end, in which the reward can be taken. One without an end has them always.
int64_t UntilReward(const MailData& mail) {
  // Zero or less means the reward can be taken. With 5000 left to the end and a setting of 2000
  // this gives 3000; without the setting it counts to the end itself.
  const int64_t* last = ConfigManager::LONG_MAP.Find("RANK_MAIL_EXP");
  return mail.e == 0 ? 0 : mail.e - TimeControl::ServerUTCTime() - (last ? *last : 0);
}

std::string PathOf(const MailData& mail) {  // where the group's points stand
  // mail.m must be a JSON object with id and ol, otherwise this throws; the popup calls it inside
  // Quietly. With id "g1", ol "3" and s "A" the path is "g1/3/A".
  const auto where = boost::json::parse(mail.m).as_object();
  return PlainText(where.at("id")) + "/" + PlainText(where.at("ol")) + "/" + mail.s;
}

}

// ---------------------------------------------------------------- the row

void MailRankItemUI::SetData(const std::string& id, const Letter& letter) {
  mailID = id;
  mail = letter.mail;
  tf_title->text = MLocaleManager::Get("MAIL_" + mail->s);
  // The time t wins when it is set; ShowTimeLeft takes the same field as the sign that the letter
  // is done.
  tf_date->text = Day(mail->t ? mail->t : mail->c);
  ShowTimeLeft();
}
void MailRankItemUI::ShowTimeLeft() {
  // Three states: done shows no button and no time, ready shows the button, and in between
  // progress and info are shown. An unfinished letter without an end is ready at once.
  const bool isDone = mail->t != 0, isReady = !isDone && UntilReward(*mail) <= 0;
  expireGO->SetActive(!isDone && mail->e != 0);
  tf_expire->text = MUtilTime::ToShortestTimeString(std::max<int64_t>(mail->e - TimeControl::ServerUTCTime(), 0));
  receiveGO->SetActive(isReady);
  progressGO->SetActive(!isDone && !isReady);
  infoGO->SetActive(!isDone && !isReady);
}
bool MailRankItemUI::IsOver() const { return MailControl::IsOver(mail->e); }
void MailRankItemUI::OnClickInfo() {
  if (IsOver()) return Toast("EXPIRED_MAIL");
  if (auto popup = MUIManager::ShowPopup<MessageRankPopup>()) popup->SetData(mailID, mail);
}

// ---------------------------------------------------------------- the places

void MessageRankPopup::SetData(const std::string& id, const Ptr<MailData>& shown) {
  mailID = id;
  mail = shown;
  // Cleared so that a letter for which no match is found does not keep the one shown before.
  myRank = 0;
  match = nullptr;
  // Whatever is neither "L" nor "R" counts as an open league, "OL" included.
  rankType = mail->k == "L" ? LEAGUE : mail->k == "R" ? RANK : OPEN_LEAGUE;
  tf_title->text = MLocaleManager::Get("MAIL_" + mail->s);
  tf_date->text = Day(mail->c);
  league = LeagueAssetData::GetDataWithoutError(mail->s);
  // Only open leagues have a match to look up. If the path or the lookup fails, match stays null
  // and Refresh leaves the standings undrawn.
  if (rankType == OPEN_LEAGUE)
    Quietly("MessageRankPopup", [&] { match = LeagueControl::GetOpenLeagueMatchData(PathOf(*mail)); });
  // Lets go of the former letter's match before the new one is registered.
  ClearAllRefreshableData();
  if (match) RegistRefreshableData(match);
  TimeControl::AddSecondChangeAction(this, {Lease<MessageRankPopup>(this), &MessageRankPopup::EachSecond});
  // Called at once so that the button and the time are right before the first tick.
  EachSecond();
  Refresh();
}

void MessageRankPopup::EachSecond() {
  if (!object->ActiveInTree()) return;
  if (MailControl::IsOver(mail->e)) return Close();
  const int64_t left = UntilReward(*mail);
  leftGO->SetActive(left > 0);
  receiveGO->SetActive(left <= 0);
  if (left > 0) tf_left->text = MUtilTime::ToShortTimeString(left) + " " + MLocaleManager::Get("LEFT");
}

void MessageRankPopup::Refresh() {
  if (!match || !league) return;
  const std::string& me = UserControl::userID();
  // The rank from GetKeyRank is raised by one so that 0 stays free for a player who is not in the
  // match: 0 becomes place 1.
  myRank = match->user.Has(me) ? LeagueControl::GetKeyRank(me, match->user) + 1 : 0;
  ShowRanking<RankItemUI, RankRewardItemUI>(rankContainer, match->user, league);
  tf_description->text = Format(MLocaleManager::Get("MAIL_" + mail->s + DESCRIPTION), myRank);
  // Refresh runs on each change of the match, and rewards from the last run would otherwise pile
  // up.
  MUtilTransform::RecycleAllChildTransform(rewardContainer);
  // Without a place no reward is looked up, and a null result draws none.
  if (const auto* won = myRank ? LeagueControl::GetRewardRankInfo(myRank, *league) : nullptr)
    SmallRewardItemUI::Create(rewardContainer, *won);
}

void MessageRankPopup::OnClickRankReward() {
  MailControl::Receive(mailID, [use = Lease<MessageRankPopup>(this)](const List<KeyValueData>& rewards) {
    if (use) use->Close();
    if (!rewards.empty()) RewardUI::Create(rewards);
  });
}
