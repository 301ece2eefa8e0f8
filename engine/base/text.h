// Letters of names, codes and keys: A to Z alone, whatever the language.
#pragma once
#include <string>

namespace M {

std::string Lower(std::string_view), Upper(std::string_view);
bool SameButForCase(std::string_view, std::string_view);

}
