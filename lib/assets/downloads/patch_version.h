// Versions by name, "VER_01_005", and the lists that tell which came after which. An older scheme than the data
// sheets' own: tools that still publish patches read and write it.
#pragma once
#include "lib/assets/xml_tool.h"

namespace M {

struct CommonPatcherData {
  static constexpr const char *lastVersionRepo = "latest", *patchVersionFN = "patch.xml", *assetbundleFN = "assets.xml",
                              *cnfFN = "ABConfig.xml", *repoPath = "sample", *abverListFN = "ABVerList.xml";
};

class PatchVersion {
 public:
  using Document = MXMLTool::Document;
  static int major() { return majorVersion; }
  static int minor() { return minorVersion; }
  static bool setVersion(std::string_view name);             // false: no version, nothing changes
  static bool isEqualToLocalVersion(std::string_view name);  // or older

  static const Document* getMajorNode(const Document&, int major);
  static const Document* getVersionNode(const Document&, int major, int minor);
  static bool removeVersionNode(Document&, int major, int minor);
  static std::string getPreviousVersion(std::string_view path);  // before the last one; empty: unknown
  static List<std::string> getPatchList(const Document&, int major, int minor);

  static Dict<std::string, int> getResourcePackVerList();
  static void setResourcePackVerList(const Dict<std::string, int>&);

 private:
  static int majorVersion, minorVersion;
};

}
