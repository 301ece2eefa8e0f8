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

icu::UnicodeString WithoutMarks(const icu::UnicodeString& name) {  // an eye passes over stops, blanks and quotes
  UErrorCode fault = U_ZERO_ERROR;
  static const icu::UnicodeSet marks(u"[[:Z:][:Terminal_Punctuation:][:Quotation_Mark:]`´·•ʹ-˟]", fault);
  Check(fault);
  icu::UnicodeString left;
  for (int32_t i = 0; i < name.length(); i = name.moveIndex32(i, 1))
    if (const UChar32 c = name.char32At(i); !marks.contains(c)) left.append(c);
  return left.isEmpty() ? name : left;
}

// Our own fonts draw some letters alike that other fonts don't: Manrope η and χ, Comfortaa the rest.
icu::UnicodeString Drawn(const icu::UnicodeString& name) {
  static constexpr std::pair<const char16_t*, const char16_t*> alike[] = {
      {u"η", u"n"}, {u"χ", u"x"}, {u"д", u"g"}, {u"и", u"u"}, {u"п", u"n"}, {u"т", u"m"}, {u"ӏ", u"l"}};
  UErrorCode fault = U_ZERO_ERROR;
  icu::UnicodeString drawn = icu::Normalizer2::getNFDInstance(fault)->normalize(name, fault);  // ή is drawn as ń
  Check(fault);
  for (auto& [letter, latin] : alike) drawn.findAndReplace(letter, latin);
  return drawn;
}

}

Likeness::Likeness(std::string_view name) {
  auto text = WithoutMarks(icu::UnicodeString::fromUTF8({name.data(), static_cast<int32_t>(name.size())}));
  Seen(Drawn(text)).toUTF8String(drawn);
  Seen(Drawn(text).foldCase()).foldCase().toUTF8String(smallDrawn);  // again: a zero looks like a large O
  Seen(text.foldCase()).foldCase().toUTF8String(small);
}

}
