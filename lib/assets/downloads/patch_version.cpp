/*
 * Turns names such as VER_01_005 into a major and a minor number, compares them with the version
 * last set, and searches XML documents in which MAJOR elements hold their minors as children. The
 * lookups return pointers into the caller's document, valid only while that document and the
 * element live. The pack list at the end stands apart: names and numbers read from one file and
 * written back whole.
 */
#include "lib/assets/downloads/patch_version.h"

#include <fmt/format.h>

#include "lib/core/util/number_text.h"

namespace M {

namespace {

using Document = PatchVersion::Document;
constexpr const char* attributes = "<xmlattr>";
bool IsElement(const std::string& name) { return !name.starts_with('<'); }  // no attributes, no comment

struct Version {
  int major = 0, minor = 0;
  // Compares major before minor, so 1.999 comes before 2.0.
  auto operator<=>(const Version&) const = default;
  std::string Name() const { return fmt::format("VER_{:02}_{:03}", major, minor); }
};

int Whole(std::string_view digits) { return TryNumber<int>(digits).value_or(0); }
// The text before the first underscore isn't checked. VER_01_005_fix has its underscores at 3 and
// 6 and gives 1 and 5; a part that is no number counts as 0.
std::optional<Version> ReadName(std::string_view name) {
  const size_t first = name.find('_'), second = first == name.npos ? first : name.find('_', first + 1);
  if (second == name.npos) return {};
  const std::string_view minor = name.substr(second + 1);  // what follows another "_" is a remark
  return Version{Whole(name.substr(first + 1, second - first - 1)), Whole(minor.substr(0, minor.find('_')))};
}

int ValueOf(const Document& element) { return element.get(std::string(attributes) + ".value", 0); }
const Document* Versions(const Document& document) {
  auto root = document.get_child_optional("VERSIONS");
  return root ? &*root : nullptr;
}

}

int PatchVersion::majorVersion = 0, PatchVersion::minorVersion = 0;

bool PatchVersion::setVersion(std::string_view name) {
  const auto version = ReadName(name);
  if (version) {
    majorVersion = version->major;
    minorVersion = version->minor;
  }
  return version.has_value();
}
// A name that can't be read gives true as well. With 1.5 set, VER_01_005 gives true and VER_01_006
// false.
bool PatchVersion::isEqualToLocalVersion(std::string_view name) {
  const auto version = ReadName(name);
  return !version || Version{majorVersion, minorVersion} >= *version;
}

const Document* PatchVersion::getMajorNode(const Document& document, int major) {
  if (auto* versions = Versions(document))
    for (auto& [name, element] : *versions)
      if (name == "MAJOR" && ValueOf(element) == major) return &element;
  return nullptr;
}
const Document* PatchVersion::getVersionNode(const Document& document, int major, int minor) {
  if (auto* all = getMajorNode(document, major))
    for (auto& [name, element] : *all)
      if (IsElement(name) && ValueOf(element) == minor) return &element;
  return nullptr;
}
bool PatchVersion::removeVersionNode(Document& document, int major, int minor) {
  const Document* version = getVersionNode(document, major, minor);
  if (!version) return false;
  // Erasing needs an iterator, but the lookup gives an address, so the children are walked again
  // to match it. The cast is allowed because the document came in non-const.
  auto& siblings = const_cast<Document&>(*getMajorNode(document, major));
  for (auto child = siblings.begin(); child != siblings.end(); ++child)
    if (&child->second == version) {
      siblings.erase(child);
      return true;
    }
  return false;
}

std::string PatchVersion::getPreviousVersion(std::string_view path) {
  const auto document = MXMLTool::loadXmlDocument(Folder::Kept, path);
  const auto last = ReadName(document ? document->get("VERSIONS.PATCH.<xmlattr>.LastVersion", "") : "");
  if (!last) return "";
  Version before;
  // LastVersion was found below VERSIONS, so that node exists here.
  for (auto& [name, element] : *Versions(*document)) {
    const int major = ValueOf(element);
    if (name != "MAJOR" || major > last->major) continue;
    for (auto& [kind, child] : element) {
      if (!IsElement(kind)) continue;
      const Version here{major, ValueOf(child)};
      if (here == *last) return before.Name();
      // Carries over from one major to the next: with 1.3, 1.4 and 2.0 listed in this order and
      // 2.0 the last, it holds 1.4 when 2.0 is reached.
      if (here < *last) before = here;
    }
    if (major == last->major) break;
  }
  return "";
}

// Stays within one major and keeps the document's order; what a later major brought needs a call
// of its own.
List<std::string> PatchVersion::getPatchList(const Document& document, int major, int minor) {
  List<std::string> names;
  if (auto* all = getMajorNode(document, major))
    for (auto& [name, element] : *all)
      if (IsElement(name) && ValueOf(element) > minor) names.push_back(Version{major, ValueOf(element)}.Name());
  return names;
}

Dict<std::string, int> PatchVersion::getResourcePackVerList() {
  Dict<std::string, int> versions;
  const auto document = MXMLTool::loadXmlDocument(Folder::Kept, CommonPatcherData::abverListFN);
  if (auto root = document ? document->get_child_optional("AssetBundleVerison") : boost::none)
    for (auto& [name, file] : *root)
      if (name == "FILE") versions[file.get("<xmlattr>.name", "")] = file.get("<xmlattr>.version", 0);
  return versions;
}
void PatchVersion::setResourcePackVerList(const Dict<std::string, int>& versions) {
  Document document;
  Document& root = document.put("AssetBundleVerison", "");
  for (auto& [name, version] : versions) {
    // add appends one more FILE each time, where put would write over the first.
    Document& file = root.add("FILE", "");
    file.put("<xmlattr>.name", name);
    file.put("<xmlattr>.version", version);
  }
  MXMLTool::writeXmlDocument(Folder::Kept, CommonPatcherData::abverListFN, document);
}

}
