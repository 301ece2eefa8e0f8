// Which downloads are kept on the device, and at which version.
#pragma once
#include <optional>

#include "engine/base/type.h"

namespace M {

class MLoaderItem;
struct MLoaderItemInfo;

struct MAssetTreeData {
  int version = 0, expiration = 0;
  FIELDS(MAssetTreeData, version, expiration)
};
struct MAssetTree {
  Dict<std::string, MAssetTreeData> assetTreeDic;  // by the path of the address
  FIELDS(MAssetTree, assetTreeDic)
};

struct MAssetTreeControl {
  static void Init();
  static void Dispose() {}
  static void Flush();
  static bool Contains(const std::string& path), Contains(const std::string& path, int version);
  static bool Contains(const MLoaderItemInfo&);
  static std::optional<std::string> GetItemByte(const MLoaderItemInfo&);  // none: not kept at this version
  static void AddLoaderItem(const MLoaderItem&), RemoveLoaderItem(const MLoaderItem&);

 private:
  static MAssetTree assetTree;
  static bool isDirty;
};

}
