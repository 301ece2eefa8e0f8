/*
 * Runs sample calls against the platform server and shows what comes back. Each request button
 * passes a callback to TarnUtillManager and gives the returned id to Wait, which switches to the
 * result view. The callback first asks Takes whether the answer is the awaited one, then reads its
 * JSON and shows a text. The mail list also fills mailId, which the confirm button sends, so the
 * list has to be fetched before confirming.
 */
#include "lib/net/platform/tarn_util_sample.h"

#include "engine/ui/draw.h"
#include "lib/core/util/format.h"

namespace M {

namespace {

constexpr const char *user = "user1_test", *failed = "응답 실패";

struct CryptReply {
  struct Detail {
    std::string testStr;
    int testInt = 0;
    double testDouble = 0;
    FIELDS(Detail, testStr, testInt, testDouble)
  } detail;
  bool success = false;
  FIELDS(CryptReply, success, detail)
};
struct TimeReply {
  std::string currentTime;
  FIELDS(TimeReply, currentTime)
};
struct Mail {
  struct Item {
    int coin = 0, cash = 0;
    FIELDS(Item, coin, cash)
  } item;
  std::string mailId, message, sender;
  bool confirmation = false;
  FIELDS(Mail, mailId, message, sender, confirmation, item)
};
struct MailReply {
  List<Mail> result;
  FIELDS(MailReply, result)
};
struct DoneReply {
  bool success = false;
  FIELDS(DoneReply, success)
};

template <class T> T Read(const std::string& json) {
  T reply;
  FromText(reply, json);
  return reply;
}

}

void TarnUtilSample::Created() {
  TarnHttpsObject::Configure();
  BtnBack();
}

// Going back doesn't cancel the request: its id stays, and a late answer is still taken and
// written to the text.
void TarnUtilSample::BtnBack() {
  objMain->SetActive(true);
  objResult->SetActive(false);
}
void TarnUtilSample::Show(const std::string& text) { txtResult->text = text; }
void TarnUtilSample::Wait(int id) {
  _tarnRequestId = id;
  objMain->SetActive(false);
  objResult->SetActive(true);
  Show("접속중.....");
}
// True only for the awaited id with an answer in hand. If request 6 was sent after 5, the answer
// to 5 is ignored. The id is cleared so that it matches once, and a failure's stored error is
// removed by fetching it.
bool TarnUtilSample::Takes(int id, const Reply& reply) {
  if (id != _tarnRequestId) return false;
  _tarnRequestId = 0;
  if (reply) return true;
  TarnHttpsObject::getError(id);
  Show(failed);
  return false;
}

void TarnUtilSample::BtnCryptTest() {
  Wait(TarnUtillManager::requestHollin_CryptTest({this, &TarnUtilSample::OnCryptTest}));
}
void TarnUtilSample::OnCryptTest(int id, const Reply& reply) {
  if (!Takes(id, reply)) return;
  // The names bind in the order in which the members are declared, detail before success, not in
  // the order of FIELDS.
  const auto [detail, success] = Read<CryptReply>(*reply);
  Show(success ? Format("응답 성공\ncryptTest (TarnHttpsObject):{0}\ntestInt:{1}\ntestDouble:{2}", detail.testStr,
                        detail.testInt, detail.testDouble)
               : failed);
}

void TarnUtilSample::BtnServerTime() {
  Wait(TarnUtillManager::requestHollin_GetCurentTime({this, &TarnUtilSample::OnServerTime}));
}
void TarnUtilSample::OnServerTime(int id, const Reply& reply) {
  if (!Takes(id, reply)) return;
  if (const std::string time = Read<TimeReply>(*reply).currentTime; !time.empty()) Show(time);
}

void TarnUtilSample::BtnMailList() {
  Wait(TarnUtillManager::requestHollin_GetMailList({this, &TarnUtilSample::OnMailList}, user, 10, 1));
}
void TarnUtilSample::OnMailList(int id, const Reply& reply) {
  if (!Takes(id, reply)) return;
  std::string all;
  // Rebuilt from this page alone: mails "7" and "9" give "7,9", and an empty list leaves nothing
  // to confirm.
  mailId.clear();
  int index = 0;
  for (const Mail& mail : Read<MailReply>(*reply).result) {
    mailId += (mailId.empty() ? "" : ",") + mail.mailId;
    all += Format(
        "{0}.  메일 아이디 : {1}, 메시지 : {2}, 보낸 이 : {3}\n 메일 확인 유무 (false - 처음 확인, true - 이전에 "
        "확인함) : {4}\n testcoin : {5}, testcash : {6}\n \n",
        index++, mail.mailId, mail.message, mail.sender, mail.confirmation, mail.item.coin, mail.item.cash);
  }
  Show(all.empty() ? "메시지가 없습니다. 메일 보내기로 보낸 후 확인 바람!" : all);
}

void TarnUtilSample::BtnSendMail() {
  // Goes to the same user whose list BtnMailList reads, so the mail can be looked up there.
  Wait(TarnUtillManager::requestHollin_SendMail({this, &TarnUtilSample::OnDone}, "관리자", user, "테스트 선물"));
}
void TarnUtilSample::BtnMailConfirm() {
  Wait(TarnUtillManager::requestHollin_ConfirmMail({this, &TarnUtilSample::OnDone}, mailId, true));
}
void TarnUtilSample::OnDone(int id, const Reply& reply) {
  if (Takes(id, reply)) Show(Read<DoneReply>(*reply).success ? "성공" : "실패");
}

}
