#include "server/players/likeness.h"

#include <unicode/normalizer2.h>
#include <unicode/uniset.h>
#include <unicode/uspoof.h>

#include "engine/base/value.h"

namespace server {

namespace {

void Check(UErrorCode fault) {
  if (U_FAILURE(fault)) throw M::Error(std::string("what names look like: ") + u_errorName(fault));
}

const USpoofChecker* MakeEye() {
  UErrorCode fault = U_ZERO_ERROR;
  const USpoofChecker* eye = uspoof_open(&fault);
  Check(fault);
  return eye;
}

// A stranger's eye takes some letters for others that every reader of theirs tells apart: 아까 for 악가, ดาว for ตาว.
icu::UnicodeString Seen(const icu::UnicodeString& name) {
  static const USpoofChecker* eye = MakeEye();
  UErrorCode fault = U_ZERO_ERROR;
  static const icu::UnicodeSet toldApart(u"[가-힣ก-ฮ土士]", fault);
  const icu::UnicodeString text = icu::Normalizer2::getNFCInstance(fault)->normalize(name, fault);
  icu::UnicodeString seen;
  for (int32_t from = 0; from < text.length();) {
    const int32_t other = toldApart.span(text, from, USET_SPAN_CONTAINED);
    seen.append(text, from, other - from);
    from = toldApart.span(text, other, USET_SPAN_NOT_CONTAINED);
    icu::UnicodeString part;
    seen.append(uspoof_getSkeletonUnicodeString(eye, 0, text.tempSubStringBetween(other, from), part, &fault));
  }
  Check(fault);
  return seen;
}

}

Likeness::Likeness(std::string_view name) {
  auto text = icu::UnicodeString::fromUTF8({name.data(), static_cast<int32_t>(name.size())});
  Seen(text).toUTF8String(written);
  Seen(text.foldCase()).foldCase().toUTF8String(small);  // again: a zero looks like a large O
}

}
