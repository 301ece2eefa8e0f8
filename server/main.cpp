#include <csignal>
#include <cstdio>
#include <ctime>

#include "engine/base/hold.h"
#include "server/game_server.h"
#include "server/village/mia.h"
#include "server/village/neighbours.h"

namespace {

volatile std::sig_atomic_t ended = 0;

}

int main(int count, char** words) {
  server::ServerOptions options;
  options.saves = ".run/players.json";
  for (int i = 1; i < count; ++i) {
    const std::string_view word = words[i];
    if (word == "--tutorial") options.tutorial = true;
    if (word == "--saves" && i + 1 < count) options.saves = words[++i];
  }
  std::signal(SIGINT, [](int) { ended = 1; });
  std::signal(SIGTERM, [](int) { ended = 1; });
  try {
    server::GameServer server(options);
    server::MoveIn(server);
    server::Mia mia(server);
    M::Log(M::Level::Info, "the game server listens");
    while (!ended) {
      if (server.Poll()) continue;
      timespec pause{0, 2'000'000};
      nanosleep(&pause, nullptr);
    }
    server.Stop();
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
