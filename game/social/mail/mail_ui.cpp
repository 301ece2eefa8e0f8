/*
 * Shows the mail pages and their letters. A page gathers letters from MailControl, ShowLetters
 * fills the container with cells, and ShowCount then sets the empty note and the button for taking
 * all from the cells really there. Taking a letter goes from the cell to MailControl, and the
 * answer shows the rewards, recycles the cell and has the page count again. Answers come later, so
 * callbacks hold a Lease and test it before touching the page or cell.
 */
#include "game/social/mail/mail_ui.h"

#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/progress/reward/reward_ui.h"
#include "game/social/mail/message_rank_popup.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/text.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"

namespace {

// The common page needs to be told which letters to show, so it has its own opener instead of
// Open.
Lease<MUIItem> OpenLetters(const Ref<Object>& container, const std::string&) {
  auto page = MUIManager::Spawn<MailCommonUI>(container);
  if (page) page->SetData(MESSAGE_TYPE::MAIL);
  return page;
}

}

std::span<const MailUI::Page> MailUI::Pages() {
  static constexpr Page all[] = {{"MAIL_COMMON", &OpenLetters}, {"MAIL_SHOP", &Open<MailShopUI>}};
  return all;
}

// ---------------------------------------------------------------- pages

std::string LetterCell::TemplateOf(const std::pair<std::string, Letter>& row) {
  // A letter to everybody carries no mail, so the pointer is tested before k is read.
  const bool isOfLeague = row.second.mail && row.second.mail->k == "OL";  // of the guild's
  return isOfLeague ? "MailRankItemUI" : "MailCell";
}

void MailPage::ShowLetters(const List<std::pair<std::string, Letter>>& letters) {
  FillList<LetterCell>(container, letters);
  ShowCount();
}
void MailPage::ShowCount() {
  // Counts the cells rather than the data, so it is also right after single cells were recycled.
  // With two letters that both still wait, the empty note and the button are both hidden.
  const auto cells = container->Below<LetterCell>();
  emptyGO->SetActive(cells.empty());
  bt_all->SetActive(std::ranges::any_of(cells, [](auto& cell) { return !cell->IsWaiting(); }));
}
void MailPage::ReceiveAll() {
  if (emptyGO->Active()) return;
  Ask([use = Lease<MailPage>(this)](const List<KeyValueData>& rewards) {
    // The rewards are shown even if the page was closed before the answer came; only the refresh
    // needs it.
    if (!rewards.empty()) RewardUI::Create(rewards);
    if (use) use->Refresh();
  });
}

void MailCommonUI::SetData(MESSAGE_TYPE shown) {
  type = shown;
  // Drops what an earlier use of this page loaded, so HISTORY does not show old letters while
  // GetLog is under way.
  history.clear();
  if (type == MESSAGE_TYPE::MAIL) RegistRefreshableData(MailControl::mailListData);
  if (type == MESSAGE_TYPE::HISTORY)
    MailControl::GetLog([use = Lease<MailCommonUI>(this)](const Dict<std::string, Ptr<MailData>>& taken) {
      if (use) {
        use->history = taken;
        use->Refresh();
      }
    });
  // For HISTORY this may draw an empty list first; the callback refreshes once the log has
  // arrived.
  Refresh();
}
void MailCommonUI::Refresh() {
  List<std::pair<std::string, Letter>> letters;
  if (type == MESSAGE_TYPE::MAIL)
    for (auto& row : MailControl::EnableAssetMailList)
      if (MailControl::IsEnableMailAsset(*row)) letters.push_back({row->key, {MESSAGE_TYPE::ASSET_MAIL, nullptr, row}});
  for (auto& [id, mail] : type == MESSAGE_TYPE::MAIL ? MailControl::mailListData->mailDic : history)
    if (mail && (type != MESSAGE_TYPE::MAIL || !MailControl::IsOver(mail->e))) letters.push_back({id, {type, mail}});
  ShowLetters(letters);
  // The list on screen counts as seen, so its alarm is cleared on each refresh; showing HISTORY
  // leaves it set.
  if (type == MESSAGE_TYPE::MAIL) AlarmControl::ReadAlarm(MailControl::COMMON_ALARM_PATH);
}

void MailCommonUI::Activated() {
  MailPage::Activated();
  // Tied to activation, so a hidden page does not count down; Deactivated must remove it under the
  // same key.
  TimeControl::AddSecondChangeAction(this, {this, &MailCommonUI::CountDown});
}
void MailCommonUI::Deactivated() {
  TimeControl::RemoveSecondChangeAction(this);
  MailPage::Deactivated();
}
void MailCommonUI::CountDown() {
  if (type != MESSAGE_TYPE::MAIL) return;
  for (auto& cell : container->Below<LetterCell>()) {
    cell->ShowTimeLeft();
    // A letter that runs out vanishes on the next tick without a rebuild of the list, hence the
    // new count below.
    if (cell->IsOver()) MObjectPool::Recycle(cell->object);
  }
  ShowCount();
}

