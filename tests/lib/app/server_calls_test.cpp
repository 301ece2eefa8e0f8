/*
 * Runs the server calls' registration through InvokeControl::Init and compares the key table with
 * the expected owners and ModelControl methods, both in order of registration.
 */
#include "lib/app/server_calls.h"

#include <gtest/gtest.h>

#include "lib/core/invoke_control.h"

using namespace M;

TEST(ServerCalls, AreRegisteredInOrder) {
  InvokeControl::Collections = {&RegistServerCalls};
  InvokeControl::Init();
  // The second run must start from an empty table, or the owners would be registered twice.
  InvokeControl::Init();  // again after a restart
  EXPECT_EQ(
      InvokeControl::InvokeKeyDic.Keys(),
      (List<std::string>{"PresentationControl", "GameControl", "ModelControl", "NotificationControl", "RecordControl",
                         "SocketControl", "MBillboardManager", "MUIManager", "ParticleControl"}));
  EXPECT_EQ(InvokeControl::InvokeKeyDic["ModelControl"],
            (List<std::string>{"ModelControl.UpdateModel", "ModelControl.UpdateField", "ModelControl.UpdateDictionary",
                               "ModelControl.UpdateList", "ModelControl.UpdateListAt"}));
}
