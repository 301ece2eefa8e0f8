// The platform server's envelope: cipher, vector and seal in one text. Its cipher works on blocks of 256 bits, which
// no library offers.
#pragma once
#include <array>
#include <string>

namespace M {

struct TarnCrypt {
  using Bytes32 = std::array<uint8_t, 32>;
  static std::string AESEncrypt256(std::string_view input, std::string_view key);
  static std::string AESEncrypt256(std::string_view input, std::string_view key, const Bytes32& vector);
  static std::string AESDecrypt256(std::string_view input, std::string_view key);  // Error: damaged, or another's
  static Bytes32 getSha256Hash(std::string_view text);
};

class Rijndael {  // block and key of 32 bytes
 public:
  using Block = TarnCrypt::Bytes32;
  explicit Rijndael(const Block& key);
  Block Encrypt(Block) const, Decrypt(Block) const;

 private:
  static constexpr int rounds = 14;
  std::array<Block, rounds + 1> keys;
};

}