void MailShopUI::SetData() {
  RegistRefreshableData(MailControl::mailListData);
  Refresh();
}
void MailShopUI::Refresh() {
  List<std::pair<std::string, Letter>> letters;
  // Null entries are left out because MailCell::SetData dereferences the mail.
  for (auto& [id, mail] : MailControl::mailListData->shopDic)
    if (mail) letters.push_back({id, {MESSAGE_TYPE::SHOP, mail}});
  ShowLetters(letters);
  AlarmControl::ReadAlarm(MailControl::SHOP_ALARM_PATH);
}

// ---------------------------------------------------------------- one letter

void MailCell::SetData(const std::string& id, const Letter& letter) {
  type = letter.type;
  key = id;
  // Letters to everybody take text, end and rewards from the sheet row and return; below this,
  // mail must not be null.
  if (const auto& row = letter.toAll) {
    tf_title->text = MLocaleManager::Get(row->title);
    tf_description->text = MLocaleManager::Get(row->message);
    return Draw(row->end ? TimeControl::ToTimestamp(*row->end) : 0, row->rewards);
  }
  const MailData& mail = *letter.mail;
  // A shop letter uses k itself as the text key. For others, k "GIFT" gives the title "MAIL_GIFT"
  // and the description "MAIL_D_GIFT".
  tf_title->text = MLocaleManager::Get(type == MESSAGE_TYPE::SHOP ? mail.k : MAIL + mail.k);
  tf_description->text = MLocaleManager::GetOrNull(MAIL_D + mail.k).value_or("");
  Draw(mail.e, mail.r);
  // The sender's name must be fetched first, so the text is emptied until then and "{0}" does not
  // stay on screen.
  if (tf_description->text.find("{0}") != std::string::npos)
    ShowSender(mail.s, std::exchange(tf_description->text, ""));
}
void MailCell::ShowSender(const std::string& userID, const std::string& format) {
  UserControl::GetUserInfoData(userID, [use = Lease<MailCell>(this), letter = key, format](UserInfoData& sender) {
    // The cell may show another letter by the time the name arrives; comparing the key keeps the
    // old text off it.
    if (use && use->key == letter) use->tf_description->text = Format(format, sender.name);
  });
}
void MailCell::Draw(int64_t end, const List<KeyValueData>& rewards) {
  // Set before ShowTimeLeft, which reads it.
  expires = end;
  ShowTimeLeft();
  rewardItemUI->object->SetActive(!rewards.empty());
  if (rewards.size() == 1) rewardItemUI->SetData(rewards.front(), false);
  if (rewards.size() > 1) rewardItemUI->SetData(rewards, false);
  // HISTORY is the case without a button, as those letters were already taken.
  receiveGO->SetActive(type == MESSAGE_TYPE::ASSET_MAIL || type == MESSAGE_TYPE::MAIL || type == MESSAGE_TYPE::SHOP);
}

void MailCell::ShowTimeLeft() {
  constexpr int64_t hurry = 100 * Calendar::DAY;  // letters to everybody may lie there for decades
  const int64_t left = std::max<int64_t>(expires - TimeControl::ServerUTCTime(), 0);
  // Shown only with an end less than 100 days off: 30 days left shows, 200 days does not. The time
  // left is held at 0 once the end has passed.
  expireGO->SetActive(expires != 0 && left < hurry);
  if (expires != 0) tf_expire->text = MUtilTime::ToShortestTimeString(left);
}

void MailCell::OnClickReceive() {
  // Tested again on the click, since the letter can run out while its cell is still on screen.
  if (MailControl::IsOver(expires)) return Toast("EXPIRED_MAIL");
  const auto taken = [use = Lease<MailCell>(this)](const List<KeyValueData>& rewards) {
    if (!rewards.empty()) RewardUI::Create(rewards);
    if (!use) return;
    // The page is looked up while the cell still hangs in it; after Recycle the way up may be
    // gone.
    const auto page = use->object->Above<MailPage>();
    MObjectPool::Recycle(use);
    if (page) page->ShowCount();
  };
  if (type == MESSAGE_TYPE::ASSET_MAIL) MailControl::ReceiveAsset(key, taken);
  if (type == MESSAGE_TYPE::MAIL) MailControl::Receive(key, taken);
  if (type == MESSAGE_TYPE::SHOP) MailControl::ReceiveShop(key, taken);
}
