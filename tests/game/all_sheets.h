// Everything the local server hands out, loaded as the client does it.
#pragma once
#include "game/data/sheets/sheets.h"
#include "lib/assets/downloads/asset_data_control.h"
#include "lib/assets/sheet.h"
#include "lib/core/util/number_text.h"
#include "lib/net/cryptor.h"
#include "server/sheets.h"

// One data sheet from the manifest: the client's table to fill, its text already decrypted, and
// the version listed for it.
struct SheetText {
  const M::Sheet* sheet;
  std::string text;
  int version;
};
inline std::vector<SheetText> ReadAllSheets() {
  const server::Sheets server{"server/data", "key", 0};
  M::AssetDataMenifest menifest;
  // The second comma-separated field of assetVer names the manifest, which in turn gives the name
  // and version that make up each .gd path.
  const std::string version(M::Split(*server.File("asia1/AssetData/assetVer"), ',')[1]);
  M::FromText(menifest, *server.File("asia1/AssetData/ClientMenifest/" + version));
  std::vector<SheetText> sheets;
  for (auto& item : menifest.dataSheetList) {
    const std::string* file = server.File("asia1/AssetData/" + item.name + "/" + std::to_string(item.ver) + ".gd");
    sheets.push_back(
        {M::Sheets::Named(item.name), M::MCryptor::DecryptAESWithSaltAndIteration(*file, "key"), item.ver});
  }
  return sheets;
}
inline size_t LoadAllSheets() {  // how many there were
  const auto sheets = ReadAllSheets();
  // The whole list has been read and decrypted before the first table is filled.
  for (auto& [sheet, text, version] : sheets) sheet->SetDataFromText(text, version);
  return sheets.size();
}
