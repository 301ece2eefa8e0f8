// The letters of a font file, and which files serve a style.
#pragma once
#include <hb.h>

#include "engine/ui/paint/atlas.h"

namespace M {

struct Font {
  std::string name;
  std::string bytes;  // of the file: both libraries below read from it as long as they live
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;                              // in units of the font
  float unitsPerEm = 1000, ascent = 0.9f, descent = 0.25f;  // the last two in em
  float grow = 0, spacing = 0;                              // in em, for heads
  bool opened = false;
  bool Open();  // false: there is no such file
  bool Read(std::string file, int index);
  bool Has(char32_t);  // opens it: the large ones are only read where their letters are needed
  // From the atlas, drawn now if it isn't there: `pixels` high, its pen moved right by quarters of a pixel, with
  // everything within `edge` pixels of it.
  Spot Letter(uint32_t glyph, float pixels, int quarter, float edge) const;
};
const std::vector<Font*>& FontsOf(std::string_view style);  // head, body, strong: the first that has the letter
Font* DevicesFont(char32_t letter);  // for what the game's own fonts don't have; none: nor does the device

}
