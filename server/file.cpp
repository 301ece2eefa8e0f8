/*
 * Reads whole files, and JSON objects out of them, and throws an M::Error that names the path when
 * either fails.
 */
#include "server/file.h"

#include <fmt/format.h>

#include <boost/json/stream_parser.hpp>
#include <cstring>
#include <fstream>

#include "engine/base/value.h"

namespace server {

std::string ReadFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw M::Error(fmt::format("{} can't be read: {}", path, std::strerror(errno)));
  return {std::istreambuf_iterator<char>(file), {}};
}

json::object ReadObject(const std::string& path) {
  const std::string text = ReadFile(path);
  json::stream_parser parser;
  boost::system::error_code fault;
  // write_some stops behind the first complete value, so letters left over are a fault of their
  // own; finish then finds a text that ends too early.
  const size_t read = parser.write_some(text, fault);
  if (!fault && read < text.size()) fault = json::error::extra_data;
  if (!fault) parser.finish(fault);
  if (!fault) {
    json::value whole = parser.release();
    if (whole.is_object()) return std::move(whole.get_object());
    fault = json::error::not_object;
  }
  const std::string_view before = std::string_view(text).substr(0, read);
  throw M::Error(fmt::format("{} can't be read: {} in line {} at letter {}", path, fault.message(),
                             std::ranges::count(before, '\n') + 1, read - (before.rfind('\n') + 1) + 1));
}

}
