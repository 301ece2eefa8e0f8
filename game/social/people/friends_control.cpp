/*
 * Sends friend requests, answers and deletions to the server and holds the one local record of
 * friends and pending requests. Sending changes nothing in that record; a successful reply runs
 * the caller's callback. Init empties and registers the record and subscribes the handler that
 * raises toasts and the alarm, and Dispose takes that handler off. What other players do arrives
 * through the FromOther methods, which pass the sender on as an event.
 */
#include "game/social/people/friends_control.h"

#include "game/data/records/social_data.h"
#include "lib/app/locale_manager.h"
#include "lib/core/invoke_control.h"
#include "lib/core/model_control.h"
#include "lib/core/util/number_text.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

// constinit has these ready before any dynamic initialisation, so static objects elsewhere may
// subscribe whatever the start-up order.
constinit Event<const std::string&> FriendsControl::RequestCall, FriendsControl::AcceptCall, FriendsControl::RefuseCall,
    FriendsControl::DeleteCall;

namespace {

// "r" and the time of the request.
void OnChange(FriendsData& friends, const Events& events) {
  const bool isLit = AlarmControl::Count(FriendsControl::REQUEST_ALARM_PATH);  // else the list may be yet to come
  // However the last request went, an empty list puts the alarm out.
  if (isLit && friends.request.empty()) AlarmControl::ReadAlarm(FriendsControl::REQUEST_ALARM_PATH);
  for (auto& event : events) {
    if (event.type == REFRESH_TYPE::ADD && event.field == "friends") Toast("FRIEND_MADE");  // whoever of them asked
    const auto* relation =
        event.type == REFRESH_TYPE::ADD && event.field == "request" ? event.As<RelationData>() : nullptr;
    // Cuts off the one-letter mark: "r1700" gives 1700. For an empty string the offset is 0, since
    // substr(1) would throw there.
    const auto time =
        relation ? TryNumber<int64_t>(std::string_view(relation->s).substr(!relation->s.empty())) : std::nullopt;
    // Tests whether a number was read, not its value, so a time of 0 counts too.
    if (time) AlarmControl::SetAlarm(FriendsControl::REQUEST_ALARM_PATH, *time);
  }
}

// A failed reply ends here without a call of done, so callers can't use done to learn of a
// failure.
void Tell(const char* address, const std::string& user, FriendsControl::Reply done) {
  Ask(address, user)->Send([done](JSONResponse& response) {
    if (response.IsSuccess()) done(response);
  });
}

}

// The object is made once and not destroyed at exit; Init changes its content and not the pointer,
// so holders keep the same record. The :: is needed because the method hides the type of the same
// name.
const Ptr<FriendsData>& FriendsControl::FriendsData() {
  static const auto& friends = *new Ptr<::FriendsData>(Make<::FriendsData>());
  return friends;
}

void FriendsControl::Init() {
  FriendsData()->SetData(Make<::FriendsData>());  // another player may begin now
  ModelControl::Regist("FriendsData", FriendsData());
  FriendsData()->SubscribeOnlyOne(&OnChange);
}
// The lists themselves stay filled until the next Init.
void FriendsControl::Dispose() { FriendsData()->Unsubscribe(&OnChange); }

// Friends are looked up first, so someone in both lists counts as FRIEND.
FRIEND_STATE FriendsControl::GetState(const std::string& userID) {
  return FriendsData()->friends.Has(userID)   ? FRIEND_STATE::FRIEND
         : FriendsData()->request.Has(userID) ? FRIEND_STATE::REQUEST
                                              : FRIEND_STATE::NONE;
}

void FriendsControl::Request(const std::string& uId, Reply done) {
  Tell("Friends.Request", uId, [uId, done](JSONResponse& response) {
    // The state is read when the reply comes: if they have become friends by then, OnChange has
    // its own toast for it.
    if (GetState(uId) != FRIEND_STATE::FRIEND) Toast("FRIEND_ASKED");  // it is up to them
    done(response);
  });
}
void FriendsControl::Accept(const std::string& uId, Reply done) { Tell("Friends.Accept", uId, std::move(done)); }
void FriendsControl::Refuse(const std::string& uId, Reply done) { Tell("Friends.Refuse", uId, std::move(done)); }
void FriendsControl::Delete(const std::string& uId, Reply done) { Tell("Friends.Delete", uId, std::move(done)); }

void FriendsControl::AskToDelete(const std::string& uId) {
  MUIManager::ShowConfirm(MLocaleManager::Get("FRIEND_DELETE_CONFIRM"), [uId] { Delete(uId); }, {});
}

// Raised only while the sender is not in the list yet; once the list holds the request, the call
// brings no news.
void FriendsControl::RequestCallFromOther() {
  const std::string sender = InvokeControl::CurrentInvokeSender();
  if (!FriendsData()->request.Has(sender)) RequestCall(sender);
}
void FriendsControl::AcceptCallFromOther() {
  const std::string sender = InvokeControl::CurrentInvokeSender();
  if (!FriendsData()->friends.Has(sender)) AcceptCall(sender);
}
void FriendsControl::RefuseCallFromOther() { RefuseCall(InvokeControl::CurrentInvokeSender()); }
void FriendsControl::DeleteCallFromOther() {
  const std::string sender = InvokeControl::CurrentInvokeSender();
  // The test is the other way round here: a sender who has already left the list is not announced
  // again.
  if (FriendsData()->friends.Has(sender)) DeleteCall(sender);
}
