/*
 * Makes placed letters out of a string: tags are read off, each paragraph is split into runs of
 * one font, look and direction, HarfBuzz shapes the runs, and the letters are broken into lines
 * and set down from left to right. Typeset::Of drives this through Read and a Setter and keeps the
 * results. Up to the line breaks letters stay in reading order; only AddLine turns them into the
 * order seen. The kept sets, the shaping buffer and the ICU objects are statics used without a
 * lock, so calls must not overlap.
 */
#include "engine/ui/paint/typeset.h"

#include <unicode/ubidi.h>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/ustring.h>
#include <unicode/utf16.h>

#include <charconv>
#include <cmath>

#include "engine/app/app.h"

namespace M {

namespace {

// No color means that whoever draws uses the text's own.
struct Look {  // of a part of a rich text
  float px;
  bool bold = false;
  std::optional<Color> color;
};
struct Tag {
  enum { Color, Size, Bold } what;
  bool ends = false;
  std::string_view value;
  size_t length = 0;
};

// A size=24 tag has the length 9, brackets included, and the value "24". A closing tag may carry
// no value, a color needs # and 6 or 8 hex digits, and whatever fails yields nothing, so Read
// leaves it standing as plain words. The value points into the given text and lives no longer than
// that.
std::optional<Tag> ReadTag(std::string_view text) {  // at a "<"
  const size_t close = text.find('>');
  if (close == text.npos) return {};
  std::string_view inside = text.substr(1, close - 1);
  Tag tag{.what = Tag::Bold, .length = close + 1};
  if ((tag.ends = inside.starts_with('/'))) inside.remove_prefix(1);
  const size_t equals = std::min(inside.find('='), inside.size());
  const std::string_view name = inside.substr(0, equals);
  if (equals < inside.size()) tag.value = inside.substr(equals + 1);
  if (name == "color")
    tag.what = Tag::Color;
  else if (name == "size")
    tag.what = Tag::Size;
  else if (name != "b")
    return {};
  const bool isColor = tag.value.starts_with('#') && (tag.value.size() == 7 || tag.value.size() == 9) &&
                       tag.value.find_first_not_of("0123456789abcdefABCDEF", 1) == tag.value.npos;
  const bool isNumber = !tag.value.empty() && tag.value.find_first_not_of("0123456789.") == tag.value.npos;
  const bool fits = tag.ends || tag.what == Tag::Bold ? tag.value.empty() : tag.what == Tag::Color ? isColor : isNumber;
  return fits ? std::optional(tag) : std::nullopt;
}

// Places here are indexes into the UTF-16 text, and the looks are sorted by them because parts are
// only appended. An empty text has no looks, so LookAt may be asked only for a place inside the
// words.
struct Words {  // without their tags, and how each part looks
  std::u16string text;
  std::vector<std::pair<size_t, Look>> looks;  // from there on

