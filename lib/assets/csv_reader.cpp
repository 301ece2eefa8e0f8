/*
 * Splits the text in a single pass, with the flag quoted deciding whether commas and carriage
 * returns separate or belong to the field. endField and endRow move the finished piece out and
 * leave an empty one for the next.
 */
#include "lib/assets/csv_reader.h"

#include <utility>

namespace M {

MCSVReader MCSVReader::Parse(std::string_view csvStr) {
  if (csvStr.empty()) throw Error("csvStr is null or empty");
  MCSVReader reader;
  List<std::string> row;
  std::string field;
  bool quoted = false;
  auto endField = [&] { row.push_back(std::exchange(field, {})); };
  auto endRow = [&] {
    endField();
    reader.resultData.push_back(std::exchange(row, {}));
  };

  for (size_t i = 0; i < csvStr.size(); ++i) {
    char c = csvStr[i], next = i + 1 < csvStr.size() ? csvStr[i + 1] : '\0';
    if (c == '\r' && quoted) {
      field += c;
      if (++i < csvStr.size()) field += next;
    } else if (c == '\r') {
      // Steps over the line feed of a \r\n pair.
      ++i;
      endRow();
    } else if (c == '"' && !quoted) {
      quoted = true;
    } else if (c == '"') {  // the character behind a closing quote decides what has ended
      // In "a""b" the doubled quote adds one quote and the field stays open, giving a"b.
      if (++i >= csvStr.size()) break;
      if (next == '\r') {
        ++i;
        quoted = false;
        endRow();
      } else if (next == ',') {
        quoted = false;
        endField();
      } else
        field += next;
    } else if (c == ',' && !quoted) {
      endField();
    } else {
      field += c;
    }
  }
  // Keeps a last row that has no line end; after a final \r\n both are empty, so no blank row is
  // added.
  if (!field.empty()) endField();
  if (!row.empty()) reader.resultData.push_back(row);
  return reader;
}

}
