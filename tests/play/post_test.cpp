// An evening with mail: a coupon's, one from the shop, one for the late, one that has expired; all at once.
#include <gtest/gtest.h>

#include "game/social/mail/mail_control.h"
#include "game/social/mail/mail_ui.h"
#include "game/ui/scenes/side_menu_ui.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/net/request.h"
#include "server/economy/goods.h"
#include "server/requests/mail.h"
#include "tests/play/evening.h"

namespace {

using namespace M;

// The local time at which the night's mail opens; the first test starts one minute before it.
constexpr const char* opens = "20:00";

// Cuts the present time to whole minutes, then steps back a minute at a time until the local clock
// reads the wanted one, about 1,440 steps at most. The text must be a valid HH:mm, or the loop
// doesn't end. Dividing by 10000 turns the clock's ticks into milliseconds.
int64_t Last(const char* moment) {  // of the player's own day
  int64_t now = Time::Utc() / 10000 / Calendar::MINUTE * Calendar::MINUTE;
  while (TimeControl::ToLocalDateFormat(now, "HH:mm") != moment) now -= Calendar::MINUTE;
  return now;
}

TEST(Post, BringsGiftsUntilTheyExpire) {
  // Set before the evening is built, so that logging in already happens at 19:59 local time.
  Time::SetUtc((Last(opens) - Calendar::MINUTE) * 10000);
  Evening evening;
  evening.ComeHome();
  server::World& world = evening.Server().TheWorld();
  server::Player& me = evening.Me();
  Ask("Game.RedeemCoupon", std::string("HONEY"))->Send();
  Ask("Shop.Buy", std::string("LETTER"))->Send();
  // Thirty seconds of life: long enough to be listed at first, and over by the time everything is
  // taken at 20:00.
  SendMail(world, me,
           {.kind = "GIFT", .gifts = {{"ADD_ITEM", "WOOD", 3}}, .sender = "mia", .lives = 30 * Calendar::SECOND});
  ASSERT_TRUE(UntilShown("GameMenuUI/bt_mail/alarmGO"));
  Driver::Frames(150);
  evening.Picture("hud");

  TapOn("GameMenuUI/bt_mail");
  ASSERT_TRUE(UntilShown("MailCell"));
  Driver::Frames(60);
  evening.Picture("letters");
  EXPECT_EQ(MailControl::EnableAssetMailList.size(), 1u) << "the welcome; the other one opens at 20 h";
  // Counted here, so that the checks below speak of one letter more and one less, whatever is in
  // the list now.
  const size_t letters = Object::All<MailCell>().size();
  const auto are = [](size_t count) { return Driver::Until([=] { return Object::All<MailCell>().size() == count; }); };
  // Lives four seconds and is sent while the list is open. It must appear and vanish there without
  // the list being opened again.
  SendMail(world, me, {.kind = "GIFT", .gifts = {{"ADD_ITEM", "WOOD", 1}}, .lives = 4 * Calendar::SECOND});
  EXPECT_TRUE(are(letters + 1));
  EXPECT_TRUE(are(letters)) << "it goes with its time, while one looks";
  // Names the entries of the side menu after their keys, so that TapOn can find MAIL_SHOP and
  // MAIL_COMMON. Entries without data keep their names.
  for (auto& entry : Object::All<GameSideMenuItemUI>())
    if (entry->data) entry->object->name = entry->data->key;
  TapOn("MAIL_SHOP");
  ASSERT_TRUE(UntilShown("MailShopUI/MailCell"));
  Driver::Frames(60);
  evening.Picture("shop");
  // Taken before the shop's letter is opened. The 5 wood below are the letter's alone; Mia's 3
  // would make it 8.
  const int64_t wood = CountOf(me, "WOOD"), gold = CountOf(me, "GOLD");
  TapOn("MailShopUI/receiveGO");
  ASSERT_TRUE(UntilShown("RewardUI"));
  Driver::Frames(90);
  evening.Picture("taken");
  EXPECT_EQ(CountOf(me, "WOOD"), wood + 5);
  Driver::Back();

  // The wait has to span the minute until 20:00 and up to another minute until the next look, 120
  // seconds, with ten to spare.
  ASSERT_TRUE(Driver::Until([] { return MailControl::EnableAssetMailList.size() == 2; }, 130)) << "looks each minute";
  TapOn("MAIL_COMMON");
  ASSERT_TRUE(UntilShown("MailCommonUI/MailCell"));
  Driver::Frames(60);
  evening.Picture("later");
  TapOn("MailCommonUI/bt_all");
  ASSERT_TRUE(UntilShown("RewardUI"));
  Driver::Frames(120);
  evening.Picture("all");
  EXPECT_EQ(CountOf(me, "GOLD"), gold + 100 + 100 + 50) << "welcome, coupon and night";
  EXPECT_EQ(CountOf(me, "WOOD"), wood + 5) << "Mia's has expired";
  Driver::Back();
  Driver::Frames(30);
  // Changes the language while the emptied mailbox is open, for the picture, and then puts it
  // back.
  MLocaleManager::SetISOCode("ko");
  Driver::Frames(30);
  evening.Picture("none_ko");
  MLocaleManager::SetISOCode("en");
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

TEST(Post, TellsHowTheGuildsTaskEnded) {
  Evening evening;
  evening.ComeHome();
  server::World& world = evening.Server().TheWorld();
  const std::string id = UserControl::userID();
  server::Player& me = *world.players.At(id);
  // The table the mail refers to. Its key is made of the mail's id, its ol and its sender, so the
  // three must agree with what is sent below. The player shares 5 points with tomo, behind mia.
  world.cloud.Put("league", "20260105/g1/QUEST_A", {{"end", 1}, {"user", {{"mia", 7}, {id, 5}, {"tomo", 5}}}});
  const auto send = [&](int64_t lives) {
    SendMail(world, me,
             {.kind = "OL",
              .gifts = {{"ADD_ITEM", "GOLD", 100}},
              .sender = "QUEST_A",
              .message = R"({"id":20260105,"ol":"g1"})",
              .lives = lives});
  };
  // Two mails for the same league: with seven days left the reward can be taken now, with eight it
  // can't until a day has passed. So one shows receiveGO and the other infoGO.
  send(7 * Calendar::DAY);
  send(8 * Calendar::DAY);  // the reward can be taken in the last seven days
  Driver::Frames(150);
  TapOn("GameMenuUI/bt_mail");
  ASSERT_TRUE(UntilShown("MailRankItemUI/infoGO"));
  Driver::Frames(60);
  evening.Picture("league");
  TapOn("MailRankItemUI/infoGO");
  ASSERT_TRUE(UntilShown("MessageRankPopup/tf_left"));
  Driver::Frames(60);
  evening.Picture("running");
  EXPECT_FALSE(Driver::Shown("MessageRankPopup/receiveGO"));
  Driver::Back();
  Driver::Frames(30);
  EXPECT_TRUE(Driver::Shown("MailCommonUI")) << "the key closes the places alone";
  TapOn("MailRankItemUI/receiveGO");
  ASSERT_TRUE(UntilShown("MessageRankPopup/receiveGO"));
  Driver::Frames(60);
  evening.Picture("over");
  const int64_t gold = CountOf(me, "GOLD");
  TapOn("MessageRankPopup/receiveGO");
  ASSERT_TRUE(UntilShown("RewardUI"));
  EXPECT_EQ(CountOf(me, "GOLD"), gold + 100);
  Driver::Back();
  Driver::Frames(30);
  // Takes what is left to take besides the league's reward. Afterwards the running league stands
  // alone and the button has to go.
  TapOn("MailCommonUI/bt_all");
  ASSERT_TRUE(UntilShown("RewardUI"));
  Driver::Back();
  Driver::Frames(30);
  EXPECT_TRUE(Driver::Shown("MailRankItemUI/infoGO"));
  EXPECT_FALSE(Driver::Shown("MailCommonUI/bt_all")) << "the league still runs: there is nothing to take";
  // Brings the second mail from eight days to seven, so its reward opens while the list is on
  // display.
  evening.Pass(Calendar::DAY);
  EXPECT_TRUE(UntilShown("MailRankItemUI/receiveGO") && Driver::Shown("MailCommonUI/bt_all")) << "while one looks";
  EXPECT_EQ(evening.Complaints(), List<std::string>());
}

}
