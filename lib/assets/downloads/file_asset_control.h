// Downloads the files that a data sheet lists, a few at a time, and keeps them on the device.
#pragma once
#include "lib/assets/downloads/loader.h"
#include "lib/core/state.h"

namespace M {

struct Sheet;

class MFileAssetControl {
 public:
  enum class STATE { NONE, CHECKING, CHECKED, DOWNLOADING, ERROR, DONE };
  static MState<STATE> state;
  static Event<> ChangeDownloadState;  // one more is there

  static void Init();
  static void Dispose() {}
  static void CheckUpdate();                       // which files are missing or out of date?
  static void Download(Callback<> complete = {});  // those; nothing before they are known
  static Ptr<MLoaderItem> Get(const std::string& key);

  static int DownloadCount() { return _needDownloadCount; }
  static int DownloadedCount() { return _downloadedCount; }
  static float DownloadSize() { return _needDownloadSize; }
  static float DownloadedSize() { return _downloadedSize; }

 private:
  static void Check(const std::string& key);
  static Task<> DownloadStart(Callback<> complete);
  static const Sheet* sheet;
  static Dict<std::string, Ptr<MLoaderItem>> _loaderItemDic;
  static List<Ptr<MLoaderItem>> needLoadItemList;
  static int _needDownloadCount, _downloadedCount;
  static float _needDownloadSize, _downloadedSize;
};

}
