// Resources, files, secrets.
#pragma once
#include "engine/app/object.h"

namespace M {

struct Resources {  // below resources/, without extension, letter case ignored; none when missing
  static Ref<Object> Template(std::string_view path);            // the same path, the same object
  template <class T> static Ptr<T> Load(std::string_view path);  // JSON through T's FIELDS; or a Picture
  static std::optional<std::string> Text(std::string_view path);
  static List<std::string> Names(std::string_view folder);
  static void Unload(std::string_view path);
};
enum class Folder { Kept, Cache, Data };
struct Files {
  static std::optional<std::string> Read(Folder, std::string_view path);  // none: not there; Error: unreadable
  static void Write(Folder, std::string_view path, std::string_view bytes), Remove(Folder, std::string_view path);
};
struct Secrets {
  static std::optional<std::string> Get(std::string_view name);
  static void Set(std::string_view name, std::string_view value), Remove(std::string_view name);
};

}
