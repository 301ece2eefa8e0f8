// A screen for developers: each of its buttons asks the platform server for something and shows the answer.
#pragma once
#include "engine/app/object.h"
#include "lib/net/platform/tarn_utill_manager.h"

namespace M {

struct Text;

class TarnUtilSample : public Component {
 public:
  Ref<Object> objMain, objResult;
  Ref<Text> txtResult;
  void Created() override;
  void BtnCryptTest(), BtnServerTime(), BtnMailList(), BtnSendMail(), BtnMailConfirm(), BtnBack();
  FIELDS(TarnUtilSample, Component, objMain, objResult, txtResult)
  METHODS(TarnUtilSample, BtnCryptTest, BtnServerTime, BtnMailList, BtnSendMail, BtnMailConfirm, BtnBack)

 private:
  using Reply = std::optional<std::string>;
  void OnCryptTest(int id, const Reply&), OnServerTime(int id, const Reply&), OnMailList(int id, const Reply&);
  void OnDone(int id, const Reply&);
  void Wait(int id), Show(const std::string&);
  bool Takes(int id, const Reply&);
  int _tarnRequestId = 0;
  std::string mailId;  // of all mails in the list, with commas
};

}
