/*
 * Runs the game server as a process: it reads the options and the owner's word, then polls until
 * SIGINT or SIGTERM raises a flag, and stops the server. An error on the way is printed and makes
 * the exit code 1.
 */
#include <sys/resource.h>

#include <csignal>
#include <cstdio>
#include <fstream>

#include "engine/base/hold.h"
#include "server/game_server.h"
#include "server/village/mia.h"
#include "server/village/neighbours.h"

namespace {

volatile std::sig_atomic_t ended = 0;

std::string LastWordIn(const std::string& path) {
  std::ifstream file(path);
  std::string word;
  // Reading on to the end leaves the last word: "a b c" gives "c". A file that can't be opened
  // leaves it empty and throws as well.
  while (file >> word) {}
  return word.empty() ? throw M::Error(path + " doesn't hold the owner's word") : word;
}

void TakeAllFiles() {  // each line that somebody opens is one, and what is saved needs some, too
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
}

}

int main(int count, char** words) {
  server::ServerOptions options;
  options.saves = ".run/players.json";
  options.tutorial = true;
  std::string owner = ".run/owner";
  for (int i = 1; i < count; ++i) {
    const std::string_view word = words[i];
    if (word == "--own-island") options.tutorial = false;
    if (word == "--saves" && i + 1 < count) options.saves = words[++i];
    if (word == "--owner" && i + 1 < count) owner = words[++i];
  }
  std::signal(SIGINT, [](int) { ended = 1; });
  std::signal(SIGTERM, [](int) { ended = 1; });
  TakeAllFiles();
  try {
    options.peers.owner = LastWordIn(owner);
    server::GameServer server(options);
    server::MoveIn(server);
    server::Mia mia(server);
    M::Log(M::Level::Info, "the game server listens");
    while (!ended)
      if (!server.Poll()) server.Wait();
    server.Stop();
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
