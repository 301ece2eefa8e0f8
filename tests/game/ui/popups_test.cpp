#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/items/info/item_info_control.h"
#include "game/progress/mission/mission_control.h"
#include "game/ui/popups/confirm_popups.h"
#include "game/ui/popups/info_popups.h"
#include "tests/game/ui/screens.h"

namespace {

struct Popups : ScreensOfGame {
  std::string told;
  Callback<> Tell(const char* word) {
    return [this, word] { told += word; };
  }
  void SetUp() override {
    DataControl::MyLoadData = Make<LoadData>();
    DataControl::MyLoadData->propertyData->gold = DataControl::MyLoadData->inventoryData->data["WOOD"] = 4;
    Limit("FREE", 1);
    Limit("USED_UP", 3);
  }
  void TearDown() override {
    for (const char* mission : {"FREE", "USED_UP"}) {
      MissionAssetData::rows.rows.Remove(mission);
      MissionControl::MissionValueDataDic.Remove(mission);
    }
    DataControl::MyLoadData = {};
  }
  static void Limit(const char* mission, int used) {  // of three
    auto row = Make<MissionAssetData>();
    row->key = mission;
    row->limit = 3;
    MissionAssetData::rows.rows[mission] = row;
    auto data = Make<MissionValueData>();
    data->value = used;
    MissionControl::MissionValueDataDic[mission] = data;
  }
};

TEST_F(Popups, SpendOnlyWhatIsThere) {
  ConfirmUsePopup::Create("Open the old chest?", "WOOD", 5, Tell("yes "), Tell("no "));
  Pass(0.5f);
  Picture("use");
  Driver::Tap("ConfirmUsePopup/tf_ok");
  EXPECT_TRUE(Toasts("NOT_ENOUGH_ITEM"));
  Driver::Tap("ConfirmUsePopup/tf_cancel");
  EXPECT_EQ(std::exchange(told, ""), "no ");
  Pass(0.5f);
  EXPECT_FALSE(Driver::Shown("ConfirmUsePopup"));

  ConfirmUsePopup::Create("", "GOLD", 4, Tell("yes "), Tell("no "));
  Pass(0.05f);
  const Area no = Driver::Where("ConfirmUsePopup/tf_cancel");
  const Vec2 middle = no.min + no.size / 2.0f;
  Driver::Tap(middle);
  Driver::Tap("10,10");
  EXPECT_EQ(told, "") << "the second of two quick taps on what asks";
  Pass(0.5f);
  Driver::Tap("ConfirmUsePopup/tf_ok");
  EXPECT_EQ(std::exchange(told, ""), "yes ");
  Pass(0.5f);

  ConfirmUsePopup::CreateWithFree("Reset the quests?", "FREE", "GOLD", 100, Tell("yes "), Tell("no "));
  Pass(0.5f);
  EXPECT_EQ(Driver::Text("tf_needCount"), "1");
  EXPECT_EQ(Driver::Text("tf_saveCount"), "Free 2 / 3");
  Picture("use_free");
  Driver::Tap("ConfirmUsePopup/tf_ok");
  EXPECT_EQ(std::exchange(told, ""), "yes ");
  Pass(0.5f);

  ConfirmUsePopup::CreateWithFree("", "USED_UP", "GOLD", 100, {}, {});
  Pass(0.5f);
  EXPECT_EQ(Driver::Text("tf_needCount"), "100");
}

TEST_F(Popups, TakeTextsWithoutBannedWords) {
  const auto answer = [this](const std::string& text) { told = text; };
  ConfirmTextPopup::Create("fool", 3, 6, answer, Tell("no "));
  Pass(0.5f);
  Driver::Tap("ConfirmTextPopup/tf_ok");
  EXPECT_TRUE(Toasts("CAN_NOT_USE_BAN_WORD"));
  EXPECT_EQ(told, "");
  Driver::Write("ConfirmTextPopup/tf_text", "  see  you at the reef");
  EXPECT_EQ(Driver::Text("ConfirmTextPopup/text"), "see  you at ") << "twelve plain letters";
  Picture("text");
  Driver::Tap("ConfirmTextPopup/tf_ok");
  EXPECT_EQ(told, "see  you at ");
  Pass(0.5f);
  ConfirmTextPopup::Create("", 1, answer, Tell("no "));
  Pass(0.5f);
  MUIManager::CurrentPopup()->OnBack();
  EXPECT_EQ(told, "see  you at no ");
}

TEST_F(Popups, TellAndClose) {
  MUIManager::ShowPopup<DesPopup>()->InitData("The harbour opens at noon.", "Fine", Tell("fine "));
  Pass(0.3f);
  Driver::Tap("10,10");
  EXPECT_TRUE(Driver::Shown("DesPopup")) << "that was the second tap on what opened it";
  Pass(0.5f);
  Picture("description");
  Driver::Tap("DesPopup/tf_ok");
  EXPECT_EQ(std::exchange(told, ""), "fine ");
  Pass(0.5f);

  std::string notice;
  for (int i = 0; i < 45; ++i) notice += "The boat " + std::to_string(i) + " is late. ";
  MUIManager::ShowAlert("Notice", notice, Tell("heard "));
  Pass(0.5f);
  Picture("notice");
  Driver::Tap("MAlert/tf_ok");
  EXPECT_EQ(std::exchange(told, ""), "heard ");
  Pass(0.5f);

  MUIManager::ShowAlert("InfoPopupUI", "HARVEST", "MQ_201_D", "OK", Tell("read "));
  Pass(0.5f);
  Picture("information");
  MUIManager::OnDimClick();
  EXPECT_EQ(told, "");
  Driver::Tap("InfoPopupUI/tf_ok");
  EXPECT_EQ(std::exchange(told, ""), "read ");
  Pass(0.5f);

  MUIManager::ShowPopup<SimpleAlert>()->SetData("MQ_201", "MQ_201_D", Tell("closed "));
  Pass(0.5f);
  Picture("simple");
  MUIManager::CurrentPopup()->OnBack();
  Pass(0.5f);
  EXPECT_EQ(told, "closed ");

  MUIManager::ShowPopup<OptionInfoPopup>()->SetData({{"COMMON", 87.5f}, {"RARE", 12}, {"WOOD", 0.504f}});
  Pass(0.5f);
  Picture("options");
  EXPECT_EQ(Driver::Text("OptionInfoItem/tf_value"), "0.5%") << "of the last row";
  MUIManager::CloseAllPopup();

  ItemInfoControl::Init();
  for (int i = 0; i < 2; ++i) MUIManager::ShowPopup<WherePopup>()->SetData(*ItemAssetData::GetData("WOOD"));
  Pass(0.5f);
  Picture("where");
  EXPECT_NE(Driver::Text("WherePopup/tf_source"), "");
  ItemInfoControl::Dispose();
}

}
