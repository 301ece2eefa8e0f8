/*
 * Turns the folder of sheets, texts and settings into typed rows for the server and encrypted
 * files for its clients. The constructor sets the order: Read fills `rows` and `sources`, both
 * checks go over the rows, and MakeFiles then writes one set of files for each of two servers out
 * of `sources`. Between the two sets one text in `sources` is changed, so the second set differs
 * there. A fault in the data ends the construction with an error that names the place. Settings
 * and formulas are parsed later, when first asked for, and then kept.
 */
#include "server/sheets.h"

#include <boost/json.hpp>
#include <filesystem>
#include <sstream>

#include "game/data/sheets/asset_texts.h"
#include "game/data/sheets/sheets.h"
#include "lib/core/util/calendar.h"
#include "lib/core/util/number_text.h"
#include "lib/net/cryptor.h"
#include "server/answer.h"
#include "server/file.h"

namespace server {

namespace json = boost::json;

namespace {

constexpr const char* languages[] = {"ko", "en", "ja", "zh", "th", "ms", "id", "vi", "fr", "ru", "it", "de"};

struct KeyAndText {
  std::string key, text;
};
// Only the first blank splits: "A B C" gives the key "A" and the text "B C". A key alone on its
// line gets an empty text.
M::List<KeyAndText> ReadLines(const std::string& path) {  // the key first, the rest is its text
  M::List<KeyAndText> lines;
  std::istringstream file(ReadFile(path));
  for (std::string line; std::getline(file, line);) {
    if (line.empty()) continue;
    size_t blank = line.find(' ');
    lines.push_back({line.substr(0, blank), blank == line.npos ? "" : line.substr(blank + 1)});
  }
  return lines;
}

// A directory is listed in no fixed order. Without sorting, the same data could give other row
// orders, and so other versions, from one machine to the next.
M::List<std::filesystem::path> FilesIn(const std::string& folder) {  // in the order of their names
  M::List<std::filesystem::path> files;
  for (auto& entry : std::filesystem::directory_iterator(folder)) files.push_back(entry.path());
  std::sort(files.begin(), files.end());
  return files;
}

// Subjects share sheets, but no key: it would mean one thing here and another there.
class Keys {
 public:
  void Take(const std::string& what, const std::filesystem::path& file) {
    // emplace leaves an entry that is already there, so `first` still names the earlier file for
    // the error. A key that stands twice in one file is refused as well.
    auto [first, isNew] = files.emplace(what, file.filename());
    if (!isNew) throw M::Error(what + " stands twice: in " + first->second + " and " + file.filename().string());
  }

