// Where the player's browser comes back to after signing in with a provider.
#pragma once
#include "engine/base/task.h"

namespace M {

class BrowserReturn {  // listens on this machine as long as it lives
 public:
  BrowserReturn();
  BrowserReturn(const BrowserReturn&) = delete;
  ~BrowserReturn();
  std::string Address() const;
  Task<std::string> Wait();  // the whole address that the browser was sent to; empty: nobody came for ten minutes

 private:
  int listener, port = 0;
};

}
