// Requests to one peer, in order, over one kept connection. It ends with its client, and all that still waits there.
#pragma once
#include "engine/base/value.h"

namespace boost::asio {
class io_context;
}

namespace server {

class HttpClient {
 public:
  struct Job {
    std::string method, path, body;
    bool asOwner = true;                                                 // may do anything; else the body says for whom
    std::function<void(int status, const std::string& body)> done = {};  // status 0: three tries failed
    int tries = 3;
  };
  HttpClient(boost::asio::io_context&, std::string name, int port, std::string owner);  // on this machine; their word
  ~HttpClient();
  void Send(Job);
  bool Idle() const;

 private:
  struct Run;
  std::shared_ptr<Run> run;
};

}
