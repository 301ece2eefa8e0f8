#include "lib/core/util/utils.h"

#include <algorithm>
#include <cctype>

namespace M {

Steps MUtils::YieldWait(Ptr<Run> run) {
  while (run && run->Going()) co_yield nullptr;
  if (auto why = run ? run->Failure() : nullptr) std::rethrow_exception(why);
}

Dict<std::string, std::string> MUtils::ParseQueryString(std::string_view address) {
  constexpr std::string_view marks = "?&";
  const auto isOfName = [](unsigned char letter) { return std::isalnum(letter) || letter == '_' || letter == '.'; };
  Dict<std::string, std::string> found;
  for (size_t mark; (mark = address.find_first_of(marks)) != address.npos;) {
    address.remove_prefix(mark + 1);
    const std::string_view pair = address.substr(0, address.find_first_of(marks));
    const std::string name(pair.substr(0, pair.find('=')));
    const bool isPair = !name.empty() && name.size() + 1 < pair.size() && std::ranges::all_of(name, isOfName);
    if (isPair && found.Has(name)) throw Error("the query names " + name + " twice");
    if (isPair) found[name] = pair.substr(name.size() + 1);
  }
  return found;
}

}
