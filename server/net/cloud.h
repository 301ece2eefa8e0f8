// What the server writes into the cloud database, and what it asks of the sign-in service.
#pragma once
#include <boost/json/object.hpp>

#include "server/net/http_client.h"

namespace server {

namespace json = boost::json;

class Cloud {
 public:
  struct Peers {
    int signIn = 9099, database = 9000;  // 0: there is none, and nothing is written
    std::string prefix = "dev", project = "demo-mino", apiKey = "dev";
    std::string owner = {};  // the word of whoever may do anything, there and here; none: nobody may
  };
  Cloud(boost::asio::io_context&, Peers);

  // In order over one connection; nothing waits for it. Database: "config", "data", "log" …
  void Read(std::string_view database, const std::string& path, std::function<void(const json::value&)> done,
            const std::string& query = "");
  void Put(std::string_view database, const std::string& path, const json::value&);
  void Change(std::string_view database, const std::string& path, const json::object& valueByPath);  // all at once
  bool Idle() const { return signIn.Idle() && database.Idle(); }

  using Account = std::function<void(const json::object* account)>;  // none: the token is nobody's
  // Over a line of its own, so that nobody waits behind made-up tokens. Whoever drops it wants no answer.
  std::shared_ptr<HttpClient> WhoseToken(const std::string& token, Account);
  void Restore(const json::array& accounts);                         // known players, once the service has started anew
  void SetServer(const std::string& user, std::string_view server);  // shows in the next refreshed token
  void Delete(const std::string& user);
  void SignInAs(const std::string& user, std::function<void(std::string token)>);  // for players played by script

 private:
  std::string Place(std::string_view database, const std::string& path) const;
  void Write(std::string_view method, std::string_view name, const std::string& path, const json::value&);
  static void Ask(HttpClient&, const std::string& path, const json::object& body,
                  std::function<void(const json::object*)> done = {});
  std::string Project(std::string_view call) const;
  boost::asio::io_context& io;
  Peers peers;
  HttpClient signIn, database;
};

}
