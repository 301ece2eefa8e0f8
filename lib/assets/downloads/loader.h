// Single files by address, with copies kept on the device.
#pragma once
#include "engine/base/task.h"

namespace M {

struct Picture;

enum MLoaderTargetType {
  TARGET_NONE = 0,
  TARGET_RAM = 1,
  TARGET_CACHE = 2,
  TARGET_PERSISTANT = 4,
  TARGET_URL = 8
};  // flags
enum class MLoaderSaveType { NONE = 0, RAM = 1, CACHE = 2, PERSISTANT = 4 };
enum class MLoaderOption { NONE, FORCE_REFRESH };
ENUM(MLoaderState, NONE, DOWNLOADING, LOADED, UNLOADED, NOT_FOUND_FILE, ERROR)

struct MLoaderItemInfo {  // what the address says
  std::string fullPath, path;
  bool isFlushAssetTree = true;  // off for whoever keeps many at once and writes the list himself
  bool isExpiration = false;
  int version = 1, expiration = -1;
  float size = 0;
  explicit MLoaderItemInfo(std::string_view uri);
  std::string_view PathWithoutFileSeperator() const { return std::string_view(path).substr(1); }
  bool IsSafe() const;  // addresses come from the server: settings and the list of copies are not theirs to write
};

class MLoaderItem : public Counted {
 public:
  MLoaderItem(std::string_view uri, int target, MLoaderSaveType save, MLoaderOption option = MLoaderOption::NONE)
      : info(uri), targetType(target), saveType(save), loaderOption(option) {}
  MLoaderItemInfo info;

  void Load(Callback<MLoaderItem&> handler = {});           // called once it is there, at once when it is already
  void LoadTexture(Callback<const Ptr<Picture>&> handler);  // the same for a picture
  Task<> LoadStart();                                       // tells no outcome: read State
  void Dispose();                                           // forgets the bytes; aborts

  MLoaderState State() const { return state; }
  MLoaderSaveType SaveType() const { return saveType; }
  bool IsDone() const { return state != MLoaderState::DOWNLOADING; }
  bool IsLoaded() const { return state == MLoaderState::LOADED; }
  bool IsSaved() const;
  const std::string& Bytes() const { return bytes; }

 private:
  Task<> Run(Cancel);
  bool TakeKeptCopy(), TakeCachedCopy();
  void Save();
  int targetType;
  MLoaderSaveType saveType;
  MLoaderOption loaderOption;
  MLoaderState state = MLoaderState::NONE;
  std::string bytes;
  Ptr<Picture> texture;  // made of the bytes when it is first asked for
  Listeners<MLoaderItem&> completeHandler;
  Cancel stop;
  Task<> running;
};

struct MLoader {
  static Ptr<MLoaderItem> GetLoader(std::string_view uri, int target, MLoaderSaveType save);  // one a path
  static void Forget(std::string_view uri);    // the next GetLoader makes a new one
  static bool IsExsist(std::string_view uri);  // kept on the device, at whatever version
  static std::string ConvertCommand(std::string_view uri), GetPlatformName();
};

}
