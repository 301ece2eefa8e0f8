/*
 * Plays lists of records written as JSON and checks what their handlers were told, in which order
 * and after how many frames. The handlers, registered by type, append to the shared string
 * `notes`; a test plays a text, lets frames pass through Played and compares what was added since
 * its last look. The flags isOut and isEntering feed the world callbacks, so a test can hold lists
 * back and release them midway.
 */
#include <gtest/gtest.h>

#include <boost/json.hpp>

#include "lib/net/event_bus.h"
#include "lib/net/records/publish_player.h"
#include "lib/net/records/record_player.h"
#include "tests/frames.h"

namespace M {

namespace {

std::string notes;
bool isOut = false, isEntering = false;

// What the records of these tests do: write down what they were told.
void Say(CommandRecordPlayer& list, const RecordItemData& item) {
  notes += item.sub + "(" + list.senderID + ">" + list.targetID + ") ";
}
void Hurt(CommandRecordPlayer&, const RecordItemData& item) { notes += std::to_string(item.GetValue()) + " "; }
void Rest(CommandRecordPlayer& list, const RecordItemData& item) { list.delay = item.GetValue<float>(); }
// The item comes by value because the routine reads item.sub again after its delay, when the
// caller's item may be gone.
Task<> Walk(Ptr<CommandRecordPlayer>, RecordItemData item) {
  notes += item.sub + "... ";
  co_await Delay(0.2f);
  notes += item.sub + "! ";
}

struct Records : testing::Test {
  Records() {
    CommandRecordPlayer::Register("SAY", &Say);
    CommandRecordPlayer::Register("LATE", &Say, 0.8f);
    CommandRecordPlayer::Register("HURT", &Hurt);
    CommandRecordPlayer::Register("REST", &Rest);
    CommandRecordPlayer::Register("WALK", &Walk);
    CommandRecordPlayer::Register("IN", &Say);
    CommandRecordPlayer::world = {.isOut = [] { return isOut; }, .isEntering = [] { return isEntering; }};
    RecordControl::recordFactory = Make<RecordPlayer>();
    WaitFor([] { return true; });
  }
  ~Records() override {
    RecordControl::Stop();
    CommandRecordPlayer::world = {};
    isOut = isEntering = false;
  }
  std::string Played(int frames = 0) {  // of 50 ms
    // The count is lowered after the comparison, so 0 passes at the first check and 5 at the
    // sixth.
    WaitFor([&] { return frames-- <= 0; });
    return std::exchange(notes, "");
  }
};

}

TEST_F(Records, PlayInOrderAndMeetAtTheirWaits) {
  RecordControl::Play(R"([
    {"items":[{"type":"SAY","sub":"a","sender":"u1"},{"type":"SAY","sub":"b","target":"s1"},
              {"type":"REST","data":{"value":0.5}},{"type":"SAY","sub":"c","sender":"u2"}]},
    {"items":[{"type":"SAY","sub":"d"},{"type":"HURT"},{"type":"HURT","data":{"value":"x"}},{"type":"HURT","data":{"value":5.0}},
              {"type":"UNKNOWN"},{"type":"WALK","sub":"e"},{"type":"LATE","sub":"f","sender":"u3"}]}])");
  // A sender or target stays for the rest of its list: b still has u1, and c later has s1, while d
  // in the second list starts with neither. The two HURT items without a usable number write
  // nothing, yet the items behind them play.
  EXPECT_EQ(Played(), "a(u1>) b(u1>s1) d(>) 5 e... ");
  EXPECT_EQ(Played(5), "e! ");
  // By now 11 frames of 50 ms have passed, 0.55 seconds, just beyond the 0.5 that REST put before
  // c.
  EXPECT_EQ(Played(6), "c(u2>s1) ");
  EXPECT_EQ(Played(10), "f(u3>) ");
  RecordControl::Play(R"([{"items":[{"type":"SAY","sub":"a","sender":{"x":1}},7,{"type":"SAY","sub":"b"}]}])");
  // An item with a malformed sender and one that is no object are skipped one by one; a list
  // without items, as below, makes Play throw.
  EXPECT_EQ(Played(), "b(>) ");
  EXPECT_THROW(RecordControl::Play(R"([{"items":[]},{"no":1}])"), Error);
}

