/*
 * Compares patch versions with the local one, looks up earlier and later patches in an XML list,
 * and clicks the back button through its listeners. The list is written to the kept folder anew
 * for each lookup of a predecessor, and the last of these is then loaded and edited in memory.
 */
#include "lib/assets/downloads/patch_version.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "lib/app/android_control.h"

namespace {

using namespace M;

TEST(PatchVersion, KnowsWhichCameAfterWhich) {
  setenv("HONEYTIDE_FILES", (testing::TempDir() + "honeytide-patches" + std::to_string(getpid())).c_str(), 1);
  EXPECT_FALSE(PatchVersion::setVersion("VER_09"));
  EXPECT_TRUE(PatchVersion::setVersion("VER_02_005"));
  EXPECT_TRUE(PatchVersion::isEqualToLocalVersion("VER_02_005"));
  // Equal here means not newer: 1 is below the local 2, so the 900 after it no longer matters.
  EXPECT_TRUE(PatchVersion::isEqualToLocalVersion("VER_01_900"));
  for (const char* newer : {"VER_02_006", "VER_02_006_b"}) EXPECT_FALSE(PatchVersion::isEqualToLocalVersion(newer));

  const auto previous = [](const std::string& last) {
    Files::Write(Folder::Kept, "patch.xml",
                 "<VERSIONS><PATCH LastVersion=\"" + last +
                     "\"/><MAJOR value=\"1\"><V value=\"1\"/><V value=\"3\"/><!-- or not --><V value=\"4\"/><V "
                     "value=\"7\"/></MAJOR>"
                     "<MAJOR value=\"2\"><V value=\"0\"/></MAJOR></VERSIONS>");
    return PatchVersion::getPreviousVersion("patch.xml");
  };
  EXPECT_EQ(previous("VER_01_001"), "VER_00_000");
  EXPECT_EQ(previous("VER_01_004"), "VER_01_003");
  // 000 is the first patch of major 2, so the search steps back to the last one of major 1.
  EXPECT_EQ(previous("VER_02_000"), "VER_01_007");
  EXPECT_EQ(previous("VER_01_005"), "");
  auto list = *MXMLTool::loadXmlDocument(Folder::Kept, "patch.xml");
  // Patches of major 1 above 3 are wanted, so 3 itself and major 2 stay out.
  EXPECT_EQ(PatchVersion::getPatchList(list, 1, 3), (List<std::string>{"VER_01_004", "VER_01_007"}));
  EXPECT_TRUE(PatchVersion::removeVersionNode(list, 1, 4));
  EXPECT_FALSE(PatchVersion::removeVersionNode(list, 1, 4));
  EXPECT_EQ(PatchVersion::getPatchList(list, 1, 3), (List<std::string>{"VER_01_007"}));

  PatchVersion::setResourcePackVerList({{"trees & \"rocks\"", 3}, {"sea", 12}});
  EXPECT_EQ(PatchVersion::getResourcePackVerList()["trees & \"rocks\""], 3);
  EXPECT_EQ(PatchVersion::getResourcePackVerList()["sea"], 12);
  EXPECT_FALSE(MXMLTool::loadXmlDocument(Folder::Kept, "none.xml"));
}

TEST(AndroidControl, GivesTheBackKeyToTheLastWhoAsked) {
  std::string heard;
  const Callback<> second = [&] { heard += "2"; };
  AndroidControl::AddBackButtonEvent([&] { heard += "1"; });
  AndroidControl::AddBackButtonEvent(second);
  AndroidControl::AddBackButtonEvent([&] { heard += "3"; });
  // Removal finds the listener by the same Callback object that was added. A click uses up its
  // listener, so 3 hears the first and 1 the second.
  AndroidControl::RemoveBackButtonEvent(second);
  AndroidControl::OnClickBackButton();
  AndroidControl::OnClickBackButton();
  EXPECT_EQ(heard, "31");
}

}
