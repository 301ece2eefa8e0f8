/*
 * Registers nine framework classes with InvokeControl, one template call for each, which makes
 * them available to calls from the server; a further framework class needs its own line in this
 * function.
 */
#include "lib/app/server_calls.h"

#include "lib/account/notification_control.h"
#include "lib/app/game_control.h"
#include "lib/core/invoke_control.h"
#include "lib/core/model_control.h"
#include "lib/net/records/record_player.h"
#include "lib/net/socket_control.h"
#include "lib/presentation/particle_control.h"
#include "lib/presentation/presentation_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/billboards.h"

namespace M {

void RegistServerCalls() {
  InvokeControl::Regist<PresentationControl>();
  InvokeControl::Regist<GameControl>();
  InvokeControl::Regist<ModelControl>();
  InvokeControl::Regist<NotificationControl>();
  InvokeControl::Regist<RecordControl>();
  InvokeControl::Regist<SocketControl>();
  InvokeControl::Regist<MBillboardManager>();
  InvokeControl::Regist<MUIManager>();
  InvokeControl::Regist<ParticleControl>();
}

}
