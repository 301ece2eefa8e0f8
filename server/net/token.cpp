/*
 * Judges tokens and keys by their text alone and keeps no state. TokenHolds decodes the middle
 * part of a token as JSON and compares its claims; it does not look at the signature, so whose
 * token it is has to be settled elsewhere. The other functions check the form of ids, compare
 * secrets and make new keys.
 */
#include "server/net/token.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <boost/json.hpp>
#include <chrono>

#include "engine/base/type.h"

namespace server {

namespace json = boost::json;

namespace {

bool Is(const json::value& value, std::string_view text) { return value.is_string() && value.get_string() == text; }

std::string DecodePart(std::string part) {
  std::replace(part.begin(), part.end(), '-', '+');
  std::replace(part.begin(), part.end(), '_', '/');
  // Tokens leave out the padding that EVP_DecodeBlock needs, and that function counts it as bytes:
  // 6 characters get 2 signs, decode to 6 bytes, and 4 remain. For bad input it returns -1, which
  // gives an empty text.
  const size_t padding = (4 - part.size() % 4) % 4;
  part.append(padding, '=');
  std::string text(part.size(), '\0');
  int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                             reinterpret_cast<const unsigned char*>(part.data()), static_cast<int>(part.size()));
  text.resize(size < static_cast<int>(padding) ? 0 : size - padding);
  return text;
}

}

bool TokenHolds(std::string_view token, std::string_view project, std::string_view server) {
  size_t first = token.find('.'), second = token.find('.', first + 1);
  if (first == token.npos || second == token.npos) return false;
  json::value claims;
  try {
    claims = M::ReadJson(DecodePart(std::string(token.substr(first + 1, second - first - 1))), 32);
  } catch (const std::exception&) { return false; }
  auto* object = claims.if_object();
  auto* audience = object ? object->if_contains("aud") : nullptr;
  auto* ends = object ? object->if_contains("exp") : nullptr;
  if (!audience || !Is(*audience, project) || !ends || !ends->is_number()) return false;
  using namespace std::chrono;  // the service dates its tokens by the device's clock
  if (ends->to_number<int64_t>() <= duration_cast<seconds>(system_clock::now().time_since_epoch()).count())
    return false;
  // A token without this claim holds for any server, one with it only for the server it names.
  auto* claimed = object->if_contains("SERVER");
  return !claimed || Is(*claimed, server);
}

bool IsKey(std::string_view id) {
  return !id.empty() && id.size() <= 128 &&
         std::all_of(id.begin(), id.end(), [](unsigned char c) { return std::isalnum(c) || c == '-' || c == '_'; });
}

bool Opens(std::string_view said, std::string_view key) {
  // Without the first test an empty word would open an unset key. CRYPTO_memcmp needs equal
  // lengths.
  return !key.empty() && key.size() == said.size() && CRYPTO_memcmp(key.data(), said.data(), key.size()) == 0;
}

// 16 bytes give 32 characters, high half first: 0xa7 becomes "a7". The result passes IsKey.
std::string RandomKey() {
  unsigned char bytes[16];
  RAND_bytes(bytes, sizeof bytes);
  std::string key;
  for (unsigned char byte : bytes) {
    key += "0123456789abcdef"[byte >> 4];
    key += "0123456789abcdef"[byte & 15];
  }
  return key;
}

}
