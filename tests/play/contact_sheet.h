// Many pictures beside each other, small, for whoever wants to see the whole game at a glance.
#pragma once
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

#include "engine/picture/gpu.h"

namespace M {

// Four bytes for each pixel, line after line without padding, so pixel x, y begins at (y * width +
// x) * 4.
struct Raster {
  int width = 0, height = 0;
  std::vector<uint8_t> rgba;
};

inline Raster Smaller(const Raster& from, int width) {  // each pixel is the mean of those it covers
  Raster to{width, from.height * width / from.width, {}};
  to.rgba.resize(static_cast<size_t>(to.width) * to.height * 4);
  // Cuts a side into ranges that neither overlap nor leave gaps: from 750 to 300 pixels, the first
  // covers 0 and 1, the second 2 to 4.
  const auto begin = [](int place, int whole, int parts) { return place * whole / parts; };
  for (int y = 0; y < to.height; ++y)
    for (int x = 0; x < to.width; ++x) {
      int sum[4] = {}, count = 0;
      for (int v = begin(y, from.height, to.height); v < begin(y + 1, from.height, to.height); ++v)
        for (int u = begin(x, from.width, to.width); u < begin(x + 1, from.width, to.width); ++u, ++count)
          for (int c = 0; c < 4; ++c) sum[c] += from.rgba[(static_cast<size_t>(v) * from.width + u) * 4 + c];
      // When the picture is enlarged a range can be empty; the max then avoids a division by zero
      // and the pixel becomes 0.
      for (int c = 0; c < 4; ++c)
        to.rgba[(static_cast<size_t>(y) * to.width + x) * 4 + c] = static_cast<uint8_t>(sum[c] / std::max(count, 1));
    }
  return to;
}

// Writes `name`_1.png and so on below build/pictures/, ten pictures on each.
inline void WriteContactSheets(const std::vector<std::filesystem::path>& pictures, const std::string& name) {
  constexpr int columns = 5, most = 10, wide = 300, gap = 6;
  const int count = static_cast<int>(pictures.size());
  for (int first = 0; first < count; first += most) {
    // Rounds the rows up: 13 pictures give a sheet of 10 in two rows and one of 3 in a single row.
    const int shown = std::min(count - first, most), rows = (shown + columns - 1) / columns;
    Raster sheet;
    for (int i = 0; i < shown; ++i) {
      Raster picture;
      std::ifstream file(pictures[first + i], std::ios::binary);
      const std::string png{std::istreambuf_iterator<char>(file), {}};
      picture.rgba = ReadPng(png, picture.width, picture.height);
      const Raster small = Smaller(picture, wide);
      // The first picture sets the height of the cells for the whole sheet, white at first. The
      // others must have the same proportions, or their lines would run beyond their cells.
      if (sheet.rgba.empty()) {
        sheet.width = columns * (wide + gap) + gap;
        sheet.height = rows * (small.height + gap) + gap;
        sheet.rgba.assign(static_cast<size_t>(sheet.width) * sheet.height * 4, 255);
      }
      const int left = gap + i % columns * (wide + gap);
      // Rows are therefore counted from below: of two rows, picture 0 gets row 1, and picture 5
      // gets row 0.
      const int low = gap + (rows - 1 - i / columns) * (small.height + gap);  // a picture begins with its lowest line
      for (int y = 0; y < small.height; ++y)
        std::copy_n(&small.rgba[static_cast<size_t>(y) * wide * 4], wide * 4,
                    &sheet.rgba[(static_cast<size_t>(low + y) * sheet.width + left) * 4]);
    }
    const auto file = "build/pictures/" + name + "_" + std::to_string(first / most + 1) + ".png";
    std::filesystem::create_directories("build/pictures");
    std::ofstream(file, std::ios::binary) << WritePng(sheet.width, sheet.height, sheet.rgba);
  }
}

}
