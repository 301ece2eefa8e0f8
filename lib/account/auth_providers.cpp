/*
 * Signs a player in, or links a signed-in user, through Google or Apple. A provider either goes
 * through the browser or gets a Credential from the phone, which it hands to SignIn::With or to
 * the user's Link. Errors pass on to AuthControl, which logs them and turns them into a text for
 * the player.
 */
#include "lib/account/auth_providers.h"

#include <fmt/ranges.h>
#include <openssl/rand.h>
#include <openssl/sha.h>

#include "engine/app/phone.h"
#include "lib/app/property.h"
#include "lib/core/util/utils.h"

namespace M {

namespace {

struct AuthProcesserGoogle : IAuthProcess {
  static constexpr const char* id = "google.com";
  static Task<Credential> GetCredential() {
    return Phone::It()->Google(
        MProperty::Get("ApplicationManager", MProperty::RESOURCES).GetString("googleClientID").value_or(""), "");
  }
  Task<Ptr<User>> SignIn() override {
    // A device without accounts has none to offer, so the browser takes over; LinkAsync decides
    // alike.
    if (!Phone::It()->HasAccounts()) co_return co_await M::SignIn::InBrowser(id);
    co_return co_await M::SignIn::With(co_await GetCredential());
  }
  Task<> LinkAsync(Ptr<User> user) override {
    if (!Phone::It()->HasAccounts()) co_return co_await user->LinkInBrowser(id);
    co_await user->Link(co_await GetCredential());
  }
};

struct AuthProcesserAppleFromAOS : IAuthProcess {  // in the browser, where there is no sign-in of the device's own
  Task<Ptr<User>> SignIn() override {
    try {
      const Ptr<User> user = co_await M::SignIn::InBrowser("apple.com");
      Log(Level::Info, fmt::format("User signed in successfully: {0} ({1})", user->name, user->id));
      co_return user;
    } catch (const std::exception& error) {
      Log(Level::Error, std::string("SignInWithProviderAsync encountered an error: ") + error.what());
      // The same exception goes on, type and all, since Explain has to recognise Stopped.
      throw;
    }
  }
  Task<> LinkAsync(Ptr<User> user) override { co_await user->LinkInBrowser("apple.com"); }
};

std::string Nonce() {
  constexpr std::string_view letters = "0123456789ABCDEFGHIJKLMNOPQRSTUVXYZabcdefghijklmnopqrstuvwxyz-._";
  constexpr size_t length = 32;
  std::string nonce;
  while (nonce.size() < length) {
    unsigned char bytes[16];
    if (RAND_bytes(bytes, sizeof bytes) != 1) throw Error("no random bytes");
    // Bytes from 64 up are dropped, which keeps the 64 letters equally likely: 10 gives A, 200
    // gives nothing. On average 4 of 16 bytes serve, so 32 letters take about 8 rounds.
    for (unsigned char byte : bytes)
      if (byte < letters.size() && nonce.size() < length) nonce += letters[byte];
  }
  return nonce;
}
std::string Hashed(const std::string& nonce) {
  unsigned char hash[SHA256_DIGEST_LENGTH];
  SHA256(reinterpret_cast<const unsigned char*>(nonce.data()), nonce.size(), hash);
  // Two lowercase digits a byte, with a leading zero: 10 gives 0a, and the 32 bytes make 64
  // digits.
  return fmt::format("{:02x}", fmt::join(hash, ""));
}

struct AuthProcesserApple : IAuthProcess {
  AuthProcesserApple() { MUtils::AddOnlyOne(Phone::It()->onAppleID, {&AuthControl::SetAppleID}); }
  Task<Credential> asked;
  Task<Credential> GetCredential() {  // Apple signs the hash; who knows the nonce proves to have asked for it
    // The task is kept in the provider so that a second call sees the first one's open window
    // instead of replacing it.
    if (!asked.Done()) throw Error("Apple's window is open already");
    const std::string nonce = Nonce();
    asked = Phone::It()->Apple(Hashed(nonce));
    Credential credential = co_await asked;
    credential.nonce = nonce;
    co_return credential;
  }
  Task<Ptr<User>> SignIn() override { co_return co_await M::SignIn::With(co_await GetCredential()); }
  Task<> LinkAsync(Ptr<User> user) override { co_await user->Link(co_await GetCredential()); }
};

}

Ptr<IAuthProcess> MakeGoogleProvider() { return Make<AuthProcesserGoogle>(); }
// The browser's variant, which AuthControl::Init enters under APPLE.
Ptr<IAuthProcess> MakeAppleProvider() { return Make<AuthProcesserAppleFromAOS>(); }
Ptr<IAuthProcess> MakeNativeAppleProvider() { return Make<AuthProcesserApple>(); }

}
