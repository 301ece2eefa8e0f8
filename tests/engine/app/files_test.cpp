/*
 * Checks files, secrets and scenes against a real temporary folder, which HONEYTIDE_FILES names as
 * the home of everything written. Each test starts without that folder and the fixture removes it
 * afterwards. The scene test also overlays its resources with it and steps scene changes by hand
 * through ChangeScene.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "engine/app/app.h"
#include "engine/app/files.h"
#include "engine/app/frame.h"
#include "engine/app/resources.h"

using namespace M;
namespace fs = std::filesystem;

namespace {

struct FilesTest : testing::Test {
  // The process id keeps test runs at the same time out of each other's files.
  fs::path home = fs::temp_directory_path() / ("files" + std::to_string(getpid()));
  void SetUp() override { setenv("HONEYTIDE_FILES", home.c_str(), 1); }
  void TearDown() override {
    DestroyEverything();
    fs::remove_all(home);
    unsetenv("HONEYTIDE_FILES");
  }
};

}

TEST_F(FilesTest, KeepWhatIsWritten) {
  EXPECT_FALSE(Files::Read(Folder::Kept, "a/b.json"));
  // The length is given because the zero byte would otherwise end the string after "x".
  const std::string bytes("x\0y", 3);
  Files::Write(Folder::Kept, "a/b.json", "before");
  Files::Write(Folder::Kept, "a/b.json", bytes);
  EXPECT_EQ(Files::Read(Folder::Kept, "a/b.json"), bytes);
  EXPECT_FALSE(Files::Read(Folder::Data, "a/b.json"));
  EXPECT_THROW(Files::Read(Folder::Kept, "a"), Error) << "there, but unreadable";
  EXPECT_THROW(Files::Write(Folder::Kept, "a", "x"), Error) << "a folder is in its place";
  // The kept folder, a and b.json; a leftover draft would make four.
  EXPECT_EQ(std::distance(fs::recursive_directory_iterator(home), {}), 3) << "no drafts are left";
  Files::Remove(Folder::Kept, "a/b.json");
  EXPECT_FALSE(Files::Read(Folder::Kept, "a/b.json"));
}

TEST_F(FilesTest, StayInTheirFolders) {
  // A real file for the first paths to hit, so that a read leaving the Data folder would succeed
  // and be noticed.
  Files::Write(Folder::Kept, "a", "secret");
  for (std::string path : {"../kept/a", "b/../../kept/a", "/etc/hostname", "C:/a", "..\\a", "", "a/.."}) {
    EXPECT_FALSE(Files::Read(Folder::Data, path)) << path;
    EXPECT_THROW(Files::Write(Folder::Data, path, "x"), Error) << path;
  }
}

TEST_F(FilesTest, ClearWhatAKilledWriterLeft) {
  // A draft's name carries its writer's process id. The huge number belongs to no running process,
  // so that draft goes; brand.new has no number and is not a draft at all.
  const std::string mine = "kept/a.json." + std::to_string(getpid()) + ".new";
  fs::create_directories(home / "kept");
  for (const std::string& name : {std::string("kept/a.json.999999999.new"), mine, std::string("kept/brand.new")})
    std::ofstream(home / name) << "half";
  ClearDrafts();
  EXPECT_FALSE(fs::exists(home / "kept/a.json.999999999.new"));
  EXPECT_TRUE(fs::exists(home / mine)) << "its writer is at work";
  EXPECT_TRUE(fs::exists(home / "kept/brand.new"));
}

TEST_F(FilesTest, SecretsAreForTheirOwnerAlone) {
  Secrets::Set("token", "a\"b");
  Secrets::Set("other", "c");
  Secrets::Remove("other");
  EXPECT_EQ(Secrets::Get("token"), "a\"b");
  EXPECT_FALSE(Secrets::Get("other"));
  struct stat file;
  ASSERT_EQ(stat((home / "secrets").c_str(), &file), 0);
  EXPECT_EQ(file.st_mode & 0777, 0600u);
  // Breaks off in the middle of the JSON. The next Set must put this file aside and start a new
  // one.
  std::ofstream(home / "secrets") << "{\"token\":";
  Secrets::Set("other", "c");
  EXPECT_EQ(Secrets::Get("other"), "c");
  EXPECT_TRUE(fs::exists(home / "secrets.bad")) << "nothing is written over what can't be read";
}

TEST_F(FilesTest, ScenesMakeRoomForEachOther) {
  fs::create_directories(home / "Scene");
  std::ofstream(home / "Scene/HOUSE.world") << "table: survives=true\nchair: pos=1,2,3\n  Collider\n";
  std::ofstream(home / "Scene/GARDEN.world") << "tree:\n";
  Resources::Overlay(home);
  auto names = [] {
    std::string all;
    for (auto& root : Object::Roots()) all += root->name + " ";
    return all;
  };
  // Both are asked for before the change, so only the later one appears. House also finds
  // HOUSE.world, whatever the case of its letters.
  auto replaced = Scene::Load("GARDEN"), house = Scene::Load("House");
  ChangeScene();
  EXPECT_TRUE(house.Done());
  EXPECT_EQ(names(), "table chair ");
  auto added = Scene::Add("GARDEN");
  EXPECT_EQ(names(), "table chair ") << "not before the next frame";
  ChangeScene();
  EXPECT_EQ(names(), "table chair tree ");
  // Of the old scenes only table stays, because of survives=true; chair and the first tree go, and
  // a new tree comes.
  Scene::Load("GARDEN");
  ChangeScene();
  EXPECT_EQ(names(), "table tree ");
  auto missing = Scene::Load("NOWHERE");
  LogTo([](Level, std::string_view) {});
  ChangeScene();
  LogTo({});
  // The failure is kept in the task and thrown when its result is asked for, not out of
  // ChangeScene.
  EXPECT_THROW(missing.Result(), Error);
  EXPECT_EQ(names(), "table tree ") << "the old scene stays when there is no other";
}
