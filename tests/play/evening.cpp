/*
 * Runs the game server and the client in one process and keeps their clocks together. StartServer
 * hangs PollServer into Driver::between, and each poll moves the server's clock by what the
 * client's clock has moved since the last one, times the pace. Play starts the client; SetOut,
 * EnterWorld and ComeHome build on it and on each other, and End clears the static state that
 * would reach into the next evening. PlayElsewhere has the client in a process of its own, so it
 * polls the server and sets the clock by itself.
 */
#include "tests/play/evening.h"

#include <gtest/gtest.h>

#include <chrono>
#include <fstream>
#include <thread>

#include "engine/app/frame.h"
#include "engine/app/resources.h"
#include "engine/net/net.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/start/prepare.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/property.h"
#include "lib/ui/lock_control.h"
#include "server/net/cloud.h"
#include "tests/held_port.h"

namespace M {

namespace {

// An evening begins right after a ranking: the next one would change what heroes can do in the middle of a test.
struct Hour : testing::Environment {
  // Utc() counts ticks of 100 ns, so dividing by 10000 gives ms. The clock goes to the next full
  // ten minutes plus one second: 1'234'567 ms become 1'801'000.
  void SetUp() override {
    constexpr int64_t ranking = 10 * 60'000;
    const int64_t now = Time::Utc() / 10000;
    Time::SetUtc((now - now % ranking + ranking + 1000) * 10000);
  }
};
const auto* const hour = testing::AddGlobalTestEnvironment(new Hour);

// Frames pass faster than the cloud's stand-ins can answer the server: it gets as long as a frame shows.
bool Serve(server::GameServer& game) {
  using namespace std::chrono;
  // The limit is one frame of real time, whatever the game's clock says; without it a slow cloud
  // would hold up the client.
  const auto end = steady_clock::now() + duration<double>(Time::RealFrame());
  if (!game.TheWorld().cloud.Idle()) Driver::Listen();
  while (!game.Poll()) {
    if (game.TheWorld().cloud.Idle() || steady_clock::now() > end) return false;
    std::this_thread::sleep_for(200us);
  }
  return true;
}

void HearEverybody(server::World& world) {  // while time flies, nobody is taken for gone
  for (auto& [id, player] : world.players)
    if (player->connection) player->connection->lastHeard = world.clock.Now();
}

constexpr float busy = 300;  // seconds that the way in may take where everything is slow

// A named function, because End has to remove the same listener that Play added.
void SeeEveryPage() { LockControl::SetValue("LEVEL", 99); }

int PortOf(const std::string& address) { return std::stoi(address.substr(address.rfind(':') + 1)); }

std::string TestName() {
  const auto& test = *testing::UnitTest::GetInstance()->current_test_info();
  return std::string(test.test_suite_name()) + "." + test.name();
}
// Wipes what an earlier run left. Without a name it needs a running test to be named after, and a
// second evening of the same name would delete the first one's files.
std::filesystem::path EmptyFolder(std::string_view name) {
  const auto folder = std::filesystem::absolute("build/play") / (name.empty() ? TestName() : name);
  std::filesystem::remove_all(folder);
  std::filesystem::create_directories(folder);
  return folder;
}

}

bool HasArrived() { return PlaceControl::State == PLACE_STATE::IN && !Driver::Shown("LoadingSceneUI"); }

void AwaitAnswers() {  // as a thumb waits while a ring turns over the screen, and a list is still empty
  Driver::Until([] { return !Awaited() && !Driver::Shown("MLoading/Dim"); }, 20);
}
void TapOn(std::string_view name) {
  ASSERT_TRUE(Driver::Until([&] { return Driver::Shown(name) && !Driver::Shown("LoadingSceneUI"); })) << name;
  Driver::Frames(40);
  AwaitAnswers();
  Driver::Tap(name);
}
void TapInMenu(const std::string& cell) {
  TapOn("GameMenuUI/bt_menu");
  TapOn("MenuPopup/" + cell);
}

// Up to eight walks with 5 s each for an answer, 40 s in all, and her position is read again each
// time. If she isn't in the place, no walk begins and just the time passes.
bool MeetMia(const std::function<bool()>& answers) {
  for (int tries = 0; tries < 8; ++tries) {
    if (const Lease<Mino> mia = PlaceControl::GetMino("mia"))
      MinoControl::Move(mia->moveTrans->Pos() + Vec3(1.5f, 0, 0), false, false);
    if (Driver::Until(answers, 5)) return true;
  }
  return false;
}

Evening::Evening(std::string_view name, bool tutorial) : folder(EmptyFolder(name)), tutorial(tutorial) {
  StartServer();
}
// The hook and the log hold this object, so both have to go before it does.
Evening::~Evening() {
  End();
  Driver::between = {};
  LogTo({});
}

void Evening::StartServer() {
  polled = Time::Utc() / 10000;
  // The server's time may not run backwards across a restart: after Hurry the old server can be
  // far ahead, and then its last time counts. With polled at 1'000 and serverTime at 5'000 the new
  // one begins at 5'000.
  server::ServerOptions options{.now = std::max(polled, serverTime), .seed = 1, .recordFrames = true};
  if (!socketPort) {  // a restart answers there again
    socketPort = HoldPort();
    httpPort = HoldPort();
  }
  options.socketPort = socketPort;
  options.httpPort = httpPort;
  if (const char* late = std::getenv("LATE")) options.late = std::atoi(late);
  options.saves = (folder / "players.json").string();
  options.tutorial = tutorial;
  options.peers.signIn = PortOf(LocalSignIn());
  options.peers.database = PortOf(database.address);
  options.peers.owner = OwnersWord();
  game = std::make_unique<server::GameServer>(options);
  auto& cloud = game->TheWorld().cloud;
  cloud.Put("config", "ASIA1/port", socketPort);
  while (!cloud.Idle()) game->Poll();
  mia = std::make_unique<server::Mia>(*game);
  Driver::between = [this] { return PollServer(); };
}
bool Evening::PollServer() {  // its time is the client's, however fast the frames pass
  if (!game) return false;
  // A clock set back counts as no time passed. With polled at 1'000, now at 1'016 and a pace of
  // 10, the server moves by 160 ms.
  const int64_t now = Time::Utc() / 10000, passed = std::max<int64_t>(now - std::exchange(polled, now), 0);
  game->TheWorld().clock.Advance(passed * pace);
  if (pace > 1) HearEverybody(game->TheWorld());
  return Serve(*game);
}
void Evening::Hurry(int times) {
  pace = times;
  game->Advance(0);  // tells the client how late it is
}
// The time is kept for the next StartServer, and Mia goes first because she was made from the
// game. The hook stays in place; PollServer returns false as long as there is no game.
void Evening::StopServer() {
  serverTime = game->TheWorld().clock.Now();
  game->Stop();
  mia = nullptr;
  game = nullptr;
}

Dict<std::string, std::string> Evening::Settings(const std::string& device) const {
  const std::string port = std::to_string(httpPort);
  return {{"HONEYTIDE_FILES", (folder / device).string()},
          {"httpPort", port},
          {"storagePath", "http://127.0.0.1:" + port + "/static/"},
          {"authEmulator", LocalSignIn()},
          {"databaseEmulator", database.address}};
}

void Evening::Play(std::string_view scene) {
  LogTo([this](Level level, std::string_view text) {
    if (level != Level::Info) complaints.emplace_back(text);
    std::fprintf(stderr, "%.*s\n", static_cast<int>(text.size()), text.data());
  });
  isPlaying = true;
  const int64_t now = Time::Utc();  // a test may have chosen the hour
  auto settings = Settings("device");
  settings["stressCredential"] = OwnersWord();
  App::Begin({.width = width, .height = height, .window = false, .frame = 1 / 60.0f, .set = settings});
  Time::SetUtc(now);
  PrepareGame();
  if (!tutorial) LockNeeds::onLevelChange.Add(&SeeEveryPage);
  Scene::Load(scene);
}

void Evening::End() {
  // A second call does nothing, so a test may end the evening before the destructor does.
  if (!std::exchange(isPlaying, false)) return;
  LockNeeds::onLevelChange.Remove(&SeeEveryPage);
  LockControl::Dispose();  // the next one is a newcomer again
  App::End();
  MProperty::Forget();
  Resources::Overlay("");
}

void Evening::Pass(int64_t ms) {
  PassAsleep(static_cast<double>(ms) / 1000);
  // Counts this time as polled, or the next PollServer would add it once more.
  polled += ms;
  // Steps of a minute at most let everybody be heard in between: 150'000 ms go as 60'000, 60'000
  // and 30'000.
  for (int64_t step; ms > 0; ms -= step) {
    game->Advance(step = std::min<int64_t>(ms, 60'000));
    game->Poll();  // others read what they hear meanwhile
    HearEverybody(game->TheWorld());
  }
}

void Evening::SetOut() {
  Play();
  for (const char* button : {"bt_login", "bt_guest", "bt_start", "ConfirmConditionPopup/bt_ok"}) {
    if (!Driver::Until([&] { return Driver::Shown(button); }, busy)) throw Error(std::string("no way in: ") + button);
    Driver::Frames(30);
    Driver::Tap(button);
  }
}
void Evening::EnterWorld() {
  SetOut();
  if (!Driver::Until(HasArrived, busy)) throw Error("no way in: the journey doesn't end");
}
void Evening::ComeHome() {
  EnterWorld();
  if (!UntilShown("GameMenuUI/bt_menu")) throw Error("the display doesn't show");
  Driver::Frames(120);
}
server::Player& Evening::Me() { return *game->TheWorld().players.At(UserControl::userID()); }
void Evening::Give(const server::Goods& goods, server::Player& to) {
  server::Changes changes(game->TheWorld(), to);
  server::Give(game->TheWorld(), changes, goods);
}

pid_t Evening::StartClient(const std::string& script, const std::string& device, int in, int out) const {
  const std::string program = (std::filesystem::canonical("/proc/self/exe").parent_path() / "client").string();
  List<std::string> words{program, "--play", script};
  for (auto& [name, value] : Settings(device)) {
    words.push_back("--set");
    words.push_back(name + "=" + value);
  }
  // These pointers lead into words, which must neither change nor go before execv.
  std::vector<char*> arguments;
  for (auto& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  const pid_t process = fork();
  if (process) return process;
  prctl(PR_SET_PDEATHSIG, SIGTERM);
  if (in) {
    dup2(in, STDIN_FILENO);
    dup2(out, STDOUT_FILENO);
  }
  // Marks what is open from 3 upwards to be closed by execv, so the client doesn't inherit the
  // server's sockets.
  close_range(3, ~0u, CLOSE_RANGE_CLOEXEC);
  execv(program.c_str(), arguments.data());
  _exit(127);
}

int Evening::PlayElsewhere(const std::string& script, double mostSeconds) {
  const std::string file = (folder / "script").string();
  std::ofstream(file) << script;
  const pid_t process = StartClient(file, "device");
  const auto start = std::chrono::steady_clock::now();
  const int64_t utc = Time::Utc();
  int status = 0;
  while (waitpid(process, &status, WNOHANG) == 0) {
    const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
    if (passed.count() >= mostSeconds) kill(process, SIGKILL);
    // Real time drives this clock, and PollServer passes it on to the server; 2.5 s are 25'000'000
    // ticks. After a SIGKILL the loop goes on until waitpid reports the end, and 128 + 9 = 137 is
    // returned.
    Time::SetUtc(utc + static_cast<int64_t>(passed.count() * 1e7));
    if (!PollServer()) usleep(500);
  }
  return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

}
