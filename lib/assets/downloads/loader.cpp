/*
 * Loads files by address and shares one MLoaderItem per path across the process. GetLoader finds
 * or makes the item, and Load or LoadStart starts Run, which tries the kept copy, the cached copy
 * and then the network, as far as targetType allows. Those who ask during a run join it, through
 * completeHandler or by awaiting the same task. What came from the network is saved according to
 * saveType, and the kept files are entered in the asset tree.
 */
#include "lib/assets/downloads/loader.h"

#include "engine/app/app.h"
#include "engine/app/files.h"
#include "engine/net/net.h"
#include "engine/picture/camera.h"
#include "lib/app/application_manager.h"
#include "lib/assets/downloads/asset_tree.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/utils.h"

namespace M {

namespace {

constinit Dict<std::string, Ptr<MLoaderItem>> loaderItemDic;  // with their bytes, for the whole process

}

MLoaderItemInfo::MLoaderItemInfo(std::string_view uri) : fullPath(uri) {
  size_t host = uri.find("://");
  // The path runs from the first slash after the host to ? or #: an address ending in /a/b.gd?v=3
  // gives /a/b.gd and version 3. Without a slash it is "/", which IsSafe refuses.
  size_t start = uri.find('/', host == uri.npos ? 0 : host + 3), end = uri.find_first_of("?#", start);
  path = start == uri.npos ? "/" : std::string(uri.substr(start, end == uri.npos ? end : end - start));
  const auto query = MUtils::ParseQueryString(uri);
  if (const auto* value = query.Find("v")) version = ParseNumber<int>(*value);
  const auto* ends = query.Find("e");
  isExpiration = ends != nullptr;
  if (ends) expiration = ParseNumber<int>(*ends);
}

// The path also names a file on the device, so parts such as ".." that could lead out of the
// folder are refused.
bool MLoaderItemInfo::IsSafe() const {
  if (path.size() < 2 || path.find('\\') != path.npos) return false;
  for (std::string_view part : Split(PathWithoutFileSeperator(), '/'))
    if (part.empty() || part == "." || part == "..") return false;
  // The asset tree itself lies under MLoader, where a download could overwrite it.
  return !path.starts_with("/M/") && !path.starts_with("/MLoader/");
}

bool MLoaderItem::IsSaved() const { return MAssetTreeControl::Contains(info); }

void MLoaderItem::Load(Callback<MLoaderItem&> handler) {
  if (handler) completeHandler.Add(handler);
  // The handler is already added, so the current run will call it.
  if (state == MLoaderState::DOWNLOADING) return;
  if (state != MLoaderState::LOADED || loaderOption == MLoaderOption::FORCE_REFRESH) {
    running = Run(stop);
    return;
  }
  if (saveType == MLoaderSaveType::PERSISTANT && !IsSaved()) Save();  // there was no room, or the device is another one
  // The list is emptied before the calls, so a handler that calls Load again doesn't change the
  // list being run.
  auto waiting = std::exchange(completeHandler, {});
  waiting(*this);
}

void MLoaderItem::LoadTexture(Callback<const Ptr<Picture>&> handler) {
  if (!handler) return;
  Load([handler](MLoaderItem& item) {
    // The picture is decoded on first use and then shared by later callers, until Run or Dispose
    // drops it.
    if (!item.texture) item.texture = ReadPicture(item.bytes);
    handler(item.texture);
  });
}

// Run catches its own errors, so the caller must test IsLoaded afterwards.
Task<> MLoaderItem::LoadStart() {
  if (state != MLoaderState::LOADED || loaderOption == MLoaderOption::FORCE_REFRESH) {
    if (state != MLoaderState::DOWNLOADING) running = Run(stop);
    // Awaits a copy of the task, because running may be reassigned while this caller is suspended.
    co_await Task<>(running);
  }
  co_await NextFrame();
}

bool MLoaderItem::TakeKeptCopy() {
  if (!(targetType & TARGET_PERSISTANT)) return false;
  auto kept = MAssetTreeControl::GetItemByte(info);
  if (kept) bytes = std::move(*kept);
  return kept.has_value();
}
bool MLoaderItem::TakeCachedCopy() {
  if (!(targetType & TARGET_CACHE)) return false;
  auto cached = Files::Read(Folder::Cache, info.PathWithoutFileSeperator());
  if (cached) bytes = std::move(*cached);
  return cached.has_value();
}

Task<> MLoaderItem::Run(Cancel) {
  state = MLoaderState::DOWNLOADING;
  texture = nullptr;
  try {
    if (!info.IsSafe()) throw Error("an address that may not be kept: " + info.path);
    // The order matters: the first copy found fills bytes and spares the request.
    if (!TakeKeptCopy() && !TakeCachedCopy()) {
      if (!(targetType & TARGET_URL)) {
        state = MLoaderState::NOT_FOUND_FILE;
        co_return;
      }
      Reply reply = co_await Send({.url = info.fullPath + "?v=" + std::to_string(info.version)});
      if (reply.fault != Reply::None) throw Error(info.path + ": " + reply.error);
      bytes = std::move(reply.body);
      // Saved before the state becomes LOADED, so whoever sees a loaded item can rely on the
      // answer of IsSaved.
      Save();
    }
    state = MLoaderState::LOADED;
  } catch (const std::exception&) {
    state = MLoaderState::ERROR;
    LogCaught("MLoader");
    co_return;
  }
  // Reached only on success. After an error or a missing file the handlers stay in the list, for a
  // later run that succeeds.
  auto waiting = std::exchange(completeHandler, {});
  waiting(*this);
}

// A copy that can't be written is no fault of the download: the next run fetches it again.
void MLoaderItem::Save() {
  if (saveType != MLoaderSaveType::CACHE && saveType != MLoaderSaveType::PERSISTANT) return;
  Quietly("MLoader.Save", [&] {
    const bool keep = saveType == MLoaderSaveType::PERSISTANT;
    Files::Write(keep ? Folder::Kept : Folder::Cache, info.PathWithoutFileSeperator(), bytes);
    // Entered only after the write, so a failed write leaves no entry for a file that isn't there.
    if (keep) MAssetTreeControl::AddLoaderItem(*this);
  });
}

void MLoaderItem::Dispose() {
  stop();
  // A new token is needed because the next Run is started with stop. The item stays in
  // loaderItemDic and can be loaded again.
  stop = Cancel();
  state = MLoaderState::NONE;
  bytes.clear();
  texture = nullptr;
}

std::string MLoader::GetPlatformName() { return ApplicationManager::Platform() == PLATFORM::IOS ? "ios" : "android"; }

std::string MLoader::ConvertCommand(std::string_view uri) {
  std::string converted(uri);
  for (size_t at; (at = converted.find("{OS}")) != converted.npos;) converted.replace(at, 4, GetPlatformName());
  return converted;
}

bool MLoader::IsExsist(std::string_view uri) {
  // Asks for the path at whatever version, unlike IsSaved.
  return MAssetTreeControl::Contains(MLoaderItemInfo(ConvertCommand(uri)).path);
}

// Converts the address as GetLoader does, or the key wouldn't match.
void MLoader::Forget(std::string_view uri) { loaderItemDic.Remove(MLoaderItemInfo(ConvertCommand(uri)).path); }

Ptr<MLoaderItem> MLoader::GetLoader(std::string_view uri, int target, MLoaderSaveType save) {
  std::string converted = ConvertCommand(uri);
  Ptr<MLoaderItem>& item = loaderItemDic[MLoaderItemInfo(converted).path];
  // target and save count only for a new item; an existing one keeps those it was made with.
  if (!item) item = Make<MLoaderItem>(converted, target, save);
  return item;
}

}
