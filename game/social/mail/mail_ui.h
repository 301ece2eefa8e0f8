// The mail: letters with gifts, and what the shop has sent.
#pragma once
#include "game/progress/reward/reward_item_ui.h"
#include "game/social/mail/letter_cell.h"
#include "game/social/mail/mail_control.h"
#include "game/ui/scenes/page_host.h"

// MAIL_TYPE and Pages() name the same pages in the same order; keep them in step when adding one.
struct MailUI : PageHost<MailUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::MAIL;
  enum MAIL_TYPE : int { MAIL_COMMON, MAIL_SHOP };
  static std::span<const Page> Pages();
  NAMES(MAIL_TYPE, MAIL_COMMON, MAIL_SHOP)
  FIELDS(MailUI, PageHost)
  METHODS(MailUI, SetUI)
};

// ReceiveAll and the counting are shared, while a derived page supplies Refresh, to gather its
// letters, and Ask, to pick the request.
class MailPage : public MUIItem {  // a list of letters
 public:
  Ref<Object> container, emptyGO, bt_all;
  void ReceiveAll(), ShowCount();
  virtual void Refresh() = 0;
  // A change to registered data rebuilds the whole list, whatever the event was.
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(MailPage, MUIItem, container, emptyGO, bt_all)
  METHODS(MailPage, ReceiveAll)

 protected:
  void ShowLetters(const List<std::pair<std::string, Letter>>&);

 private:
  // The callback belongs to ReceiveAll, which guards it with a Lease; an override only passes it
  // on.
  virtual void Ask(MailControl::Rewards) const = 0;
};

class MailCommonUI : public MailPage {
 public:
  void SetData(MESSAGE_TYPE);  // MAIL; HISTORY: what was taken last
  void Refresh() override, Activated() override, Deactivated() override;
  FIELDS(MailCommonUI, MailPage)

 private:
  void Ask(MailControl::Rewards given) const override { MailControl::ReceiveAll(std::move(given)); }
  void CountDown();
  MESSAGE_TYPE type = MESSAGE_TYPE::MAIL;
  // A copy of the log, since GetLog hands it over by reference; filled for HISTORY only.
  Dict<std::string, Ptr<MailData>> history;
};

class MailShopUI : public MailPage {
 public:
  void SetData();
  void Refresh() override;
  FIELDS(MailShopUI, MailPage)

 private:
  void Ask(MailControl::Rewards given) const override { MailControl::ReceiveShopAll(std::move(given)); }
};

// One cell for sheet, player, shop and history letters; type decides the text keys, the button and
// the request.
class MailCell : public LetterCell {
 public:
  static constexpr const char *MAIL = "MAIL_", *MAIL_D = "MAIL_D_";
  Ref<Text> tf_title, tf_description, tf_expire;
  Ref<Object> expireGO, receiveGO;
  Ref<RewardItemUI> rewardItemUI;
  void SetData(const std::string& id, const Letter&) override;
  void OnClickReceive(), ShowTimeLeft() override;
  bool IsOver() const override { return MailControl::IsOver(expires); }
  FIELDS(MailCell, LetterCell, tf_title, tf_description, tf_expire, expireGO, receiveGO, rewardItemUI)
  METHODS(MailCell, OnClickReceive)

 private:
  void ShowSender(const std::string& userID, const std::string& format);
  void Draw(int64_t expires, const List<KeyValueData>& rewards);
  MESSAGE_TYPE type = MESSAGE_TYPE::MAIL;
  // ShowSender also compares it to tell whether the cell still shows the same letter.
  std::string key;      // of a letter to everybody, or the letter's id
  int64_t expires = 0;  // 0: never
};
