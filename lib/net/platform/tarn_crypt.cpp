/*
 * Enciphers text with Rijndael in blocks of 32 bytes, chained as CBC, and seals the result. The
 * password's SHA-256 hash serves as key for both the cipher and the HMAC. An envelope is the
 * cipher, then 32 bytes of vector, then 32 bytes of seal, all in Base64; decrypting checks the
 * seal before it deciphers anything. The lookup tables are computed at compile time, and Rijndael
 * expands its key once, in the constructor.
 */
#include "lib/net/platform/tarn_crypt.h"

#include <openssl/crypto.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>
#include <openssl/sha.h>

#include <algorithm>

#include "engine/base/value.h"
#include "lib/core/util/base64.h"

namespace M {

// ---------------------------------------------------------------- one block

namespace {

constexpr int columns = 8, shifts[] = {0, 1, 3, 4};  // of each row

// Doubling in the field of 256 elements: a bit pushed out at the top is folded back with 0x1B, so
// 0x80 gives 0x1B.
constexpr uint8_t Twice(uint8_t a) { return static_cast<uint8_t>(a << 1 ^ (a >> 7) * 0x1B); }
constexpr uint8_t Times(uint8_t a, uint8_t b) {
  uint8_t product = 0;
  for (; b; b >>= 1, a = Twice(a)) product ^= b & 1 ? a : 0;
  return product;
}

struct Boxes {
  std::array<uint8_t, 256> box{}, back{};
  constexpr Boxes() {
    uint8_t power = 1, inverse = 1;  // 3^n and 3^-n reach every number but 0
    do {
      power = Times(power, 3);
      inverse = Times(inverse, 0xF6);
      // Sums the inverse and its four left rotations. For 3 the inverse is F6, and F6 ^ ED ^ DB ^
      // B7 ^ 6F ^ 63 gives 7B.
      uint8_t turned = inverse, sum = inverse;
      for (int i = 0; i < 4; ++i) {
        turned = static_cast<uint8_t>(turned << 1 | turned >> 7);
        sum ^= turned;
      }
      Set(power, sum ^ 0x63);
    } while (power != 1);
    Set(0, 0x63);
  }
  constexpr void Set(uint8_t from, uint8_t to) {
    box[from] = to;
    back[to] = from;
  }
};
constexpr Boxes boxes;

using Block = Rijndael::Block;

void Add(Block& state, const Block& key) {
  for (size_t i = 0; i < state.size(); ++i) state[i] ^= key[i];
}
void Shift(Block& state, int direction) {
  const Block before = state;
  // With direction -1, column 0 of row 3 reads column (0 - 4 + 8) % 8 = 4; adding columns keeps
  // the index from going negative.
  for (int column = 0; column < columns; ++column)
    for (int row = 0; row < 4; ++row)
      state[4 * column + row] = before[4 * ((column + direction * shifts[row] + columns) % columns) + row];
}
// Multiplies each column by a matrix whose rows are the factors, each rotated one further. {14,
// 11, 13, 9} undoes {2, 3, 1, 1}.
void Mix(Block& state, const std::array<uint8_t, 4>& factors) {
  for (int column = 0; column < columns; ++column) {
    std::array<uint8_t, 4> mixed{};
    for (int row = 0; row < 4; ++row)
      for (int i = 0; i < 4; ++i) mixed[row] ^= Times(state[4 * column + (row + i) % 4], factors[i]);
    std::copy(mixed.begin(), mixed.end(), &state[4 * column]);
  }
}

}

Rijndael::Rijndael(const Block& key) {
  keys[0] = key;
  uint8_t round = 1;
  for (int i = 1; i <= rounds; ++i, round = Twice(round)) {
    const Block& last = keys[i - 1];
    for (int at = 0; at < 32; ++at) {
      const int row = at % 4;
      // Each byte builds on the one four places earlier. The first four take the last column of
      // the previous key instead, rotated by one byte and put through the box.
      uint8_t before = at < 4 ? boxes.box[last[28 + (row + 1) % 4]] : keys[i][at - 4];
      if (at == 0) before ^= round;
      // Bytes 16 to 19 also go through the box, a step of the schedule for 32-byte keys.
      if (at / 4 == 4) before = boxes.box[before];
      keys[i][at] = last[at] ^ before;
    }
  }
}

Rijndael::Block Rijndael::Encrypt(Block state) const {
  Add(state, keys[0]);
  for (int i = 1; i <= rounds; ++i) {
    for (uint8_t& byte : state) byte = boxes.box[byte];
    Shift(state, 1);
    if (i < rounds) Mix(state, {2, 3, 1, 1});
    Add(state, keys[i]);
  }
  return state;
}
Rijndael::Block Rijndael::Decrypt(Block state) const {
  for (int i = rounds; i > 0; --i) {
    Add(state, keys[i]);
    // Encrypt leaves Mix out of its last round, so the first round undone here has none.
    if (i < rounds) Mix(state, {14, 11, 13, 9});
    Shift(state, -1);
    for (uint8_t& byte : state) byte = boxes.back[byte];
  }
  Add(state, keys[0]);
  return state;
}

// ---------------------------------------------------------------- the envelope

namespace {

constexpr size_t size = 32;  // of a block, the vector and the seal

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
std::string_view Text(const Block& block) { return {reinterpret_cast<const char*>(block.data()), size}; }
// Takes at most 32 bytes, so callers may pass a longer rest: from end it picks the vector.
Block BlockOf(std::string_view text) {  // filled with zeros
  Block block{};
  std::copy_n(Bytes(text), std::min(size, text.size()), block.begin());
  return block;
}
Block SealOf(std::string_view cipher, const Block& key) {
  Block seal;
  HMAC(EVP_sha256(), key.data(), size, Bytes(cipher), cipher.size(), seal.data(), nullptr);
  return seal;
}

}

TarnCrypt::Bytes32 TarnCrypt::getSha256Hash(std::string_view text) {
  Bytes32 hash;
  SHA256(Bytes(text), text.size(), hash.data());
  return hash;
}

std::string TarnCrypt::AESEncrypt256(std::string_view input, std::string_view key) {
  Bytes32 vector;
  if (RAND_bytes(vector.data(), size) != 1) throw Error("no random bytes");
  return AESEncrypt256(input, key, vector);
}
std::string TarnCrypt::AESEncrypt256(std::string_view input, std::string_view key, const Bytes32& vector) {
  const Bytes32 hashed = getSha256Hash(key);
  const Rijndael rijndael(hashed);
  std::string cipher;
  // 40 bytes of input make two blocks, the second with 24 zeros; empty input makes none, and the
  // envelope is only vector and seal.
  for (Bytes32 last = vector; !input.empty(); input.remove_prefix(std::min(size, input.size()))) {
    Add(last, BlockOf(input));
    cipher += Text(last = rijndael.Encrypt(last));
  }
  const Bytes32 seal = SealOf(cipher, hashed);
  return ToBase64(cipher + std::string(Text(vector)) + std::string(Text(seal)));
}

std::string TarnCrypt::AESDecrypt256(std::string_view input, std::string_view key) {
  const std::string bytes = FromBase64(input);
  if (bytes.size() < 2 * size || bytes.size() % size) throw Error("no envelope");
  const Bytes32 hashed = getSha256Hash(key);
  const std::string_view cipher(bytes.data(), bytes.size() - 2 * size), end(bytes.data() + cipher.size(), 2 * size);
  const Bytes32 seal = SealOf(cipher, hashed);
  if (CRYPTO_memcmp(seal.data(), end.data() + size, size)) throw Error("hmac error");
  const Rijndael rijndael(hashed);
  Bytes32 last = BlockOf(end);
  std::string plain;
  for (size_t at = 0; at < cipher.size(); at += size) {
    const Bytes32 block = BlockOf(cipher.substr(at));
    Add(last, rijndael.Decrypt(block));
    plain += Text(last);
    last = block;
  }
  // If nothing but zeros is left, npos + 1 wraps to 0 and the text becomes empty.
  plain.resize(plain.find_last_not_of('\0') + 1);  // what filled the last block
  return plain;
}

}
