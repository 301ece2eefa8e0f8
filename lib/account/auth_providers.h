// The services beside the guest's sign-in.
#pragma once
#include "lib/account/auth_control.h"

namespace M {

Ptr<IAuthProcess> MakeGoogleProvider(), MakeAppleProvider();
Ptr<IAuthProcess> MakeNativeAppleProvider();  // for devices that sign in with Apple themselves

}
