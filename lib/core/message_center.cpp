#include "lib/core/message_center.h"

namespace M {

namespace {

struct Observer {
  Ref<Object> particular;
  bool isBound = false;
  MNotificationManager::Callback callback;
  bool operator==(const Observer& other) const {
    return isBound == other.isBound && particular == other.particular && callback == other.callback;
  }
};
constinit Dict<MMessage, List<Observer>> observers;

void Add(MMessage message, Observer observer) {
  if (!observer.callback) return Log(Level::Info, "Callback need not null");
  List<Observer>& list = observers[message];
  if (std::find(list.begin(), list.end(), observer) == list.end()) list.push_back(std::move(observer));
}

template <class F> void Remove(F isMeant) {
  for (auto& [message, list] : observers) std::erase_if(list, isMeant);
}

}

void MNotificationManager::AddObserver(MMessage message, Callback callback) {
  Add(message, {{}, false, std::move(callback)});
}
void MNotificationManager::AddObserver(Ref<Object> particular, MMessage message, Callback callback) {
  Add(message, {particular, true, std::move(callback)});
}
void MNotificationManager::RemoveObserver(const Callback& callback) {
  Remove([&](const Observer& observer) { return observer.callback == callback; });
}
void MNotificationManager::RemoveObserver(Ref<Object> particular) {
  if (particular)
    Remove([&](const Observer& observer) { return observer.isBound && observer.particular == particular; });
}

void MNotificationManager::PostNotification(Ref<Object> sender, Ref<Object> particular, MMessage message) {
  if (!sender) return Log(Level::Error, "postNotification sender must not null");
  const auto* list = observers.Find(message);
  if (!list) return;
  const MNotification notification{sender, particular};
  for (const Observer& observer : List<Observer>(*list)) {
    const bool isStillThere = std::find(list->begin(), list->end(), observer) != list->end();
    const bool isMeant = !particular || (observer.isBound && observer.particular == particular);
    if (isStillThere && isMeant) observer.callback(notification);
  }
}

}
