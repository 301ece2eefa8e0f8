#include "game/ui/scenes/side_menu_ui.h"

#include <gtest/gtest.h>

#include "engine/app/frame.h"
#include "game/display/indicators/indicator_ui.h"
#include "game/economy/exchange/trade_control.h"
#include "game/items/cells/item_counter.h"
#include "game/social/guild/guild_control.h"
#include "game/social/mail/mail_control.h"
#include "game/start/prepare.h"
#include "lib/ui/mui_manager.h"

namespace {

struct Forge {  // what an entry may call
  static void Leave() { SideMenuControl::ShowSideMenu(SCENE_MODE::SETTING); }
  static void Mend() { SideMenuControl::ChangeSideMenu(SCENE_MODE::INVENTORY, "RESTORE"); }
  METHODS(Forge, Leave, Mend)
};

class SideMenuTest : public testing::Test {
 protected:
  SideMenuTest() {
    PrepareGame();
    App::Begin({.window = false, .frame = .05f});
    Register<Forge>();
    SideMenuControl::Init();
  }
  ~SideMenuTest() override {
    SideMenuControl::Dispose();
    App::End();
  }
  static void Pass(float seconds) {
    for (float time = 0; time < seconds; time += .05f) App::Step();
  }
  static std::string Menus() {  // those that are shown; the selected one in brackets
    std::string all;
    for (auto& item : Object::All<GameSideMenuItemUI>())
      all += item->IsSelect ? "[" + item->data->key + "] " : item->data->key + " ";
    return all;
  }
};

TEST_F(SideMenuTest, EntriesComeOneByOneAndTheMarkLast) {
  SideMenuControl::ShowSideMenu(SCENE_MODE::INVENTORY);
  EXPECT_EQ(Menus(), "[EQUIP] ");
  SideMenuControl::ChangeSideMenu(SCENE_MODE::INVENTORY, "RESTORE");  // its button is still to come
  Pass(.6f);
  EXPECT_EQ(Menus(), "EQUIP REINFORCE ENCHANT [RESTORE] ");
  SideMenuControl::ShowSideMenu(SCENE_MODE::SETTING);  // has none
  Pass(.1f);
  EXPECT_EQ(Menus(), "");
}

TEST_F(SideMenuTest, AnUnknownEntryMeansTheFirst) {
  SideMenuControl::ShowSideMenu(SCENE_MODE::INVENTORY, "GONE");
  ASSERT_TRUE(SideMenuControl::CurrentSideMenuData);
  EXPECT_EQ(SideMenuControl::SelectedKey(), "EQUIP");
}

TEST_F(SideMenuTest, WhatAnEntryOpensIsRemembered) {
  SideMenuControl::ShowSideMenu(SCENE_MODE::INVENTORY);
  Pass(.6f);
  struct {
    const char *click, *remembered, *told;
  } cases[] = {
      {"", "REINFORCE", "REINFORCE "}, {"Forge.Mend", "REINFORCE", "RESTORE REINFORCE "}, {"Forge.Leave", "", "- "}};
  for (auto& [click, remembered, told] : cases) {
    std::string heard;
    const Callback<Ptr<SideMenuData>> listener([&](Ptr<SideMenuData> data) { heard += data ? data->key + " " : "- "; });
    SideMenuControl::OnSideMenuChange.Add(listener);
    auto item = Object::All<GameSideMenuItemUI>()[1];
    item->data->click = click;
    item->OnClick();
    SideMenuControl::OnSideMenuChange.Remove(listener);
    EXPECT_EQ(heard, told);
    EXPECT_EQ(SideMenuControl::SelectedKey(), remembered);
  }
}

TEST_F(SideMenuTest, TheMarkOfAMenuComesToRestBehindItsOwnEntry) {
  SideMenuControl::ShowSideMenu(SCENE_MODE::INVENTORY);
  Pass(.6f);
  SideMenuControl::ChangeSideMenu(SCENE_MODE::INVENTORY, "RESTORE");  // the mark sets out for the last one
  SideMenuControl::ShowSideMenu(SCENE_MODE::MAIL);
  Pass(.6f);
  const auto mark = Object::All<GameSideMenuUI>()[0]->buttomLeftContainer->Children().front();
  EXPECT_EQ(mark->LocalPos().x, Object::All<GameSideMenuItemUI>()[0]->object->LocalPos().x);
}

TEST_F(SideMenuTest, EntriesHaveTheDotsOfWhatTheyOpen) {
  const struct {
    SCENE_MODE mode;
    const char *entry, *path;
  } cases[] = {{SCENE_MODE::TRADE, "SELL", TradeControl::ALARM_PATH},
               {SCENE_MODE::MAIL, "MAIL_SHOP", MailControl::SHOP_ALARM_PATH},
               {SCENE_MODE::GUILD, "GUILD_REQUEST", GuildControl::REQUEST_ALARM},
               {SCENE_MODE::INVENTORY, "RESTORE", "INVENTORY/RESTORE"}};
  for (auto& [mode, entry, path] : cases) {
    SideMenuControl::ShowSideMenu(mode);
    Pass(.6f);
    std::string found;
    for (auto& item : Object::All<GameSideMenuItemUI>())
      if (item->data->key == entry) found = item->alarmUI->Path();
    EXPECT_EQ(found, path);
  }
}

TEST_F(SideMenuTest, TheIndicatorCountsWhatTheSelectedEntrySpeaksOf) {
  auto indicator = IndicatorUI::Create();
  SideMenuControl::ShowSideMenu(SCENE_MODE::INVENTORY);
  const auto entry = SideMenuControl::CurrentSideMenuData;
  entry->property = PROPERTY_TYPE(3);
  entry->itemCounter = {"WOOD"};
  SideMenuControl::SetSideMenu(entry);
  Pass(.1f);
  std::string counted;
  for (auto& counter : indicator->object->Below<ItemCounter>()) counted += counter->itemKey + " ";
  EXPECT_EQ(counted, "GOLD CASH WOOD ");
  EXPECT_TRUE(indicator->object->Active());
  SideMenuControl::HideSideMenu();
  Pass(.1f);
  EXPECT_FALSE(indicator->object->Active());
}

}
