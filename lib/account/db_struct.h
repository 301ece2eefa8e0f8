// One place of the cloud database, read and written as a class of ours, and kept in step with a model:
//   info = Make<DBStruct<ServerInfoData>>("info/ASIA1", FirebaseControl::config);
//   info->SetRefreshableData(serverInfo, RTDB_SYNC_TYPE::SUBSCRIBE_ONLY);
// Whoever makes one disposes it when the data is no longer shown; its end does the same.
#pragma once
#include "engine/cloud/cloud.h"
#include "lib/account/db_marks.h"
#include "lib/core/refreshable_data.h"

namespace M {

// ALWAYS watches the whole place, SUBSCRIBE_ONLY does so while the model has subscribers, and
// RTDB_FIELD binds the marked fields one by one. NONE and NEVER start nothing.
ENUM(RTDB_SYNC_TYPE, NONE = 0, ALWAYS, SUBSCRIBE_ONLY, RTDB_FIELD, NEVER)

class DBPlace : public Counted {  // what does not depend on the class
 public:
  // Without a database given, the place lies in FirebaseControl::database, which has to be open by
  // then, or the constructor throws. An empty path means the root.
  DBPlace(const std::string& path, std::optional<Branch> database, std::string tag);
  ~DBPlace() override { Dispose(); }
  const std::string dbPathName;
  const Branch& Reference() const { return reference; }
  RTDB_SYNC_TYPE RTDBSyncType() const { return syncType; }
  void SetRTDBSyncType(RTDB_SYNC_TYPE);
  void Dispose();

  // One read at a time: others are ignored meanwhile, also from inside its callback.
  using Failed = Callback<const std::string&>;
  void GetSnapshotAsync(Callback<const Snapshot&>, Failed = {});
  void GetChildrenSnapshotAsync(Callback<const List<Snapshot>&>, Failed = {});
  void RemoveValueAsync(Callback<> callback);
  Task<> UpdateData(Dict<std::string, std::string> jsonByPath) const { return reference.Update(std::move(jsonByPath)); }
  // Push alone stores nothing: it only makes a key, under which SetData can write later.
  std::string GetUniqueKey() const { return reference.Push().Key(); }

 protected:
  void Order(Branch step);  // nothing once somebody listens
  bool IsRegisted() const;
  // For reading and listening. Writes use reference, as a query only selects from a place.
  const Branch& Target() const { return query ? *query : reference; }
  Task<> Write(const std::string& subPath, std::string json) const,
      Push(const std::string& subPath, std::string json) const;
  void Listen(Change, Callback<const Snapshot&>), StopListening(Change);
  void Bind(Ptr<RefreshableData<>>, const List<RTDBField>* fields, RTDB_SYNC_TYPE);
  void RefreshableDataValueChangeHandler(const Snapshot&);

  // Marks a read for as long as it lives and takes the mark back also when the read throws. It
  // can't be copied, as the first copy to end would clear the mark too early.
  struct Reading {
    bool& mark;
    explicit Reading(bool& mark) : mark(mark) { mark = true; }
    Reading(const Reading&) = delete;
    ~Reading() { mark = false; }
  };
  // Shared by the callback reads and the awaited GetValueAsync, so each holds off the other.
  bool isReading = false;
  Branch reference;
  std::optional<Branch> query;
  Ptr<RefreshableData<>> model;

