// Texts, talks, files, banned words and the two configuration sheets.
#pragma once
#include "game/game.h"
#include "lib/assets/sheet.h"

struct LocalizationAssetData : AssetData<LocalizationAssetData> {
  // `id` stands among the language codes here: it is the Indonesian text, not an identifier of the
  // row.
  std::string ko, en, ja, zh, th, ms, id, vi, fr, ru, it, de;
  FIELDS(LocalizationAssetData, AssetData, ko, en, ja, zh, th, ms, id, vi, fr, ru, it, de)
};
struct TalkAssetData : AssetData<TalkAssetData> {
  // Each language has a list here, where a localization row has a single text, so one talk can
  // carry several.
  List<std::string> ko, en, ja, zh, th, ms, id, vi, fr, ru, it, de;
  FIELDS(TalkAssetData, AssetData, ko, en, ja, zh, th, ms, id, vi, fr, ru, it, de)
};
struct FileAssetData : AssetData<FileAssetData> {
  int ver = 0;
  float size = 0;
  std::string uri;
  FIELDS(FileAssetData, AssetData, ver, size, uri)
};
struct BanWordAssetData : AssetData<BanWordAssetData> {
  bool isNick = false;
  FIELDS(BanWordAssetData, AssetData, isNick)
};
struct ShareConfigAssetData : AssetData<ShareConfigAssetData> {
  // Kept as text, as in the client's sheet below, so whoever needs a number has to parse it.
  std::string value;
  FIELDS(ShareConfigAssetData, AssetData, value)
};
struct ClientConfigAssetData : AssetData<ClientConfigAssetData> {
  std::string value;
  FIELDS(ClientConfigAssetData, AssetData, value)
};
