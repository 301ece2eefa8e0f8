// Property stores: flat tables of named values, shipped with the client or kept on the device.
#pragma once
#include <optional>

#include "engine/base/type.h"

namespace boost::json {
class object;
}

namespace M {

class MProperty {
 public:
  enum TYPE { RESOURCES = 1, PERSISTANT, EDITOR, TEMP };
  static MProperty& Get(std::string_view category, TYPE);  // the same store for the whole process

  const std::string& Category() const { return category; }
  TYPE Type() const { return type; }
  List<std::string> GetKeys() const;
  bool Has(std::string_view key) const;

  // Without a default a missing key reads as nothing, 0, false; with one, the default is stored and written.
  std::optional<std::string> GetString(std::string_view key) const;
  std::string GetString(std::string_view key, std::string_view defaultStr);
  int GetInt(std::string_view key) const, GetInt(std::string_view key, int defaultValue);
  int64_t GetLong(std::string_view key) const, GetLong(std::string_view key, int defaultValue);
  bool GetBool(std::string_view key) const, GetBool(std::string_view key, bool defaultValue);
  float GetFloat(std::string_view key) const, GetFloat(std::string_view key, float defaultValue);
  Vec3 GetVector3(std::string_view key) const;
  Color GetColor(std::string_view key) const;  // white when missing
  AnyJson GetObject(std::string_view key) const { return {GetJson(key).value_or("")}; }
  template <class T> std::optional<Dict<std::string, T>> GetDictionary(std::string_view key) const {
    auto json = GetJson(key);
    if (!json) return {};
    Dict<std::string, T> values;
    FromText(values, *json);
    return values;
  }

  void SetProperty(std::string_view key, std::nullptr_t, bool flush = true);  // removes it
  void SetProperty(std::string_view key, std::string_view value, bool flush = true);
  void SetProperty(std::string_view key, const char* value, bool flush = true) {
    SetProperty(key, std::string_view(value), flush);
  }
  void SetProperty(std::string_view key, bool value, bool flush = true);
  void SetProperty(std::string_view key, int value, bool flush = true);
  void SetProperty(std::string_view key, int64_t value, bool flush = true);
  void SetProperty(std::string_view key, float value, bool flush = true);
  void Remove(std::string_view key, bool flush = true);
  void Flush();

  static void Forget();  // for tests: the next Get reads the files again

 private:
  MProperty(std::string_view category, TYPE);
  void Load();
  std::optional<std::string> GetJson(std::string_view key) const;
  std::string Path() const;
  void Put(std::string_view key, const boost::json::value&, bool flush);
  const boost::json::value* Find(std::string_view key) const;

  std::string category;
  TYPE type;
  bool isUnreadable = false;  // its file is there, but could not be read: it stays as it is
  std::shared_ptr<boost::json::object> values;
};

}
