/*
 * Brings the data sheets up to date in one run of LoadStart. It fetches a version line, then the
 * manifest named there, downloads the sheet files the device lacks, and decrypts each changed
 * sheet into its table. The counters give the progress, while state is reset at the start and
 * turns to ERROR or UPDATE on failure. The manifest version is stored together with the server's
 * address, so that a later run can skip the downloads.
 */
#include "lib/assets/downloads/asset_data_control.h"

#include <boost/json.hpp>

#include "engine/net/net.h"
#include "lib/app/property.h"
#include "lib/assets/downloads/asset_tree.h"
#include "lib/assets/downloads/loader.h"
#include "lib/assets/sheet.h"
#include "lib/core/util/number_text.h"
#include "lib/net/cryptor.h"
#include "lib/net/http_request.h"
#include "lib/net/server_control.h"

namespace M {

constinit MState<MStateCommon> AssetDataControl::state;
AssetDataMenifest AssetDataControl::menifest;
constinit int AssetDataControl::UPDATE_ASSET_COUNT = 0, AssetDataControl::UPDATED_ASSET_COUNT = 0;

namespace {

constexpr const char *versionKey = "assetDataVersion", *addressKey = "assetDataAddress";

MProperty& Settings() { return MProperty::Get("ApplicationManager", MProperty::PERSISTANT); }

// The versions of one server's sheets say nothing about another's.
void ForgetOtherServers() {
  static std::string& loadedFrom = *new std::string;
  if (loadedFrom == ServerControl::ASSET_DATA_ADDRESS) return;
  loadedFrom = ServerControl::ASSET_DATA_ADDRESS;
  // LoadSheet skips a sheet whose version equals the manifest's; 0 makes it read any sheet with a
  // nonzero version again.
  for (auto& sheet : Sheets::All()) sheet.table->version = 0;
}

}

std::string AssetDataMenifest::Item::uri() const {
  return ServerControl::ASSET_DATA_ADDRESS + name + "/" + std::to_string(ver) + ".gd";
}

int AssetDataControl::AssetDataVersion() {
  const int version = Settings().GetInt(versionKey, 0);
  // Reading the version also puts it into the header data, so this getter has a side effect.
  HeaderData::SetData("asset", std::to_string(version));
  return version;
}
void AssetDataControl::SetAssetDataVersion(int version) {
  HeaderData::SetData("asset", std::to_string(version));
  // The address is stored beside the version because Download trusts the number only for the
  // server it came from.
  Settings().SetProperty(addressKey, ServerControl::ASSET_DATA_ADDRESS, false);
  Settings().SetProperty(versionKey, version);
}

Task<std::string> AssetDataControl::Fetch(std::string path) {
  Reply reply = co_await Send({.url = ServerControl::ASSET_DATA_ADDRESS + path});
  if (reply.fault != Reply::None) throw Error(path + ": " + reply.error);
  co_return std::move(reply.body);
}

Task<> AssetDataControl::LoadStart() {
  state.SetState(MStateCommon::NONE);
  UPDATE_ASSET_COUNT = UPDATED_ASSET_COUNT = 0;
  try {
    if (ServerControl::ASSET_DATA_ADDRESS.empty()) throw Error("no address for data sheets");
    std::string version = co_await Fetch("assetVer");
    auto fields = Split(version, ',');
    menifest = {};
    // The second field of the line names the manifest: "7,42" leads to ClientMenifest/42.
    FromText(menifest, co_await Fetch("ClientMenifest/" + std::to_string(ParseNumber<int>(fields[1]))));
    if (menifest.dataSheetList.empty()) throw Error("a manifest without sheets");
    co_await Download();
    // This must precede the loop: after a change of server, equal version numbers would make
    // LoadSheet keep the other server's rows.
    ForgetOtherServers();
    // The loop runs over a copy, since another run could replace menifest during the awaits.
    for (auto& item : List(menifest.dataSheetList)) co_await LoadSheet(item);
  } catch (const std::exception&) {
    LogCaught("AssetDataControl");
    state.SetState(MStateCommon::ERROR);
  }
}

float AssetDataControl::DownloadedShare() {
  if (UPDATE_ASSET_COUNT == 0) return 0;
  return static_cast<float>(UPDATED_ASSET_COUNT) / static_cast<float>(UPDATE_ASSET_COUNT);
}

Task<> AssetDataControl::Download() {
  auto address = Settings().GetString(addressKey);
  // With no address stored, the server counts as unchanged.
  const bool sameServer = !address || *address == ServerControl::ASSET_DATA_ADDRESS;
  if (AssetDataVersion() == menifest.version && sameServer) co_return;

  List<Ptr<MLoaderItem>> downloads;
  // Looking for the path alone is enough here: uri() contains the sheet's version, so a new
  // version has a new path.
  for (auto& item : menifest.dataSheetList)
    if (!MLoader::IsExsist(item.uri()))
      downloads.push_back(MLoader::GetLoader(item.uri(), TARGET_PERSISTANT | TARGET_URL, MLoaderSaveType::PERSISTANT));
  UPDATE_ASSET_COUNT = static_cast<int>(downloads.size());
  for (auto& download : downloads) download->Load();

  bool allKept = true;
  // Counts afresh once per frame until all are loaded; 3 of 5 make DownloadedShare 0.6. One failed
  // download ends the wait and leaves the version unrecorded.
  for (;;) {
    UPDATED_ASSET_COUNT = 0;
    for (auto& download : downloads) {
      if (download->IsLoaded()) {
        ++UPDATED_ASSET_COUNT;
        allKept &= download->IsSaved();
      } else if (download->IsDone())
        co_return state.SetState(MStateCommon::ERROR);
    }
    if (UPDATED_ASSET_COUNT == UPDATE_ASSET_COUNT) break;
    co_await NextFrame();
  }
  // If a file was loaded but couldn't be saved, the version stays as it was, so the next run looks
  // for missing files again.
  if (allKept) SetAssetDataVersion(menifest.version);
}

Task<> AssetDataControl::LoadSheet(AssetDataMenifest::Item item) {
  const Sheet* sheet = Sheets::Named(item.name);
  if (!sheet) {
    Log(Level::Error, "[AssetDataControl] this client is too old for " + item.name);
    co_return state.SetState(MStateCommon::UPDATE);
  }
  if (sheet->table->version == item.ver) co_return;
  // If Download has already made a loader for this path, that one comes back with its bytes; a new
  // one may read only the kept copy.
  auto loader = MLoader::GetLoader(item.uri(), TARGET_PERSISTANT, MLoaderSaveType::NONE);
  co_await loader->LoadStart();
  try {
    // LoadStart doesn't throw when the load fails, so the result has to be tested here.
    if (!loader->IsLoaded()) throw Error(item.name + " is not on this device");
    std::string key =
        MProperty::Get("ApplicationManager", MProperty::RESOURCES).GetString("assetDataSecretKey").value_or("");
    sheet->SetDataFromText(MCryptor::DecryptAESWithSaltAndIteration(loader->Bytes(), key), item.ver);
  } catch (const std::exception&) {
    LogCaught("AssetDataControl");
    Forget(item);
    state.SetState(MStateCommon::ERROR);
  }
}

// What could not be loaded is fetched anew by the next run, which the alert offers.
void AssetDataControl::Forget(const AssetDataMenifest::Item& item) {
  auto loader = MLoader::GetLoader(item.uri(), TARGET_PERSISTANT | TARGET_URL, MLoaderSaveType::PERSISTANT);
  MAssetTreeControl::RemoveLoaderItem(*loader);
  // The loader must go too: it still holds the bytes that failed, and a loaded item would hand
  // them out again.
  MLoader::Forget(item.uri());
  // Version 0 no longer matches a nonzero manifest version, so Download won't return early.
  SetAssetDataVersion(0);
}

}
