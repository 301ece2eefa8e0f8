/*
 * Keeps an index of the downloaded files, from path to version, in memory and in a JSON file. Init
 * must load it before anything is looked up or added. Adding and removing change the memory and
 * mark it dirty, and Flush writes it out only then.
 */
#include "lib/assets/downloads/asset_tree.h"

#include "lib/assets/downloads/loader.h"
#include "lib/assets/json_tool.h"

namespace M {

constinit MAssetTree MAssetTreeControl::assetTree;
constinit bool MAssetTreeControl::isDirty = false;

namespace {

constexpr std::string_view treePath = "MLoader/_at.json";

}

void MAssetTreeControl::Init() { assetTree = MJSONTool::Load<MAssetTree>(Folder::Kept, treePath); }

void MAssetTreeControl::Flush() {
  if (!isDirty) return;
  MJSONTool::Save(Folder::Kept, treePath, assetTree);
  isDirty = false;
}

bool MAssetTreeControl::Contains(const std::string& path) { return assetTree.assetTreeDic.Has(path); }
bool MAssetTreeControl::Contains(const std::string& path, int version) {
  auto* kept = assetTree.assetTreeDic.Find(path);
  // Versions must be equal: a kept 3 serves neither a request for 4 nor one for 2.
  return kept && kept->version == version;
}
bool MAssetTreeControl::Contains(const MLoaderItemInfo& info) { return Contains(info.path, info.version); }

std::optional<std::string> MAssetTreeControl::GetItemByte(const MLoaderItemInfo& info) {
  if (!Contains(info)) return {};
  auto bytes = Files::Read(Folder::Kept, info.PathWithoutFileSeperator());
  // An indexed file that is missing is an error, which ends MLoaderItem::Run before it tries the
  // cache or the network.
  if (!bytes) throw Error("a kept file is gone: " + info.path);
  return bytes;
}

void MAssetTreeControl::AddLoaderItem(const MLoaderItem& item) {
  const MLoaderItemInfo& info = item.info;
  // Must be asked before the lookup below, which creates a missing entry.
  bool known = Contains(info.path);
  MAssetTreeData& data = assetTree.assetTreeDic[info.path];
  data.version = info.version;
  if (!known && info.isExpiration) data.expiration = info.expiration;
  isDirty = true;
  // Batch downloads switch this flag off and call Flush once at their end.
  if (info.isFlushAssetTree) Flush();
}

void MAssetTreeControl::RemoveLoaderItem(const MLoaderItem& item) {
  if (!assetTree.assetTreeDic.Remove(item.info.path)) return;
  isDirty = true;
  if (item.info.isFlushAssetTree) Flush();
}

}
