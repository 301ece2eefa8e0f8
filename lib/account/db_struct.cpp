/*
 * Reads, writes and watches one place of the cloud database for DBStruct, which adds the types.
 * Reads and watches go through Target(), writes to the plain reference. Event listeners share one
 * watch per kind of change; a bound model has a watch of its own, steered by its sync type and its
 * subscribers, or one binding per marked field. Dispose ends them all and lets the model go.
 */
#include "lib/account/db_struct.h"

#include "lib/account/db_field.h"
#include "lib/account/firebase_control.h"

namespace M {

namespace {

Branch RootOf(std::optional<Branch> database) {
  if (!database) database = FirebaseControl::database;
  if (!database) throw Error("no database is open");
  return *database;
}

}

DBPlace::DBPlace(const std::string& path, std::optional<Branch> database, std::string tag)
    : dbPathName(path),
      reference(path.empty() ? RootOf(database) : RootOf(database).Child(path)),
      tag(std::move(tag)) {}

bool DBPlace::IsRegisted() const {
  return std::any_of(std::begin(watches), std::end(watches), [](auto& watch) { return bool(watch); });
}
void DBPlace::Order(Branch step) {
  // An open watch keeps the query it was opened with, so order first and listen afterwards. The
  // model's own watch does not count here.
  if (!IsRegisted()) query = std::move(step);
}

// ---------------------------------------------------------------- reading and writing

Task<> DBPlace::Load(Callback<const Snapshot&> callback, Failed failed) {
  try {
    // Held until the callback has returned. An exception releases it before the catch block runs,
    // so `failed` may start the next read.
    const Reading reading(isReading);
    callback(co_await Target().Get());
  } catch (const std::exception& error) {
    Log(Level::Warning, "[DBStruct] " + dbPathName + " : " + error.what());
    failed(error.what());
  }
}
void DBPlace::GetSnapshotAsync(Callback<const Snapshot&> callback, Failed failed) {
  if (callback && !isReading) Load(std::move(callback), std::move(failed));
}
void DBPlace::GetChildrenSnapshotAsync(Callback<const List<Snapshot>&> callback, Failed failed) {
  if (callback) GetSnapshotAsync([callback](const Snapshot& from) { callback(from.children); }, std::move(failed));
}

namespace {

Task<> CallAfter(Task<> removal, Callback<> callback) {
  // If the removal throws, the callback is not called.
  co_await removal;
  callback();
}

}

void DBPlace::RemoveValueAsync(Callback<> callback) { CallAfter(reference.Remove(), std::move(callback)); }
Task<> DBPlace::Write(const std::string& subPath, std::string json) const {
  return (subPath.empty() ? reference : reference.Child(subPath)).Set(std::move(json));
}
Task<> DBPlace::Push(const std::string& subPath, std::string json) const {
  return (subPath.empty() ? reference : reference.Child(subPath)).Push().Set(std::move(json));
}

// ---------------------------------------------------------------- listening

void DBPlace::Listen(Change change, Callback<const Snapshot&> callback) {
  Ptr<Watch>& watch = watches[static_cast<int>(change)];
  // Only the first callback of a kind opens a watch; DBStruct spreads the events over its further
  // handlers itself.
  if (!watch) watch = Target().On(change, std::move(callback));
}
void DBPlace::StopListening(Change change) {
  if (auto watch = std::exchange(watches[static_cast<int>(change)], nullptr)) watch->End();
}

void DBPlace::Bind(Ptr<RefreshableData<>> data, const List<RTDBField>* marked, RTDB_SYNC_TYPE type) {
  if (model) return;
  model = std::move(data);
  fields = marked;
  SetRTDBSyncType(type);
}

void DBPlace::SetRTDBSyncType(RTDB_SYNC_TYPE type) {
  if (!model) return;
  syncType = type;
  if (type == RTDB_SYNC_TYPE::RTDB_FIELD) SetRTDBField();
  // The 1 stands in for a subscriber, so the watch opens whether the model has any or not.
  if (type == RTDB_SYNC_TYPE::ALWAYS) OnSubscribeEventHandler(1);
  if (type != RTDB_SYNC_TYPE::SUBSCRIBE_ONLY) return;
  model->OnSubscribeEvent.Add(Weak(this, &DBPlace::OnSubscribeEventHandler));
  // Those who subscribed before the binding raise no event any more, so their number is asked for
  // once.
  OnSubscribeEventHandler(model->GetTotalSubscribeCount());
}

void DBPlace::OnSubscribeEventHandler(int count) {
  // Only the steps between none and some act: 0 to 1 opens the watch, 1 to 2 does nothing, 1 to 0
  // ends it.
  if (count > 0 && !modelWatch)
    modelWatch = Target().On(Change::Value, Weak(this, &DBPlace::RefreshableDataValueChangeHandler));
  else if (count <= 0 && modelWatch)
    std::exchange(modelWatch, nullptr)->End();
}
void DBPlace::RefreshableDataValueChangeHandler(const Snapshot& from) {
  if (const auto held = model) held->SetText(from.json);  // a listener may dispose us
}

void DBPlace::SetRTDBField() {
  if (!fields) return;
  for (const RTDBField& field : *fields) {
    const bool isTagged = std::find(field.tags.begin(), field.tags.end(), tag) != field.tags.end();
    // Without a tag every marked field is bound; a place with the tag "other" binds just the
    // fields that list it.
    if (tag.empty() || isTagged) fieldBindings.push_back(Make<RefreshableDataField>(field, reference, model));
  }
}

void DBPlace::Dispose() {
  // The destructor calls this as well, so a second call must do nothing.
  if (std::exchange(disposed, true)) return;
  for (int change = 0; change < 5; ++change) StopListening(static_cast<Change>(change));
  fieldBindings.clear();
  if (auto watch = std::exchange(modelWatch, nullptr)) watch->End();
  // Has to come before the model is let go, as its event still holds our handler.
  if (model) model->OnSubscribeEvent.Remove(Weak(this, &DBPlace::OnSubscribeEventHandler));
  model = nullptr;
}

}
