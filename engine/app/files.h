// What stays on the device: files, and secrets for their owner alone.
#pragma once
#include <optional>

#include "engine/base/call.h"

namespace M {

enum class Folder { Kept, Cache, Data };
struct Files {
  static std::optional<std::string> Read(Folder, std::string_view path);  // none: not there; Error: unreadable
  static void Write(Folder, std::string_view path, std::string_view bytes), Remove(Folder, std::string_view path);
};
struct DurableWriter {  // of what the player must not lose: a write that fails is tried again until it's done
  static void Write(const std::string& name, std::function<void()> write);  // in place of what waits under this name
  static Event<> onFailed;  // once, until everything could be written again
};
struct Secrets {
  static std::optional<std::string> Get(std::string_view name);
  static void Set(std::string_view name, std::string_view value), Remove(std::string_view name);
};

}
