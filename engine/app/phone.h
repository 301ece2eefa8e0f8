// What only a phone or its shop has; this class answers for a desktop, devices and tests bring their own.
#pragma once
#include "engine/base/task.h"
#include "engine/cloud/cloud.h"

namespace M {

struct Phone : Counted {
  static Ptr<Phone>& It();
  virtual Task<std::pair<int, int>> UpdateState();  // availability, error code
  virtual Task<std::string> UpdateNow(), AskForRating();
  virtual bool HasAccounts() const { return false; }  // to choose from; else the browser asks
  virtual Task<Credential> Google(std::string clientId, std::string mail), Apple(std::string hashedNonce);
  virtual Task<std::string> PushToken();
  Event<const std::string&> onPushToken, onPush;
  Event<const std::string&> onAppleID;  // who has signed in with Apple; empty: the player has taken that back
  enum Payment : uint8_t { Paid, Pending, Cancelled, Failed };
  virtual std::string Price(std::string_view product);
  virtual Task<Payment> Buy(std::string product, std::string userId);
  virtual bool VideoReady();
  virtual Task<bool> ShowVideo();  // true: watched to the end
};

}
