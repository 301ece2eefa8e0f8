// Bytes as letters.
#pragma once
#include <string>

namespace M {

std::string ToBase64(std::string_view bytes);
std::string FromBase64(std::string_view text);  // Error: it is none

}
