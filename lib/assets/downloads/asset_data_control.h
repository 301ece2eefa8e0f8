// Brings the game's data sheets: what the server lists, what the device lacks, then every sheet into its class.
#pragma once
#include "engine/base/task.h"
#include "lib/core/state.h"

namespace M {

struct AssetDataMenifest {
  struct Item {
    std::string name;  // of the sheet and its class
    int ver = 0;
    std::string uri() const;
    FIELDS(Item, name, ver)
  };
  int version = 0;
  List<Item> dataSheetList;
  FIELDS(AssetDataMenifest, version, dataSheetList)
};

class AssetDataControl {
 public:
  static MState<MStateCommon> state;  // of the last run: NONE when nothing failed, else ERROR or UPDATE
  static AssetDataMenifest menifest;
  static int UPDATE_ASSET_COUNT, UPDATED_ASSET_COUNT;  // downloads of this run: due, and done
  static float DownloadedShare();                      // 0: there is nothing to download

  static Task<> LoadStart();
  static int AssetDataVersion();  // whose sheets are all kept here

 private:
  static void SetAssetDataVersion(int version);
  static Task<std::string> Fetch(std::string path);
  static Task<> Download();
  static Task<> LoadSheet(AssetDataMenifest::Item);
  static void Forget(const AssetDataMenifest::Item&);
};

}
