// One line from the operators, shown until its time is over.
#pragma once
#include "game/game.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/account/notification_control.h"
#include "lib/ui/mui_item.h"

namespace M {
struct Text;
}

// The root stays active and only its contents are switched, so the line can come back by itself.
class NotiAlertUI : public MUIItem {
 public:
  Ref<Object> contents;
  Ref<M::Text> tf_noti;
  // May be null: then nothing is shown.
  Ptr<NotificationTimeData> data;
  static Lease<NotiAlertUI> Create();
  void SetData(const Ptr<NotificationTimeData>&), Refresh();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  // The text may be a key, which reads differently in another language.
  void RefreshLocale() override { Refresh(); }
  FIELDS(NotiAlertUI, MUIItem, contents, tf_noti)

 private:
  void Tick();
  // The mode is not needed: Tick asks for itself whether the world is covered, and this call
  // spares waiting for the next second.
  void OnMode(const SCENE_MODE&) { Tick(); }
};
