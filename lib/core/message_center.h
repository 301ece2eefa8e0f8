// Messages of the application to whoever observes them.
#pragma once
#include <typeinfo>

#include "engine/app/object.h"

namespace M {

ENUM(MMessage, M_APPLICATION_PAUSE = 100, M_APPLICATION_RESUME = 101, M_APPLICATION_LEVEL_LOADED = 102,
     M_APPLICATION_FIXED_UPDATE = 103, M_APPLICATION_UPDATE = 104, M_APPLICATION_QUIT = 110, M_RESOLUTION_CHANGED = 120,
     M_APPLICATION_RESTART = 130, M_POPUP_OPEN = 200, M_POPUP_CLOSE = 201)

struct MNotification {
  Ref<Object> sender, particular;  // particular: only observers bound to this very object hear it
  List<Ptr<Counted>> userDataList;
  Ptr<Counted> userData() const { return userDataList.empty() ? nullptr : userDataList[0]; }
};

struct MNotificationManager {
  struct Callback : M::Callback<const MNotification&> {  // {this, &X::OnPause} knows whose it is
    using Plain = M::Callback<const MNotification&>;
    template <class F>
      requires(!std::derived_from<F, Plain> && std::invocable<F&, const MNotification&>)
    Callback(F function) : Plain(std::move(function)) {}
    template <class T, class B, class R, class... P> Callback(T* target, R (B::*method)(P...))
        : Plain(target, method), owner(target), declaredBy(&typeid(B)) {}
    const void* owner = nullptr;
    const std::type_info* declaredBy = nullptr;
  };
  static void AddObserver(MMessage, Callback), RemoveObserver(const Callback&);  // unbound: hears all
  static void AddObserver(Ref<Object> particular, MMessage, Callback);
  static void RemoveObserver(Ref<Object> particular);  // none: every unbound one; a destroyed object is not none
  static void RemoveObserver(Ref<Object> particular, MMessage);
  template <class T> static void RemoveObserverType() { RemoveObserverType(typeid(T)); }  // methods that T declares
  static void RemoveObserverAll(const void* callbackOwner);
  static void PostNotification(Ref<Object> sender, Ref<Object> particular, MMessage,
                               List<Ptr<Counted>> userInfo = {});  // an error ends the delivery

 private:
  static void RemoveObserverType(const std::type_info&);
};

}
