/*
 * Packs data under a password into one envelope and opens it again. Encrypting writes the salt's
 * length, the salt, the iteration count and the cipher; decrypting takes them off the front in the
 * same order. Both directions run through RunCipher, which derives key and vector from password
 * and salt. KeySize and IsBigEndian don't travel in the envelope, so both ends must have them set
 * alike.
 */
#include "lib/net/cryptor.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

namespace M {

constinit bool MCryptor::IsBigEndian = false;
constinit MCryptor::KEY_SIZE MCryptor::KeySize = MCryptor::SIZE_128;

namespace {

constexpr int vectorSize = 16;

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

void Check(bool done, const char* what) {
  if (!done) throw Error(std::string("[MCryptor] ") + what);
}

// Two bytes: 100 becomes 64 00 in hex, or 00 64 when IsBigEndian is set.
std::string Number(int value) {
  char low = static_cast<char>(value), high = static_cast<char>(value >> 8);
  return MCryptor::IsBigEndian ? std::string{high, low} : std::string{low, high};
}

// Moves the caller's view past the two bytes it reads. Zero and anything from 0x8000 up is
// refused, so an envelope can name neither an empty salt nor zero iterations.
int TakeNumber(std::string_view& data) {
  Check(data.size() >= 2, "envelope cut off");
  int first = Bytes(data)[0], second = Bytes(data)[1];
  data.remove_prefix(2);
  int value = MCryptor::IsBigEndian ? first << 8 | second : second << 8 | first;
  Check(value >= 1 && value < 0x8000, "wrong number in an envelope");
  return value;
}

std::string RunCipher(bool encrypt, std::string_view data, std::string_view key, std::string_view salt,
                      int iterations) {
  const int keySize = MCryptor::KeySize / 8;
  // One derivation yields both: with SIZE_128 it gives 32 bytes, the first 16 the key and the last
  // 16 the vector.
  std::string derived(keySize + vectorSize, '\0');
  Check(PKCS5_PBKDF2_HMAC_SHA1(key.data(), static_cast<int>(key.size()), Bytes(salt), static_cast<int>(salt.size()),
                               iterations, static_cast<int>(derived.size()), Bytes(derived)),
        "no key derived");
  std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
  // CBC pads to whole blocks, so the output can outgrow the input by up to 16 bytes; the resize
  // below cuts the string to what was written.
  std::string result(data.size() + 2 * vectorSize, '\0');
  int written = 0, last = 0;
  Check(EVP_CipherInit_ex(context.get(), keySize == 32 ? EVP_aes_256_cbc() : EVP_aes_128_cbc(), nullptr, Bytes(derived),
                          Bytes(derived) + keySize, encrypt) &&
            EVP_CipherUpdate(context.get(), Bytes(result), &written, Bytes(data), static_cast<int>(data.size())) &&
            EVP_CipherFinal_ex(context.get(), Bytes(result) + written, &last),
        encrypt ? "can't encipher" : "envelope damaged or enciphered with another key");
  result.resize(written + last);
  return result;
}

}

std::string MCryptor::createRandomSalt(int length) {
  std::string salt(length, '\0');
  Check(RAND_bytes(Bytes(salt), length) == 1, "no random bytes");
  return salt;
}

std::string MCryptor::EncryptAESWithSaltAndIteration(std::string_view plainData, std::string_view keyData,
                                                     std::string_view saltData, int iteration) {
  std::string salt = saltData.empty() ? createRandomSalt(8) : std::string(saltData);
  return Number(static_cast<int>(salt.size())) + salt + Number(iteration) +
         RunCipher(true, plainData, keyData, salt, iteration);
}

std::string MCryptor::DecryptAESWithSaltAndIteration(std::string_view cipherData, std::string_view keyData) {
  size_t saltSize = TakeNumber(cipherData);
  Check(cipherData.size() > saltSize, "envelope cut off");
  std::string_view salt = cipherData.substr(0, saltSize);
  cipherData.remove_prefix(saltSize);
  int iterations = TakeNumber(cipherData);
  return RunCipher(false, cipherData, keyData, salt, iterations);
}

}
