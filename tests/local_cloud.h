// The local stand-ins for the cloud, on free ports: databases of a test's own, one sign-in service for all tests of a
// program. They end with it, however it ends.
#pragma once
#include <fcntl.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <initializer_list>
#include <stdexcept>
#include <string>
#include <vector>

#include "server/net/token.h"

// Whoever says it is the owner of all that this program starts.
inline const std::string& OwnersWord() {
  static const std::string word = server::RandomKey();
  return word;
}
inline std::string AsOwner() { return "Bearer " + OwnersWord(); }  // for the header "Authorization"

class LocalPeer {
 public:
  LocalPeer(std::initializer_list<const char*> command) {
    std::vector<const char*> words{"node"};
    words.insert(words.end(), command);
    words.insert(words.end(), {"--owner", OwnersFile().c_str(), "--port", "0", nullptr});
    int ends[2];
    if (pipe2(ends, O_CLOEXEC)) throw std::runtime_error("no pipe");
    process = fork();
    if (!process) {
      prctl(PR_SET_PDEATHSIG, SIGTERM);
      dup2(ends[1], STDOUT_FILENO);
      close_range(3, ~0u, CLOSE_RANGE_CLOEXEC);
      execvp(words[0], const_cast<char**>(words.data()));
      _exit(127);
    }
    close(ends[1]);
    std::string line;  // "listening on 127.0.0.1:9000"
    for (char letter; read(ends[0], &letter, 1) == 1 && letter != '\n';) line += letter;
    close(ends[0]);
    address = line.substr(line.rfind(' ') + 1);
    if (address.empty()) throw std::runtime_error(std::string(words[1]) + " does not start");
  }
  LocalPeer(const LocalPeer&) = delete;
  ~LocalPeer() {
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
  }
  std::string address;  // host:port

 private:
  static const std::string& OwnersFile() {  // which only this program's own processes see
    static const std::string path = [] {
      const std::string line = "Authorization: " + AsOwner();
      const int file = memfd_create("owner", MFD_CLOEXEC);
      if (write(file, line.data(), line.size()) < 0) throw std::runtime_error("no place for the owner's word");
      return "/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(file);
    }();
    return path;
  }
  pid_t process;
};

// With the same content and rights as a developer's; starts within a tenth of a second.
struct LocalDatabase : LocalPeer {
  LocalDatabase()
      : LocalPeer(
            {"server/peers/database.js", "--seed", "server/peers/seed.json", "--rules", "server/peers/rules.json"}) {}
};

inline const std::string& LocalSignIn() {
  static LocalPeer peer{"server/peers/sign_in.js"};
  return peer.address;
}
