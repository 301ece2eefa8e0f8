/*
 * Keeps a list of observers for each message and delivers notifications to those that match. An
 * observer is a callback, bound to an object or unbound. The removing methods differ in the test
 * they pass to Remove. Delivery walks a copy of the list and checks it against the current one, so
 * callbacks may add and remove observers meanwhile.
 */
#include "lib/core/message_center.h"

namespace M {

namespace {

struct Observer {
  Ref<Object> particular;
  MNotificationManager::Callback callback;
  bool IsFor(const Ref<Object>& object) const {  // also when both are gone: each has its own life
    return particular.GetLife() == object.GetLife() && particular == object;
  }
  bool operator==(const Observer& other) const { return IsFor(other.particular) && callback == other.callback; }
};
constinit Dict<MMessage, List<Observer>> observers;

void Add(MMessage message, Observer observer) {
  // Tested before observers[message], which would otherwise leave an empty list behind.
  if (!observer.callback) return Log(Level::Info, "Callback need not null");
  List<Observer>& list = observers[message];
  // The same callback with the same binding is kept once; bound to another object it is a second
  // observer.
  if (std::find(list.begin(), list.end(), observer) == list.end()) list.push_back(std::move(observer));
}

template <class F> void Remove(F isMeant, std::string_view prefix = "remove : ", std::optional<MMessage> only = {}) {
  for (auto& [message, list] : observers) {
    if (only && message != *only) continue;
    std::erase_if(list, isMeant);
    if (!list.empty()) continue;
    Log(Level::Info, std::string(prefix).append(NameOf(message)));
    // The key is passed as a copy, because message refers into the entry that is being removed.
    observers.Remove(MMessage(message));
  }
}

}

void MNotificationManager::AddObserver(MMessage message, Callback callback) { Add(message, {{}, std::move(callback)}); }
void MNotificationManager::AddObserver(Ref<Object> particular, MMessage message, Callback callback) {
  Add(message, {particular, std::move(callback)});
}
void MNotificationManager::RemoveObserver(const Callback& callback) {
  if (!callback) return Log(Level::Info, "Callback need not null");
  Remove([&](const Observer& observer) { return observer.callback == callback; });
}
void MNotificationManager::RemoveObserver(Ref<Object> particular) {
  Remove([&](const Observer& observer) { return observer.IsFor(particular); });
}
void MNotificationManager::RemoveObserver(Ref<Object> particular, MMessage message) {
  Remove([&](const Observer& observer) { return observer.IsFor(particular); }, "remove : ", message);
}
void MNotificationManager::RemoveObserverType(const std::type_info& type) {
  // A callback made from a plain function has no declaredBy and is never matched here.
  Remove([&](const Observer& one) { return one.callback.declaredBy && *one.callback.declaredBy == type; },
         "RemoveObserverType() remove : ");
}
void MNotificationManager::RemoveObserverAll(const void* callbackOwner) {
  // Callbacks made from plain functions have a null owner, so a null argument would otherwise
  // remove all of them.
  if (callbackOwner)
    Remove([&](const Observer& observer) { return observer.callback.owner == callbackOwner; },
           "RemoveObserverAll() remove : ");
}

void MNotificationManager::PostNotification(Ref<Object> sender, Ref<Object> particular, MMessage message,
                                            List<Ptr<Counted>> userInfo) {
  if (!sender) return Log(Level::Error, "postNotification sender must not null");
  const auto* present = observers.Find(message);
  if (!present) return;
  const MNotification notification{sender, particular, std::move(userInfo)};
  // The pointer from the first Find may be stale after a callback, hence the new Find in each
  // round. An observer removed by an earlier callback is skipped; one added during delivery waits
  // for the next post.
  for (const Observer& observer : List<Observer>(*present)) {
    const auto* now = observers.Find(message);
    const bool isStillThere = now && std::find(now->begin(), now->end(), observer) != now->end();
    // Without a particular, bound and unbound observers alike are called. With one, unbound
    // observers are left out. A destroyed particular still has its life, so it does not turn into
    // a message for everybody.
    const bool isMeant = !particular.GetLife() || observer.IsFor(particular);
    if (isStillThere && isMeant) observer.callback(notification);
  }
}

}
