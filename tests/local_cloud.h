// The local stand-ins for the cloud, on free ports: databases of a test's own, one sign-in service for all tests of a
// program. They end with it, however it ends.
#pragma once
#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <initializer_list>
#include <stdexcept>
#include <string>
#include <vector>

class LocalPeer {
 public:
  LocalPeer(std::initializer_list<const char*> command) {
    std::vector<const char*> words{"node"};
    words.insert(words.end(), command);
    words.insert(words.end(), {"--port", "0", nullptr});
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
