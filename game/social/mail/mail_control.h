// The player's mail: what the server writes to them, what the shop sends, and the letters to everybody from the sheet.
#pragma once
#include "game/game.h"
#include "lib/account/db_struct.h"
#include "lib/assets/key_value_data.h"

struct MailAssetData;
struct MailData;
struct MailListData;

class MailControl {
 public:
  using Rewards = Callback<const List<KeyValueData>&>;  // once they were given
  static constexpr const char *LOG_PATH = "/log", *COMMON_ALARM_PATH = "MENU/MAIL/MAIL_COMMON",
                              *SHOP_ALARM_PATH = "MENU/MAIL/MAIL_SHOP";
  static constexpr int CHECK_SECOND_INTERVAL = 60, LOG_COUNT = 10;
  static int CHECK_SECOND_LEFT;
  static List<Ptr<MailAssetData>> EnableAssetMailList, CheckAssetMailList;  // can be taken now; not yet
  static Ptr<MailListData> mailListData;                                    // never none, and live
  static bool IsInitedAssetMail;

  static void Init(), Dispose();
  static bool IsOver(int64_t expires);  // 0: never
  static bool IsEnableMailAsset(const MailAssetData&);
  using Log = Callback<const Dict<std::string, Ptr<MailData>>&>;
  static void GetLog(Log);  // what was taken last

  static void ReceiveAsset(const std::string& assetID, Rewards), Receive(const std::string& mailID, Rewards),
      ReceiveShop(const std::string& mailID, Rewards), ReceiveAll(Rewards), ReceiveShopAll(Rewards);

 private:
  static Task<> Scan(Cancel);
  static void Sort(const Ptr<MailAssetData>&), EachSecond();
  static void MailListChangeHandler(MailListData&, const Events&);
};