  void Add(std::string_view part, const Look& look) {
    if (part.empty()) return;
    looks.emplace_back(text.size(), look);
    const size_t before = text.size();
    // UTF-8 never needs more UTF-16 units than it has bytes, so this is room enough; what is left
    // over is trimmed once the length is known. Broken bytes become U+FFFD.
    text.resize(before + part.size());
    int32_t length = 0;
    UErrorCode error = U_ZERO_ERROR;
    u_strFromUTF8WithSub(text.data() + before, static_cast<int32_t>(part.size()), &length, part.data(),
                         static_cast<int32_t>(part.size()), 0xFFFD, nullptr, &error);
    text.resize(before + std::max(length, 0));
  }
  // The part before the first one that starts later: with parts from 0 and 5, place 4 gets the
  // first and place 5 the second. Shape compares the addresses of the results, so two parts that
  // look alike still make two runs.
  const Look& LookAt(size_t place) const {
    auto after =
        std::upper_bound(looks.begin(), looks.end(), place, [](size_t p, auto& look) { return p < look.first; });
    return (after == looks.begin() ? looks.front() : after[-1]).second;
  }
};

// The looks are a stack with one entry more than the open tags, so the base look is not popped. An
// end tag counts only if it closes the innermost open tag; otherwise it remains visible. A tag
// left open holds to the end of the text.
Words Read(std::string_view text, float px, bool rich) {
  Words words;
  std::vector<Look> looks{Look{.px = px}};
  std::vector<int> open;
  size_t from = 0;
  for (size_t at = 0; rich && (at = text.find('<', at)) != text.npos;) {
    auto tag = ReadTag(text.substr(at));
    if (!tag || (tag->ends && (open.empty() || open.back() != tag->what))) {
      ++at;
      continue;
    }
    words.Add(text.substr(from, at - from), looks.back());
    if (tag->ends) {
      looks.pop_back();
      open.pop_back();
    } else {
      Look look = looks.back();
      if (tag->what == Tag::Bold) look.bold = true;
      if (tag->what == Tag::Color) look.color = Color::Named(tag->value);
      // When the digits make no number, as with a lone dot, from_chars leaves px alone and the
      // size around it goes on.
      if (tag->what == Tag::Size) std::from_chars(tag->value.data(), tag->value.data() + tag->value.size(), look.px);
      looks.push_back(look);
      open.push_back(tag->what);
    }
    // The next part begins behind the tag, which is how tags drop out of the words.
    from = at += tag->length;
  }
  words.Add(text.substr(from), looks.back());
  return words;
}

using Level = UBiDiLevel;  // odd: written to the left
bool IsLeftward(Level level) { return level % 2 == 1; }

struct Shaped {  // a letter and where in the words it comes from
  Typeset::Letter letter;
  size_t place;
  float advance;
  Level level;
};
constexpr float tower = .5f;  // em: accents piled higher would stand in the lines above

// Otherwise a space or an accent found in an earlier font would end the run, and a mark shaped
// apart from its letter could not be placed on it.
bool Follows(char32_t letter) {  // stays in the font of what stands before it
  return u_isUWhiteSpace(static_cast<UChar32>(letter)) ||
         u_hasBinaryProperty(static_cast<UChar32>(letter), UCHAR_DEFAULT_IGNORABLE_CODE_POINT) ||
         u_getCombiningClass(static_cast<UChar32>(letter)) ||
         u_charType(static_cast<UChar32>(letter)) == U_NON_SPACING_MARK;
}

// The list is searched from its start for each letter, so text returns to the first font as soon
// as that has the letter. The device's font comes after the whole list. The list must not be
// empty, which Shape sees to.
const Font* FontFor(char32_t letter, const std::vector<Font*>& fonts, const Font* before) {
  if (before && Follows(letter)) return before;
  for (Font* font : fonts)
    if (font->Has(letter)) return font;
  if (const Font* font = DevicesFont(letter)) return font;
  return before ? before : fonts.front();
}

void ShapeRun(const Words& words, size_t from, size_t to, const Font& font, const Look& look, Level level,
              std::vector<Shaped>& shaped) {
  static hb_buffer_t* buffer = hb_buffer_create();
  hb_buffer_clear_contents(buffer);
  // The whole text goes in, with the run as a part of it: letters that join can see their
  // neighbours beyond the run, and the clusters come out as places in the whole text.
  hb_buffer_add_utf16(buffer, reinterpret_cast<const uint16_t*>(words.text.data()), static_cast<int>(words.text.size()),
                      static_cast<unsigned>(from), static_cast<int>(to - from));
  hb_buffer_guess_segment_properties(buffer);
  // The level comes from the whole paragraph, so it overrules a direction guessed from the run
  // alone.
  hb_buffer_set_direction(buffer, IsLeftward(level) ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_shape(font.shaper, buffer, nullptr, 0);
  if (IsLeftward(level)) hb_buffer_reverse(buffer);  // as it is read, until lines are made of it
  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
  // Font units to px: an advance of 500 at 1000 units per em and 32 px is 16.
  const float scale = look.px / font.unitsPerEm;
  for (unsigned i = 0; i < count; ++i) {
    const Vec2 offset = Vec2(places[i].x_offset, places[i].y_offset) * scale;
    const float advance = places[i].x_advance * scale;
    if (std::abs(offset.y) > tower * look.px) continue;
    // Marks without an advance get no spacing, or their letter would be spaced twice.
    shaped.push_back({{&font, infos[i].codepoint, offset, look.px, look.color},
                      infos[i].cluster,
                      advance + (advance > 0 ? font.spacing * look.px : 0),
                      level});
  }
}

// The first strongly directed letter sets the paragraph's direction, left to right if there is
// none. The result is counted from the paragraph's start, hence the "- from" where it is read. On
// an error all levels stay 0.
std::vector<Level> Levels(const Words& words, size_t from, size_t to) {  // of a paragraph
  static UBiDi* const order = ubidi_open();
  std::vector<Level> levels(to - from);
  UErrorCode error = U_ZERO_ERROR;
  ubidi_setPara(order, words.text.data() + from, static_cast<int32_t>(to - from), UBIDI_DEFAULT_LTR, nullptr, &error);
  if (const Level* found = to > from ? ubidi_getLevels(order, &error) : nullptr)
    std::copy_n(found, to - from, levels.begin());
  return levels;
}

std::vector<Shaped> Shape(const Words& words, size_t from, size_t to, const Style& style) {
  std::vector<Shaped> shaped;
  const std::vector<Level> levels = Levels(words, from, to);
  for (size_t start = from; start < to;) {
    const Look& look = words.LookAt(start);
    // Bold changes the font only for "body"; other fonts stay as they are.
    const auto& fonts = FontsOf(look.bold && style.font == "body" ? "strong" : style.font);
    if (fonts.empty()) break;
    const Font* font = nullptr;
    size_t end = start;
    // The first letter of a run passes the test below, since no font is chosen yet and it is
    // compared with itself, so each run takes at least one letter and the outer loop moves on.
    while (end < to) {
      size_t next = end;
      UChar32 letter;
      U16_NEXT(words.text.data(), next, to, letter);
      const Font* its = FontFor(static_cast<char32_t>(letter), fonts, font);
      if ((font && its != font) || &words.LookAt(end) != &look || levels[end - from] != levels[start - from]) break;
      font = its;
      end = next;
    }
    ShapeRun(words, start, end, *font, look, levels[start - from], shaped);
    start = end;
  }
  return shaped;
}

// Hangul syllables are alphanumeric themselves, so no line ends between two of them either; Korean
// text breaks at its spaces.
bool IsOneKoreanWord(char16_t one, char16_t next) {  // "LV15부터", "길드(3)에"
  const auto isKorean = [](char16_t letter) { return letter >= 0xAC00 && letter <= 0xD7A3; };
  const auto joins = [](char16_t letter) { return u_isalnum(letter) || letter == '(' || letter == ')'; };
  return (isKorean(one) && joins(next)) || (joins(one) && isKorean(next));
}

// True at an index means that a line may begin there: 0, 3 and 5 for "ab cd". The language is read
// once, when the iterator is first made. Without an iterator there are no breaks.
std::vector<bool> Breaks(const std::u16string& text) {  // where a line may end
  std::vector<bool> breaks(text.size() + 1);
  static UBreakIterator* iterator = [] {
    UErrorCode error = U_ZERO_ERROR;
    return ubrk_open(UBRK_LINE, Device::Language().c_str(), nullptr, 0, &error);
  }();
  UErrorCode error = U_ZERO_ERROR;
  if (!iterator) return breaks;
  ubrk_setText(iterator, text.data(), static_cast<int32_t>(text.size()), &error);
  // The tests for both ends come first because the letters on either side are looked at only
  // within the text.
  for (int32_t at = ubrk_first(iterator); at != UBRK_DONE; at = ubrk_next(iterator))
    breaks[size_t(at)] = at == 0 || size_t(at) == text.size() || !IsOneKoreanWord(text[at - 1], text[at]);
  return breaks;
}

// Shorter lines rather than a single word on the last one; but not from the top left, as fields have it: words would
// jump while somebody types.
bool IsEven(const Style& style) { return style.wrap && style.align != Align::lt; }

// Used once: Add, then Finish. It holds the style by reference, so the style must outlive it.
class Setter {
 public:
  Setter(const Style& style, float width) : style(style), width(width) {}

  void Add(const Words& words) {
    const std::vector<bool> breaks = style.wrap ? Breaks(words.text) : std::vector<bool>();
    // The bound includes the text's size, so an empty text makes one line and "a\n" makes two. The
    // newline itself is not shaped.
    for (size_t from = 0, to; from <= words.text.size(); from = to + 1) {
      to = std::min(words.text.find(u'\n', from), words.text.size());
      AddParagraph(words, from, Shape(words, from, to, style), breaks);
    }
  }
  Ptr<Typeset> Finish() {
    // Every line is as high as the style says; a size tag does not make its line higher.
    set->size.y = static_cast<float>(set->lines.size()) * style.px * style.line;
    for (auto& line : set->lines) set->size.x = std::max(set->size.x, line.width);
    return set;
  }

 private:
  void AddParagraph(const Words& words, size_t from, const std::vector<Shaped>& shaped,
                    const std::vector<bool>& breaks) {
    const auto starts = Starts(words, shaped, breaks);
    for (size_t i = 0; i < starts.size(); ++i) {
      const size_t first = starts[i], end = i + 1 < starts.size() ? starts[i + 1] : shaped.size();
      AddLine(words, {shaped.data() + first, end - first}, end < shaped.size());
      // Without wrapping there is only one start, so the empty breaks are not read here.
      if (i > 0 && !breaks[shaped[first].place]) set->isTorn = true;
      set->lines.back().place = first < shaped.size() ? shaped[first].place : from;
    }
  }

  std::vector<size_t> Starts(const Words& words, const std::vector<Shaped>& shaped, const std::vector<bool>& breaks) {
    auto starts = StartsWithin(width, words, shaped, breaks);
    if (!IsEven(style) || starts.size() < 2) return starts;
    const auto isBreak = [&](size_t at) { return at == 0 || breaks[shaped[at].place]; };
    for (size_t at = starts.back() + 1; at < shaped.size(); ++at)
      if (isBreak(at)) return starts;  // more than a word stands on the last one
    // Halves down to nearly the smallest width that still gives as many lines, each beginning at a
    // break. That pushes words from the upper lines into the last one. From 400 it searches
    // between 200 and 400 and is done after 8 steps.
    float least = width / 2, most = width;
    while (most - least > 1) {
      const float middle = (least + most) / 2;
      auto narrower = StartsWithin(middle, words, shaped, breaks);
      const bool fits = narrower.size() == starts.size() && std::all_of(narrower.begin(), narrower.end(), isBreak);
      (fits ? most : least) = middle;
      if (fits) starts = std::move(narrower);
    }
    return starts;
  }

  // The first letter of each line.
  std::vector<size_t> StartsWithin(float most, const Words& words, const std::vector<Shaped>& shaped,
                                   const std::vector<bool>& breaks) const {
    // No letters still give one start, so an empty paragraph keeps its line.
    std::vector<size_t> starts;
    size_t first = 0;
    do {
      starts.push_back(first);
      size_t end = first, best = first;
      float used = 0;
      for (; end < shaped.size(); ++end) {
        const size_t place = shaped[end].place;
        const bool isSpace = u_isUWhiteSpace(words.text[place]);
        // Noted before the width is tested, so a break right in front of the letter that overflows
        // still counts. Letters shaped from the same place are not parted.
        if (end > first && breaks.size() > place && breaks[place] && shaped[end - 1].place != place) best = end;
        // Blanks may run over the edge, and the first letter of a line is taken at any width, or
        // the loop would stand still. The 0.01 absorbs rounding in the sum.
        if (style.wrap && !isSpace && end > first && used + shaped[end].advance > most + 0.01f) break;
        used += shaped[end].advance;
      }
      if (end < shaped.size()) {
        // At a width of 100 with letters of 30, the fourth overflows: the line ends at the last
        // break, or after the third letter if it has none.
        if (best > first) end = best;
        while (end > first + 1 && shaped[end].place == shaped[end - 1].place) --end;  // a letter stays whole
      }
      first = end;
    } while (first < shaped.size());
    return starts;
  }

  void AddLine(const Words& words, std::span<const Shaped> letters, bool goesOn) {
    const auto& fonts = FontsOf(style.font);
    // Lines are counted before this one is added, so the first has its upper edge at 0 and the
    // next ones lie below, y being up.
    const float high = style.px * style.line, top = -static_cast<float>(set->lines.size()) * high;
    const float ascent = fonts.empty() ? 1 : fonts[0]->ascent, descent = fonts.empty() ? 0 : fonts[0]->descent;
    const float baseline = top - high / 2 - (ascent - descent) / 2 * style.px;
    const auto isBlank = [&](const Shaped& shaped) { return u_isUWhiteSpace(words.text[shaped.place]); };
    size_t seen = letters.size();  // blanks hang over where it breaks
    while (goesOn && seen > 0 && isBlank(letters[seen - 1])) --seen;
    auto& line = set->lines.emplace_back();
    float pen = 0;
    const auto add = [&](const Shaped& shaped) {
      auto& letter = line.letters.emplace_back(shaped.letter);
      letter.pos += Vec2(pen, baseline);
      letter.place = shaped.place;
      letter.begins = IsLeftward(shaped.level) ? pen + shaped.advance : pen;
      // The last letter as read, which need not be the one furthest right.
      if (&shaped == &letters.back()) line.end = IsLeftward(shaped.level) ? pen : pen + shaped.advance;
      pen += shaped.advance;
    };
    for (const int32_t next : InSight(letters.first(seen))) add(letters[size_t(next)]);
    // Taken before the hanging blanks are added, so they do not shift an aligned line.
    line.width = pen;
    for (const Shaped& blank : letters.subspan(seen)) add(blank);
  }

  // From left to right, whichever way its words are read.
  static std::vector<int32_t> InSight(std::span<const Shaped> letters) {
    std::vector<Level> levels;
    for (const Shaped& shaped : letters) levels.push_back(shaped.level);
    std::vector<int32_t> order(letters.size());
    // Fills in which letter stands at each spot: levels 0, 0, 1, 1 give 0, 1, 3, 2.
    ubidi_reorderVisual(levels.data(), static_cast<int32_t>(levels.size()), order.data());
    return order;
  }

  const Style& style;
  float width;
  Ptr<Typeset> set = Make<Typeset>();
};

}

// Sets are shared between callers, hence const. Two generations are kept: when the fresh one is
// full it becomes the older and the former older one goes. A set found in the older moves on into
// the fresh, so what is still asked for survives.
Ptr<const Typeset> Typeset::Of(const Style& style, std::string_view text, bool rich, float width) {
  using Kept = std::unordered_map<std::string, Ptr<const Typeset>>;
  static Kept &fresh = *new Kept, &older = *new Kept;
  constexpr size_t enough = 3000;
  // Without wrapping the width changes nothing, so all widths share one entry.
  if (!style.wrap) width = 0;
  std::string key(text);
  key += '\0' + style.font;
  // Alignment counts only as far as IsEven goes; the rest is applied where the text is placed.
  // Wrapped, centred and not rich is 4 + 2 = 6.
  const float numbers[] = {style.px, style.line, width, float(IsEven(style) * 4 + style.wrap * 2 + rich)};
  key.append(reinterpret_cast<const char*>(numbers), sizeof numbers);
  if (auto found = fresh.find(key); found != fresh.end()) return found->second;
  // Must come before the entry is made, or the reference to it would end up in the older map.
  if (fresh.size() >= enough) older = std::exchange(fresh, {});
  auto& set = fresh[key];
  if (auto found = older.find(key); found != older.end()) return set = found->second;
  Setter setter(style, width);
  setter.Add(Read(text, style.px, rich));
  return set = setter.Finish();
}

// A "<" that opens no tag stays as it is. The result can be longer, so byte offsets into the
// original do not carry over.
std::string Text::Plain(std::string_view words) {  // an unseen sign takes what looks like a tag apart
  std::string plain;
  for (size_t i = 0; i < words.size(); ++i) {
    plain += words[i];
    if (words[i] == '<' && ReadTag(words.substr(i))) plain += "\u2060";
  }
  return plain;
}

}
