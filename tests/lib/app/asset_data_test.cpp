/*
 * Checks that data sheets are downloaded, kept on the device and loaded again only when their
 * version changes. The fixture acts as the file server: Publish() puts a version number, a
 * manifest and encrypted sheets into a map, and Serve() answers requests from it. Start() points
 * the game at one server and loads to the end; the tests then compare the state, the rows in
 * memory and the number of downloads. Losses are played by removing files or by forgetting what
 * memory holds.
 */
#include "lib/assets/downloads/asset_data_control.h"

#include <boost/json.hpp>
#include <filesystem>
#include <mutex>

#include "engine/app/files.h"
#include "lib/app/property.h"
#include "lib/assets/downloads/asset_tree.h"
#include "lib/assets/downloads/loader.h"
#include "lib/assets/sheet.h"
#include "lib/net/cryptor.h"
#include "lib/net/server_control.h"
#include "tests/frames.h"
#include "tests/peer.h"

namespace M {

namespace {

struct Fish : AssetData<Fish> {
  std::string from;
  FIELDS(Fish, AssetData, from)
};
// A second sheet beside Fish shows that a change in one leaves the other alone.
struct Tree : AssetData<Tree> {
  std::string from;
  FIELDS(Tree, AssetData, from)
};

struct DataSheets : testing::Test {
  using Versions = Dict<std::string, int>;
  DataSheets() {
    setenv("HONEYTIDE_FILES", (testing::TempDir() + "honeytide-sheets" + std::to_string(getpid())).c_str(), 1);
    std::filesystem::remove_all(getenv("HONEYTIDE_FILES"));
    // What was read from the old folder must go from memory as well, or it would outlive the files
    // just removed.
    MProperty::Forget();
    MAssetTreeControl::Init();
    const Sheet sheets[] = {Fish::TheSheet(), Tree::TheSheet()};
    Sheets::Fill(sheets);
  }
  // Publish("a", 42, {{"Fish", 1}}) makes /a/assetVer with "x,42", the manifest
  // /a/ClientMenifest/42 and the sheet /a/Fish/1.gd, whose row A says "a1". Files of earlier
  // versions stay until withdrawn.
  void Publish(const std::string& server, int version, const Versions& sheets) {
    std::lock_guard guard(lock);
    boost::json::array list;
    for (auto& [name, ver] : sheets) {
      list.push_back({{"name", name}, {"ver", ver}});
      const std::string rows = R"([{"key":"A","from":")" + server + std::to_string(ver) + "\"}]";
      files["/" + server + "/" + name + "/" + std::to_string(ver) + ".gd"] =
          MCryptor::EncryptAESWithSaltAndIteration(rows, "dev-asset-key");
    }
    files["/" + server + "/assetVer"] = "x," + std::to_string(version);
    files["/" + server + "/ClientMenifest/" + std::to_string(version)] =
        boost::json::serialize(boost::json::object{{"version", version}, {"dataSheetList", list}});
  }
  void Withdraw(const std::string& path) {
    std::lock_guard guard(lock);
    files.Remove(path);
  }
  void Serve(Peer::Line& line) {
    // Takes the path from between "GET " and the next space or question mark, so a query is
    // dropped. In "GET /a/assetVer HTTP/1.1" the space is at 15, and 15 - 4 = 11 characters give
    // /a/assetVer.
    const std::string head = line.ReadTo("\r\n\r\n"), path = head.substr(4, head.find_first_of(" ?", 4) - 4);
    std::lock_guard guard(lock);
    // Points into the map, so the lock has to be held until the answer is written.
    const std::string* file = files.Find(path);
    line.Write(std::string(file ? "HTTP/1.1 200 OK" : "HTTP/1.1 404 Not Found") +
               "\r\nConnection: close\r\nContent-Length: " + std::to_string(file ? file->size() : 0) + "\r\n\r\n" +
               (file ? *file : ""));
  }
  MStateCommon Start(const std::string& server) {
    ServerControl::ASSET_DATA_ADDRESS = peer.Url("/" + server + "/");
    Await(AssetDataControl::LoadStart());
    return AssetDataControl::state.Current();
  }
  // Fish first, then a space and Tree: "a2 a1" is Fish in version 2 and Tree in version 1, both
  // from server a.
  static std::string Rows() {
    std::string from;
    for (auto [key, fish] : Fish::dataDic) from += fish->from;
    for (auto [key, tree] : Tree::dataDic) from += " " + tree->from;
    return from;
  }

  std::mutex lock;
  Dict<std::string, std::string> files;
  // Declared last and so destroyed first, before the lock and the files its handler uses.
  Peer peer{[this](Peer::Line& line) { Serve(line); }};
};

}

