/*
 * Tests the client's messaging over a real socket, with the test itself playing the game host.
 * Host collects the frames that the client sends and writes back whatever a test wants, whole, cut
 * or damaged. The fixture turns each callback of the client into a short text in notes, so one
 * string comparison checks both what happened and in which order. Enter logs in, Settle waits
 * until the client has read everything said so far, and Leave followed by Start acts as a restart
 * against the same host. Notes empties what it returns, so each check sees only what is new.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <boost/json.hpp>
#include <mutex>

#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/assets/sheet.h"
#include "lib/core/time_control.h"
#include "lib/net/http_request.h"
#include "lib/net/records/record_player.h"
#include "lib/net/request.h"
#include "lib/net/server_control.h"
#include "lib/net/socket_control.h"
#include "lib/net/surroundings.h"
#include "tests/frames.h"
#include "tests/peer.h"

namespace M {

namespace {

using namespace std::literals;
namespace json = boost::json;

class Host {  // plays the game host: the test reads what came and says what it likes
 public:
  // Takes out the frames that are complete and ends each with a newline, which WaitForFrame
  // counts. Gives an empty text when there are none.
  std::string Received() {  // frames, as text
    std::lock_guard guard(lock);
    std::string texts;
    while (auto frame = frames.Next())
      if (*frame != R"({"t":1})") texts += *frame + "\n";  // pings come when they like
    return texts;
  }
  // Gathers over several checks, because Received hands out each frame only once. The result of
  // the wait is not looked at: when time runs out, what has come so far is returned and the
  // caller's comparison fails.
  std::string WaitForFrame(int count = 1) {
    std::string frames;
    WaitFor([&] {
      frames += Received();
      return std::count(frames.begin(), frames.end(), '\n') >= count;
    });
    return frames;
  }
  // Writes bytes as they are, without a length, so that a test can cut or spoil a frame. Needs a
  // connected client, as handle is -1 until then.
  void Write(std::string_view bytes) { Peer::Line{handle}.Write(bytes); }
  void Say(std::string_view frame) { Write(PackFrame(frame)); }
  // Shuts down both directions without closing the descriptor, so the reading loop below gets an
  // empty read and ends.
  void Close() { shutdown(handle, SHUT_RDWR); }

 private:
  std::atomic<int> handle = -1;
  std::mutex lock;
  FrameReader frames{1 << 20};

 public:
  // Last: it ends before what it writes to.
  Peer peer{[this](Peer::Line& line) {
    handle = line.handle;
    for (std::string bytes; !(bytes = line.Read()).empty();) {
      // Taken only after Read has returned, so the test can fetch frames while the loop waits for
      // more bytes.
      std::lock_guard guard(lock);
      frames.Add(bytes);
    }
  }};
};

struct Texts : AssetData<Texts> {  // without rows: every text shows its key
  std::string en;
  FIELDS(Texts, AssetData, en)
};

struct Messaging : testing::Test {
  static void SetUpTestSuite() {
    setenv("HONEYTIDE_FILES", (testing::TempDir() + "honeytide-messaging" + std::to_string(getpid())).c_str(), 1);
    static const Sheet sheets[] = {Texts::TheSheet()};
    Sheets::Fill(sheets);
    MProperty::Get("ApplicationManager", MProperty::RESOURCES).SetProperty("localizationSheetName", "Texts");
    MLocaleManager::Init();
  }
  Messaging() {
    TheSurroundings() = {
        .invoke = [this](const json::value& call, std::string_view) { Note("call " + json::serialize(call)); },
        .showAlert = [this](std::string title, std::string, Callback<>) { Note("alert " + title); },
        .showToast = [this](std::string text) { Note("toast " + text); },
        .showLoading = [this] { Note("loading"); },
        .hideLoading = [this] { Note("loaded"); },
        .isLeaving = [this] { return isLeaving; },
        .userID = [] { return "u1"; },
        .token = [] { return "t1"; },
        .loggedIn = [this](bool isIn) { Note(isIn ? "in" : "out"); },
        .dataVersion = [] { return 7; },
    };
    RecordControl::recordFactory = Make<RecordPlayer>();
    Start();
  }
  ~Messaging() override { Leave(); }
  void Leave() {  // as a restart does
    // Set only while the controls are taken down, so that the client can tell a restart from a
    // lost connection; the tests expect no notes from it.
    isLeaving = true;
    SocketControl::Dispose();
    ServerControl::Dispose();
    isLeaving = false;
  }
  void Start() {
    SocketControl::Init();
    ServerControl::SetServerAddress("127.0.0.1");
    ServerControl::TCP_PORT = host.peer.port;
  }
  void Note(const std::string& text) { notes += text + "; "; }
  std::string Notes() { return std::exchange(notes, ""); }
  void Enter() {
    // The task is kept and awaited last: the log-in cannot finish before the host has answered,
    // and the host answers only after the frame has come. The id, version and token in that frame
    // are those that the constructor's callbacks give.
    auto connecting = ServerControl::Connect();
    EXPECT_EQ(host.WaitForFrame(), R"({"t":2,"a":"auth","r":"authResult","b":{"id":"u1","ver":7,"token":"t1"}})"
                                   "\n");
    host.Say(
        R"({"t":4,"a":"authResult","b":{"code":"OK","r":[{"items":[{"type":"LOGIN","data":{"session":"s1"}}]}]}})");
    Await(connecting);
    EXPECT_EQ(Notes(), "in; ");
  }
  // Says something that comes last: everything before it has been read then.
  void Settle() {
    // Sends a time one above the present one. Frames on a connection keep their order, so once the
    // client's server time shows this value, the earlier frames have been dealt with.
    const int64_t time = TimeControl::ServerUTCTime() + 1;
    host.Say(R"({"t":1,"b":{"t":)" + std::to_string(time) + "}}");
    EXPECT_TRUE(WaitFor([&] { return TimeControl::ServerUTCTime() == time; }));
  }

  std::string notes;
  bool isLeaving = false;
  Host host;
};

struct Screen : Counted {
  explicit Screen(Messaging& test) : test(test) {}
  void OnAnswer(JSONResponse& answer) {
    test.Note("answer " + (answer.IsSuccess() ? json::serialize(answer.Data()) : answer.Code()));
    // Sends once more from within the answer, which works only if the request is already free
    // again at that moment.
    if (again) {
      again->Send({this, &Screen::OnAnswer});
      again = nullptr;
    }
  }
  Messaging& test;
  Ptr<JSOCRequest> again;
};

}

TEST_F(Messaging, WritesEachKindOfRequest) {
  Enter();
  auto screen = Make<Screen>(*this);
  const Callback<JSONResponse&> callback{screen.Get(), &Screen::OnAnswer};
  struct Case {
    Ptr<JSOCRequest> request;
    Callback<JSONResponse&> callback;
    std::string frame;
    MStateCommon state;
  };
  const Case cases[] = {
      {Make<JSOCRequest>("Mino", "UseSkill")->AddParam("SLASH")->AddParam(int64_t{1767225600123}),
       {},
       R"({"b":{"t":"Mino.UseSkill","a":["SLASH",1767225600123]}})",
       MStateCommon::DONE},
      {Make<JSOCRequest>("Item", "Equip")->AddParam(true)->AddParam(List<int>{1, 2}), callback,
       R"({"r":"","b":{"t":"Item.Equip","a":[true,[1,2]]}})", MStateCommon::WORKING},
      {Make<JSOCRequest>("Place", "GetMinoData")
           ->SetRequestType(BridgeEventType::DIRECT)
           ->SetReply("u2")
           ->AddParam("u2"),
       callback, R"({"t":8,"r":"u2","b":{"t":"Place.GetMinoData","a":["u2"]}})", MStateCommon::WORKING},
      {Make<JSOCRequest>("Game", "Buy", true)->AddParam(Dict<std::string, int>{{"WOOD", 5}}),
       {},
       R"({"r":"","b":{"t":"Game.Buy","a":[{"WOOD":5}]}})",
       MStateCommon::WORKING},
  };
  // A request with neither a callback nor the indicator expects no answer: it is DONE at once, and
  // both sends reach the host. The others stay WORKING, so their second send writes nothing. Only
  // the last asks for the indicator, hence a single "loading" for all four.
  for (auto& [request, callback, frame, state] : cases) {
    request->Send(callback);
    request->Send(callback);  // waits already
    EXPECT_EQ(request->Current(), state);
    if (state == MStateCommon::DONE)
      EXPECT_EQ(host.WaitForFrame(2), frame + "\n" + frame + "\n");
    else
      EXPECT_EQ(host.WaitForFrame(), frame + "\n");
  }
  EXPECT_EQ(Notes(), "loading; ");

  // The address is taken: nothing is sent, and no indicator covers the screen.
  auto refused = Make<JSOCRequest>("Item", "Equip", true);
  // The request in cases still waits under Item.Equip. This one counts as WORKING all the same.
  refused->Send(callback);
  EXPECT_EQ(refused->Current(), MStateCommon::WORKING);
  EXPECT_EQ(Notes(), "");
}

TEST_F(Messaging, HandsEachAnswerToWhomItConcerns) {
  Enter();
  auto screen = Make<Screen>(*this);
  List<std::string> logged;
  LogTo([&](Level, std::string_view line) { logged.emplace_back(line); });
  struct Case {
    std::string frame, notes;
  };
  // Calls in "invoke" run first, then the indicator goes, then the answer is handed over. A
  // failure with level INFO or none reaches only the callback, "1" and WARNING add a toast, and
  // ERROR and CRITICAL show an alert in place of the answer.
  const Case cases[] = {
      {R"({"t":4,"a":"Item.Equip","b":{"code":"OK","data":5,"invoke":[{"key":"A.B","args":[]}]}})",
       R"(call {"key":"A.B","args":[]}; loaded; answer 5; )"},
      {R"({"t":4,"a":"Item.Equip","b":{"data":{"x":1}}})", R"(loaded; answer {"x":1}; )"},
      {R"({"t":4,"a":"Item.Equip","b":{"code":"NO","data":{"level":"INFO"}}})", "loaded; answer NO; "},
      {R"({"t":4,"a":"Item.Equip","b":{"code":"NO"}})", "loaded; answer NO; "},
      {R"({"t":4,"a":"Item.Equip","b":{"code":"NO","data":{"level":"1"}}})", "loaded; toast NO; answer NO; "},
      {R"({"t":20,"r":"Item.Equip","b":{"code":"NO","data":{"level":"WARNING"}}})", "loaded; toast NO; answer NO; "},
      {R"({"t":4,"a":"Item.Equip","b":{"code":"NO","data":{"level":"ERROR"}}})", "loaded; alert ERROR; "},
      {R"({"t":4,"a":"Item.Equip","b":{"code":"NO","data":{"level":"CRITICAL"}}})", "loaded; alert CRITICAL; "},
  };
  for (auto& [frame, expected] : cases) {
    auto request = Make<JSOCRequest>("Item", "Equip", true);
    request->Send({screen.Get(), &Screen::OnAnswer});
    // Drops the "loading" of the send, so that the comparison starts with what the frames cause.
    Notes();
    host.Say(R"({"a":"Item.Equip","b":{}})");         // without a type
    host.Say(R"({"t":20,"a":"Item.Equip","b":{}})");  // a failure names the request elsewhere
    // An answer for another address must leave this request waiting.
    host.Say(R"({"t":4,"a":"Item.Other","b":{"data":1}})");
    host.Say(frame);
    Settle();
    EXPECT_EQ(Notes(), expected) << frame;
    EXPECT_EQ(request->Current(), MStateCommon::NONE);
    if (&frame == &cases[0].frame) EXPECT_EQ(logged, List<std::string>()) << "success needs no words";
  }
  // Ends the logging into a local list before that list goes out of scope.
  LogTo({});

  auto request = Make<JSOCRequest>("Item", "Equip", true);
  request->Send({screen.Get(), &Screen::OnAnswer});
  EXPECT_TRUE(WaitFor([&] { return request->Current() == MStateCommon::NONE; }));
  EXPECT_EQ(Notes(), "loading; loaded; alert Connection lost; ");
  // The frame carries only the address, so the late answer ends the wait of the next send. The
  // callback then sends again, which is why the state ends as WORKING and not as NONE.
  host.Say(cases[0].frame);  // too late for the first, so it answers whoever waits now
  screen->again = request;
  request->Send({screen.Get(), &Screen::OnAnswer});
  Settle();
  EXPECT_EQ(request->Current(), MStateCommon::WORKING);
}

TEST_F(Messaging, ReadsFramesHoweverTheyAreCut) {
  // The text has 26 bytes, so the whole frame has 30. The cut at 9 below falls five bytes into the
  // text, and the two bytes added to the second part begin the length of a frame that never gets
  // finished.
  const std::string push = PackFrame(R"({"t":4,"b":{"invoke":[1]}})");
  struct Case {
    List<std::string> parts;
    std::string notes;
    bool isOpen;
  };
  List<std::string> bytes;
  for (char byte : push) bytes.push_back(std::string(1, byte));
  // The last three cases put something unreadable between two good frames: text that is no JSON,
  // and lengths of 4,294,967,295 and 16,777,217. The frame before it still counts, the one after
  // it does not, and the connection ends.
  const Case cases[] = {
      {{push + push}, "call 1; call 1; ", true},
      {bytes, "call 1; ", true},
      {{PackFrame(R"({"t":4.0,"b":{"invoke":[1]}})")}, "call 1; ", true},
      {{push.substr(0, 9), push.substr(9) + push.substr(0, 2)}, "call 1; ", true},
      {{PackFrame(R"({"t":4,"b":{"invoke":[1],"r":"no list"}})") + PackFrame(R"({"t":4})") + PackFrame(R"({"t":1})") +
        push},
       "call 1; call 1; ",
       true},
      {{push + PackFrame("no json") + push}, "call 1; alert Connection lost; ", false},
      {{push + "\xFF\xFF\xFF\xFF"s + push}, "call 1; alert Connection lost; ", false},
      {{push + "\x01\x00\x00\x01"s + push}, "call 1; alert Connection lost; ", false},
  };
  for (auto& [parts, expected, isOpen] : cases) {
    Enter();
    for (auto& part : parts) {
      host.Write(part);
      // The counter makes the third check succeed, so the client gets time to read one part before
      // the next is written.
      if (parts.size() > 1) WaitFor([n = 0]() mutable { return n++ == 2; });
    }
    EXPECT_TRUE(WaitFor([&] { return notes.size() >= expected.size(); }));
    EXPECT_EQ(Notes(), expected);
    EXPECT_EQ(SocketControl::State.Current(), isOpen ? SOCKET_STATE::CERTIFIED : SOCKET_STATE::NONE);
    Leave();
    // Catches a call or alert that came after the comparison, and any that the restart itself
    // would cause.
    EXPECT_EQ(Notes(), "");
    Start();
  }
}

TEST_F(Messaging, AlertsOnceWhenTheConnectionIsLost) {
  Enter();
  auto screen = Make<Screen>(*this);
  Make<JSOCRequest>("Item", "Equip", true)->Send({screen.Get(), &Screen::OnAnswer});
  host.WaitForFrame();
  host.Close();
  EXPECT_TRUE(WaitFor([&] { return SocketControl::State.Current() == SOCKET_STATE::NONE; }));
  // Lets 500 short waits of two checks each go by, in which a second alert for the same loss would
  // show up.
  for (int frame = 0; frame < 500; ++frame) WaitFor([n = 0]() mutable { return n++ == 1; });
  EXPECT_EQ(Notes(), "loading; loaded; alert Connection lost; ");
  auto request = Make<JSOCRequest>("Item", "Equip", true);
  // Without a connection the send throws and must leave no indicator and no waiting state behind,
  // or the send after the restart would write nothing.
  EXPECT_THROW(request->Send({screen.Get(), &Screen::OnAnswer}), Error);
  EXPECT_EQ(Notes(), "");
  Start();
  Enter();
  request->Send({screen.Get(), &Screen::OnAnswer});  // it can still be sent
  EXPECT_NE(host.WaitForFrame(), "");
}

TEST_F(Messaging, LetsTheLineBeforeABusyServerAskAgain) {
  Enter();
  auto screen = Make<Screen>(*this);
  for (auto type : {BridgeEventType::QUEUE, BridgeEventType::COM}) {
    auto request = Make<JSOCRequest>("Queue", "Pos")->SetRequestType(type);
    request->Send({screen.Get(), &Screen::OnAnswer});
    EXPECT_TRUE(WaitFor([&] { return request->Current() == MStateCommon::NONE; })) << "nobody answers in time";
    // Both kinds give up by themselves when no answer comes, but only COM alerts the player; QUEUE
    // ends silently.
    EXPECT_EQ(Notes(), type == BridgeEventType::QUEUE ? "" : "alert Connection lost; ");
  }
}

TEST_F(Messaging, EndsTheWaitForALogInThatFails) {
  struct Case {
    std::string answer, notes;
  };
  int heardQueue = 0;
  SocketControl::OnQueue.Add([&](int place) { heardQueue = place; });
  for (auto& [answer, expected] : {
           Case{R"({"code":"AUTH_FAILED","data":{"level":"ERROR"}})", "alert Signing in failed.; out; "},
           Case{R"({"code":"NOT_TODAY","data":{"level":"WARNING"}})", "alert NOT_TODAY; out; "},
           Case{"", "alert Connection lost; out; "},  // never answered
       }) {
    auto connecting = ServerControl::Connect();
    host.WaitForFrame();
    // A place in the queue does not end the log-in: the number goes to OnQueue and the state stays
    // CONNECT. The restart that follows interrupts a log-in that is still waiting.
    host.Say(R"({"t":4,"a":"authResult","b":{"code":"PLAYER_QUEUE","data":{"level":"INFO"},"ext":{"queue":12}}})");
    EXPECT_TRUE(WaitFor([&] { return heardQueue == 12; }));
    EXPECT_EQ(SocketControl::State.Current(), SOCKET_STATE::CONNECT);
    heardQueue = 0;
    Leave();
    Start();
    SocketControl::OnQueue.Add([&](int place) { heardQueue = place; });
    Notes();
    connecting = ServerControl::Connect();
    host.WaitForFrame();
    if (!answer.empty()) host.Say(R"({"t":4,"a":"authResult","b":)" + answer + "}");
    // A log-in that is refused or never answered ends without throwing, and the notes tell of it:
    // the alert first, then "out". Where nobody listens, as on port 1 below, Connect throws as
    // well.
    Await(connecting);
    EXPECT_EQ(Notes(), expected);
  }
  ServerControl::TCP_PORT = 1;
  EXPECT_THROW(Await(ServerControl::Connect()), Error);
  EXPECT_EQ(Notes(), "alert Connection lost; out; ");
}

}