 private:
  std::map<std::string, std::string> files;
};

// A row that isn't an object counts as one without key. The error shows the first 80 bytes of the
// row, as there is no key to find it by.
std::string KeyOf(const json::value& row, const std::string& where) {
  const std::string key = row.is_object() ? TextIn(row.get_object(), "key") : "";
  if (key.empty()) throw M::Error(where + ": a row without key: " + json::serialize(row).substr(0, 80));
  return key;
}

void SayInEnglish(json::object& talk, const std::string& where) {  // whatever nobody has translated
  if (!talk.contains("en")) throw M::Error(where + ": en is missing");
  // A copy, not a reference: adding languages to `talk` can move its members in memory.
  const json::value english = talk.at("en");
  for (const char* language : languages)
    if (!talk.contains(language)) talk[language] = english;
}

json::object ReadRows(const std::string& folder) {
  json::object all;
  Keys keys;
  for (auto& file : FilesIn(folder)) {
    const json::object read = ReadObject(file);
    for (auto& [sheet, rows] : read) {
      // An existing table stays as it is, so files that share a sheet add to it one after the
      // other. The reference is taken anew for each sheet, since another emplace may move the
      // tables.
      json::array& table = all.emplace(sheet, json::array()).first->value().as_array();
      for (auto& row : rows.as_array()) {
        // The sheet's name is part of what must be unique: one key may stand in two sheets, but
        // not twice in the same sheet, whichever files it is in.
        const std::string name(sheet), where = name + ", " + KeyOf(row, name + ", " + file.filename().string());
        keys.Take(where, file);
        table.push_back(row);
        if (sheet == "TalkAssetData") SayInEnglish(table.back().as_object(), where);
      }
    }
  }
  return all;
}

M::List<KeyAndText> ReadTexts(const std::string& folder) {
  M::List<KeyAndText> all;
  Keys keys;
  for (auto& file : FilesIn(folder))
    for (auto& line : ReadLines(file)) {
      // One Keys for the whole folder: a text's key must be unique across its files too.
      keys.Take("the text " + line.key, file);
      all.push_back(std::move(line));
    }
  return all;
}

json::array Texts(const M::List<KeyAndText>& lines) {  // English | Korean | Thai, where they differ
  constexpr std::string_view written[] = {"en", "ko", "th"}, between = " | ";
  json::array rows;
  for (auto& [key, text] : lines) {
    json::object row{{"key", key}};
    // Every language starts with the first part, and those in `written` are then overwritten as
    // far as there are parts. "A | B" gives "A" for en, "B" for ko, and "A" for th and the rest.
    for (const char* language : languages) row[language] = text.substr(0, text.find(between));
    size_t from = 0;
    for (std::string_view language : written) {
      const size_t bar = text.find(between, from);
      row[language] = text.substr(from, bar == text.npos ? bar : bar - from);
      if (bar == text.npos) break;
      from = bar + between.size();
    }
    rows.push_back(row);
  }
  return rows;
}

json::array ReadSettings(const std::filesystem::path& file) {  // a value with brackets or quotes is JSON
  json::array rows;
  for (auto& [key, text] : ReadLines(file)) {
    boost::system::error_code fault;
    // Parsed only to find faults: the row keeps the text as it was written.
    if (text.find_first_of("[{\"") != text.npos) json::parse(text, fault);
    if (fault) throw M::Error(file.filename().string() + ", " + key + ": " + fault.message());
    rows.push_back({{"key", key}, {"value", text}});
  }
  return rows;
}

// A feast names its first and last day, and gets the year in which it runs or comes next.
void SetYear(json::object& feast, int64_t now) {
  const std::string start = TextIn(feast, "start"), end = TextIn(feast, "end");
  const std::string today = M::Calendar::Format(now, "MM-dd");
  // Days as "MM-dd" sort as text. The year moves on only once the last day is over, so on that day
  // itself the feast still belongs to this year.
  const int ends = M::ParseNumber<int>(M::Calendar::Format(now, "yyyy")) + (end < today);
  const auto dayIn = [](int year, const std::string& day) { return std::to_string(year) + "-" + day; };
  // An end before its start means that the feast runs over New Year. For 12-20 to 01-05, on
  // 2024-12-25 `ends` is 2025 and the start falls in 2024; on 2025-01-03 both come out the same.
  feast["start"] = dayIn(ends - (end < start), start) + "T00:00:00Z";
  feast["end"] = feast["last"] = dayIn(ends, end) + "T23:59:59Z";
}

// FNV-1a over the bytes, so the order of rows and members counts as well as their content.
int VersionOf(std::string_view content) {  // a changed row gives a new one
  uint32_t hash = 2166136261u;
  for (unsigned char c : content) hash = (hash ^ c) * 16777619u;
  // The mask keeps the number from being negative and the last bit keeps it from being 0: a hash
  // of 0x80000004 becomes 4, then 5.
  return static_cast<int>(hash & 0x7fffffff) | 1;
}

// Nothing may be in a row that the client's class doesn't know.
void CheckMembers(const std::string& where, const M::Type& type, const json::value& value) {
  // Goes down through records, lists and maps together with their type, and `where` grows by each
  // field's name on the way.
  if (type.kind == M::Type::Record && value.is_object()) {
    for (auto& member : value.get_object()) {
      const M::Field* field = type.FindField(member.key());
      std::string inside = where + ", " + std::string(member.key());
      if (!field) throw M::Error(inside + ": no such field");
      CheckMembers(inside, field->type(), member.value());
    }
  } else if (type.item && value.is_array()) {
    for (auto& item : value.get_array()) CheckMembers(where, type.item(), item);
  } else if (type.item && value.is_object()) {
    // A map's keys are data, so they are free; only its values are checked against the item type.
    for (auto& item : value.get_object()) CheckMembers(where, type.item(), item.value());
  }
}

}

Sheets::Sheets(const std::string& folder, std::string cipherKey, int64_t now) {
  Read(folder, now);
  Check();
  CheckLengths();
  // This server has to come first: its call sets `version`, which the second call uses in its
  // paths.
  MakeFiles("asia1", cipherKey);
  // The other server says one thing differently: a client that changes servers must show it.
  json::value texts = json::parse(sources.At("LocalizationAssetData"));
  // Only the JSON for clients changes. The typed row, which the server itself reads, keeps the
  // first text.
  for (auto& row : texts.get_array())
    if (row.at("key") == "HELP") row.get_object()["en"] = "Help (EU)";
  sources.At("LocalizationAssetData") = json::serialize(texts);
  MakeFiles("eu1", cipherKey);
}

// The reference outlives the local pointer because `rows` holds the row as well.
const std::string& Sheets::Shared(const std::string& key) const {
  const auto row = Find<ShareConfigAssetData>(key);
  if (!row) throw M::Error("share.txt without " + key);
  return row->value;
}

// Built at the first request and kept. Entries of a std::map don't move, so references handed out
// earlier stay valid while others are added.
M::Formula& Sheets::FormulaOf(const std::string& key) const {
  auto known = formulas.find(key);
  if (known == formulas.end())
    known = formulas.emplace(key, M::Formula(Shared(key), Share<M::List<std::string>>("EFFECT_CONST"))).first;
  return known->second;
}

void Sheets::Read(const std::string& folder, int64_t now) {
  RegisterSheets();
  json::object all = ReadRows(folder + "/sheets");
  // Before the rows and `sources` are made, so server and clients get the same full dates. The
  // sheet's version therefore changes when a feast moves on to its next year.
  for (auto& mission : all["MissionAssetData"].as_array())
    if (TextIn(mission.as_object(), "type") == "YEARLY") SetYear(mission.as_object(), now);
  all["LocalizationAssetData"] = Texts(ReadTexts(folder + "/texts"));
  all["ShareConfigAssetData"] = ReadSettings(folder + "/share.txt");
  all["ClientConfigAssetData"] = ReadSettings(folder + "/client.txt");
  for (const M::Sheet& sheet : M::Sheets::All()) {
    const std::string name(sheet.name);
    auto* found = all.if_contains(name);
    if (!found) throw M::Error(name + " is missing");
    auto& table = rows[name];
    for (auto& element : found->as_array()) {
      std::string key(element.at("key").as_string());
      // Before the conversion, so that an unknown field is reported with its whole path.
      CheckMembers(name + ", " + key, *sheet.type, element);
      void* made = sheet.type->make();
      // The counted base may lie at another address than `made`, hence As. The table owns the
      // object before it is filled, so it isn't lost if FromJson throws.
      table[key] = M::Ptr<M::Counted>::Adopt(static_cast<M::Counted*>(sheet.type->As(made, &M::identity<M::Counted>)));
      try {
        M::FromJson(made, *sheet.type, element);
      } catch (const std::exception& error) { throw M::Error(name + ", " + key + ": " + error.what()); }
    }
    sources[name] = json::serialize(*found);
  }
}

void Sheets::MakeFiles(const std::string& server, const std::string& cipherKey) {
  json::array list;
  std::string everything;
  for (auto& [name, source] : sources) {
    const int own = VersionOf(source);
    everything += std::to_string(own);
    list.push_back({{"name", name}, {"ver", own}});
    // The sheet's own version is part of the path: a changed sheet appears under a new one, and an
    // unchanged one keeps its path.
    files[server + "/AssetData/" + name + "/" + std::to_string(own) + ".gd"] =
        M::MCryptor::EncryptAESWithSaltAndIteration(source, cipherKey);
  }
  // All servers have one data version: what differs between them is not seen in it.
  if (server == "asia1") version = VersionOf(everything);
  files[server + "/AssetData/assetVer"] = "dev," + std::to_string(version);
  files[server + "/AssetData/ClientMenifest/" + std::to_string(version)] =
      json::serialize(json::object{{"version", version}, {"dataSheetList", list}});
  files["files/notice.txt"] = "The village is open.\n";
}

}
