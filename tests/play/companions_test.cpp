#include <gtest/gtest.h>

#include "game/data/data_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/account/user_control.h"
#include "lib/core/model_control.h"
#include "lib/ui/mui_manager.h"
#include "tests/play/evening.h"

namespace {

using namespace M;
namespace json = boost::json;

bool IsIn(SCENE_MODE mode) {
  return Driver::Until([=] { return SubSceneControl::state.Current() == mode; });
}

// What a summon would bring is written into the server's record and told.
void Own(server::Player& player, const char* model, const std::string& key, int count) {
  json::object record{{"id", key}, {"count", count}, {"lv", 0}, {"soul", json::array()}};
  player.Model(model).at("data").as_object()[key] = record;
  ModelControl::UpdateDictionary(model, "data", {{key, record}});
}

TEST(Companions, AreWornMergedAndFollow) {
  Evening evening;
  evening.EnterWorld();
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  Driver::Frames(60);
  auto& player = *evening.Server().TheWorld().players.At(UserControl::userID());
  for (auto key : {"AVA_2", "AVA_3", "AVA_4", "AVA_5", "AVA_6", "AVA_7"}) Own(player, "AvatarSetData", key, 5);
  for (auto key : {"PET_1", "PET_2", "PET_3", "PET_4"}) Own(player, "PetSetData", key, 2);

  OpenByName("AvatarUI.SetUI(AVATAR_INFO)");
  ASSERT_TRUE(UntilShown("AvatarInfoUI"));
  Driver::Frames(60);
  Driver::Tap("AvatarFrameMiniCell");
  Driver::Frames(30);
  Driver::Tap("AvatarInfoUI/bt_equip");
  EXPECT_TRUE(Driver::Until([] { return DataControl::MyMinoData->preset->AvatarKey() == "AVA_3"; }));
  Driver::Frames(30);
  evening.Picture("avatars");

  Driver::Tap("AvatarInfoUI/bt_merge");
  ASSERT_TRUE(UntilShown("AvatarUpgradePopup"));
  Driver::Frames(40);
  evening.Picture("merge");
  Driver::Tap("AvatarUpgradePopup/bt_upgrade");
  EXPECT_TRUE(Driver::Until([] { return DataControl::MyLoadData->avatar->data.At("AVA_3")->lv == 1; }));
  Driver::Frames(30);
  Driver::Back();
  EXPECT_TRUE(Driver::Until([] { return !Driver::Shown("AvatarUpgradePopup"); }));
  Driver::Frames(20);
  EXPECT_TRUE(Driver::Shown("AvatarInfoUI")) << "the back key closes the popup alone";
  Driver::Back();
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));

  OpenByName("PetUI.SetUI(PET_INFO)");
  ASSERT_TRUE(UntilShown("PetInfoUI"));
  Driver::Frames(40);
  Driver::Tap("PetInfoUI/bt_equip");
  EXPECT_TRUE(Driver::Until([] { return !DataControl::MyMinoData->preset->PetKey().empty(); }));
  Driver::Frames(30);
  evening.Picture("pets");
  Driver::Back();
  ASSERT_TRUE(IsIn(SCENE_MODE::ISLAND));
  Driver::Frames(60);
  evening.Picture("together");

  OpenByName("ArtifactUI.SetUI(INFO)");
  ASSERT_TRUE(UntilShown("ArtifactInfoUI"));
  Driver::Frames(40);
  Driver::Tap("ArtifactInfoUI/bt_change");  // five pieces of wood are what a new player has
  ASSERT_TRUE(UntilShown("ArtifactOptionCell"));
  Driver::Frames(30);
  Driver::Tap("ArtifactOptionCell");
  EXPECT_TRUE(Driver::Until([] {
    const auto& locks = DataControl::MyLoadData->artifact.At("A1").loc;
    return std::find(locks.begin(), locks.end(), true) != locks.end();
  }));
  Driver::Frames(30);
  evening.Picture("artifacts");
}

}
