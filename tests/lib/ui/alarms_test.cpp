/*
 * Alarm dots are set, read and removed by path, and the counts of a path and its parents are
 * compared as one string. AlarmControl keeps static state and a persistent store, so the fixture
 * clears both around a test. Restarting without clearing the store shows which dots and reading
 * times are kept.
 */
#include <gtest/gtest.h>

#include "lib/app/property.h"
#include "lib/core/time_control.h"
#include "lib/ui/alarm_control.h"

namespace M {
namespace {

class AlarmsTest : public testing::Test {
 protected:
  AlarmsTest() { Forget(); }
  ~AlarmsTest() override { Forget(); }
  // Dispose drops what is in memory, and removing the keys drops what the next Init would read
  // back. Without the second, dots saved by one test would show up in another.
  static void Forget() {
    AlarmControl::Dispose();
    auto& store = MProperty::Get("ALARM", MProperty::PERSISTANT);
    for (auto& key : store.GetKeys()) store.Remove(key);
  }
  static void Restart() {
    AlarmControl::Dispose();
    AlarmControl::Init();
  }
  static std::string Counts(std::initializer_list<const char*> paths) {
    std::string counts;
    for (auto path : paths) counts += std::to_string(AlarmControl::Count(path)) + " ";
    return counts;
  }
};

TEST_F(AlarmsTest, CountUpToTheRoot) {
  // A parent counts the alarms below it, so two leaves give MENU 2. Adding or removing the same
  // path twice changes nothing more, which keeps the parents' counts right.
  const auto counts = [] { return Counts({"MENU", "MENU/GUILD", "MENU/GUILD/DONATE", "MENU/TRADE/SELL"}); };
  AlarmControl::AddAlarm("MENU/GUILD/DONATE");
  AlarmControl::AddAlarm("MENU/TRADE/SELL");
  EXPECT_EQ(counts(), "2 1 1 1 ");
  AlarmControl::AddAlarm("MENU/TRADE/SELL");
  EXPECT_EQ(counts(), "2 1 1 1 ");
  AlarmControl::RemoveAlarm("MENU/GUILD/DONATE");
  AlarmControl::RemoveAlarm("MENU/GUILD/DONATE");
  EXPECT_EQ(counts(), "1 0 0 1 ");
  // The check answers whether an alarm may stay. It is given for MENU but reaches the leaf below,
  // so false clears the whole branch.
  AlarmControl::CheckAndRemoveAlarm({"MENU", [](auto&) { return false; }});
  EXPECT_EQ(counts(), "0 0 0 0 ");
  AlarmControl::AddAlarm("/MAIL//NEW");  // of a feature without a prefix, for a key without a name
  EXPECT_EQ(Counts({"", "/MAIL", "/MAIL/", "/MAIL//NEW"}), "1 1 1 1 ");
}

TEST_F(AlarmsTest, WhatIsSeenIsReadThoughThePhonesClockIsBehind) {
  // The alarm's time lies ahead of the clock, so reading it has to count for that later time as
  // well, or the dot would stay lit.
  AlarmControl::SetAlarm("FRIENDS/REQUEST", TimeControl::ServerUTCTime() + 3000);
  AlarmControl::ReadAlarm("FRIENDS/REQUEST");
  EXPECT_EQ(Counts({"FRIENDS", "FRIENDS/REQUEST"}), "0 0 ");
}

TEST_F(AlarmsTest, WhatWasReadStaysRead) {
  AlarmControl::SetAlarm("MENU/MAIL/COMMON", 100);
  AlarmControl::SetAlarm("MENU/MAIL/SHOP", 100);
  AlarmControl::ReadAlarm("MENU/MAIL/SHOP", 200);
  AlarmControl::ReadAlarm("MENU/MAIL/SHOP", 200);
  EXPECT_EQ(Counts({"MENU", "MENU/MAIL", "MENU/MAIL/SHOP"}), "1 1 0 ");
  AlarmControl::AddAlarm("INVENTORY/NEW", true);
  AlarmControl::AddAlarm("QUEST");
  Restart();
  // Only the dot added with true was saved. The mail dots are gone too, but the reading time of
  // 200 was kept, so below an alarm of 150 counts as read and one of 250 as new.
  EXPECT_EQ(Counts({"INVENTORY", "QUEST", "MENU"}), "1 0 0 ");
  AlarmControl::SetAlarm("MENU/MAIL/SHOP", 150);
  EXPECT_EQ(Counts({"MENU"}), "0 ");
  AlarmControl::SetAlarm("MENU/MAIL/SHOP", 250);
  EXPECT_EQ(Counts({"MENU"}), "1 ");
  AlarmControl::RemoveAllAlarmStartWith("INVENTORY", true);
  EXPECT_EQ(Counts({"INVENTORY"}), "0 ");
  Restart();
  EXPECT_EQ(Counts({"INVENTORY"}), "1 ") << "the store was left alone";
  AlarmControl::BelongTo("ben");
  EXPECT_EQ(Counts({"INVENTORY"}), "0 ") << "another player has dots of their own";
  AlarmControl::SetAlarm("MENU/MAIL/SHOP", 50);
  EXPECT_EQ(Counts({"MENU"}), "1 ") << "and hasn't read what the first one has";
  AlarmControl::BelongTo("");
  EXPECT_EQ(Counts({"INVENTORY"}), "1 ");
}

TEST_F(AlarmsTest, DotsFollowTheirPath) {
  auto pattern = Object::NewPattern("dot");
  auto dot = Object::New("light", pattern);
  auto badge = pattern->Add<MAlarmUI>();
  badge->_path = "MENU";
  badge->alarmGO = dot;
  auto made = Object::Copy(pattern)->Get<MAlarmUI>();
  EXPECT_FALSE(made->alarmGO->Active());
  // MENU/MAP would light the dot, but the handler moves the badge to OTHER, which has no alarm
  // yet, so it ends dark.
  made->OnEvent.Add([&] { made->SetData("OTHER"); });  // leaves the set that is walked
  AlarmControl::AddAlarm("MENU/MAP");
  EXPECT_FALSE(made->alarmGO->Active());
  made->OnEvent.Clear();
  AlarmControl::AddAlarm("OTHER");
  EXPECT_TRUE(made->alarmGO->Active());
  made->object->SetActive(false);
  made->object->SetActive(true);
  EXPECT_TRUE(made->alarmGO->Active());
  made->SetData("");
  EXPECT_FALSE(made->alarmGO->Active());
  made->object->DestroyNow();
  // The badge is gone by now. Nothing is compared: the call only has to get through without it.
  AlarmControl::AddAlarm("OTHER/MORE");
}

}
}
