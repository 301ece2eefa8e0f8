// Log lines that name the calling class and method, assertions, and the framework's exception with its code.
#pragma once
#include <source_location>

#include "engine/base/type.h"

namespace M {

// The location is a default argument because current() is then evaluated where the method is
// called; in the body it would name MDebug itself. A wrapper has to take a location and pass it
// on, or the lines name the wrapper.
struct MDebug {
  using Where = std::source_location;
  static void Log(std::string_view message, Where = Where::current());
  static void LogWarning(std::string_view message, Where = Where::current());
  static void LogError(std::string_view message, Where = Where::current());
};

struct MAssert {  // false and a warning when the condition does not hold; never an error
  static bool Assert(const std::function<bool()>& assertion, std::string_view assertString,
                     std::source_location = std::source_location::current());
  // Tests obj by its conversion to bool, so a number 0 counts as null too. It passes its own
  // location on, since Assert's default would name this method.
  template <class T> static bool AssertNotNull(const T& obj, std::string_view assertString = "Object is null",
                                               std::source_location where = std::source_location::current()) {
    return Assert([&] { return bool(obj); }, assertString, where);
  }
};

struct MException : Error {
  // Numbered from 0 by position, so a code inserted in the middle shifts the numbers of those
  // behind it.
  enum CODE : int {
    NOT_ENUGH_PROPERTY,
    NOT_ENUGH_VALUE,
    NOT_ENUGH_LEVEL,
    NOT_FOUND_DATA,
    ILLIGAL_ARGUMENTS,
    NOT_SUPPORTED_STATE,
    OUT_OF_TIME,
    OUT_OF_COUNT,
    ALREADY_PROCESSED,
    SLOT_ALREADY_OPENED,
    PREV_SLOT_MUST_BE_OPENED_FIRST,
    SLOT_FULL,
    ALREADY_EQUIPED
  } code;
  NAMES(CODE, NOT_ENUGH_PROPERTY, NOT_ENUGH_VALUE, NOT_ENUGH_LEVEL, NOT_FOUND_DATA, ILLIGAL_ARGUMENTS,
        NOT_SUPPORTED_STATE, OUT_OF_TIME, OUT_OF_COUNT, ALREADY_PROCESSED, SLOT_ALREADY_OPENED,
        PREV_SLOT_MUST_BE_OPENED_FIRST, SLOT_FULL, ALREADY_EQUIPED)
  explicit MException(CODE code) : Error(std::string(NameOf(code))), code(code) {}
};

}
