/*
 * Tries, with a clock set by hand, the log that keeps and merges chat lines, the limiter that
 * silences a frequent speaker, the clean-up of shown text and the condition rows compared with a
 * player's values. Nothing here waits for an answer, so the order of calls and the times given
 * decide the outcome.
 */
#include <gmock/gmock.h>

#include "engine/app/app.h"
#include "game/data/sheets/condition_asset.h"
#include "game/social/chat/chat_control.h"
#include "game/social/chat/chat_limiter.h"
#include "game/social/mail/condition_control.h"
#include "game/start/prepare.h"
#include "lib/core/time_control.h"

namespace {

using testing::ElementsAre;

Ptr<ChatData> Line(int type, int64_t t, const std::string& text) {
  auto line = Make<ChatData>();
  line->type = type;
  line->t = t;
  line->msg = text;
  return line;
}
List<std::string> Texts(const ChatLogger::Lines& lines) {
  List<std::string> texts;
  for (auto& line : lines) texts.push_back(line->msg);
  return texts;
}

struct Chat : testing::Test {
  void SetUp() override {
    PrepareGame();
    App::Begin({.window = false, .frame = .05f});
    At(now);
  }
  void TearDown() override {
    TimeControl::Dispose();
    App::End();
  }
  static void At(int64_t time) { TimeControl::SetTimestamp(time); }
  static constexpr int64_t now = 1767225600000;
};

}

TEST_F(Chat, KeepsSoManyLinesOfEachKind) {
  ChatLogger log(2);
  const int near = ChannelData::REGION, all = ChannelData::SERVER;
  // Two lines are kept for each type, so a drops out when d comes. They are read by time, equal
  // times in order of arrival, which puts b before c and e at 7 before d at 9.
  log.LoadedChatData(
      {Line(near, 5, "a"), Line(all, 5, "b"), Line(near, 5, "c"), Line(near, 9, "d"), Line(all, 7, "e")});
  EXPECT_THAT(Texts(log.GetLog(near | all, 9)), ElementsAre("b", "c", "e", "d"));
  EXPECT_THAT(Texts(log.GetLog(near | all, 2)), ElementsAre("e", "d"));
  // The last argument is a time bound that is itself left out: d at 9 is gone, c at 5 remains.
  EXPECT_THAT(Texts(log.GetLog(near, 9, 9)), ElementsAre("c"));
  EXPECT_TRUE(log.GetLog(ChannelData::GUILD, 9).empty());
}

TEST_F(Chat, CountsFindsInOneLineUntilSomebodySpeaks) {
  ChatLogger log(100);
  const auto find = [&](const char* thing, int count) {
    const auto line = Line(ChannelData::SYSTEM, now, "");
    line->data = {{"TYPE", "MY_ITEM"}, {"KEY", thing}, {"COUNT", count}};
    return log.ReciveChatData(line);
  };
  const auto wood = find("WOOD", 1);
  EXPECT_NE(find("HIDE", 1), wood);
  EXPECT_EQ(find("WOOD", 2), wood);
  log.ReciveChatData(Line(ChannelData::SYSTEM, now, "Nobody speaks here"));
  // The same line object is returned while its count grows: 1 + 2 + 60 = 63. System words in
  // between do not break the run; a player's line does.
  for (int i = 0; i < 60; ++i) EXPECT_EQ(find("WOOD", 1), wood);
  log.ReciveChatData(Line(ChannelData::REGION, now, "Meet me at the pier at eight."));
  EXPECT_NE(find("WOOD", 1), wood);
  EXPECT_EQ(wood->data.At("COUNT"), 63);
  EXPECT_EQ(log.GetLog(~0, 40).size(), 5u);
}

TEST_F(Chat, SilencesWhoTellsAllTooOften) {
  ChatLimiter limiter;
  const auto goes = [&](int64_t ms) {
    At(now + ms);
    return limiter.CheckLimit();
  };
  for (int i = 0; i < 7; ++i) EXPECT_TRUE(goes(i));
  // Seven messages pass within a minute. At 60001 the one from 0 ms no longer counts while that
  // from 1 ms still does, so this is the seventh and the next is refused.
  EXPECT_TRUE(goes(60001)) << "a minute after the first";
  EXPECT_FALSE(goes(60001)) << "the eighth since the second";
  // Silence lasts 120000 ms from the refusal, and a try during it does not prolong it.
  EXPECT_FALSE(goes(60001 + 119999));
  EXPECT_TRUE(goes(60001 + 120000));
  for (int i = 0; i < 6; ++i) EXPECT_TRUE(goes(200000));
  EXPECT_FALSE(goes(200000)) << "again within the hour: no longer than before";
  EXPECT_FALSE(goes(200000 + 119999));
  EXPECT_TRUE(goes(200000 + 120000));
}

TEST_F(Chat, ShowsStrangersWordsAsOneShortLine) {
  EXPECT_EQ(Said("a\r\nb\tc\u2028d\u202Ee", 100), "a  b c d e");
  // The limit counts letters, not bytes: each of these takes three bytes in UTF-8.
  EXPECT_EQ(Said("가나다라", 3), "가나다");
  EXPECT_EQ(ChatControl::GetPrivateChannelName("b", "A"), "F_A_b");
  // Byte order would put B before a; the names are ordered without regard to case but written as
  // they came.
  EXPECT_EQ(ChatControl::GetPrivateChannelName("B", "a"), "F_a_B");
}

TEST_F(Chat, TestsConditionsOfRows) {
  const auto row = [](ConditionAssetData::TYPE type, const char* key, const char* sign, const char* value) {
    return ConditionAssetData{type, key, "", MCondition(sign, value)};
  };
  const auto must = ConditionAssetData::MUST, any = ConditionAssetData::ANY;
  const Dict<std::string, std::string> values{{"LV", "5"}, {"NAME", "Mia"}, {"EMPTY", ""}};
  const auto holds = [&](const ConditionControl::Conditions& rows) { return ConditionControl::IsValid(rows, values); };
  EXPECT_FALSE(holds({}));
  // A failed ANY row does no harm beside a MUST row that holds, but a failed MUST outweighs an ANY
  // that holds.
  EXPECT_TRUE(holds({row(must, "LV", ">=", "5"), row(any, "LV", "=", "9")}));
  EXPECT_FALSE(holds({row(any, "LV", "=", "5"), row(must, "NAME", "=", "Bo")}));
  EXPECT_FALSE(holds({row(any, "LV", "=", "4"), row(any, "LV", "=", "6")}));
  EXPECT_TRUE(holds({row(must, "EMPTY", "<", "1")})) << "nothing counts as 0";
  EXPECT_FALSE(holds({row(any, "LV", "=", "5"), row(any, "WHO", "=", "5")})) << "nobody knows that";
  EXPECT_THROW(ConditionControl::GetCompareValue("FOO", ""), Error);
}
