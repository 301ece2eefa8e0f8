/*
 * Indexes the files of the resource folders once, on first use, and serves texts, templates and
 * values read from them by a path in lower case. Overlay folders are read before the main one, and
 * the first file of a name wins. Templates and values are kept after the first request, also when
 * nothing was found, until Unload() drops them. Overlay() empties the whole index, so the next
 * request reads the folders again.
 */
#include "engine/app/resources.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>

#include "engine/app/app.h"
#include "engine/base/text.h"
#include "engine/ui/markup/template.h"

namespace M {

namespace fs = std::filesystem;

namespace {

// A dot counts only behind the last slash: "a/b.ui" becomes "a/b", while "a.b/c" stays whole.
std::string_view Stem(std::string_view path) {
  const size_t dot = path.rfind('.'), slash = path.rfind('/');
  return dot == path.npos || (slash != path.npos && dot < slash) ? path : path.substr(0, dot);
}
// Without a slash rfind() gives npos, and npos + 1 wraps to 0, so the whole path comes back.
std::string_view LastPart(std::string_view path) { return path.substr(path.rfind('/') + 1); }

struct Found {
  std::string name;  // below its folder, as it is written
  fs::path path;
  bool IsTemplate() const { return path.extension() == ".ui" || path.extension() == ".world"; }
};
struct Shelf {  // what lies in the folders; their names come from here alone, never from a caller's path
  std::vector<std::string> overlays;
  bool read = false;
  // These pointers lead into the nodes of byFile, which stay where they are when more files are
  // added. Whatever clears byFile must clear both indexes with it.
  std::multimap<std::string, const Found*> byStem;  // what was found first stands first
  std::multimap<std::string, const Found*> templatesByName;
  std::map<std::string, Found> byFile;
  std::map<std::string, Ref<Object>> templates;
  // The type is part of the key, so one file read as two types gives two separate values.
  std::map<std::pair<std::string, const Type*>, Ptr<Counted>> values;
  std::set<std::string> missed;
};
Shelf& TheShelf() {
  static Shelf& shelf = *new Shelf;
  return shelf;
}

// The setting goes first, then the working directory, then each folder from the program's own up
// to the root. If the link can't be read, its path is empty, the loop doesn't run and the error
// below is thrown.
fs::path MainFolder() {
  if (auto folder = App::Setting("HONEYTIDE_RESOURCES"); folder && !folder->empty()) return *folder;
  if (fs::is_directory("resources")) return "resources";
  std::error_code none;
  for (auto folder = fs::read_symlink("/proc/self/exe", none).parent_path(); folder.has_relative_path();
       folder = folder.parent_path())
    if (fs::is_directory(folder / "resources")) return folder / "resources";
  throw Error("there is no folder resources/ here nor beside the program");
}

void ReadFolder(Shelf& shelf, const fs::path& folder) {
  for (const auto& entry : fs::recursive_directory_iterator(folder, fs::directory_options::follow_directory_symlink)) {
    if (!entry.is_regular_file()) continue;
    const std::string name = entry.path().lexically_relative(folder).generic_string(), lower = Lower(name);
    // The key keeps the extension, so "a.json" in an overlay hides "a.json" of the main folder but
    // not "a.ui". A hidden file must not get into the other indexes either, hence the continue.
    const auto [found, first] = shelf.byFile.emplace(lower, Found{name, entry.path()});
    if (!first) continue;
    shelf.byStem.emplace(Stem(lower), &found->second);
    if (found->second.IsTemplate()) shelf.templatesByName.emplace(LastPart(Stem(lower)), &found->second);
  }
}
Shelf& Filled() {
  Shelf& shelf = TheShelf();
  if (!std::exchange(shelf.read, true)) {
    for (auto& folder : shelf.overlays) ReadFolder(shelf, folder);
    ReadFolder(shelf, MainFolder());
  }
  return shelf;
}

// A file may be asked for with its extension; without one, a template is taken only when nothing else is there.
const Found* FindText(std::string_view path) {
  Shelf& shelf = Filled();
  const std::string lower = Lower(path);
  if (auto found = shelf.byFile.find(lower); found != shelf.byFile.end()) return &found->second;
  auto [from, to] = shelf.byStem.equal_range(lower);
  // Equal keys keep the order in which they were added, so among several candidates an overlay's
  // file is met first. With "a.ui" and "a.json" there, "a" gives the JSON file.
  auto best = std::find_if(from, to, [](auto& entry) { return !entry.second->IsTemplate(); });
  return best != to ? best->second : from != to ? from->second : nullptr;
}
// Looks by stem only, so a template's path has to come without its extension.
const Found* FindLines(std::string_view path) {
  auto [from, to] = Filled().byStem.equal_range(Lower(path));
  auto found = std::find_if(from, to, [](auto& entry) { return entry.second->IsTemplate(); });
  return found == to ? nullptr : found->second;
}

std::string ReadAll(const fs::path& file) {
  std::ifstream in(file, std::ios::binary | std::ios::ate);  // at its end: fonts are large
  // The position at the end is the size. A file that didn't open gets size 0, but its stream has
  // failed, so the read below still leads to the error; an empty file passes and gives "".
  std::string text(in ? static_cast<size_t>(in.tellg()) : 0, '\0');
  if (!in.seekg(0).read(text.data(), static_cast<std::streamsize>(text.size())))
    throw Error("can't read " + file.string());
  return text;
}

void TellOnce(std::string_view path, const char* what) {
  if (TheShelf().missed.insert(Lower(path)).second)
    Log(Level::Error, "[Resources] error : there is no " + std::string(what) + " " + std::string(path));
}

}

std::optional<TemplateFile> FindTemplate(std::string_view path) {
  const std::string_view name = LastPart(path);
  const Found* file = FindLines(path);
  const bool many = !file;  // one file may serve every name of its folder: data runs ahead of art
  // "Shop/Sale" without a file of its own falls back to "Shop/_". Each "{}" in that text then
  // becomes "Sale", and the search goes on behind the inserted name, so a name is never searched
  // itself.
  if (many) file = FindLines(std::string(path.substr(0, path.size() - name.size())) + "_");
  if (!file) return {};
  TemplateFile source{std::string(path), file->name, ReadAll(file->path), file->path.extension() == ".ui"};
  if (many)
    for (size_t at = 0; (at = source.text.find("{}", at)) != std::string::npos; at += name.size())
      source.text.replace(at, 2, name);
  return source;
}

// Matches the last part of the path at any depth below the folder, and returns the path as it is
// written on disk, without extension. Of several matches the one found first is taken.
std::optional<std::string> Resources::Find(std::string_view folder, std::string_view name) {
  const std::string below = Lower(folder) + "/";
  const auto [from, to] = Filled().templatesByName.equal_range(Lower(name));
  for (auto found = from; found != to; ++found)
    if (const std::string_view path = found->second->name; Lower(path).starts_with(below))
      return std::string(Stem(path));
  return {};
}

Ref<Object> Resources::Template(std::string_view path) {
  if (path.empty()) return {};
  const std::string key = Lower(path);
  auto& known = TheShelf().templates;
  if (auto found = known.find(key); found != known.end()) return found->second;
  Ref<Object> made;
  // Looked up before building, so that a missing file is reported once as missing and not as a
  // failed build.
  if (FindTemplate(path))
    Quietly("Resources", [&] { made = BuildTemplate(path); });
  else
    TellOnce(path, "template");
  // An empty result is kept too: the same path isn't tried again before it is unloaded.
  return known[key] = made;
}

// make() returns the counted pointer that keeps the value alive, and through its argument the
// address of the value as its own type, which is the one FromText() needs to fill the fields.
Ptr<Counted> Resources::Read(std::string_view path, const Type& type, Ptr<Counted> (*make)(void**)) {
  auto& known = TheShelf().values;
  const std::pair key{Lower(path), &type};
  if (auto found = known.find(key); found != known.end()) return found->second;
  Ptr<Counted> made;
  Quietly("Resources", [&] {
    auto text = Text(path);
    if (!text) return;
    void* value = nullptr;
    made = make(&value);
    FromText(value, type, *text);  // a member that can't be read costs only itself
  });
  return known[key] = made;
}

std::optional<std::string> Resources::Text(std::string_view path) {
  const Found* file = FindText(path);
  if (!file) return {};
  return ReadAll(file->path);
}

List<std::string> Resources::Names(std::string_view folder) {
  const std::string start = folder.empty() ? "" : Lower(folder) + "/";
  std::set<std::string> names;
  // Takes only files directly in the folder: a further slash behind the start means a deeper one.
  // The set sorts the names and merges "a.json" and "a.ui" into one "a".
  for (auto& [lower, file] : Filled().byFile)
    if (lower.starts_with(start) && lower.find('/', start.size()) == lower.npos)
      names.emplace(Stem(file.name).substr(start.size()));
  names.erase("_");  // stands for others
  return {names.begin(), names.end()};
}

List<std::string> Resources::Files(std::string_view extension) {
  List<std::string> found;
  // The extension is given without its dot and compared with letter case.
  for (auto& [lower, file] : Filled().byFile)
    if (file.path.extension() == "." + std::string(extension)) found.emplace_back(Stem(file.name));
  return found;
}

void Resources::Unload(std::string_view path) {
  Shelf& shelf = TheShelf();
  const std::string key = Lower(path);
  std::erase_if(shelf.values, [&](auto& entry) { return key.empty() || entry.first.first == key; });
  std::erase_if(shelf.templates, [&](auto& entry) {
    if (!key.empty() && entry.first != key) return false;
    // Templates are destroyed at once, even if somebody still refers to them; a value only loses
    // the shelf's pointer and lives on while others hold it.
    if (entry.second) entry.second->DestroyNow();
    return true;
  });
}

void Resources::Overlay(std::string folder) {  // "": no more of them
  // Has to come before the shelf is replaced below, which would drop the templates without
  // destroying them.
  Unload("");
  auto overlays = std::move(TheShelf().overlays);
  if (folder.empty())
    overlays.clear();
  else
    (void)overlays.insert(overlays.begin(), std::move(folder));
  // A fresh shelf has read at false, so the next request fills it again. The newest overlay stands
  // first and hides the older ones.
  TheShelf() = {.overlays = std::move(overlays)};
}

}
