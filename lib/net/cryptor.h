// The envelope of data sheets and of enciphered requests: salt and iterations in the clear, then AES-CBC.
#pragma once
#include "engine/base/value.h"

namespace M {

struct MCryptor {
  enum KEY_SIZE { SIZE_128 = 128, SIZE_256 = 256 };
  static bool IsBigEndian;
  static KEY_SIZE KeySize;

  // Without a salt, 8 random bytes.
  static std::string EncryptAESWithSaltAndIteration(std::string_view plainData, std::string_view keyData,
                                                    std::string_view saltData = {}, int iteration = 100);
  static std::string DecryptAESWithSaltAndIteration(std::string_view cipherData,
                                                    std::string_view keyData);  // Error: damaged
  static std::string createRandomSalt(int length);
};

}