 private:
  Task<> Load(Callback<const Snapshot&>, Failed);
  void OnSubscribeEventHandler(int count), SetRTDBField();
  std::string tag;
  Ptr<Watch> watches[5], modelWatch;  // by Change
  List<Ptr<Counted>> fieldBindings;
  // Points to the list that RTDB_FIELDS never frees; null if the class marks no fields.
  const List<RTDBField>* fields = nullptr;
  RTDB_SYNC_TYPE syncType = RTDB_SYNC_TYPE::NONE;
  bool disposed = false;
};

// Gives a DBPlace its type: values leave as JSON through ToText and come back through Decode. Set
// order and limits before adding a listener, since they are ignored afterwards.
template <class T> class DBStruct : public DBPlace {
 public:
  // Where nothing is, a model is an empty Ptr and anything else its default.
  using Value = std::conditional_t<std::derived_from<T, Counted>, Ptr<T>, T>;
  using Handler = Callback<const std::string&, const Value&>;  // the child's key and its value
  explicit DBStruct(const std::string& path, std::optional<Branch> database = {}, std::string tag = {})
      : DBPlace(path, std::move(database), std::move(tag)) {}

  // Each of these setters builds on the query so far and returns the same place, so they chain:
  // SetOrderByChild("score")->SetLimitToLast(10) leaves the ten highest scores.
  Ptr<DBStruct> SetOrderByChild(std::string_view path) {
    Order(Target().ByChild(path));
    return this;
  }
  Ptr<DBStruct> SetOrderByKey() {
    Order(Target().ByKey());
    return this;
  }
  Ptr<DBStruct> SetOrderByValue() {
    Order(Target().ByValue());
    return this;
  }
  Ptr<DBStruct> SetStartAt(Scalar value, std::string_view key = {}) {
    Order(Target().From(value, key));
    return this;
  }
  Ptr<DBStruct> SetEndAt(Scalar value, std::string_view key = {}) {
    Order(Target().To(value, key));
    return this;
  }
  Ptr<DBStruct> SetEqualTo(std::string_view value) {
    Order(Target().Only(value));
    return this;
  }
  Ptr<DBStruct> SetLimitToFirst(int count) {
    Order(Target().First(count));
    return this;
  }
  Ptr<DBStruct> SetLimitToLast(int count) {
    Order(Target().Last(count));
    return this;
  }

  void AddValueChangeListener(Handler handler, Callback<> nullHandler = {}) {
    // There is one for the whole place: each call replaces the earlier nullHandler, even with
    // none.
    valueNull = nullHandler;
    Add(Change::Value, handler);
  }
  void AddChildChangeListener(Handler handler) { Add(Change::Changed, handler); }
  // Also told of the children that are already there when the watch opens.
  void AddChildAddListener(Handler handler) { Add(Change::Added, handler); }
  void AddChildMoveListener(Handler handler) { Add(Change::Moved, handler); }
  void AddChildRemoveListener(Handler handler) { Add(Change::Removed, handler); }
  void RemoveValueChangeListener(const Handler& handler) { Remove(Change::Value, handler); }
  void RemoveChildChangeListener(const Handler& handler) { Remove(Change::Changed, handler); }
  void RemoveChildAddListener(const Handler& handler) { Remove(Change::Added, handler); }

  // The callback is called when the read has succeeded, `failed` when it has not.
  void GetValueAsync(Callback<const Value&> callback, Failed failed = {}) {  // sets the model, too
    // Take fills the model before the callback gets the value.
    if (callback) GetSnapshotAsync([this, callback](const Snapshot& from) { callback(Take(from)); }, std::move(failed));
  }
  void GetValueAsyncAsDictionary(Callback<const Dict<std::string, Value>&> callback, Failed failed = {}) {
    if (callback)
      GetChildrenSnapshotAsync(
          [callback](const List<Snapshot>& children) {
            Dict<std::string, Value> all;
            // Decoded one by one, so that a broken child is left out and the others still arrive.
            // Decode runs before all[child.key] makes an entry, so no empty one stays behind.
            for (const Snapshot& child : children) Quietly("DBStruct", [&] { all[child.key] = Decode(child); });
            callback(all);
          },
          std::move(failed));
  }
  void GetValueAsyncAsChildren(Callback<const List<Value>&> callback, Failed failed = {}) {
    if (callback)
      GetChildrenSnapshotAsync(
          [callback](const List<Snapshot>& children) {
            List<Value> all;
            // A child left out moves up those behind it, so an index says nothing about a key.
            for (const Snapshot& child : children) Quietly("DBStruct", [&] { all.push_back(Decode(child)); });
            callback(all);
          },
          std::move(failed));
  }
  // Each child at the index that is its key.
  void GetValueArrayAsyncAsChildren(Callback<const List<Value>&> callback, Failed failed = {}) {
    if (callback)
      GetSnapshotAsync(
          [callback](const Snapshot& from) {
            List<Value> all;
            // A place that is empty or holds a single value has no children and gives an empty
            // list.
            if (!from.children.empty()) FromText(all, from.json);
            callback(all);
          },
          std::move(failed));
  }
  Task<Value> GetValueAsync() {  // the default at once while another read is under way
    if (isReading) co_return Value{};
    // Lives in the coroutine, so other reads are turned away until this one is through. An error
    // goes to whoever awaits the task.
    const Reading reading(isReading);
    co_return Take(co_await Target().Get());
  }

  // Replaces all that the place holds. The text is made before the write starts, so newData need
  // not outlive the call.
  Task<> SetData(const T& newData) const { return Write("", ToText(newData)); }
  template <class V> Task<> SetData(const std::string& subPath, const V& newData) const {
    return Write(subPath, ToText(newData));
  }
  Task<> SetDataWithRefreshableData() const {  // what the model holds
    const T* data = dynamic_cast<const T*>(model.Get());
    // Without a model, or with one that is no T, nothing is written.
    return data ? SetData(*data) : Task<>();
  }
  Task<> PushData(const T& newData) const { return Push("", ToText(newData)); }
  template <class V> Task<> PushData(const std::string& subPath, const V& newData) const {
    return Push(subPath, ToText(newData));
  }

  void SetRefreshableData(Ptr<RefreshableData<>> data, RTDB_SYNC_TYPE type) {  // once
    const List<RTDBField>* marked = nullptr;
    // Decided at compile time: a class without RTDB_FIELDS leaves marked null, and RTDB_FIELD then
    // binds nothing.
    if constexpr (requires { T::DatabaseFields(); }) marked = &T::DatabaseFields();
    Bind(std::move(data), marked, type);
  }

 private:
  static Value Decode(const Snapshot& from) {
    Value value{};
    if (!from.json.empty()) FromText(value, from.json);
    return value;
  }
  Value Take(const Snapshot& from) {
    // An empty place leaves the model as it is, while the caller still gets the default.
    if (!from.json.empty()) RefreshableDataValueChangeHandler(from);
    return Decode(from);
  }
  void Add(Change change, Handler handler) {
    handlers[static_cast<int>(change)].Add(std::move(handler));
    // Opens a watch for the first handler of a kind only. A later one joins the list and hears
    // from the next event on, not of the value already told.
    Listen(change, [this, change](const Snapshot& from) {
      // An empty snapshot reaches nullHandler for Value alone; the other kinds drop it.
      if (!from.json.empty())
        handlers[static_cast<int>(change)](from.key, Decode(from));
      else if (change == Change::Value && valueNull)
        valueNull();
    });
  }
  void Remove(Change change, const Handler& handler) {  // stops all events of the kind until a handler is added again
    handlers[static_cast<int>(change)].Remove(handler);
    StopListening(change);
  }
  // Indexed by Change, as the watches of DBPlace are.
  Listeners<const std::string&, const Value&> handlers[5];
  Callback<> valueNull;
};

}
