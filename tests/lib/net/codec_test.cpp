/*
 * Checks the salted cipher envelope against fixed bytes and damaged copies, and the framing, a
 * four-byte length with the high byte first and then the text, fed one byte at a time.
 */
#include <gtest/gtest.h>

#include "lib/net/cryptor.h"
#include "lib/net/frame_codec.h"

using namespace M;
using namespace std::literals;

TEST(Cryptor, WritesTheEnvelopeOfTheSheets) {
  std::string expected;
  // The sv suffix keeps the zero bytes; read as a plain C string, the literal would end after its
  // first byte.
  for (char c :
       "\x08\x00\x01\x02\x03\x04\x05\x06\x07\x08\x64\x00\x33\x5c\x04\xd0\xbf\xd7\x58\x90\x6d\xfe\x7d\x3b\xca\xb4\x0b"
       "\x67"
       "\xa9\xd1\xc9\xd1\xd4\x92\xc2\xd6\x05\x12\xaf\x01\xb8\xa1\xb1\x48"sv)
    expected += c;
  auto sealed = MCryptor::EncryptAESWithSaltAndIteration(R"([{"key":"GOLD"}])", "dev-asset-key", "\1\2\3\4\5\6\7\10");
  EXPECT_EQ(sealed, expected);
  EXPECT_EQ(MCryptor::DecryptAESWithSaltAndIteration(sealed, "dev-asset-key"), R"([{"key":"GOLD"}])");
}

TEST(Cryptor, RefusesWhatIsDamaged) {
  auto sealed = MCryptor::EncryptAESWithSaltAndIteration("abc", "key");
  for (auto damaged : {""s, sealed.substr(0, 7), sealed.substr(0, sealed.size() - 1), "\xff\xff"s + sealed.substr(2),
                       "\0\0"s + sealed.substr(2)})
    EXPECT_THROW(MCryptor::DecryptAESWithSaltAndIteration(damaged, "key"), Error);
}

TEST(FrameReader, PutsSplitAndJoinedFramesTogether) {
  std::string both = PackFrame(R"({"t":1})") + PackFrame(R"({"t":2,"b":{}})");
  EXPECT_EQ(both.substr(0, 4), "\0\0\0\7"s);
  FrameReader reader(100);
  List<std::string> frames;
  for (char c : both) {
    reader.Add({&c, 1});
    while (auto frame = reader.Next()) frames.push_back(*frame);
  }
  EXPECT_EQ(frames, (List<std::string>{R"({"t":1})", R"({"t":2,"b":{}})"}));
  // The length bytes 0 0 1 0 mean 256, above the reader's limit of 100, so Next throws before any
  // of the text has come.
  reader.Add("\0\0\1\0"sv);
  EXPECT_THROW(reader.Next(), Error);
}