TEST_F(DataSheets, AreFetchedAndLoadedOnceForEachVersion) {
  Publish("a", 42, {{"Fish", 1}, {"Tree", 1}});
  const struct {
    const char *what, *rows;
    int downloads;
    MStateCommon end;
    // Changes what the server offers just before that start. The cases build on each other:
    // version 43 renews Fish alone, hence one download, and the two that end in UPDATE and ERROR
    // keep the rows already loaded.
    std::function<void()> before;
  } starts[] = {
      {"the first", "a1 a1", 2, MStateCommon::NONE, [] {}},
      {"nothing new", "a1 a1", 0, MStateCommon::NONE, [] {}},
      {"a new version", "a2 a1", 1, MStateCommon::NONE, [&] { Publish("a", 43, {{"Fish", 2}, {"Tree", 1}}); }},
      {"a sheet of later clients", "a2 a1", 1, MStateCommon::UPDATE, [&] { Publish("a", 44, {{"Bird", 1}}); }},
      {"no manifest", "a2 a1", 0, MStateCommon::ERROR, [&] { Withdraw("/a/ClientMenifest/44"); }},
  };
  for (auto& [what, rows, downloads, end, before] : starts) {
    before();
    // Tree never changes its version, so its row must remain the same object and not be built
    // anew. Before the first start there is none, and the check is skipped.
    const auto tree = Tree::GetDataWithoutError("A");
    EXPECT_EQ(Start("a"), end) << what;
    EXPECT_EQ(Rows(), rows) << what;
    EXPECT_EQ(AssetDataControl::UPDATE_ASSET_COUNT, downloads) << what;
    if (tree) EXPECT_EQ(Tree::GetDataWithoutError("A"), tree) << what;
  }
  EXPECT_EQ(AssetDataControl::AssetDataVersion(), 44);
}

TEST_F(DataSheets, AreThoseOfTheChosenServer) {
  Publish("a", 42, {{"Fish", 1}, {"Tree", 1}});
  // Both servers use the same version numbers, so only the address tells their sheets apart.
  Publish("b", 42, {{"Fish", 1}, {"Tree", 1}});
  EXPECT_EQ(Start("a"), MStateCommon::NONE);
  EXPECT_EQ(Rows(), "a1 a1");
  // One sheet that can't be had is enough for the start to fail.
  Withdraw("/b/Tree/1.gd");
  EXPECT_EQ(Start("b"), MStateCommon::ERROR);
  Publish("b", 42, {{"Fish", 1}, {"Tree", 1}});
  EXPECT_EQ(Start("b"), MStateCommon::NONE);
  EXPECT_EQ(Rows(), "b1 b1");
}

TEST_F(DataSheets, ComeAgainAfterTheirCopiesWereLost) {
  Publish("a", 7, {{"Fish", 1}, {"Tree", 1}});
  const auto startAnew = [&] {  // as after the program's end: nothing is in memory
    for (const char* file : {"/a/Fish/1.gd", "/a/Tree/1.gd"}) MLoader::Forget(peer.Url(file));
    // Version 0 makes the rows count as not loaded, so the next start has to read them from the
    // copies or fetch them.
    Fish::rows.version = Tree::rows.version = 0;
    MAssetTreeControl::Init();
    return Start("a");
  };
  // A file by the name of the server's folder keeps copies from being written. Once it is gone
  // both sheets are fetched again, since none was kept.
  Files::Write(Folder::Kept, "a", "a file where the folder should be");
  EXPECT_EQ(startAnew(), MStateCommon::NONE);
  EXPECT_EQ(Rows(), "a1 a1") << "one can play without copies";
  Files::Remove(Folder::Kept, "a");
  EXPECT_EQ(startAnew(), MStateCommon::NONE);
  EXPECT_EQ(AssetDataControl::UPDATE_ASSET_COUNT, 2);

  std::filesystem::remove_all(getenv("HONEYTIDE_FILES"));
  MProperty::Forget();
  MAssetTreeControl::Init();
  EXPECT_EQ(Start("a"), MStateCommon::NONE) << "a device emptied while the game runs";
  // The start before has written the copies back, so this one, with nothing in memory, needs no
  // download.
  EXPECT_EQ(startAnew(), MStateCommon::NONE);
  EXPECT_EQ(AssetDataControl::UPDATE_ASSET_COUNT, 0) << "has its copies again";

  const std::function<void()> losses[] = {
      [] { Files::Remove(Folder::Kept, "a/Fish/1.gd"); },
      [] { Files::Write(Folder::Kept, "a/Fish/1.gd", "half of it"); },
      [] {
        Files::Remove(Folder::Kept, "a/Fish/1.gd");
        Files::Remove(Folder::Kept, "MLoader/_at.json");
      },
  };
  for (auto& lose : losses) {
    lose();
    // The first start finds a copy lost or damaged and ends in ERROR. The next one fetches it, and
    // the last shows that the new copy holds.
    EXPECT_EQ(startAnew(), MStateCommon::ERROR);
    EXPECT_EQ(Start("a"), MStateCommon::NONE);
    EXPECT_EQ(Rows(), "a1 a1");
    EXPECT_EQ(startAnew(), MStateCommon::NONE);
  }
}

}
