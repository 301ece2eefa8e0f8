// The models that the server changes by name.
#pragma once
#include "lib/core/refreshable_data.h"

namespace M {

class ModelControl {
 public:
  using Json = boost::json::value;
  using JsonDictionary = RefreshableData<>::JsonDictionary;

  static void Regist(const std::string& modelKey, Ptr<RefreshableData<>> model);  // replaces the one before
  static void Unregist(const std::string& modelKey);
  static void Unregist(const std::string& modelKey, const RefreshableData<>* model);  // only while it is this one
  template <class T> static Ptr<T> GetModel(const std::string& modelKey) {            // empty: no such name
    auto model = Find(modelKey);
    auto typed = model.As<T>();
    if (model && !typed) throw Error(modelKey + " is no " + std::string(TypeName<T>()));
    return typed;
  }

  // Called by the server. Unknown names of models, fields and list keys change nothing.
  static void UpdateModel(const std::string& model, const Json& token);
  static void UpdateField(const std::string& model, const std::string& field, const Json& token);
  static void UpdateDictionary(const std::string& model, const std::string& field, const JsonDictionary& dataDic);
  static void UpdateList(const std::string& model, const std::string& field, const std::string& fieldKey,
                         const JsonDictionary& dataDic);
  static void UpdateListAt(const std::string& model, const std::string& field, int index, const Json& data);
  METHODS(ModelControl, UpdateModel, UpdateField, UpdateDictionary, UpdateList, UpdateListAt)

 private:
  static Ptr<RefreshableData<>> Find(const std::string& modelKey);
  static Dict<std::string, Ptr<RefreshableData<>>> _modelDic;  // outlives a restart
};

}
