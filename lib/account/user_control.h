// Who is signed in, what others may know of each player, and who is on line.
#pragma once
#include "lib/account/db_struct.h"

namespace M {

class JSONResponse;

struct UserInfoData : RefreshableData<UserInfoData> {
  std::string id;  // not stored: the place in the database tells it
  std::string name, state;
  int64_t last = 0;
  int level = 0;
  std::string guild, flag;
  int power = 0, won = 0;  // duels
  FIELDS(UserInfoData, RefreshableData, name, state, last, level, guild, flag, power, won)
};

class UserControl {
 public:
  static constexpr const char* USER_INFO_PATH = "user_info/";
  static Event<const std::string&> OnSetUserIDEvent;  // empty: nobody any more

  static void Init(), Dispose();
  static const std::string& userID();
  static void SetUserID(const std::string& id);
  static const Ptr<UserInfoData>& MyUserInfoData();

  // The record follows the database while somebody subscribes to it, else it is read again after a minute. The
  // callback waits for data: a player without a record never calls it.
  static Ptr<UserInfoData> GetUserInfoData(const std::string& id, Callback<UserInfoData&> callback = {});
  // Empty: there is none. Without a database the current server's is asked.
  static Task<Ptr<UserInfoData>> LoadUserInfoDataOnce(std::string id, std::optional<Branch> database = {});
  using Found = Callback<const Dict<std::string, Ptr<UserInfoData>>&>;
  static void FindSimpleUserDataOnce(const std::string& nameBegins, Found, Callback<const std::string&> failed = {});
  static void GetSimpleUserDataOnce(const std::string& name, Found, Callback<const std::string&> failed = {});
  static void ChangeName(const std::string& name, Callback<JSONResponse&>);
};

}
