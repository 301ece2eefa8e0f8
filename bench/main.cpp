// bench [NAME]: measures what players wait for, or only what has such a name; prints a table and adds it to
// bench/history. Times of work are the processor's, so that a busy machine shows the same; waiting is real.
#include <malloc.h>
#include <sys/resource.h>
#include <unistd.h>

#include <fmt/format.h>

#include <atomic>
#include <boost/json.hpp>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <thread>

#include "bench/curve.h"
#include "engine/app/frame.h"
#include "engine/app/tween.h"
#include "engine/sound/mixer.h"
#include "engine/sound/sound.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/simulation/simulate_control.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/sheets.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/net/records/record_player.h"
#include "lib/ui/mui_manager.h"
#include "server/fights/step.h"
#include "tests/game/all_sheets.h"
#include "tests/play/evening.h"

namespace {

using namespace M;
namespace json = boost::json;

// A reading means something only against another of the same clock: 2 s and 500,000,000 ns are
// 2500.
double Milliseconds(clockid_t clock) {
  timespec time;
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}
// By default this counts the processor time of the calling thread alone: sleep and the work of
// other threads or processes don't show. Whoever measures those must pass CLOCK_MONOTONIC.
template <class F> double Length(F&& work, clockid_t clock = CLOCK_THREAD_CPUTIME_ID) {
  const double start = Milliseconds(clock);
  work();
  return Milliseconds(clock) - start;
}
// Takes the smallest of several runs, as disturbances only add to a time. What counts is the
// number that `measure` returns, so a caller can prepare and clean up in there untimed. It runs
// once even when `times` is 0.
template <class F> double Best(int times, F&& measure) {
  double best = measure();
  while (--times > 0) best = std::min(best, measure());
  return best;
}

// The mean of 120 steps, so that work done only in some frames is spread over all of them.
double FrameLength() {
  constexpr int frames = 120;
  return Length([] {
           for (int i = 0; i < frames; ++i) App::Step();
         }) /
         frames;
}

// Two decimals below 10, none from there on: 3.14159 becomes 3.14, and 47.6 becomes 48.
std::string Short(double figure) { return fmt::format("{:.{}f}", figure, figure < 10 ? 2 : 0); }
void Print(std::string_view what, double figure, std::string_view unit, double most = 0) {
  // A `most` of 0 means that there is no goal. A figure equal to the goal still meets it, and a
  // missed one is only marked in the text: the run goes on.
  const std::string goal = most > 0 ? fmt::format("goal: {:g}{}", most, figure > most ? "  MISSED" : "") : "";
  const std::string line = fmt::format("{:<52}{:>10} {:<4}{}", what, Short(figure), unit, goal);
  std::puts(line.c_str());
  // Opened and closed for each line, so what was measured before a later failure is already in the
  // history. The path counts from the working directory.
  std::ofstream("bench/history", std::ios::app) << line << "\n";
}

void WriteDate() {
  const time_t now = std::time(nullptr);
  // A date such as 2000-01-31 09:05 takes 16 characters and the closing zero.
  char date[20];
  std::strftime(date, sizeof date, "%Y-%m-%d %H:%M", std::localtime(&now));
  std::ofstream("bench/history", std::ios::app) << "\n" << date << "\n";
}

// ---------------------------------------------------------------- sheets

constexpr size_t sheetBytes = 10'000'000;

// The sheets as they are, only longer: their rows again and again, with keys of their own.
std::vector<SheetText> LongSheets() {
  auto sheets = ReadAllSheets();
  for (auto& sheet : sheets) {
    // The parsed rows are kept apart from the text, which is overwritten next while they are still
    // being read.
    const json::value rows = json::parse(sheet.text);
    sheet.text = "[";
    // Each sheet gets an equal share: with 40 sheets, 250,000 bytes. The size is looked at only
    // between whole copies, so the last one may go beyond it. A sheet without rows must be left
    // out, for its text would never grow and the loop never end.
    for (int copy = 0; !rows.get_array().empty() && sheet.text.size() < sheetBytes / sheets.size(); ++copy)
      for (json::value row : rows.get_array()) {
        // Copy 0 keeps its keys. Later ones turn RING_1 into RING_1~1, RING_1~2 and so on, so that
        // no row takes the place of another with the same key.
        if (copy) row.at("key") = std::string(row.at("key").get_string()) + "~" + std::to_string(copy);
        // A text longer than its opening bracket already has a row, and only then is a comma due.
        sheet.text += (sheet.text.size() > 1 ? "," : "") + json::serialize(row);
      }
    sheet.text += "]";
  }
  return sheets;
}

// Parsing alone is the yardstick: the ratio of the two times says more than either, since a slower
// machine slows both.
void MeasureSheets() {
  const auto sheets = LongSheets();
  const double parsing = Best(5, [&] {
    return Length([&] {
      for (auto& [sheet, text, version] : sheets) json::value rows = json::parse(text);
    });
  });
  const double loading = Best(5, [&] {
    return Length([&] {
      for (auto& [sheet, text, version] : sheets) sheet->SetDataFromText(text, version);
    });
  });
  // Puts an empty list in place of the long one, so that later measurements in this process don't
  // carry these rows along.
  for (auto& [sheet, text, version] : sheets) sheet->SetDataFromText("[]", 0);
  Print("sheets of 10 MB, parsing alone", parsing, "ms");
  Print("sheets of 10 MB into rows", loading, "ms");
  // Loading in 30 ms what is parsed in 20 gives 1.5, within the goal of 2.
  Print("  as often as parsing", loading / parsing, "", 2);
}

// ---------------------------------------------------------------- the client as a program of its own

constexpr const char* signIn =
    "until bt_login\nframes 30\ntap bt_login\nuntil bt_guest\nframes 30\ntap bt_guest\nuntil bt_start\nframes 30\n";
// Needed in the first run only; the later scripts tap the start button and go straight on to the
// island.
constexpr const char* terms =
    "tap bt_start\nuntil ConfirmConditionPopup/bt_ok\nframes 30\ntap ConfirmConditionPopup/bt_ok\n";
// Waits up to 60 seconds for the map button, then lets 300 frames pass so that the island has
// settled before the program ends.
constexpr const char* island = "until GameMenuUI/bt_map 60\nframes 300\n";

void MeasureProgram() {
  Evening evening("bench");
  const auto play = [&](const std::string& script) {
    if (evening.PlayElsewhere(script)) throw Error("the client's script fails");
    rusage use;
    // RUSAGE_CHILDREN covers children that have ended and been waited for, so this must follow the
    // run. Linux gives the peak in kilobytes, hence the 1024.
    getrusage(RUSAGE_CHILDREN, &use);
    return static_cast<double>(use.ru_maxrss) / 1024;  // the most of any so far
  };
  // Must be the first run, for two reasons: it signs in, which the later scripts rely on, and the
  // peak over all children never falls, so after the run with pictures this smaller figure could
  // no longer be read.
  const double unseen = play(std::string(signIn) + terms + island);
  // Real time, because the work is done in another process, whose processor time this thread's
  // clock doesn't see. Starting and ending that process are part of it.
  const double start = Best(5, [&] { return Length([&] { play("until bt_start"); }, CLOCK_MONOTONIC); });
  // The picture makes the client draw although it has no window; the file itself isn't wanted.
  const double drawn = play(std::string("until bt_start\nframes 30\ntap bt_start\n") + island + "picture /dev/null");
  Print("start to title", start / 1000, "s", 1);
  Print("memory on the island", unseen, "MB", 250);
  Print("  with pictures and the software that draws them", drawn, "MB", 250);
}

// ---------------------------------------------------------------- a crowd

std::vector<Ptr<MinoData>> Gather(int people) {
  std::vector<Ptr<MinoData>> crowd;
  const Ptr<MinoData>& me = MinoControl::MyMinoData();
  const Vec3 here = MinoControl::MyMino()->moveTrans->Pos();
  for (int i = 0; i < people; ++i) {
    const std::string id = "walker" + std::to_string(i);
    auto data = Make<MinoData>();
    // Going through text fills a new object with the player's data. The id has to be changed
    // before the walker is registered, or all would go by the player's own.
    FromText(*data, ToText(*me));
    data->characterData->id = id;
    const Lease<Mino> mino = MinoControl::RegistMino(id, data);
    data->SetData(data);
    SimulateControl::AddSimulateData(id, data->characterData);
    // Rows of 25 around the player: with 500 people x runs from -12 to 12 and z from -10 to 9.
    // Number 30 stands at -7, -9.
    mino->moveTrans->SetPos(here + Vec3(static_cast<float>(i % 25 - 12), 0, static_cast<float>(i / 25 - 10)));
    crowd.push_back(data);
  }
  return crowd;
}

void SendAbout(const std::vector<Ptr<MinoData>>& crowd) {
  List<Vec3> path;
  for (auto& data : crowd) {
    const Vec3 here = data->characterData->trans->Pos();
    path.clear();
    // A zigzag about the walker's own place: -3,0 then 3,1 then -3,2 then 3,0 and so on. Fifty
    // points with some 6 units between them keep everybody walking while frames are measured.
    for (int i = 0; i < 50; ++i) path.push_back(here + Vec3(i % 2 ? 3 : -3, 0, i % 3));
    data->characterData->SetPath(path);
  }
}

// Returns only when the crowd is there and moving. The one registered last stands for all of them
// in both checks.
void FillTheIsland() {
  const auto crowd = Gather(500);
  const auto& last = MinoControl::minoDic.At(crowd.back()->characterData->id);
  if (!Driver::Until([&] { return last && last->object->Active(); })) throw Error("nobody is beamed down");
  SendAbout(crowd);
  const Vec3 before = last->moveTrans->Pos();
  Driver::Frames(60);
  // Figures that stand still would cost less and make the measurement look better than it is, so
  // this ends the run.
  if (last->moveTrans->Pos() == before) throw Error("nobody walks");
}

void MeasureFrame() {
  // Has to be set before this process draws for the first time. Child processes inherit it, so
  // main takes it back before it starts the software run.
  setenv("GALLIUM_NOOP", "1", 1);  // what we ask of the graphics chip costs us time; what it does with that, none
  const auto drawing = [] { return Best(10, [] { return Length(DrawFrame); }); };
  // This round's result is dropped: what the first pictures of a scene cost once should stay out
  // of the figures. The page gets such a round too.
  drawing();
  const double alone = Best(3, FrameLength), aloneDrawn = drawing();
  SubSceneControl::ShowSceneInvoke("CHARACTER");
  Driver::Frames(60);
  drawing();
  const double page = Best(3, FrameLength) + drawing();
  // Closes the heroes' page, so that the crowd is measured over the same HUD as the empty island.
  Driver::Back();
  Driver::Frames(60);
  FillTheIsland();
  const double together = Best(3, FrameLength), togetherDrawn = drawing();
  Print("frame of the island and the HUD", alone + aloneDrawn, "ms");
  Print("frame of the heroes' page", page, "ms");
  // The goal holds for both parts together: 2.5 ms of logic and 1.2 of drawing make 3.7 and meet
  // it.
  Print("frame of 500 walking figures and the HUD", together + togetherDrawn, "ms", 4);
  Print("  logic and layout", together, "ms");
  Print("  drawing, without the chip's part", togetherDrawn, "ms");
}

void MeasureSoftware(Evening& evening) {  // in a run of its own: the driver can't be told twice
  FillTheIsland();
  evening.Picture("crowd");
  // Real time, since a software renderer may share its work among threads that this thread's clock
  // leaves out.
  Print("  the chip's part, done in software", Best(3, [] { return Length(DrawFrame, CLOCK_MONOTONIC); }), "ms");
}

// ---------------------------------------------------------------- many players

// They hunt, most on islands of their own, buy and chat, each once in two seconds; the server has its own thread's
// time.
class Crowd {
 public:
  // Returns once all have a token and the threads are started; logging in goes on in those threads
  // while the caller polls the server.
  Crowd(server::GameServer& server, int people) {
    for (int i = 0; i < people; ++i)
      server.TheWorld().cloud.SignInAs(Name(i), [&, i](const std::string& token) { tokens[i] = token; });
    while (static_cast<int>(tokens.size()) < people) server.Poll();
    for (int part = 0; part < parts; ++part)
      threads.emplace_back([this, part, port = server.SocketPort()] { Play(part, port); });
  }
  // A thread looks at isOver only between two rounds, so this may take about two seconds. Joining
  // here keeps the members alive for as long as the threads use them.
  ~Crowd() {
    isOver = true;
    for (auto& thread : threads) thread.join();
  }

