// What the player keeps about others: whom to silence, whose presence to see; and whether messages may come.
#pragma once
#include "game/data/records/social_data.h"
#include "game/social/chat/chat_control.h"
#include "lib/net/request.h"

namespace M {
template <class T> class DBStruct;
}

struct ChatBanData : IChatBan {
  std::set<std::string> banSet;
  const std::set<std::string>& BanSet() const override { return banSet; }
};

class SettingControl {
 public:
  static constexpr const char *SETTING = "setting/", *BAN = "/ban", *CHAT_LIMIT = "/chatLimit", *WATCH = "watch/";
  static constexpr int WATCH_MAX = 20;
  static ChatBanData BanData;
  static Event<> OnBanChange;
  static Ptr<::WatchData> WatchData;  // never none

  static void Init(), Dispose();
  static Task<> AddBan(std::string id), RemoveBan(std::string id);
  static void AddWatch(const std::string& id), AddWatchWithName(const std::string& name),
      RemoveWatch(const std::string& id);

  static bool IsFCM();                                     // push messages may come
  static Task<> SetFCMToken(bool isSet, Callback<> done);  // what did not reach the server is taken back

 private:
  static Task<> Load(Cancel);
  static void OnChatLimitChangeHandler(const std::string& key, const int64_t& limitTime);
};
