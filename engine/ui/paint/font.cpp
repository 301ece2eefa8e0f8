/*
 * Finds the fonts that serve a style or a single letter, and draws their glyphs into the atlas.
 * FontsOf builds a chain from the look's tokens, while DevicesFont asks fontconfig; both get their
 * fonts from Named, so one name shares one file, face and shaper. Files are read late, by Open or
 * Read, and one of these must have succeeded before Letter uses the face. Fonts and tables live on
 * the heap and are not freed here, so pointers to them stay good.
 */
#include "engine/ui/paint/font.h"

#include <fontconfig/fontconfig.h>
#include <hb-ot.h>

#include <boost/json.hpp>
#include <cmath>
#include <fstream>
#include <unordered_map>

#include "engine/app/app.h"
#include "engine/app/resources.h"

namespace M {

namespace {

struct TypeLook {
  Dict<std::string, List<std::string>> fonts;
  float headGrow = 0;
};
const TypeLook& TheTypeLook() {
  static const TypeLook& look = []() -> TypeLook& {
    TypeLook& read = *new TypeLook;
    Quietly("Fonts", [&] {
      boost::json::value tokens;
      // Without the file an empty object is read, and asking it for "type" throws before either
      // field is set.
      FromText(tokens, Resources::Text("look/tokens").value_or("{}"));
      const auto& type = tokens.at("type");  // the templates know the rest of it
      FromJson(read.fonts, type.at("fonts"));
      FromJson(read.headGrow, type.at("headGrow"));
    });
    return read;
  }();
  return look;
}

Font* Named(const std::string& name) {
  static auto& fonts = *new std::map<std::string, Font*>;
  Font*& font = fonts[name];
  if (!font) font = new Font{.name = name};
  return font;
}

}

bool Font::Open() {
  // Marked before the reading, so a file that failed isn't tried again: later calls answer by the
  // shaper, which is then still null.
  if (std::exchange(opened, true)) return shaper;
  std::string file = "Fonts/" + name;  // "Noto Sans Thai Bold" lies in NotoSansThai-Bold
  // The last space has to become the dash before the others are erased, or nothing would show
  // where the cut's name begins.
  file[file.rfind(' ')] = '-';
  std::erase(file, ' ');
  if (!Read(Resources::Text(file).value_or(""), 0)) {
    Log(Level::Error, "[Fonts] error : nothing to read in " + file);
    return false;
  }
  if (name.starts_with("Comfortaa")) {
    grow = TheTypeLook().headGrow;
    spacing = 0.01f;
  }
  return true;
}

bool Font::Read(std::string file, int index) {
  // Set here too, so that Open doesn't look among the resources for a font that was read from the
  // device.
  opened = true;
  bytes = std::move(file);
  if (FT_New_Memory_Face(FreeType(), reinterpret_cast<const FT_Byte*>(bytes.data()), static_cast<FT_Long>(bytes.size()),
                         index, &face))
    return false;
  hb_blob_t* blob =
      hb_blob_create(bytes.data(), static_cast<unsigned>(bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* shaped = hb_face_create(blob, static_cast<unsigned>(index));
  shaper = hb_font_create(shaped);
  unitsPerEm = static_cast<float>(hb_face_get_upem(shaped));
  // The font keeps its own reference to the face, and the face to the blob, so ours can go.
  hb_face_destroy(shaped);
  hb_blob_destroy(blob);
  ascent = face->ascender / unitsPerEm;
  // Font files give the descender as a negative number: -250 of 1000 units becomes 0.25.
  descent = -face->descender / unitsPerEm;
  return true;
}

bool Font::Has(char32_t letter) {
  hb_codepoint_t glyph = 0;
  return Open() && hb_font_get_nominal_glyph(shaper, letter, &glyph);
}

const std::vector<Font*>& FontsOf(std::string_view style) {
  static auto& chains = *new std::map<std::string, std::vector<Font*>, std::less<>>;
  if (auto found = chains.find(style); found != chains.end()) return found->second;
  const auto& fonts = TheTypeLook().fonts;
  const List<std::string>* names = fonts.Find(std::string(style));
  if (!names) names = fonts.Find("body");
  // Filled once for each style, an unknown one with the fonts of "body". Fonts at the front that
  // can't be opened are dropped; those behind the first readable one stay unopened until a letter
  // is sought in them.
  auto& chain = chains[std::string(style)];
  if (style == "strong") chain.push_back(Named("Manrope ExtraBold"));
  if (names)
    for (auto& name : *names) chain.push_back(Named(name));
  while (!chain.empty() && !chain.front()->Open()) chain.erase(chain.begin());
  return chain;
}

namespace {

std::pair<std::string, int> DevicesFileWith(char32_t letter) {  // and which of the fonts in it
  FcPattern* wanted = FcPatternCreate();
  FcCharSet* letters = FcCharSetCreate();
  FcCharSetAddChar(letters, letter);
  FcPatternAddCharSet(wanted, FC_CHARSET, letters);
  FcPatternAddString(wanted, FC_LANG, reinterpret_cast<const FcChar8*>(Device::Language().c_str()));
  FcPatternAddInteger(wanted, FC_WEIGHT, FC_WEIGHT_BOLD);
  FcPatternAddBool(wanted, FC_SCALABLE, FcTrue);
  // Both substitutions must come before the match, which expects a completed pattern. It returns
  // the nearest font, not surely one with the letter, so DevicesFont checks again.
  FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
  FcDefaultSubstitute(wanted);
  FcResult result = FcResultNoMatch;
  FcPattern* best = FcFontMatch(nullptr, wanted, &result);
  std::pair<std::string, int> found;
  FcChar8* file = nullptr;
  if (best && FcPatternGetString(best, FC_FILE, 0, &file) == FcResultMatch) {
    // The text belongs to the pattern and has to be copied before that is destroyed.
    found.first = reinterpret_cast<const char*>(file);
    FcPatternGetInteger(best, FC_INDEX, 0, &found.second);
  }
  if (best) FcPatternDestroy(best);
  FcCharSetDestroy(letters);
  FcPatternDestroy(wanted);
  return found;
}

}

Font* DevicesFont(char32_t letter) {
  static auto& known = *new std::unordered_map<char32_t, Font*>;
  // Entered as null at once, so a letter that no font has costs one search, not one at each use.
  auto [place, isNew] = known.try_emplace(letter, nullptr);
  if (!isNew) return place->second;
  const auto [path, index] = DevicesFileWith(letter);
  // Named by path and index, so that letters found in the same font share it and the file is read
  // once.
  Font* font = Named(path + ' ' + std::to_string(index));
  if (!font->opened) {
    std::ifstream file(path, std::ios::binary);
    font->Read({std::istreambuf_iterator<char>(file), {}}, index & 0xFFFF);  // above: which cut of a variable font
  }
  return place->second = font->shaper && font->Has(letter) ? font : nullptr;
}

Spot Font::Letter(uint32_t glyph, float pixels, int quarter, float edge) const {
  // Size and quarter share one number: 20 pixels at quarter 3 give 320 << 2 | 3 = 1283. Sizes that
  // round to the same sixteenth share a picture.
  const Atlas::Key key{this, glyph, uint32_t(std::lround(pixels * 16)) << 2 | uint32_t(quarter),
                       uint32_t(std::lround(edge * 16))};
  if (auto spot = Atlas::Find(key)) return *spot;
  FT_Set_Char_Size(face, 0, std::lround(pixels * 64), 0, 0);
  // A space has no points. It gets an empty pixel in the atlas, so that the next search finds it.
  if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) || !face->glyph->outline.n_points)
    return Atlas::Put(key, Bitmap(1, 1));
  FT_Outline& outline = face->glyph->outline;
  if (grow > 0) {
    // In 64ths of a pixel: a grow of 0.02 at 50 pixels gives 64, one pixel, half of which is
    // shifted back to keep the letter centred.
    const FT_Pos strength = std::lround(grow * pixels * 64);
    FT_Outline_Embolden(&outline, strength);
    FT_Outline_Translate(&outline, -strength / 2, -strength / 2);  // it grows to the right and up
  }
  FT_Outline_Translate(&outline, quarter * 16, 0);
  // Declared out here because `shape` below points into its arrays until the filling is done.
  Outline thick;
  if (edge > 0) thick = Thicken(outline, edge);
  FT_Outline shape = edge > 0 ? thick.Get() : outline;
  FT_BBox box;
  FT_Outline_Get_CBox(&shape, &box);
  // The shift rounds down for negative numbers as well: -10 gives -1. Moving by whole pixels keeps
  // the quarter that was added above.
  const FT_Pos left = box.xMin >> 6, bottom = box.yMin >> 6;
  FT_Outline_Translate(&shape, -left * 64, -bottom * 64);
  // One column and row are spare: from -10 to 130 the pixels -1 to 2 are touched, and the width is
  // 3 + 1 + 1 = 5.
  Bitmap bitmap(static_cast<int>((box.xMax + 63) / 64 - left + 1), static_cast<int>((box.yMax + 63) / 64 - bottom + 1));
  bitmap.Fill(shape, {});
  return Atlas::Put(key, bitmap, Vec2(left, bottom));
}

}
