/*
 * Keeps models under their names and passes the server's changes on to them. Each Update method
 * looks the model up through Find and calls the matching setter on it; with an unknown name
 * nothing happens.
 */
#include "lib/core/model_control.h"

namespace M {

constinit Dict<std::string, Ptr<RefreshableData<>>> ModelControl::_modelDic;

void ModelControl::Regist(const std::string& modelKey, Ptr<RefreshableData<>> model) {
  // An empty key is ignored, so a model without a name is not kept here.
  if (!modelKey.empty()) _modelDic[modelKey] = std::move(model);
}
void ModelControl::Unregist(const std::string& modelKey) { _modelDic.Remove(modelKey); }
void ModelControl::Unregist(const std::string& modelKey, const RefreshableData<>* model) {
  // If A and then B were registered under one key, a late Unregist for A finds B and leaves it in
  // place.
  if (Find(modelKey).Get() == model) Unregist(modelKey);
}
// Returns a Ptr of its own, so the caller still holds the model if it is unregistered during the
// update.
Ptr<RefreshableData<>> ModelControl::Find(const std::string& modelKey) {
  auto* model = _modelDic.Find(modelKey);
  return model ? *model : nullptr;
}

void ModelControl::UpdateModel(const std::string& model, const Json& token) {
  if (auto found = Find(model)) found->SetData(token);
}
void ModelControl::UpdateField(const std::string& model, const std::string& field, const Json& token) {
  if (auto found = Find(model)) found->SetFieldData(field, token);
}
void ModelControl::UpdateDictionary(const std::string& model, const std::string& field, const JsonDictionary& dataDic) {
  if (auto found = Find(model)) found->SetDictionaryData(field, dataDic);
}
void ModelControl::UpdateList(const std::string& model, const std::string& field, const std::string& fieldKey,
                              const JsonDictionary& dataDic) {
  if (auto found = Find(model)) found->SetListData(field, fieldKey, dataDic);
}
void ModelControl::UpdateListAt(const std::string& model, const std::string& field, int index, const Json& data) {
  if (auto found = Find(model)) found->SetListDataAt(field, index, data);
}

}
