// What comes with the game: templates, tables, texts.
#pragma once
#include "engine/app/object.h"

namespace M {

struct Picture;

// Below resources/, without extension, letter case ignored; none when missing. A path with ".." and the like finds
// nothing: parts of paths come from the server.
struct Resources {
  static Ref<Object> Template(std::string_view path);  // the same path, the same object
  static std::optional<std::string> Find(std::string_view folder, std::string_view name);  // a template's path
  template <class T> static Ptr<T> Load(std::string_view path);  // JSON through T's FIELDS; or a Picture
  static std::optional<std::string> Text(std::string_view path);
  static List<std::string> Names(std::string_view folder);
  static List<std::string> Files(std::string_view extension);  // of every folder, without the extension
  static void Unload(std::string_view path);                   // "": everything
  static void Overlay(std::string folder);                     // searched first: tests bring their own

 private:
  static Ptr<Counted> Read(std::string_view path, const Type&, Ptr<Counted> (*make)(void** made));
};
template <> Ptr<Picture> Resources::Load<Picture>(std::string_view path);  // picture/

template <class T> Ptr<T> Resources::Load(std::string_view path) {
  return Read(path, TypeOf<T>(),
              [](void** made) -> Ptr<Counted> {
                auto value = Make<T>();
                *made = value.Get();
                return value;
              })
      .template As<T>();
}

}
