/*
 * Brings the files listed in a configured sheet onto the device in two stages, guarded by state.
 * Init finds the sheet, and CheckUpdate then makes a loader for each row and queues those whose
 * version isn't saved. Download works only from CHECKED and starts a coroutine that empties the
 * queue over many frames. The counts and sizes are shared by both stages and can be read as
 * progress at any time.
 */
#include "lib/assets/downloads/file_asset_control.h"

#include "lib/app/property.h"
#include "lib/assets/downloads/asset_tree.h"
#include "lib/assets/sheet.h"

namespace M {

constinit MState<MFileAssetControl::STATE> MFileAssetControl::state;
constinit Event<> MFileAssetControl::ChangeDownloadState;
constinit const Sheet* MFileAssetControl::sheet = nullptr;
constinit Dict<std::string, Ptr<MLoaderItem>> MFileAssetControl::_loaderItemDic;
constinit List<Ptr<MLoaderItem>> MFileAssetControl::needLoadItemList;
constinit int MFileAssetControl::_needDownloadCount = 0, MFileAssetControl::_downloadedCount = 0;
constinit float MFileAssetControl::_needDownloadSize = 0, MFileAssetControl::_downloadedSize = 0;

namespace {

constexpr size_t loadCountAtOnce = 8;

}

void MFileAssetControl::Init() {
  const auto fail = [](const std::string& why) {
    Log(Level::Warning, "[MFileAssetControl] " + why);
    // Without a sheet CheckUpdate returns at once, so a failed Init leaves the later stages idle.
    sheet = nullptr;
    state.SetState(STATE::ERROR);
  };
  const std::string name =
      MProperty::Get("ApplicationManager", MProperty::RESOURCES).GetString("fileSheetName").value_or("");
  if (name.empty()) return fail("MFileAssetControl() fileSheetName is null");
  sheet = Sheets::Named(name);
  if (!sheet) return fail("not found Type : " + name);
  // Only the names are tested. Check casts the fields to int, float and std::string, so the
  // sheet's class must declare them so.
  for (const char* field : {"ver", "size", "uri"})
    if (!sheet->type->FindField(field)) return fail(std::string("not found field : ") + field);
}

void MFileAssetControl::CheckUpdate() {
  // A new check during a download would clear the queue and counters that DownloadStart is using.
  if (!sheet || state.Current() == STATE::CHECKING || state.Current() == STATE::DOWNLOADING) return;
  state.SetState(STATE::CHECKING);
  _needDownloadSize = _downloadedSize = 0;
  _downloadedCount = 0;
  needLoadItemList.clear();
  for (const std::string& key : sheet->table->rows.Keys()) Quietly("MFileAssetControl", [&] { Check(key); });
  _needDownloadCount = static_cast<int>(needLoadItemList.size());
  state.SetState(STATE::CHECKED);
}

void MFileAssetControl::Check(const std::string& key) {
  const auto& uri = *static_cast<const std::string*>(sheet->FieldOf(key, "uri", true));
  auto item = MLoader::GetLoader(uri, TARGET_PERSISTANT | TARGET_URL, MLoaderSaveType::PERSISTANT);
  // Set before IsSaved is asked, because that compares the version with the kept one.
  item->info.version = *static_cast<const int*>(sheet->FieldOf(key, "ver", true));
  // Saved files are entered too, so Get finds every row that was checked this far.
  _loaderItemDic[key] = item;
  if (item->IsSaved()) return;
  // Spares writing the whole index after each file; DownloadStart flushes once at the end.
  item->info.isFlushAssetTree = false;
  item->info.size = *static_cast<const float*>(sheet->FieldOf(key, "size", true));
  _needDownloadSize += item->info.size;
  needLoadItemList.push_back(item);
}

void MFileAssetControl::Download(Callback<> complete) {
  if (state.Current() == STATE::CHECKED) DownloadStart(std::move(complete));
}

Task<> MFileAssetControl::DownloadStart(Callback<> complete) {
  // With nothing to download the state goes from CHECKED straight to DONE, and complete is still
  // called.
  if (_needDownloadCount > 0) state.SetState(STATE::DOWNLOADING);
  List<Ptr<MLoaderItem>> loading;
  while (_downloadedCount < _needDownloadCount) {
    // At most one load starts per frame, until eight are running.
    if (!needLoadItemList.empty() && loading.size() < loadCountAtOnce) {
      loading.push_back(needLoadItemList.front());
      needLoadItemList.erase(needLoadItemList.begin());
      loading.back()->Load();
    }
    // Goes over a copy because finished items are erased from loading inside the loop.
    for (auto& item : List<Ptr<MLoaderItem>>(loading)) {
      // A failed load is done as well, so it can't keep the loop waiting.
      if (!item->IsDone()) continue;
      std::erase(loading, item);
      item->Dispose();  // its bytes; the copy on the device stays
      ++_downloadedCount;
      _downloadedSize += item->info.size;
      ChangeDownloadState();
    }
    co_await NextFrame();
  }
  MAssetTreeControl::Flush();
  state.SetState(STATE::DONE);
  complete();
}

Ptr<MLoaderItem> MFileAssetControl::Get(const std::string& key) {
  auto* item = _loaderItemDic.Find(key);
  return item ? *item : nullptr;
}

}
