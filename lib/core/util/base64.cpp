/*
 * Both ways go through OpenSSL's block functions, which fill a string sized beforehand that is
 * then cut to its real length.
 */
#include "lib/core/util/base64.h"

#include <openssl/evp.h>

#include "engine/base/value.h"

namespace M {

namespace {

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

}

std::string ToBase64(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // with a zero at the end
  // The returned length leaves out the closing zero: 4 bytes reserve 9 places and keep 8.
  text.resize(EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size())));
  return text;
}

std::string FromBase64(std::string_view text) {
  std::string bytes(text.size() / 4 * 3, '\0');
  const int size = EVP_DecodeBlock(Bytes(bytes), Bytes(text), static_cast<int>(text.size()));
  // EVP_DecodeBlock counts padding as zero bytes: "TQ==" gives 3, less 2 leaves one.
  const size_t filling = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
  if (size < 0 || text.size() % 4) throw Error("no Base64");
  bytes.resize(size - filling);
  return bytes;
}

}
