#include "lib/core/util/utils.h"

#include <regex>

namespace M {

Steps MUtils::YieldWait(Ptr<Run> run) {
  while (run && run->Going()) co_yield nullptr;
  if (auto why = run ? run->Failure() : nullptr) std::rethrow_exception(why);
}

Dict<std::string, std::string> MUtils::ParseQueryString(std::string_view address) {
  static const std::regex& pair = *new std::regex(R"([?&]([\w.]+)=([^?&]+))", std::regex::optimize);
  Dict<std::string, std::string> found;
  for (std::cregex_iterator match(address.begin(), address.end(), pair), end; match != end; ++match) {
    std::string name = (*match)[1];
    if (found.Has(name)) throw Error("the query names " + name + " twice");
    found[name] = (*match)[2];
  }
  return found;
}

}
