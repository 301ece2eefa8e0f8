/*
 * Turns the source location captured at a call into log lines, so callers pass only their message.
 * CallerOf cuts the function's signature into class and method. Write puts the short class name
 * before the message and logs it at the given level, while Assert logs only when its condition
 * fails, with the full class name, file and line.
 */
#include "lib/app/debug.h"

namespace M {

namespace {

struct Caller {
  std::string fullClass, shortClass, method;
};

Caller CallerOf(const std::source_location& where) {  // "void M::Shop::Buy(int)" → M::Shop, Shop, Buy
  std::string name = where.function_name();
  constexpr std::string_view unnamed = "(anonymous namespace)::";
  // Has to come before the cut at the first '(': this marker starts with one, so "void
  // M::(anonymous namespace)::Write(...)" would lose its method name.
  for (size_t at; (at = name.find(unnamed)) != name.npos;) name.erase(at, unnamed.size());
  name = name.substr(0, name.find('('));
  // Without a space rfind gives npos, and npos + 1 is 0, so the whole name stays.
  name = name.substr(name.rfind(' ') + 1);
  size_t colon = name.rfind("::");
  if (colon == name.npos) return {"", "", name};
  const std::string owner = name.substr(0, colon);
  size_t outer = owner.rfind("::");
  return {owner, outer == owner.npos ? owner : owner.substr(outer + 2), name.substr(colon + 2)};
}

void Write(Level level, std::string_view message, const std::source_location& where) {
  Caller caller = CallerOf(where);
  std::string line = "[";
  line.append(caller.shortClass).append("] ").append(caller.method).append("() - ").append(message);
  Log(level, line);
}

}

void MDebug::Log(std::string_view message, Where where) { Write(Level::Info, message, where); }
void MDebug::LogWarning(std::string_view message, Where where) { Write(Level::Warning, message, where); }
void MDebug::LogError(std::string_view message, Where where) { Write(Level::Error, message, where); }

bool MAssert::Assert(const std::function<bool()>& assertion, std::string_view assertString,
                     std::source_location where) {
  if (assertion()) return true;
  Caller caller = CallerOf(where);
  std::string line = "[";
  line.append(caller.fullClass).append("] ").append(caller.method).append("() : ").append(assertString);
  line.append("\nFile -> ").append(where.file_name()).append(" (").append(std::to_string(where.line())).append(")");
  Log(Level::Warning, line);
  return false;
}

}
