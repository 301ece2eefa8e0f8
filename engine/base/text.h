// Letters of names, codes and keys: A to Z alone, whatever the language.
#pragma once
#include <string>

namespace M {

std::string Lower(std::string), Upper(std::string);
bool SameButForCase(std::string_view, std::string_view);

}
