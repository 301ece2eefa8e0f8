#include "lib/account/auth_providers.h"

#include "engine/app/phone.h"
#include "lib/app/property.h"

namespace M {

namespace {

struct AuthProcesserGoogle : IAuthProcess {
  static Task<Credential> GetCredential() {
    return Phone::It()->Google(
        MProperty::Get("ApplicationManager", MProperty::RESOURCES).GetString("googleClientID").value_or(""), "");
  }
  Task<Ptr<User>> SignIn() override { co_return co_await M::SignIn::With(co_await GetCredential()); }
  Task<> LinkAsync(Ptr<User> user) override { co_await user->Link(co_await GetCredential()); }
};

struct AuthProcesserAppleFromAOS : IAuthProcess {  // in the browser, where there is no sign-in of the device's own
  Task<Ptr<User>> SignIn() override { co_return co_await M::SignIn::InBrowser("apple.com"); }
  Task<> LinkAsync(Ptr<User> user) override { co_await user->LinkInBrowser("apple.com"); }
};

}

Ptr<IAuthProcess> MakeGoogleProvider() { return Make<AuthProcesserGoogle>(); }
Ptr<IAuthProcess> MakeAppleProvider() { return Make<AuthProcesserAppleFromAOS>(); }

}
