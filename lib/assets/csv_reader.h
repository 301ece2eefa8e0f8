// Rows of fields from a text with commas. Rows end at carriage returns; a bare line feed belongs to its field.
#pragma once
#include "engine/base/value.h"

namespace M {

struct MCSVReader {
  List<List<std::string>> resultData;
  static MCSVReader Parse(std::string_view csvStr);  // Error: nothing to parse
};

}