 private:
  // People are dealt out by remainder: number 7 belongs to part 3.
  static constexpr int parts = 4;
  static std::string Name(int number) { return "crowd" + std::to_string(number); }
  struct Person : server::Visitor {
    using Visitor::Visitor;
    // Set by the first frame from the server; until then the person asks for nothing.
    bool isIn = false;
    int turn = 0;
  };
  // Runs in a thread of its own, with its own io_context and its own people, so that these need no
  // lock.
  void Play(int part, int port) {
    boost::asio::io_context io;
    // Declared after `io`, so the people go first and never outlive the context they work with.
    std::map<int, std::unique_ptr<Person>> people;
    for (auto& [number, token] : tokens)
      if (number % parts == part) {
        auto& one = people[number] = std::make_unique<Person>(io, port, Name(number));
        // The bare pointer stays good, because the map holds the person by unique_ptr until the
        // thread is done.
        one->onFrame = [person = one.get()](auto&) { person->isIn = true; };
        one->LogIn(token);
      }
    while (!isOver)
      for (auto& [number, one] : people) {
        if (one->isIn) Act(*one, number, one->turn++);
        // An io_context that has run out of work stays stopped, and run_for would return at once
        // without this.
        io.restart();
        // Shares two seconds among the people of this part: 125 of them get 16,000 microseconds
        // each, so everyone's turn comes round about every two seconds. Messages for all the
        // others are handled meanwhile too.
        io.run_for(std::chrono::microseconds(2'000'000 / people.size()));
      }
  }
  static void Act(server::Visitor& one, int number, int turn) {
    // Of each five, two travel first: number 10 to VILLIGE, 11 to FOREST_1, while 12, 13 and 14
    // stay where they are. Travellers start to hunt at their next turn.
    if (turn == 0 && number % 5 < 2) return one.Travel(number % 5 ? "FOREST_1" : "VILLIGE");
    if (turn < 2) return one.Ask("Mino.Auto", {true, 0});
    // The number shifts the cycle, so that not everybody does the same at once: person 4 buys at
    // turn 2, chats at turn 3 and asks for the ranks at turn 4.
    switch ((turn + number) % 3) {
      case 0:
        return one.Ask("Shop.Buy", {"MAP_FOREST"});
      case 1:
        return one.Say("Who comes along?");
      default:
        return one.Ask("Rank.Power", {100});
    }
  }
  std::map<int, std::string> tokens;
  // Atomic, as one thread writes it while four others read it.
  std::atomic<bool> isOver = false;
  std::vector<std::thread> threads;
};

void MeasureMany(int people) {
  LocalDatabase database;
  // Reads the digits after the last colon. Without a colon npos + 1 wraps round to 0, and the
  // whole text is read as the number.
  const auto port = [](const std::string& address) { return std::stoi(address.substr(address.rfind(':') + 1)); };
  // Port 0 lets the system pick a free one; Crowd asks the server which it became.
  server::ServerOptions options{.socketPort = 0, .httpPort = 0};
  options.peers.signIn = port(LocalSignIn());
  options.peers.database = port(database.address);
  options.peers.owner = OwnersWord();
  options.newcomers = people;
  options.saves = "build/many.json";
  // What an earlier run has saved must not join this crowd.
  std::filesystem::remove(options.saves);
  // Stays silent until main sets the log back after the last crowd.
  LogTo([](auto...) {});
  server::GameServer server(options);
  double longest = 0;
  // Polls for that many seconds of real time. An idle server sleeps 2 ms, which thread time
  // doesn't count, so a Length around this is the work alone. `longest` keeps the most that a
  // single Poll has taken.
  const auto serve = [&](int seconds) {
    for (const double end = Milliseconds(CLOCK_MONOTONIC) + seconds * 1e3; Milliseconds(CLOCK_MONOTONIC) < end;) {
      bool did = false;
      longest = std::max(longest, Length([&] { did = server.Poll(); }));
      if (!did) usleep(2000);
    }
  };
  // Declared after the server, so it ends first: its threads are joined while the server still
  // exists.
  Crowd crowd(server, people);
  const auto hunting = [&] {
    return std::ranges::count_if(server.TheWorld().players,
                                 [](auto& one) { return one.second->connection && one.second->autoRange > 0; });
  };
  // Each try serves one second more, and after 90 of them without a full crowd the run fails.
  // Measuring begins only when everybody is connected and hunting.
  for (int tries = 0; hunting() < people; serve(1))
    if (++tries > 90) throw Error(fmt::format("only {} of {} play", hunting(), people));
  constexpr int seconds = 10;
  // Forgets the peaks from signing in and logging in, which aren't part of the steady load.
  longest = 0;
  const double work = Length([&] { serve(seconds); });
  // Spreads the work over the steps: if a step lasted 100 ms, then 1,500 ms of work in 10 seconds
  // would be 15 ms a step.
  Print(fmt::format("{} hunt, buy and chat: the server's work in a step", people),
        work * server::stepTime / (seconds * 1000), "ms", server::stepTime);
  Print("  the longest that anybody waits for it", longest, "ms", server::stepTime);
}

// ---------------------------------------------------------------- records

void MeasureRecords() {
  constexpr int lists = 100, each = 100;
  const std::string me = UserControl::userID();
  std::string text = "[";
  for (int i = 0; i < lists; ++i) {
    text += i ? ",{\"items\":[" : "{\"items\":[";
    // The numbers count on across the lists, from 0 to 9,999, so that the last record can be told
    // from all others.
    for (int k = 0; k < each; ++k)
      text += fmt::format(R"({}{{"type":"IFIELD","sender":"{}","data":{{"args":["{}","exp",{}]}}}})", k ? "," : "", me,
                          me, i * each + k);
    text += "]}";
  }
  text += "]";
  const double length = Best(3, [&] {
    return Length([&] {
      RecordControl::Play(text);
      // The step is timed as well, so that work which Play leaves to the next frame isn't missed.
      App::Step();
    });
  });
  // The records set a value and don't add to it, so after three rounds it is still that of the
  // last record, 9,999.
  if (MinoControl::MyMinoData()->exp != lists * each - 1) throw Error("the records were not played");
  // 10,000 records in 40 ms are 250,000 a second.
  Print("records played in a second", lists * each / length * 1000, "");
}

// ---------------------------------------------------------------- motions, screens, an hour later

void MeasureTweens() {
  // The same frame without the motions, taken first and subtracted at the end.
  const double alone = Best(3, FrameLength);
  float sum = 0;
  std::vector<Ptr<Tween>> tweens;
  const Ref<Object> me = MinoControl::MyMino()->object;
  // A thousand seconds each, far longer than the measured frames, so that none ends on the way and
  // lightens the load.
  for (int i = 0; i < 10'000; ++i)
    tweens.push_back(Play(me, [&](float share) { sum += share; }, {.seconds = 1000, .ease = Ease::outBack}));
  Print("a frame's share of 10,000 motions", Best(3, FrameLength) - alone, "ms");
  // Their callbacks write to `sum`, which ends with this function, and they would weigh on
  // whatever is measured next.
  for (auto& tween : tweens) tween->Kill();
}

// The second number in statm is the pages held in real memory: 25,600 pages of 4,096 bytes are 100
// MB. Memory that was freed but not given back to the system still counts.
double MemoryNow() {
  long pages = 0, held = 0;
  std::ifstream("/proc/self/statm") >> pages >> held;
  return static_cast<double>(held * sysconf(_SC_PAGESIZE)) / (1 << 20);
}

void MeasureScreens() {
  const auto open = [] {
    auto screen = MUIManager::AddUI("Prefab/UI/ui/settings/SettingGameUI", false);
    // Belongs to the opening: first-frame hooks and the layout of screens run in a step, not in
    // AddUI.
    App::Step();
    return screen;
  };
  const auto openAndClose = [&] {
    open()->Close();
    Driver::Frames(60);
  };
  openAndClose();  // reads the template
  const double length = Best(5, [&] {
    Lease<MUIItem> screen;
    // Only this is timed; closing and the 60 frames after it make room for the next round.
    const double opening = Length([&] { screen = open(); });
    screen->Close();
    Driver::Frames(60);
    return opening;
  });
  Print("opening the largest screen", length, "ms");
  // Taken after the rounds above, so that what the first openings load for good isn't mistaken for
  // growth.
  const double before = MemoryNow();
  for (int i = 0; i < 200; ++i) openAndClose();
  Print("memory at first", before, "MB");
  Print("  after an hour's worth of screens", MemoryNow(), "MB");
  // Leaves the world for the title, so nothing that needs the island can follow.
  ApplicationManager::Restart();
  if (!Driver::Until([] { return Driver::Shown("bt_start"); }, 60)) throw Error("no title after a restart");
  Print("  after a restart", MemoryNow(), "MB");
}

// ---------------------------------------------------------------- a full bag, many journeys

void MeasureBag(Evening& evening) {
  constexpr int things = 1000;
  evening.Give({{"RING_1", things / 2}, {"COAT_3", things / 2}});
  const auto held = [] { return DataControl::MyLoadData->inventoryData->changeableItemDic.size(); };
  // The gifts take some frames to arrive; a bag opened earlier would be measured with too few
  // things.
  if (!Driver::Until([&] { return held() >= things; })) throw Error("the things don't arrive");
  Driver::Frames(60);
  // From the tap to the frame in which the bag is shown. The frames that follow, which settle and
  // close it, aren't timed but let each round start from the same island.
  const double length = Best(3, [] {
    const double opening = Length([] {
      Driver::Tap("GameMenuUI/bt_bag");
      if (!Driver::Until([] { return Driver::Shown("InventoryEquipUI"); })) throw Error("no bag");
    });
    Driver::Frames(60);
    Driver::Back();
    Driver::Frames(60);
    return opening;
  });
  Print("opening a bag of a thousand things", length, "ms", 100);
}

// Asks the allocator for what is in use, the heap's blocks and the large mapped ones. Unlike
// MemoryNow it leaves out freed memory that malloc keeps, so that small growth can be seen.
double MemoryInUse(Evening& evening) {
  // The server shares this process, and the frames it remembers would pass for memory that
  // journeys cost.
  evening.Server().ForgetFrames();
  const auto now = mallinfo2();
  return static_cast<double>(now.uordblks + now.hblkhd) / (1 << 20);
}

void TravelTo(const std::string& map) {
  PlaceControl::Move(map);
  // All three are needed: the state may still be that of the old place, and the map may be set
  // before the button can be tapped.
  const auto isThere = [&] {
    return PlaceControl::State == PLACE_STATE::IN && PlaceControl::CurrentMapAssetData->key == map &&
           Driver::Shown("GameMenuUI/bt_map");
  };
  if (!Driver::Until(isThere, 60)) throw Error("no way to " + map);
  Driver::Frames(60);
}

void MeasureJourneys(Evening& evening) {
  const auto travel = [](int times) {
    // Begins with VILLIGE, so an even number of journeys ends on the ISLAND, where the later
    // measurements expect to be.
    for (int i = 0; i < times; ++i) TravelTo(i % 2 ? "ISLAND" : "VILLIGE");
  };
  // Twenty journeys first, so that what both places load once and keep doesn't count as growth.
  travel(20);
  const double before = MemoryInUse(evening);
  travel(200);
  // Memory can also shrink between the two readings; that counts as 0.
  Print("memory more after 200 changes of place", std::max(MemoryInUse(evening) - before, 0.0), "MB", 1);
}

// ---------------------------------------------------------------- sound

struct Scores : Counted {
  Dict<std::string, List<Tone>> effects, music;
  FIELDS(Scores, effects, music)
};

struct Loudness {
  double power = 0, count = 0, atLimit = 0;
  void Add(const std::vector<float>& samples) {
    for (const float sample : samples) {
      power += sample * sample;
      // The comparison adds 1 for a sample near full scale on either side, and 0 otherwise.
      atLimit += std::abs(sample) > 0.94f;
    }
    count += static_cast<double>(samples.size());
  }
  // Ten times the logarithm of the mean square, against a full scale of 1: a mean of 0.01 is -20
  // dB. Pure silence gives minus infinity.
  double Decibel() const { return 10 * std::log10(power / count); }
};

void MeasurePiece(const std::string& name, const List<Tone>& tones) {
  Piece piece(tones, true);
  // Whole seconds only; what is left at the end is not played.
  const size_t seconds = piece.Length() / soundRate;
  // Two channels, so twice as many floats as the frames that Add is asked for.
  std::vector<float> second(soundRate * 2);
  Loudness loudness;
  const double work = Length([&] {
    for (size_t i = 0; i < seconds; ++i) {
      // Add puts its sound on top of what is there, so the second before has to be wiped.
      std::ranges::fill(second, 0.f);
      piece.Add(second.data(), soundRate);
      loudness.Add(second);
    }
  });
  size_t turns = 1;
  // The tone with the most turns decides when the whole repeats: a piece of 90 seconds with 4
  // turns is the same again after 6 minutes.
  for (const Tone& tone : tones) turns = std::max(turns, tone.turns.size());
  Print(fmt::format("a second of {}, {:.0f} dB", name, loudness.Decibel()), work / static_cast<double>(seconds), "ms");
  Print("  the same again after", static_cast<double>(seconds * turns) / 60, "min");
}

void MeasureBlows(const List<Tone>& blow) {
  Mixer mixer;
  for (uint32_t i = 1; i <= 10; ++i) mixer.Play(std::make_unique<Piece>(blow, false, i), 1, 1);
  // Two floats a frame, so this is a tenth of a second, and Mix gets half the size.
  std::vector<float> heard(soundRate / 5);
  mixer.Mix(heard.data(), heard.size() / 2);
  Loudness loudness;
  loudness.Add(heard);
  Print("ten blows at once: samples at the device's limit", loudness.atLimit / loudness.count * 100, "%");
}

// An evening to listen to: the title, home, the village, a hunt, a new level, the cave.
void HearAnEvening() {
  const char* file = "build/evening.wav";
  Sound::WriteTo(file);
  Evening evening("sound");
  evening.EnterWorld();
  const auto learn = [&](int exp) { evening.Give({{"ADD_EXP", exp}}); };
  const auto hunt = [](int seconds) {
    Driver::Frames(120);
    Driver::Tap("gameActionUI/bt_auto");
    Driver::Frames(120);
    // Two seconds after the tap the hero must be fighting by itself, or the recording would hold a
    // minute of standing about.
    if (!MinoControl::MyMinoData()->characterData->auto_) throw Error("nobody hunts");
    Driver::Frames(seconds * 60);
  };
  learn(60);  // before that nobody may leave blows to the hero
  hunt(40);
  TravelTo("VILLIGE");
  Driver::Frames(1800);
  learn(5000);
  Driver::Frames(600);
  TravelTo("FOREST_1");
  hunt(60);
  TravelTo("CAVE_1");
  Driver::Frames(1800);
  Sound::WriteTo("");
  std::printf("%s: an evening to listen to\n", file);
}

void MeasureSound() {
  const auto scores = Resources::Load<Scores>("Sound/sounds");
  for (auto& [name, tones] : scores->music) MeasurePiece(name, tones);
  MeasureBlows(scores->effects.At("HIT"));
  HearAnEvening();
}

}

int main(int count, char** words) {
  // Without a name everything is asked for, except `software` and `curve`, which are compared
  // directly and run only when named.
  const std::string_view only = count > 1 ? words[1] : "";
  const auto asked = [&](std::string_view name) { return only.empty() || only == name; };
  // The software run is started by the frame run and adds its line beneath that date; the curve
  // writes nothing to the history.
  if (only != "software" && only != "curve") WriteDate();
  try {
    if (asked("program")) MeasureProgram();
    if (asked("sheets")) {
      RegisterSheets();
      MeasureSheets();
    }
    if (asked("many")) {
      for (int people : {500, 900}) MeasureMany(people);
      LogTo({});
    }
    if (asked("sound")) MeasureSound();
    if (only == "curve") TellTheCurve(count > 2 ? std::stoi(words[2]) : 1);
    // These share one evening, as each needs a player on the island.
    if (asked("frame") || asked("records") || asked("screens") || asked("bag") || asked("journeys") ||
        only == "software") {
      Evening evening("bench");
      evening.EnterWorld();
      if (!Driver::Until([] { return Driver::Shown("GameMenuUI/bt_map"); }, 60)) throw Error("no island");
      Driver::Frames(300);
      if (asked("journeys")) MeasureJourneys(evening);
      if (asked("bag")) MeasureBag(evening);
      if (asked("records")) MeasureRecords();
      if (asked("screens")) MeasureTweens();
      // Leaves 500 walkers behind, so what compares single frames or memory on a quiet island
      // comes before it.
      if (asked("frame")) MeasureFrame();
      if (only == "software") MeasureSoftware(evening);
      // The last one, because its restart ends on the title.
      if (asked("screens")) MeasureScreens();
    }
    if (asked("frame")) {
      // The child writes to the same output; lines still held here would otherwise appear after
      // its own.
      std::fflush(stdout);
      unsetenv("GALLIUM_NOOP");
      // The path is resolved here, since inside the shell /proc/self would mean the shell.
      return std::system((std::filesystem::canonical("/proc/self/exe").string() + " software").c_str());
    }
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
