// The realtime database and the sign-in service, over their public REST and streaming interfaces.
#pragma once
#include <variant>

#include "engine/base/task.h"

namespace M {

struct Cloud {
  // Peers, as host:port on this machine, stand in for the services; without them the real ones are asked.
  static void Configure(std::string apiKey, std::string signInPeer, std::string databasePeer);
};
struct Snapshot {
  std::string key, json;    // no text: nothing is there
  List<Snapshot> children;  // in the query's order
  std::optional<std::string> Text() const;
  std::optional<int64_t> Whole() const;
  std::optional<double> Real() const;
};
enum class Change : uint8_t { Value, Added, Changed, Moved, Removed };
struct Watch : Counted {   // goes on until its end, whether somebody holds it or not
  virtual void End() = 0;  // nothing arrives afterwards, not even what was queued
};
using Scalar = std::variant<bool, double, std::string>;
class Branch {  // a path and a query on it; every step gives a new one
 public:
  static Branch At(std::string_view httpsAddress);  // one client per address
  Branch Child(std::string_view path) const, Push() const;
  std::string Key() const;
  Branch ByChild(std::string_view path) const, ByKey() const, ByValue() const, First(int) const, Last(int) const;
  Branch From(Scalar, std::string_view key = {}) const, To(Scalar, std::string_view key = {}) const;
  Branch Only(std::string_view text) const;
  Task<Snapshot> Get() const;
  Task<> Set(std::string json) const, Remove() const;
  Task<> Update(Dict<std::string, std::string> jsonByPath) const;  // all or none
  Ptr<Watch> On(Change, Callback<const Snapshot&>, Callback<const std::string&> refused = {}) const;
  void Gather() const;  // one stream here serves every watch and read below

 private:
  explicit Branch(Ptr<const struct Place> place) : place(std::move(place)) {}
  template <class F> Branch Step(F change) const;
  Ptr<const Place> place;
};
struct Credential {
  std::string provider, idToken, nonce, mail, password;
};
struct User : Counted {
  std::string id, name;
  List<std::string> providers;                                // "google.com", "apple.com", "password"; none: a guest
  virtual Task<std::string> IdToken(bool fresh = false) = 0;  // one refresh at a time, all callers share it
  virtual Task<> Link(Credential) = 0;                        // same id, one provider more
  virtual Task<> LinkInBrowser(std::string provider) = 0;
};
struct Stopped : Error {  // the player turned back
  using Error::Error;
};
struct SignIn {  // what the service refuses is an Error with the service's own word, such as "INVALID_PASSWORD"
  static Ptr<User> Current();  // kept from an earlier run, at once and without a network
  static Task<Ptr<User>> AsGuest(), With(Credential), Create(std::string mail, std::string password);
  static Task<Ptr<User>> InBrowser(std::string provider);
  static void Out();
};

}
