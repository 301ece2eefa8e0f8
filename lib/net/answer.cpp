#include "lib/net/answer.h"

#include <boost/json.hpp>

#include "lib/net/records/record_player.h"
#include "lib/net/surroundings.h"

namespace M {

namespace json = boost::json;

bool JSONResponse::INVOKE_IGNORE = false;

namespace {

const json::value& Nothing() {
  static const json::value& nothing = *new json::value;
  return nothing;
}

std::string TextOf(const json::value& value) {
  if (value.is_null()) return {};
  return value.is_string() ? std::string(value.get_string()) : json::serialize(value);
}

JSONResponse::ERROR_LEVEL LevelOf(const json::value& data) {
  const auto* level = data.is_object() ? data.get_object().if_contains("level") : nullptr;
  const std::string text = level ? TextOf(*level) : "";
  if (auto named = ValueNamed<JSONResponse::ERROR_LEVEL>(text)) return *named;
  if (text.size() == 1 && text[0] >= '0' && text[0] <= '4') return JSONResponse::ERROR_LEVEL(text[0] - '0');
  Log(Level::Warning, "[JSONResponse] a failure without a level");
  return JSONResponse::INFO;
}

}

JSONResponse& JSONResponse::SetData(std::shared_ptr<const Json> given) {
  body = std::move(given);
  code = TextOf(Member("code"));
  isSuccess = code.empty() || code == "OK" || code == "NONE";
  level = isSuccess ? INFO : LevelOf(Data());
  return *this;
}

JSONResponse& JSONResponse::SetData(std::string_view text) {
  try {
    auto parsed = ReadJson(text);
    if (parsed.is_object()) return SetData(std::make_shared<const Json>(std::move(parsed)));
  } catch (const std::exception&) {}
  body = nullptr;
  isSuccess = false;
  code.clear();
  level = INFO;
  return *this;
}

JSONResponse& JSONResponse::SetErrorData(std::string errorCode, ERROR_LEVEL errorLevel) {
  code = std::move(errorCode);
  level = errorLevel;
  isSuccess = false;
  return *this;
}

void JSONResponse::Invoke(std::string_view session) const {
  const auto held = body;  // what is called may dispose this answer
  const auto& calls = Member("invoke");
  const auto& records = Member("r");
  if (!INVOKE_IGNORE && calls.is_array())
    for (auto& call : calls.get_array()) TheSurroundings().invoke(call, session);
  if (records.is_array()) RecordControl::Play(std::shared_ptr<const Json>(held, &records));
}

const JSONResponse::Json& JSONResponse::ResponseJson() const { return body ? *body : Nothing(); }
const JSONResponse::Json& JSONResponse::Member(std::string_view name) const {
  const auto* object = ResponseJson().if_object();
  const auto* member = object ? object->if_contains(name) : nullptr;
  return member ? *member : Nothing();
}

}
