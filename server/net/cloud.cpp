/*
 * Talks to the database and the sign-in service in JSON over HTTP. Database writes go through
 * Write and sign-in calls through Ask, while results come back through callbacks.
 */
#include "server/net/cloud.h"

#include <boost/json.hpp>

#include "engine/base/type.h"

namespace server {

Cloud::Cloud(boost::asio::io_context& io, Peers peers)
    : io(io),
      peers(peers),
      signIn(io, "sign-in", peers.signIn, peers.owner),
      database(io, "database", peers.database, peers.owner) {}

// For "data" and "account/x" this gives "/account/x.json?ns=", then the prefix and "-data". The
// question mark is already in it, so callers add further parameters with "&".
std::string Cloud::Place(std::string_view name, const std::string& path) const {
  return "/" + path + ".json?ns=" + peers.prefix + "-" + std::string(name);
}
void Cloud::Write(std::string_view method, std::string_view name, const std::string& path, const json::value& value) {
  if (peers.database) database.Send({std::string(method), Place(name, path) + "&print=silent", json::serialize(value)});
}
// done runs only on status 200. After a failure, or without a database, it is never called, so
// nothing may depend on hearing back.
void Cloud::Read(std::string_view name, const std::string& path, std::function<void(const json::value&)> done,
                 const std::string& query) {
  if (!peers.database) return;
  database.Send(
      {"GET", Place(name, path) + query, "", true, [done = std::move(done)](int status, const std::string& text) {
         if (status == 200) done(M::ReadJson(text, 32));
       }});
}
void Cloud::Put(std::string_view name, const std::string& path, const json::value& value) {
  Write("PUT", name, path, value);
}
// PATCH leaves the fields that aren't named as they were, whereas Put replaces all that is at the
// path.
void Cloud::Change(std::string_view name, const std::string& path, const json::object& valueByPath) {
  Write("PATCH", name, path, valueByPath);
}

void Cloud::Ask(HttpClient& line, const std::string& path, const json::object& body,
                std::function<void(const json::object*)> done) {
  line.Send({"POST", "/identitytoolkit.googleapis.com/v1/" + path, json::serialize(body), !body.contains("idToken"),
             [done = std::move(done)](int status, const std::string& text) {
               json::value answer;
               if (status == 200) M::Quietly("sign-in", [&] { answer = M::ReadJson(text, 32); });
               // Unlike Read, this reports failure too, as a null pointer. The object lives only
               // during the call, so done must copy what it wants to keep.
               if (done) done(answer.if_object());
             }});
}
std::string Cloud::Project(std::string_view call) const {
  return "projects/" + peers.project + "/accounts:" + std::string(call);
}

// Each lookup has a line of its own, which the caller gets to hold. No answer, no users and an
// empty list all reach done as null.
std::shared_ptr<HttpClient> Cloud::WhoseToken(const std::string& token, Account done) {
  auto line = std::make_shared<HttpClient>(io, "sign-in", peers.signIn, peers.owner);
  Ask(*line, "accounts:lookup?key=" + peers.apiKey, {{"idToken", token}},
      [done = std::move(done)](const json::object* answer) {
        auto* users = answer ? answer->if_contains("users") : nullptr;
        auto* list = users ? users->if_array() : nullptr;
        done(list && !list->empty() ? list->front().if_object() : nullptr);
      });
  return line;
}
void Cloud::Restore(const json::array& accounts) {
  if (peers.signIn) Ask(signIn, Project("batchCreate"), {{"users", accounts}});
}
void Cloud::SetServer(const std::string& user, std::string_view server) {
  // The attributes are JSON written into a string, hence the serialize within the body.
  Ask(signIn, Project("update"),
      {{"localId", user}, {"customAttributes", json::serialize(json::object{{"SERVER", server}})}});
}
void Cloud::Delete(const std::string& user) { Ask(signIn, Project("delete"), {{"localId", user}}); }

void Cloud::SignInAs(const std::string& user, std::function<void(std::string)> done) {
  Ask(signIn, "accounts:signInWithCustomToken?key=" + peers.apiKey,
      {{"token", json::serialize(json::object{{"uid", user}})}, {"returnSecureToken", true}},
      [done = std::move(done)](const json::object* answer) {
        auto* token = answer ? answer->if_contains("idToken") : nullptr;
        // An empty string tells the caller that no token came.
        done(token && token->is_string() ? std::string(token->get_string()) : "");
      });
}

}
