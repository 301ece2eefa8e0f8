// Everything the local server hands out, loaded as the client does it.
#pragma once
#include "game/data/sheets.h"
#include "lib/app/asset_data_control.h"
#include "lib/app/sheet.h"
#include "lib/core/number_text.h"
#include "lib/net/cryptor.h"
#include "server/sheets.h"

inline size_t LoadAllSheets() {  // how many there were
  const server::Sheets server{"server/data", "key"};
  M::AssetDataMenifest menifest;
  const std::string version(M::Split(*server.File("asia1/AssetData/assetVer"), ',')[1]);
  M::FromText(menifest, *server.File("asia1/AssetData/ClientMenifest/" + version));
  for (auto& item : menifest.dataSheetList) {
    const std::string* file = server.File("asia1/AssetData/" + item.name + "/" + std::to_string(item.ver) + ".gd");
    M::Sheets::Named(item.name)->SetDataFromText(M::MCryptor::DecryptAESWithSaltAndIteration(*file, "key"), item.ver);
  }
  return menifest.dataSheetList.size();
}
