/*
 * Plays at random for a limited time while things go wrong, and then asks that CalmDown still
 * finds the way into the world. Three tests share the fixture Storm: one storms inside the world,
 * one at the login where the cloud fails too, and one has the server send forged records and
 * calls. Their choices are drawn from luck through Below, so the printed seed brings the same
 * sequence of draws back. The clock decides how many of them are used, so two runs with one seed
 * may end at different points.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>
#include <fstream>
#include <random>
#include <regex>

#include "engine/app/frame.h"
#include "engine/app/object.h"
#include "engine/net/net.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/core/invoke_control.h"
#include "lib/core/object_pool.h"
#include "lib/net/records/record_player.h"
#include "tests/play/evening.h"

namespace {

using namespace M;
namespace json = boost::json;

// For half a minute, or as many minutes as STORM says.
double Seconds() {
  // A text that is no number counts as 0 minutes, and the storm is over before it begins.
  const char* asked = std::getenv("STORM");
  return asked ? std::strtod(asked, nullptr) * 60 : 30;
}

// Somebody taps, drags and presses back at random while the server is slow, silent, cut and restarted, and the phone
// put away.
struct Storm : testing::Test {
  // STORM_SEED wins over everything. Without it, STORM alone asks for a fresh random seed, and
  // with neither of them set the seed is 1.
  static unsigned Seed() {  // the same for everybody, until somebody asks for minutes of it
    if (const char* chosen = std::getenv("STORM_SEED")) return static_cast<unsigned>(std::strtoul(chosen, nullptr, 10));
    return std::getenv("STORM") ? std::random_device{}() : 1;
  }
  // Gives 0 to end - 1, so end must be above 0: the remainder by 0 is undefined. Below(2) is a
  // coin, and !Below(6) is true once in six times.
  int Below(int end) { return static_cast<int>(luck() % static_cast<unsigned>(end)); }
  Vec2 Somewhere() {
    const Vec2 screen = Device::Screen();
    return {Below(static_cast<int>(screen.x)), Below(static_cast<int>(screen.y))};
  }

  // Holds for 1 to 20 frames and drags in half of the cases. The finger is lifted on every path,
  // so the next Touch can press it again.
  void Touch() {
    Driver::Press(0, Somewhere());
    Driver::Frames(1 + Below(20));
    if (Below(2)) {
      Driver::Move(0, Somewhere());
      Driver::Frames(1 + Below(30));
    }
    Driver::Release(0);
    Driver::Frames(1);
  }
  // Picks an address and then one of seven kinds of trouble. Restarting the server is the rarest,
  // since case 4 gives up three times in four: 1 in 7 times 1 in 4 makes 1 in 28.
  void Weather() {
    static constexpr const char* addresses[] = {"auth", "Place.MoveWithChannel", "Place.Move", "Place.GetMinoData",
                                                "POST /Game/GetTimestamp"};
    server::Fault& fault = evening.Server().Next(addresses[Below(std::size(addresses))]);
    switch (Below(7)) {
      case 0:
        // The cast to void lets a function without a result return straight from a call that has
        // one.
        return (void)fault.Delay(Below(8000));
      case 1:
        return (void)fault.Silent();
      case 2:
        return (void)fault.Refuse("TRY_LATER");
      case 3:
        if (auto* line = evening.Server().Of(UserControl::userID())) line->Close("a storm");
        return;
      case 4:
        if (Below(4)) return;
        evening.StopServer();
        Driver::Frames(Below(300));
        return evening.StartServer();
      case 5:
        return Pocket();
      default:
        return;
    }
  }
  void Pocket() {  // the phone goes into it and comes out again
    TheDeviceInput().away = true;
    // At least one frame runs before the time passes and one after the return, so that the game
    // sees both changes.
    Driver::Frames(1 + Below(100));
    evening.Pass(Below(300'000));
    TheDeviceInput().away = false;
    Driver::Frames(1);
  }
  // Whatever is open can be left, and the way into the world is there again.
  void CalmDown() {
    // Each call takes one step and returns false, so that Until looks again at what is open by
    // then. The first button shown that can be tapped is tapped; one that is covered makes Tap
    // throw, and the next is tried. If none could be tapped, Back closes something. It is calm
    // only when none of these buttons is shown and the menu of the world is.
    const bool calm = Driver::Until(
        [&] {
          bool isCovered = false;
          for (const char* wayOn : {"AssistResultPopup/MButton", "SleepUI/bt_stop", "MAlert/bt_ok",
                                    "ConfirmConditionPopup/bt_ok", "bt_guest", "bt_login", "bt_start"})
            if (Driver::Shown(wayOn)) {
              try {
                Driver::Tap(wayOn);
              } catch (const Error&) {
                isCovered = true;
                continue;
              }
              Driver::Frames(30);
              return false;
            }
          if (!isCovered && PlaceControl::State == PLACE_STATE::IN && Driver::Shown("GameMenuUI")) return true;
          Driver::Back();
          Driver::Frames(60);
          return false;
        },
        60);
    // Taken before the assertion, which leaves the function when it fails.
    evening.Picture(calm ? "calm" : "stuck");
    ASSERT_TRUE(calm) << "see stuck.png";
  }
  // Counts the objects of all trees, but doesn't look below one that has an MObjectPool. A plain
  // root with three children counts 1 + 3 = 4, a pool with three children only 1.
  static size_t Things() {  // but screens that wait for their next use
    std::function<size_t(const List<Ref<Object>>&)> count = [&](auto& among) {
      size_t all = among.size();
      for (auto& object : among) all += object->template Get<MObjectPool>() ? 0 : count(object->Children());
      return all;
    };
    return count(Object::Roots());
  }

  // Must stand before luck: members are initialised in the order of their declaration, and luck
  // starts from seed.
  const unsigned seed = Seed();
  std::mt19937 luck{seed};
  Evening evening;
};

TEST_F(Storm, LeavesAWayOutOfEverything) {
  std::printf("STORM_SEED=%u\n", seed);
  evening.EnterWorld();
  // Both counts are taken after CalmDown, so that they compare the same state of the game and not
  // whatever happens to be open.
  CalmDown();
  const size_t before = Things();
  for (double end = Time::Real() + Seconds(); Time::Real() < end && !App::Quitting();) {
    // Touch comes 11 times in 12. Of the rest, two thirds go back and one third gets weather,
    // which is 1 step in 36.
    if (Below(12))
      Touch();
    else if (Below(3))
      Driver::Back();
    else
      Weather();
    Driver::Frames(10);
    if (Driver::Shown("MConfirm")) Driver::Back();  // which asks whether to quit
  }
  if (App::Quitting()) return;  // somebody said yes
  evening.Picture("after");
  CalmDown();
  EXPECT_LT(Things(), before * 2);
}

// Before the world, where the cloud fails, too.
struct DoorStorm : Storm {
  // FailSoon and EndFaults must share this list, or a fault could outlive the storm at a place
  // that nobody asks again.
  static constexpr const char* places[] = {"/account", "/user_info", "/info", "/ASIA1", "/qaVer", ""};
  // Runs frames until the reply is there, so the game plays on while the test talks to the
  // database emulator.
  void Ask(const std::string& path, const std::string& method, const std::string& body = {}) {
    reply = Send({.url = "http://" + App::Setting("databaseEmulator").value() + path,
                  .method = method,
                  .body = body,
                  .headers = {{"Authorization", AsOwner()}}});
    while (!reply.Done()) Driver::Frames(1);
  }
  void FailSoon() {
    static constexpr const char* faults[] = {"500", "503", "401", "0"};  // 0: the line is cut
    Ask("/.peer/fail", "POST",
        std::string(R"({"method":"GET","path":")") + places[Below(std::size(places))] + R"(","status":)" +
            faults[Below(std::size(faults))] + "}");
  }
  // Every place is asked at least once and again until it answers 200. Two faults waiting at one
  // place thus take three requests.
  void EndFaults() {  // by meeting them all
    for (const char* place : places) do
        Ask(std::string(place) + "/x.json?ns=dev-config", "GET");
      while (reply.Result().status != 200);
  }
  Task<Reply> reply;
};

TEST_F(DoorStorm, EndsInTheWorld) {
  std::printf("STORM_SEED=%u\n", seed);
  evening.Play();
  static constexpr const char* ways[] = {"bt_login",           "bt_guest",
                                         "bt_account",         "bt_logout",
                                         "bt_server",          "bt_start",
                                         "MConfirm/tf_ok",     "MConfirm/tf_cancel",
                                         "MAlert/bt_ok",       "AccountPopup/google",
                                         "AccountPopup/apple", "ConfirmConditionPopup/bt_ok"};
  for (double end = Time::Real() + Seconds(); Time::Real() < end && !App::Quitting();) {
    const char* way = ways[Below(std::size(ways))];
    try {
      if (Driver::Shown(way)) Driver::Tap(way);
    } catch (const Error&) {}  // it is covered
    // Two times in three a short wait of 0 to 9 frames, otherwise up to 119, so that taps come
    // both during a change of screens and after it.
    Driver::Frames(Below(Below(3) ? 10 : 120));
    if (!Below(12)) Weather();
    if (!Below(8)) FailSoon();
    if (!Below(8)) {
      Driver::Back();
      Driver::Frames(10);
      if (Driver::Shown("MConfirm")) Driver::Back();  // which asks whether to quit
    }
    // Whoever gets in is sent back to the door, since this storm is about the way there.
    if (Driver::Shown("GameMenuUI")) ApplicationManager::Restart();
  }
  // Before CalmDown, which a leftover fault could stop on its way in.
  EndFaults();
  CalmDown();
}

// What the server says while it lies: truths with something wrong about them, in every kind of record and every method
// that it may call.
struct Lies : Storm {
  // Cases 0 to 9 are plain values; lists and objects come only at depths 0 to 2. At depth 3 the
  // range shrinks to 10, which ends the nesting.
  json::value Lie(int depth = 0) {
    switch (Below(depth < 3 ? 12 : 10)) {
      case 0:
        return nullptr;
      case 1:
        return Below(2) == 0;
      case 2:
        return Below(5) - 2;
      case 3:
        return std::numeric_limits<int64_t>::max() - Below(2);
      case 4:
        return std::numeric_limits<int64_t>::min();
      case 5:
        return Below(2) ? 1e308 : -1e-308;
      // The sum is made in 64 bits, so it is either the largest int or the first number that no
      // longer fits into one, 2147483648 where int has 32 bits.
      case 6:
        return std::numeric_limits<int>::max() + int64_t{Below(2)};
      case 7:
        return json::string(Below(3) ? 0 : 5000, 'x');
      case 8:
      case 9:
        return json::string(Word());
      case 10: {
        json::array list;
        for (int i = Below(4); i > 0; --i) list.push_back(Lie(depth + 1));
        return list;
      }
      default: {
        json::object object;
        for (int i = Below(4); i > 0; --i) object[Word()] = Lie(depth + 1);
        return object;
      }
    }
  }
  // Needs Listen to have run: with no words, Below(0) would divide by zero.
  const std::string& Word() { return words[static_cast<size_t>(Below(static_cast<int>(words.size())))]; }
  // Works on a copy, so what was heard stays true for the next lie. Once in six times the whole
  // value is replaced; otherwise its parts are twisted first, and only after that loop may a
  // member be dropped or added, as either could upset the iteration.
  json::value Twist(json::value truth) {
    if (!Below(6)) return Lie();
    if (auto* list = truth.if_array())
      for (auto& item : *list) item = Twist(item);
    if (auto* object = truth.if_object()) {
      for (auto& [key, member] : *object) member = Twist(member);
      if (!object->empty() && !Below(6)) object->erase(object->begin());
      if (!Below(6)) (*object)[Word()] = Lie();
    }
    return truth;
  }
  // Only the type is certain to be right. A drawn word may also be "value" or "args" and replace
  // that member. The player's own id stands in about half of the roles, so that many records
  // concern somebody who is there.
  json::value Record(const std::string& type) {
    json::object data{{"value", Lie()}, {"args", json::array{Lie(), Lie(), Lie()}}};
    for (int i = 0; i < 8; ++i) data[Word()] = Lie();
    json::object record{{"type", type}, {"data", std::move(data)}};
    for (const char* who : {"sender", "target", "source", "sub"})
      record[who] = Below(2) ? UserControl::userID() : Word();
    return record;
  }
  // Passes as many arguments as the method takes. Text always gets a word, and a type that can be
  // made mostly gets its own empty value, written as JSON and then twisted, so that it has nearly
  // the right shape and gets further than pure nonsense would.
  json::value Call(const std::string& key, const Method& method) {
    json::array arguments;
    for (TypeFunction takes : method.takes) {
      const Type& type = takes();
      json::value& argument = arguments.emplace_back(Lie());
      if (type.kind == Type::Text) argument = Word();
      if (type.make && Below(3)) {
        // The type is known only at run time, so its own drop function is handed over to free the
        // object at the end of the block.
        const std::shared_ptr<void> empty(type.make(), type.drop);
        ToJson(empty.get(), type, argument);
        argument = Twist(argument);
      }
    }
    return {{"key", key}, {"args", std::move(arguments)}};
  }
  // The names that the readers look for, and all that the server has said so far.
  void Listen() {
    const std::regex quoted("\"(\\w{1,40})\"");
    // Relative paths: the test has to run where lib and game lie, or the iterator throws.
    for (const char* room : {"lib", "game"})
      for (auto& file : std::filesystem::recursive_directory_iterator(room)) {
        if (file.path().extension() != ".cpp") continue;
        std::ifstream in(file.path());
        const std::string text{std::istreambuf_iterator<char>(in), {}};
        if (text.find("RecordItemData") == text.npos) continue;
        for (std::sregex_iterator found(text.begin(), text.end(), quoted), end; found != end; ++found)
          words.push_back((*found)[1]);
      }
    for (auto& frame : evening.Server().Frames(UserControl::userID()))
      if (!frame.fromClient) Hear(frame.json);
  }
  // Walks through everything said and collects keys and short strings as words. An object with
  // "key" and "args" is kept as a call, one with "type" and "data" as a record, even if it lies
  // inside another.
  void Hear(const json::value& said) {
    if (auto* text = said.if_string(); text && text->size() < 60) words.emplace_back(*text);
    if (auto* list = said.if_array())
      for (auto& item : *list) Hear(item);
    if (auto* object = said.if_object()) {
      if (object->contains("args") && object->contains("key")) calls.push_back(said);
      if (object->contains("type") && object->contains("data")) records.push_back(said);
      for (auto& [key, member] : *object) {
        words.emplace_back(key);
        Hear(member);
      }
    }
  }
  void Tell(json::array called, json::array happened) {
    auto* line = evening.Server().Of(UserControl::userID());
    if (!line) return;
    const json::object body{{"invoke", std::move(called)}, {"r", json::array{json::object{{"items", happened}}}}};
    std::ofstream(evening.folder / "lie.json") << json::serialize(body);  // the last one before a crash
    line->Send({{"t", 4}, {"b", body}});
  }

  // Repeats are kept, so a word that was met often is also drawn often.
  List<std::string> words;
  List<json::value> calls, records;
};

TEST_F(Lies, EndNothing) {
  std::printf("STORM_SEED=%u\n", seed);
  evening.EnterWorld();
  CalmDown();
  // After entering, when the server has said something worth twisting, and before the first lie,
  // which needs words.
  Listen();
  const auto types = CommandRecordPlayer::Types();
  const auto any = [&](const auto& among) -> auto& { return among[static_cast<size_t>(Below(int(among.size())))]; };
  // If nothing of this kind was heard, a plain lie takes its place, since any needs a list that
  // isn't empty.
  const auto twisted = [&](const List<json::value>& truths) { return truths.empty() ? Lie() : Twist(any(truths)); };
  for (double end = Time::Real() + Seconds(); Time::Real() < end && !App::Quitting();) {
    for (int lies = 100; lies > 0 && PlaceControl::State == PLACE_STATE::IN; --lies) {  // outside, records wait
      const auto& [key, method] =
          InvokeControl::InvokableDataDic.Nth(Below(int(InvokeControl::InvokableDataDic.size())));
      if (Below(2))
        Tell({}, {Record(any(types)), twisted(records)});
      else
        Tell({Call(key, *method.method), twisted(calls)}, {});
      Driver::Frames(1 + Below(6));
    }
    evening.Picture("lied to");
    // The next round starts with a new connection, so that it doesn't build on what the lies have
    // left behind.
    if (auto* line = evening.Server().Of(UserControl::userID())) line->Close("enough lies");
    Driver::Frames(60);
    CalmDown();
    // A failed assertion in CalmDown leaves only CalmDown, so the loop has to ask for it.
    if (HasFatalFailure()) return;
  }
}

}
