// Messages of the application to whoever observes them.
#pragma once
#include "engine/app/object.h"

namespace M {

ENUM(MMessage, M_APPLICATION_PAUSE = 100, M_APPLICATION_RESUME = 101, M_APPLICATION_LEVEL_LOADED = 102,
     M_APPLICATION_FIXED_UPDATE = 103, M_APPLICATION_UPDATE = 104, M_APPLICATION_QUIT = 110, M_RESOLUTION_CHANGED = 120,
     M_APPLICATION_RESTART = 130, M_POPUP_OPEN = 200, M_POPUP_CLOSE = 201)

struct MNotification {
  Ref<Object> sender, particular;  // particular: only observers bound to this very object hear it
};

struct MNotificationManager {
  using Callback = M::Callback<const MNotification&>;
  static void AddObserver(MMessage, Callback), RemoveObserver(const Callback&);  // unbound: hears all
  static void AddObserver(Ref<Object> particular, MMessage, Callback);
  static void RemoveObserver(Ref<Object> particular);  // none: nothing, since a destroyed one looks the same
  static void PostNotification(Ref<Object> sender, Ref<Object> particular, MMessage);  // an error ends the delivery
};

}
