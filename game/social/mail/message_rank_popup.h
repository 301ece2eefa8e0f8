// A letter about a running league: where everybody stands, and, in its last days, what one's place has won.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "game/social/mail/letter_cell.h"

struct LeagueAssetData;
struct LeagueMatchData;
struct MailData;

class MailRankItemUI : public LetterCell {  // its row
 public:
  Ref<Text> tf_title, tf_date, tf_expire;
  Ref<Object> expireGO, progressGO, infoGO, receiveGO;
  void SetData(const std::string& mailID, const Letter&) override;
  void ShowTimeLeft() override;
  // Read off the button that ShowTimeLeft sets, so it holds only after that has run. A letter that
  // is done counts as waiting too, which keeps it from bringing up the button for taking all.
  bool IsWaiting() const override { return !receiveGO->Active(); }
  bool IsOver() const override;
  void OnClickInfo();
  FIELDS(MailRankItemUI, LetterCell, tf_title, tf_date, tf_expire, expireGO, progressGO, infoGO, receiveGO)
  METHODS(MailRankItemUI, OnClickInfo)

 private:
  std::string mailID;
  // ShowTimeLeft, IsOver and the click dereference it, so SetData must come first.
  Ptr<MailData> mail;
};

class MessageRankPopup : public MUIItem {
 public:
  enum RANK_TYPE : int { OPEN_LEAGUE, LEAGUE, RANK } rankType = OPEN_LEAGUE;  // "OL", "L", "R"
  Ref<Text> tf_title, tf_date, tf_description, tf_left;
  Ref<Object> rankContainer, rewardContainer, leftGO, receiveGO;
  void SetData(const std::string& mailID, const Ptr<MailData>&), OnClickRankReward();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  // The description is put together in Refresh, so a change of language needs another run.
  void RefreshLocale() override { Refresh(); }
  FIELDS(MessageRankPopup, MUIItem, tf_title, tf_date, tf_description, tf_left, rankContainer, rewardContainer, leftGO,
         receiveGO)
  METHODS(MessageRankPopup, OnClickRankReward)

 private:
  void Refresh(), EachSecond();
  std::string mailID;
  Ptr<MailData> mail;
  // Null for other kinds of league, or if the lookup failed; Refresh then returns early.
  Ptr<LeagueMatchData> match;
  Ptr<LeagueAssetData> league;
  int myRank = 0;  // from 1; 0: I am not among them
};
