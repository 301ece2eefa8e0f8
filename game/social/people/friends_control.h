// The player's friends, and who would like to be one.
#pragma once
#include "game/game.h"
#include "lib/net/request.h"

struct FriendsData;

ENUM(FRIEND_STATE, NONE, REQUEST, FRIEND)

class FriendsControl {
 public:
  using Reply = Callback<JSONResponse&>;  // called when it was done; the lists follow by the server's patches
  static constexpr const char* REQUEST_ALARM_PATH = "friends/request";
  static Event<const std::string&> RequestCall, AcceptCall, RefuseCall, DeleteCall;  // another player did it

  static void Init(), Dispose();
  static const Ptr<::FriendsData>& FriendsData();
  static FRIEND_STATE GetState(const std::string& userID);
  static void Request(const std::string& uId, Reply = {}), Accept(const std::string& uId, Reply = {}),
      Refuse(const std::string& uId, Reply = {}), Delete(const std::string& uId, Reply = {});

  static void AskToDelete(const std::string& uId);  // a slip of the thumb would cost a friend

  static void RequestCallFromOther(), AcceptCallFromOther(), RefuseCallFromOther(), DeleteCallFromOther();
  METHODS(FriendsControl, RequestCallFromOther, AcceptCallFromOther, RefuseCallFromOther, DeleteCallFromOther)
};
