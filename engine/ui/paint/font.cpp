#include "engine/ui/paint/font.h"

#include <hb-ot.h>

#include <boost/json.hpp>
#include <cmath>

#include "engine/app/app.h"
#include "engine/app/files.h"

namespace M {

namespace {

struct TypeLook {
  Dict<std::string, List<std::string>> fonts;
  float headGrow = 0;
  FIELDS(TypeLook, fonts, headGrow)
};
const TypeLook& TheTypeLook() {
  static const TypeLook& look = []() -> TypeLook& {
    TypeLook& read = *new TypeLook;
    Quietly("Fonts", [&] {
      boost::json::value tokens;
      FromText(tokens, Resources::Text("look/tokens").value_or("{}"));
      FromJson(read, tokens.at("type"));
    });
    return read;
  }();
  return look;
}

int FaceInFile(std::string_view name) {  // one file draws the same signs as each country writes them
  if (name.find("CJK") == name.npos) return 0;
  const std::string language = Device::Language(), region = Device::Region();
  if (language == "ja") return 0;
  if (language != "zh") return 1;
  return region == "TW" ? 3 : region == "HK" ? 4 : 2;
}

Font* Named(const std::string& name) {
  static auto& fonts = *new std::map<std::string, Font*>;
  Font*& font = fonts[name];
  if (!font) font = new Font{.name = name};
  return font;
}

}

bool Font::Open() {
  if (std::exchange(opened, true)) return shaper;
  std::string file = "Fonts/" + name;  // "Noto Sans Thai Bold" lies in NotoSansThai-Bold
  file[file.rfind(' ')] = '-';
  std::erase(file, ' ');
  bytes = Resources::Text(file).value_or("");
  const int index = FaceInFile(name);
  if (FT_New_Memory_Face(FreeType(), reinterpret_cast<const FT_Byte*>(bytes.data()), static_cast<FT_Long>(bytes.size()),
                         index, &face))
    return Log(Level::Error, "[Fonts] error : nothing to read in " + file), false;
  hb_blob_t* blob =
      hb_blob_create(bytes.data(), static_cast<unsigned>(bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* shaped = hb_face_create(blob, static_cast<unsigned>(index));
  shaper = hb_font_create(shaped);
  unitsPerEm = static_cast<float>(hb_face_get_upem(shaped));
  hb_face_destroy(shaped), hb_blob_destroy(blob);
  ascent = face->ascender / unitsPerEm, descent = -face->descender / unitsPerEm;
  if (name.starts_with("Comfortaa")) grow = TheTypeLook().headGrow, spacing = 0.01f;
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
  auto& chain = chains[std::string(style)];
  if (style == "strong") chain.push_back(Named("Manrope ExtraBold"));
  if (names)
    for (auto& name : *names) chain.push_back(Named(name));
  while (!chain.empty() && !chain.front()->Open()) chain.erase(chain.begin());
  return chain;
}

Spot Font::Letter(uint32_t glyph, float pixels, int quarter, float edge) const {
  const Atlas::Key key{this, glyph, uint32_t(std::lround(pixels * 16)) << 2 | uint32_t(quarter),
                       uint32_t(std::lround(edge * 16))};
  if (auto spot = Atlas::Find(key)) return *spot;
  FT_Set_Char_Size(face, 0, std::lround(pixels * 64), 0, 0);
  if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) || !face->glyph->outline.n_points)
    return Atlas::Put(key, Bitmap(1, 1));
  FT_Outline& outline = face->glyph->outline;
  if (grow > 0) {
    const FT_Pos strength = std::lround(grow * pixels * 64);
    FT_Outline_Embolden(&outline, strength);
    FT_Outline_Translate(&outline, -strength / 2, -strength / 2);  // it grows to the right and up
  }
  FT_Outline_Translate(&outline, quarter * 16, 0);
  Outline thick;
  if (edge > 0) thick = Thicken(outline, edge);
  FT_Outline shape = edge > 0 ? thick.Get() : outline;
  FT_BBox box;
  FT_Outline_Get_CBox(&shape, &box);
  const FT_Pos left = box.xMin >> 6, bottom = box.yMin >> 6;
  FT_Outline_Translate(&shape, -left * 64, -bottom * 64);
  Bitmap bitmap(static_cast<int>((box.xMax + 63) / 64 - left + 1), static_cast<int>((box.yMax + 63) / 64 - bottom + 1));
  bitmap.Fill(shape, {});
  return Atlas::Put(key, bitmap, Vec2(left, bottom));
}

}
