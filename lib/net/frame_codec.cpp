/*
 * Packs a body into a frame and cuts received bytes back into bodies; Next gives nothing until a
 * frame is complete.
 */
#include "lib/net/frame_codec.h"

namespace M {

std::string PackFrame(std::string_view body) {
  std::string frame;
  frame.reserve(body.size() + 4);
  for (int shift = 24; shift >= 0; shift -= 8) frame += static_cast<char>(body.size() >> shift);
  return frame.append(body);
}

std::optional<std::string> FrameReader::Next() {
  if (Waiting() < 4) return {};
  uint32_t length = 0;
  for (int i = 0; i < 4; ++i) length = length << 8 | static_cast<unsigned char>(buffer[start + i]);
  if (length < 2 || length > limit) throw Error("frame of " + std::to_string(length) + " bytes");
  if (Waiting() < 4 + size_t{length}) return {};
  std::string body = buffer.substr(start + 4, length);
  start += 4 + length;
  // Erasing only once more than half is read spares moving the rest after each small frame.
  if (start > buffer.size() / 2) {
    buffer.erase(0, start);
    start = 0;
  }
  return body;
}

}
