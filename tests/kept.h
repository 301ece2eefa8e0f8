// Pictures of the frame, compared with those kept in a folder's pictures/. After a change that is meant: look at the
// new one below build/pictures/ and put it in the old one's place.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "engine/app/frame.h"
#include "engine/picture/gpu.h"

namespace M {

// A few odd pixels are allowed, a moved letter is not.
inline void ExpectAsKept(const std::string& path) {  // "tests/lib/ui/pictures/question.png"
  constexpr int slight = 40, few = 80;
  const std::string shown = PictureOfFrame();
  std::ifstream file(path);
  const std::string kept(std::istreambuf_iterator<char>(file), {});
  int odd = 0, width = 0, height = 0, keptWidth = 0, keptHeight = 0;
  const auto now = ReadPng(shown, width, height);
  const auto before = kept.empty() ? std::vector<uint8_t>() : ReadPng(kept, keptWidth, keptHeight);
  if (now.size() == before.size())
    for (size_t i = 0; i < now.size(); i += 4) {
      int most = 0;
      for (size_t channel = i; channel < i + 3; ++channel)
        most = std::max(most, std::abs(now[channel] - before[channel]));
      odd += most > slight;
    }
  if (now.size() == before.size() && odd <= few) return;
  const auto fresh = "build/pictures" / std::filesystem::path(path).filename();
  std::filesystem::create_directories(fresh.parent_path());
  std::ofstream(fresh) << shown;
  ADD_FAILURE() << path << ": " << odd << " pixels differ; see " << fresh;
}

}
