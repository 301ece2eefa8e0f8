/*
 * Checks two uses of downloaded files: pictures made from them, and a list of files kept up to
 * date on the device. In the first test a loader fetches from a local peer and hands the picture
 * to those who asked. In the second a sheet names the files with their versions, and
 * MFileAssetControl counts what is missing, downloads it and reports the progress.
 */
#include "lib/assets/downloads/file_asset_control.h"

#include <boost/json.hpp>
#include <filesystem>

#include "engine/picture/draw.h"
#include "engine/picture/gpu.h"
#include "lib/app/property.h"
#include "lib/assets/sheet.h"
#include "tests/frames.h"
#include "tests/peer.h"

namespace M {

namespace {

struct FileRow : AssetData<FileRow> {
  int ver = 0;
  float size = 0;
  std::string uri;
  FIELDS(FileRow, AssetData, ver, size, uri)
};
struct WordRow : AssetData<WordRow> {
  FIELDS(WordRow, AssetData)
};

}

TEST(FileAssets, BecomePictures) {
  // 2 by 3 pixels of 4 bytes each make 24 bytes.
  const std::vector<uint8_t> pixels(2 * 3 * 4, 255);
  const std::string png = WritePng(2, 3, pixels);
  Peer peer([&](Peer::Line& line) {
    // Other paths also get a 200, but with a body that is no picture, so loading succeeds and
    // decoding can't.
    const bool isPicture = line.ReadTo("\r\n\r\n").find("bee") != std::string::npos;
    const std::string body = isPicture ? png : "buzz";
    line.Write("HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
               body);
  });
  const auto load = [&](std::string_view path, List<Ptr<Picture>>& shown) {
    const auto file = MLoader::GetLoader(peer.Url(path), TARGET_URL, MLoaderSaveType::NONE);
    file->LoadTexture({});
    EXPECT_EQ(file->State(), MLoaderState::NONE) << "nobody wants it";
    // Asks twice before the file is there: both callbacks must be called, and with the same
    // picture.
    for (int times = 2; times--;) file->LoadTexture([&](const Ptr<Picture>& picture) { shown.push_back(picture); });
    EXPECT_TRUE(WaitFor([&] { return file->IsDone(); }));
  };
  List<Ptr<Picture>> bees, none;
  load("/art/bee.png", bees);
  load("/art/noise.png", none);
  // ASSERT ends the test here if the count is wrong, as the next line reads both elements.
  ASSERT_EQ(bees.size(), 2);
  EXPECT_TRUE(bees[0] == bees[1] && bees[0]->width == 2 && bees[0]->height == 3);
  // The loader is done, yet nobody is called without a picture to show.
  EXPECT_TRUE(none.empty());
}

TEST(FileAssets, AreFetchedOnceForEachVersion) {
  setenv("HONEYTIDE_FILES", (testing::TempDir() + "honeytide-files" + std::to_string(getpid())).c_str(), 1);
  std::filesystem::remove_all(getenv("HONEYTIDE_FILES"));
  Peer peer([](Peer::Line& line) {
    const bool isThere = line.ReadTo("\r\n\r\n").find("missing") == std::string::npos;
    // "a picture" has 9 bytes, as the length says.
    line.Write(isThere ? "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 9\r\n\r\na picture"
                       : "HTTP/1.1 404 Not Found\r\nConnection: close\r\nContent-Length: 0\r\n\r\n");
  });
  const Sheet sheets[] = {FileRow::TheSheet(), WordRow::TheSheet()};
  Sheets::Fill(sheets);
  auto& settings = MProperty::Get("ApplicationManager", MProperty::RESOURCES);
  settings.SetProperty("fileSheetName", FileRow::TheSheet().name);
  boost::json::array rows;
  for (int i = 0; i < 10; ++i) {
    // The fourth file gets a 404 from the peer and is never saved.
    const std::string name = i == 3 ? "missing" : "file" + std::to_string(i);
    rows.push_back({{"key", name}, {"ver", 1}, {"size", 2}, {"uri", peer.Url("/art/" + name)}});
  }
  FileRow::SetData(rows, 1);
  using Files = MFileAssetControl;
  Files::Init();

  // Runs one whole update and returns how many files it found missing. The failed one counts as
  // downloaded too, or the progress would never reach its end; with 2 for each file, ten files
  // give a size of 20.
  const auto fetch = [] {
    Files::CheckUpdate();
    const int missing = Files::DownloadCount();
    bool isDone = false;
    Files::Download([&] { isDone = true; });
    EXPECT_TRUE(WaitFor([&] { return isDone; }));
    EXPECT_EQ(Files::DownloadedCount(), missing);
    EXPECT_EQ(Files::DownloadedSize(), 2 * missing);
    return missing;
  };
  EXPECT_EQ(fetch(), 10);
  EXPECT_TRUE(Files::Get("file1")->IsSaved());
  EXPECT_EQ(fetch(), 1);  // the one that is not to be had
  rows[0].as_object()["ver"] = 2;
  FileRow::SetData(rows, 2);
  // file0 in its new version and the one that still can't be had.
  EXPECT_EQ(fetch(), 2);

  WordRow::SetData({{{"key", "hello"}}}, 1);  // a sheet that lists no files
  settings.SetProperty("fileSheetName", WordRow::TheSheet().name);
  // Init() comes again because the name of the sheet has changed. Rows without version or address
  // end in ERROR, and CheckUpdate() must still return from there.
  Files::Init();
  EXPECT_EQ(Files::state.Current(), Files::STATE::ERROR);
  Files::CheckUpdate();
}

}
