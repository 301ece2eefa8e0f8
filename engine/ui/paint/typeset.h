// Words made into lines of letters. Kept for as long as somebody asks for the same again.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/paint/font.h"

namespace M {

struct Typeset : Counted {
  struct Letter {
    const Font* font;
    uint32_t glyph;
    Vec2 pos;  // of its pen, from the line's left end on the first line's upper edge; y up
    float px;
    std::optional<Color> color;
    size_t place = 0;  // in the words, without their tags, as UTF-16 counts
    float begins = 0;  // where the caret stands before it: on its right where one writes to the left
  };
  struct Line {
    size_t place = 0;          // of its first letter
    float width = 0, end = 0;  // end: where one writes on, behind blanks that hang over
    std::vector<Letter> letters;
  };
  std::vector<Line> lines;
  Vec2 size{0};
  bool isTorn = false;  // a line ends within a word
  // `width`: where lines end, if the style wraps
  static Ptr<const Typeset> Of(const Style&, std::string_view words, bool rich, float width);
};

}
