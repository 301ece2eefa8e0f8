#include "engine/sound/tape.h"

#include <cmath>

#include "engine/sound/tone.h"

namespace M {

namespace {

struct Head {  // of a file with two channels of 16 bits
  char riff[4] = {'R', 'I', 'F', 'F'};
  uint32_t rest = 0;
  char kind[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
  uint32_t size = 16;
  uint16_t whole = 1, channels = 2;
  uint32_t rate = soundRate, bytesPerSecond = soundRate * 4;
  uint16_t bytesPerSample = 4, bits = 16;
  char data[4] = {'d', 'a', 't', 'a'};
  uint32_t bytes = 0;
};

}

Tape::Tape(std::string_view file) : out(std::string(file), std::ios::binary) {
  Add({});
  if (!out) throw Error("can't write " + std::string(file));
}

void Tape::Add(const std::vector<float>& leftAndRight) {
  std::vector<int16_t> samples;
  for (const float sample : leftAndRight) samples.push_back(static_cast<int16_t>(std::lround(sample * 32767)));
  Head head;
  head.bytes = bytes += static_cast<uint32_t>(samples.size() * sizeof(int16_t));
  head.rest = bytes + sizeof(Head) - 8;
  out.seekp(0).write(reinterpret_cast<const char*>(&head), sizeof head);
  out.seekp(0, std::ios::end);
  out.write(reinterpret_cast<const char*>(samples.data()),
            static_cast<std::streamsize>(samples.size() * sizeof(int16_t)));
  out.flush();
}

}
