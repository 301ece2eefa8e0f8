// One answer of the server, over the socket or HTTP.
#pragma once
#include "engine/base/type.h"

namespace boost::json {
class object;
}

namespace M {

class JSONResponse : public Counted {
 public:
  enum ERROR_LEVEL : int { INFO, WARNING, TIME_OUT, ERROR, CRITICAL };
  NAMES(ERROR_LEVEL, INFO, WARNING, TIME_OUT, ERROR, CRITICAL)
  using Json = boost::json::value;
  static bool INVOKE_IGNORE;  // leave the method calls of answers out

  JSONResponse& SetData(std::shared_ptr<const Json> body);
  JSONResponse& SetData(std::string_view text);  // no JSON object: an empty response, no success
  JSONResponse& SetErrorData(std::string code, ERROR_LEVEL level);
  void Invoke(std::string_view session = {}) const;  // applies what came along: method calls, then records
  void Dispose() { body = nullptr; }

  bool IsSuccess() const { return isSuccess; }
  const std::string& Code() const { return code; }  // also the key of its message
  ERROR_LEVEL ErrorLevel() const { return level; }
  const Json& ResponseJson() const;
  const Json& Data() const { return Member("data"); }  // null when absent
  const Json& Extention() const { return Member("ext"); }
  template <class T> T DataAs() const {
    T value{};
    FromJson(value, Data());
    return value;
  }

 private:
  const Json& Member(std::string_view name) const;
  std::shared_ptr<const Json> body;
  bool isSuccess = false;
  std::string code;
  ERROR_LEVEL level = INFO;
};

}