TEST_F(Records, WaitForAPlaceUnlessTheyLeadIntoOne) {
  const std::string say = R"([{"items":[{"type":"SAY","sub":"a"}]}])";
  const std::string enter = R"([{"items":[{"type":"SAY","sub":"b"},{"type":"IN","sub":"c"}]}])";
  isOut = true;
  RecordControl::Play(say);
  RecordControl::Play(enter);
  // IN lets its whole list through, including the SAY ahead of it, while the plain list stays
  // held.
  EXPECT_EQ(Played(3), "b(>) c(>) ");
  isEntering = true;
  RecordControl::Play(enter);
  EXPECT_EQ(Played(3), "");
  isOut = false;
  // The held lists come out in the order they were played, although isEntering is still set.
  EXPECT_EQ(Played(2), "a(>) b(>) c(>) ");

  isOut = true;
  RecordControl::Play(say);
  RecordControl::Stop();  // another player may log in next
  isOut = false;
  EXPECT_EQ(Played(3), "");
}

TEST_F(Records, ReadTheirPayloadAsTold) {
  const auto lists = std::make_shared<const boost::json::value>(boost::json::parse(
      R"([{"items":[{"type":"A","data":{"value":"7","end":13,"args":["M",{"x":1}]}},{"type":"B","data":{}},{"type":"C"}]}])"));
  const auto items = ReadRecords(lists)[0].items;
  int64_t end = 0;
  EXPECT_EQ(items[0].GetValue(), 7);
  EXPECT_TRUE(items[0].TryGetValue("end", end));
  EXPECT_EQ(end, 13);
  EXPECT_EQ(items[0].GetArgument<std::string>(0), "M");
  EXPECT_EQ(items[0].GetArgumentWithJsonString(1), R"({"x":1})");
  EXPECT_THROW(items[0].Argument(2), Error);
  // Without a type GetValue insists on the value and throws; with one it falls back to 0.
  EXPECT_THROW(items[1].GetValue(), Error);
  EXPECT_EQ(items[1].GetValue<int>(), 0);
  EXPECT_FALSE(items[1].TryGetValue("end", end));
  // A failed TryGetValue overwrites the 13 from before with 0.
  EXPECT_EQ(end, 0);
  EXPECT_THROW(items[2].TryGetValue("end", end), Error);
  EXPECT_EQ(items[2].GetValue<int>("end"), 0);
}

TEST_F(Records, AreAskedForInFramesOfOneOrder) {
  const std::string frame = R"({"t":7,"a":"CHAT","b":{"d":"hi"},"h":{"id":"u2"},"c":"hall"})";
  EXPECT_TRUE(JsonMessage::Read(frame).ToFrame().ends_with(frame));
}

TEST_F(Records, HearWhatOthersPublish) {
  PublishRecordPlayer::Register("ANIM", [](const JsonMessage& message) {
    notes += message.GetHeader("id") + " " + *message.BodyText("d") + "; ";
    if (message.BodyText("d") == "bad") throw Error("unknown");
  });
  for (auto* frame : {R"({"t":7,"a":"ANIM","b":{"d":"COLLECT:2"},"h":{"id":"u2"}})",
                      R"({"t":7,"a":"ANIM","b":{"d":"bad"},"h":{"id":"u2"}})", R"({"t":7,"a":"CHAT","b":{"d":"hi"}})"})
    RecordControl::recordFactory->PlayPublishRecord(JsonMessage::Read(frame));
  // The handler writes its note before it throws, so "u2 bad" appears, and the error does not
  // leave PlayPublishRecord. CHAT has no handler here and adds nothing.
  EXPECT_EQ(Played(), "u2 COLLECT:2; u2 bad; ");
}

}
