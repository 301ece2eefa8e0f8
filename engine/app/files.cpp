/*
 * Stores the game's files, repeats writes that failed, and keeps secrets in a JSON file. Files
 * checks a relative path, places it under the data or cache home, and reads or writes it through
 * ReadWhole and WriteWhole, which Secrets uses too. WriteWhole writes a draft and renames it;
 * ClearDrafts removes drafts whose process has ended. DurableWriter runs a write at once and, if
 * it fails, leaves it in Unkept, where the TryAgain task repeats it until it succeeds.
 */
#include "engine/app/files.h"

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <boost/json.hpp>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include "engine/app/app.h"
#include "engine/app/frame.h"

namespace M {

namespace fs = std::filesystem;

namespace {

// One setting moves all folders together, so that a test or a second player has files of their own.
fs::path Home(const char* variable, const char* otherwise) {
  // This folder is used as it stands, without a "honeytide" below it. The XDG variables count only
  // as absolute paths; otherwise the folder under HOME is taken.
  if (auto folder = App::Setting("HONEYTIDE_FILES"); folder && !folder->empty()) return *folder;
  if (auto folder = App::Setting(variable); folder && folder->starts_with('/')) return fs::path(*folder) / "honeytide";
  return fs::path(App::Setting("HOME").value_or(".")) / otherwise / "honeytide";
}
fs::path DataHome() { return Home("XDG_DATA_HOME", ".local/share"); }
fs::path CacheHome() { return Home("XDG_CACHE_HOME", ".cache"); }

bool StaysInside(std::string_view path) {
  // The length 3 is needed, since the zero in the middle would otherwise end the set before the
  // colon.
  if (path.empty() || path.starts_with('/') || path.find_first_of(std::string_view("\\\0:", 3)) != path.npos)
    return false;
  // Whole steps are compared, so "a/../b" is refused and "a..b" is allowed.
  for (const auto& step : fs::path(path))
    if (step == "..") return false;
  return true;
}

fs::path Whole(Folder folder, std::string_view path) {
  switch (folder) {
    case Folder::Kept:
      return DataHome() / "kept" / path;
    case Folder::Cache:
      return CacheHome() / "cache" / path;
    case Folder::Data:
      return DataHome() / "data" / path;
  }
  return {};
}

[[noreturn]] void ThrowFault(const char* doing, const fs::path& path) {
  // Reads errno, so call it right after the failed call, before another can change it.
  throw Error(std::string(doing) + " " + path.filename().string() + ": " + std::strerror(errno));
}

struct Handle {
  int file;
  ~Handle() { ::close(file); }
};

// A missing file gives an empty optional and an empty file an empty string; other faults throw, so
// they aren't mistaken for a file that was never written.
std::optional<std::string> ReadWhole(const fs::path& path) {
  const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0 && (errno == ENOENT || errno == ENOTDIR)) return {};
  if (file < 0) ThrowFault("can't open", path);
  Handle handle{file};
  std::string bytes;
  for (char part[65536];;) {
    const ssize_t count = ::read(file, part, sizeof part);
    if (count < 0) ThrowFault("can't read", path);
    if (count == 0) return bytes;
    bytes.append(part, count);
  }
}

constexpr std::string_view draftEnd = ".new";  // behind the file's name and the writer's number

bool IsLeftBehind(const fs::path& path) {  // its writer was killed
  const std::string name = path.filename().string();
  if (!name.ends_with(draftEnd)) return false;
  // "save.json.4711.new" loses ".new" as stem, and the extension of the rest is ".4711".
  const std::string writer = fs::path(name).stem().extension().string();  // ".4711"
  const int process = writer.empty() ? 0 : std::atoi(writer.c_str() + 1);
  // Signal 0 sends nothing and only asks whether the process exists; ESRCH says that it does not.
  // A draft of a running process stays.
  return process > 0 && ::kill(process, 0) != 0 && errno == ESRCH;
}

// The new file takes the old one's place only when it is whole, and on the disk: the battery may be empty next.
void WriteWhole(const fs::path& path, std::string_view bytes, mode_t mode) {
  // A failure here is not lost: the open below then fails and reports it.
  std::error_code ignored;
  fs::create_directories(path.parent_path(), ignored);
  // Lies beside its target, since a rename replaces a file in one step only within one file
  // system. The process number keeps two running programs from sharing a draft.
  const std::string draft = path.string() + "." + std::to_string(::getpid()) + std::string(draftEnd);
  const int file = ::open(draft.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
  if (file < 0) ThrowFault("can't write", path);
  bool done = true;
  {
    Handle handle{file};
    while (done && !bytes.empty()) {
      // May take only a part of the bytes, so what was written is cut off and the loop goes on.
      const ssize_t count = ::write(file, bytes.data(), bytes.size());
      if (count < 0)
        done = false;
      else
        bytes.remove_prefix(count);
    }
    done = done && ::fsync(file) == 0;
  }
  if (done && ::rename(draft.c_str(), path.c_str()) == 0) return;
  // The unlink may change errno, and the message must name the first fault.
  const int fault = errno;
  ::unlink(draft.c_str());
  errno = fault;
  ThrowFault("can't write", path);
}

}

std::optional<std::string> Files::Read(Folder folder, std::string_view path) {
  if (!StaysInside(path)) return {};
  return ReadWhole(Whole(folder, path));
}
void Files::Write(Folder folder, std::string_view path, std::string_view bytes) {
  if (!StaysInside(path)) throw Error("no path for a file: " + std::string(path));
  WriteWhole(Whole(folder, path), bytes, 0644);
}
void Files::Remove(Folder folder, std::string_view path) {
  if (StaysInside(path)) ::unlink(Whole(folder, path).c_str());
}

void ClearDrafts() {
  for (const fs::path& home : {DataHome(), CacheHome()})
    Quietly("Files", [&] {
      if (!fs::exists(home)) return;
      // Collected first, so the folder isn't changed while it is being walked.
      List<fs::path> left;
      for (auto& file : fs::recursive_directory_iterator(home, fs::directory_options::skip_permission_denied))
        if (IsLeftBehind(file.path())) left.push_back(file.path());
      for (auto& path : left) ::unlink(path.c_str());
    });
}

// ---------------------------------------------------------------- what must not be lost

constinit Event<> DurableWriter::onFailed;

namespace {

// Holds the newest failed write for each name. isTold limits onFailed to one call for a run of
// tries.
struct Unkept {
  Dict<std::string, std::function<void()>> writes;
  bool isTold = false;
  Task<> tries;
};
Unkept& TheUnkept() {
  static Unkept& unkept = *new Unkept;
  return unkept;
}

Task<> TryAgain() {
  constexpr float pause = 5;  // seconds
  // Its destructor runs when the task ends and also when it is destroyed halfway, so the next run
  // starts with nothing pending and may tell again.
  struct Forgotten {          // with the program
    ~Forgotten() {
      TheUnkept().writes.clear();
      TheUnkept().isTold = false;
    }
  } atLast;
  while (!TheUnkept().writes.empty()) {
    // If nobody listens yet, isTold stays false and the next round asks again.
    if (!TheUnkept().isTold && !DurableWriter::onFailed.Empty()) {
      TheUnkept().isTold = true;
      DurableWriter::onFailed();
    }
    co_await Delay(pause, Pace::Real);
    for (auto& name : TheUnkept().writes.Keys()) {
      try {
        // Calls a copy, so the function outlives a change to its entry during the call. The entry
        // goes only after success, since a throw skips the Remove.
        const auto write = TheUnkept().writes[name];
        write();
        TheUnkept().writes.Remove(name);
      } catch (const std::exception&) {}  // the first failure is in the log
    }
  }
}

}

void DurableWriter::Write(const std::string& name, std::function<void()> write) {
  Unkept& unkept = TheUnkept();
  // An older write waiting under this name must go first, or a later try would put old content
  // over the new.
  unkept.writes.Remove(name);
  if (Quietly("DurableWriter", write)) return;
  unkept.writes[name] = std::move(write);
  // A running task picks up the new entry in its next round, so a second one is started only when
  // none is at work.
  if (unkept.tries.Done()) unkept.tries = TryAgain();
}

// ---------------------------------------------------------------- secrets: a file for its owner's eyes only

namespace {

fs::path SecretsPath() { return DataHome() / "secrets"; }

boost::json::object ReadSecrets() {
  boost::json::object all;
  const fs::path path = SecretsPath();
  const auto text = ReadWhole(path);
  const bool isSound = !text || Quietly("Secrets", [&] { all = boost::json::parse(*text).as_object(); });
  // Moved aside, so the next Set writes a fresh file and leaves the unreadable one as it was. The
  // caller goes on with an empty object, as if no file existed.
  if (!isSound) ::rename(path.c_str(), (path.string() + ".bad").c_str());  // a guest's island may hang on it
  return all;
}
void WriteSecrets(const boost::json::object& all) { WriteWhole(SecretsPath(), boost::json::serialize(all), 0600); }

}

std::optional<std::string> Secrets::Get(std::string_view name) {
  const auto all = ReadSecrets();
  const auto* value = all.if_contains(name);
  if (!value || !value->is_string()) return {};
  return std::string(value->get_string());
}
void Secrets::Set(std::string_view name, std::string_view value) {
  // The file is read anew and written back whole, so the other names keep their values.
  auto all = ReadSecrets();
  all[name] = value;
  WriteSecrets(all);
}
void Secrets::Remove(std::string_view name) {
  auto all = ReadSecrets();
  // A name that was not there costs no write.
  if (all.erase(name)) WriteSecrets(all);
}

}
