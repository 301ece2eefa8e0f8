// A whole game at hand: the cloud's stand-ins, the game server, whose faults a test holds, and the client as it is
// shipped, played here by Driver or in a process of its own. LATE=200 ./test walk: each answer comes 0.2 s late.
#pragma once
#include <filesystem>

#include "engine/app/app.h"
#include "engine/app/driver.h"
#include "server/economy/goods.h"
#include "server/game_server.h"
#include "server/village/mia.h"
#include "tests/local_cloud.h"

namespace M {

inline bool UntilShown(std::string_view name) {
  return Driver::Until([&] { return Driver::Shown(name); });
}
inline bool UntilGone(std::string_view name) {
  return Driver::Until([&] { return !Driver::Shown(name); });
}
bool HasArrived();                                   // in a place, and the journey's picture has gone
bool MeetMia(const std::function<bool()>& answers);  // walks after her, who strolls on
void AwaitAnswers();                                 // while a ring turns over the screen
void TapOn(std::string_view name);                   // once it shows, rests and no journey's picture covers it
void TapInMenu(const std::string& cell);             // from the display

class Evening {
 public:
  // Files and pictures lie below build/play/, in a folder with this name or the test's own, empty at first.
  explicit Evening(std::string_view name = {}, bool tutorial = false);
  ~Evening();

  void StartServer(), StopServer();
  server::GameServer& Server() const { return *game; }
  server::Player& Me();                                         // who plays here, as the server knows them
  void Give(const server::Goods& goods) { Give(goods, Me()); }  // {{"WOOD", 9}}
  void Give(const server::Goods&, server::Player& to);
  void Hurry(int times);  // so much faster than the client's passes the server's time; 1: as fast

  void Play(std::string_view scene = "InitScene");  // starts the client here
  void SetOut();                                    // and signs a new guest in, who is then on the way
  void EnterWorld();                                // and stands on the island, with everything there
  void ComeHome();                                  // and has the display at hand, with nothing moving any more
  void End();
  void Pass(int64_t ms);  // at once, everywhere; nobody is taken for gone meanwhile
  // A program of its own, to its end or until it's killed; its exit code, or 128 and the signal.
  int PlayElsewhere(const std::string& script, double mostSeconds = 600);
  pid_t StartClient(const std::string& script, const std::string& device, int in = 0, int out = 0) const;
  bool PollServer();  // true: it did something
  void Picture(std::string_view name) { Driver::Picture((folder / name).string() + ".png"); }
  const List<std::string>& Complaints() const { return complaints; }  // warnings and errors of the client here

  const std::filesystem::path folder;
  int width = 750, height = 1334;  // of the screen that the next start finds

 private:
  Dict<std::string, std::string> Settings(const std::string& device) const;
  LocalDatabase database;
  std::unique_ptr<server::GameServer> game;
  std::unique_ptr<server::Mia> mia;
  List<std::string> complaints;
  const bool tutorial;               // new players begin with it
  int socketPort = 0, httpPort = 0;  // 0: whichever is free
  int64_t polled = 0, serverTime = 0;
  int pace = 1;
  bool isPlaying = false;
};

}
