// Objects to and from JSON files, resources and text, and deep copies through JSON.
#pragma once
#include "engine/app/files.h"
#include "engine/app/resources.h"
#include "engine/base/type.h"

namespace M {

// Loading goes through Parse, which swallows exceptions; those from Save and CloneJson reach the
// caller.
struct MJSONTool {
  template <class T> static T Load(Folder folder, std::string_view path) {  // any fault gives the empty value
    return Parse<T>([&] { return Files::Read(folder, path); });
  }
  template <class T> static T LoadFromResources(std::string_view path) {
    return Parse<T>([&] { return Resources::Text(path); });
  }
  template <class T> static void Save(Folder folder, std::string_view path, const T& value) {
    Files::Write(folder, path, ToText(value));
  }
  template <class T> static std::string ToJsonString(const T& source) { return ToText(source); }
  // The copy holds just what the JSON text carries; a member left out of it keeps its default.
  template <class T> static T CloneJson(const T& source) {
    T copy{};
    FromText(copy, ToText(source));
    return copy;
  }

 private:
  template <class T, class F> static T Parse(F read) {
    T value{};
    try {
      if (std::optional<std::string> text = read()) {
        FromText(value, *text);
        return value;
      }
    } catch (const std::exception&) {}
    // A fresh value instead of the one above, since FromText may have filled part of that before
    // it threw.
    return T{};
  }
};

}
