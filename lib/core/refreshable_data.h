// Observable models: they hold what the server or the database owns, and tell their listeners what changed.
#pragma once
#include "engine/base/call.h"

namespace M {

ENUM(REFRESH_TYPE, ALL = 0, ADD, CHANGE, REMOVE)
ENUM(REFRESHABLE_DATA_STATE, NONE = 0, SETTED_DATA)

class EventObject {  // what an event carries: a value of its own, whose class the handler knows
 public:
  EventObject() = default;
  template <class T> static EventObject Of(T value) { return {TypeOf<T>(), std::make_shared<T>(std::move(value))}; }
  EventObject(const Type& type, std::shared_ptr<void> value) : type(&type), value(std::move(value)) {}
  static EventObject FromJson(const Type&, const boost::json::value&);
  static EventObject FromText(const Type&, std::string_view json);

  // nullptr without a value or when it is something else; what a Ptr holds counts as the value.
  template <class T> T* As() const { return static_cast<T*>(Find(&identity<T>)); }
  explicit operator bool() const { return Thing(); }
  const void* Raw() const { return value.get(); }  // of the type it was made with
  void* Thing() const;                             // behind all holders

 private:
  void* Find(const void* id) const;
  const Type* type = nullptr;
  std::shared_ptr<void> value;
};

struct RefreshEventData {  // says where to look; the model says what is there now
  REFRESH_TYPE type = REFRESH_TYPE::ALL;
  std::string field;  // empty: the whole model
  int index = 0;      // in a list
  std::string key;    // in a dictionary
  EventObject obj;    // the new value, or the removed one

  RefreshEventData(REFRESH_TYPE type = REFRESH_TYPE::ALL, std::string field = {}, std::string key = {},
                   EventObject obj = {})
      : type(type), field(std::move(field)), key(std::move(key)), obj(std::move(obj)) {}
  RefreshEventData(REFRESH_TYPE type, std::string field, int index, EventObject obj)
      : type(type), field(std::move(field)), index(index), obj(std::move(obj)) {}
  template <class T> T* As() const { return obj.As<T>(); }
};
using Events = List<RefreshEventData>;

template <class T = void> class RefreshableData;
RefreshableData<>* ModelIn(void* slot, const Type&);  // held by a field of that type; nullptr: something else, or none

template <> class RefreshableData<void> : public Counted {
 public:
  using JsonDictionary = Dict<std::string, boost::json::value>;
  using FirstListener = Callback<RefreshableData&, const Events&>;

  static constexpr const char *NULL_KEY = "@N", *SET = "@S";
  static const boost::json::value& NULL_OBJECT();  // deletes what it is given to
  static bool IsActive;

  REFRESHABLE_DATA_STATE refreshableDataState = REFRESHABLE_DATA_STATE::NONE;
  Listeners<RefreshableData&, const Events&> FirstRefreshData;
  Listeners<int> OnSubscribeEvent;  // hears how many listen, after every change

  virtual int GetTotalSubscribeCount() const = 0;
  virtual void Refresh() = 0;
  void Refresh(RefreshEventData);
  void CheckAndRefresh() { Refresh(); }
  bool NeedRefresh() const { return needRefresh; }
  void DeferRefresh();  // at the next flush, once however often it is asked for
  void DeferRefresh(RefreshEventData);
  uint32_t Refreshes() const { return refreshes; }  // so far
  bool IsSet() const { return refreshableDataState == REFRESHABLE_DATA_STATE::SETTED_DATA; }

  void SubscribeFirst(FirstListener), SubscribeFirstOnlyOne(FirstListener), UnsubscribeFirst(const FirstListener&);
  void UnsubscribeFirstAll();

  // Patches from JSON. Each refreshes once with all its events; a bad entry costs only itself and is thrown at the end.
  void SetData(const boost::json::value&);  // drops every error
  void SetText(std::string_view json);      // the same
  void SetFieldData(std::string_view fieldName, const boost::json::value&);
  void SetListData(std::string_view fieldName, std::string_view fieldKey, const JsonDictionary&);
  void SetListDataAt(std::string_view fieldName, int index, const boost::json::value&);
  void SetDictionaryData(std::string_view fieldName, const JsonDictionary&);

  virtual const Type& DataType() const = 0;  // of the value that SetData takes
  virtual void SetObject(void* data) = 0;    // SetData for a value of that type, nullptr: none

 protected:
  RefreshableData() = default;
  RefreshableData(const RefreshableData&) : Counted() {}  // listeners and marks belong to one model
  RefreshableData& operator=(const RefreshableData&) { return *this; }

  // Copies every field from `data` but those in `except`. Models inside keep their identity and set themselves.
  void TakeOver(void* data, std::initializer_list<std::string_view> except);
  Events TakePending();  // one that says "all" if there is none
  void ReportSubscribers();

 private:
  friend class Patch;
  virtual void* Self() = 0;  // as DataType knows it
  Events pending;
  uint32_t refreshes = 0;
  bool needRefresh = false;
};

// A model class derives from RefreshableData<itself>. T may also be a plain value such as int.
template <class T> class RefreshableData : public RefreshableData<> {
 public:
  static constexpr bool isModel = std::is_class_v<T>;
  using Data = std::conditional_t<isModel, T&, T>;
  using Given = std::conditional_t<isModel, Ptr<const T>, T>;  // empty: no value
  using Listener = Callback<Data, const Events&>;

  Listeners<Data, const Events&> RefreshData;

  virtual Data GetData();
  virtual void SetData(Given data);  // copies, never moves out of `data`: the change event carries it
  // The first value, or the present one at once.
  Data GetDataOrWait(Callback<Data> callback = {}) {
    if (!callback) return GetData();
    if (IsSet())
      callback(GetData());
    else
      firstSetData.Add(callback);
    return GetData();
  }

  void Subscribe(Listener listener) {
    RefreshData.Add(std::move(listener));
    ReportSubscribers();
  }
  void SubscribeOnlyOne(Listener listener) {
    if (!RefreshData.Has(listener)) Subscribe(std::move(listener));
  }
  void Unsubscribe(const Listener& listener) {
    RefreshData.Remove(listener);
    ReportSubscribers();
  }
  void UnsubscribeAll() {
    RefreshData.Clear();
    ReportSubscribers();
    OnSubscribeEvent.Clear();
  }
  int GetTotalSubscribeCount() const override {
    return static_cast<int>(FirstRefreshData.Count() + RefreshData.Count());
  }

  // Listeners may change, refresh or defer this very model: that refresh runs completely inside the call and delivers
  // only its own events. An error of a listener ends the refresh and reaches the caller.
  using RefreshableData<>::Refresh;
  void Refresh() override;

  const Type& DataType() const override { return TypeOf<T>(); }
  void SetObject(void* data) override;

 protected:
  RefreshableData() = default;
  RefreshableData(const RefreshableData& other) : RefreshableData<>(other) {}  // nobody listens to the copy
  RefreshableData& operator=(const RefreshableData&) { return *this; }
  void TakeOver(const T& data, std::initializer_list<std::string_view> except = {}) {
    RefreshableData<>::TakeOver(const_cast<T*>(&data), except);
  }

 private:
  void* Self() override {
    if constexpr (isModel)
      return static_cast<T*>(this);
    else
      return nullptr;  // a plain value has no fields
  }
  Listeners<Data> firstSetData;
};

// Outside the class: what MODEL spares others compiling must not be inline.
template <class T> typename RefreshableData<T>::Data RefreshableData<T>::GetData() {
  if constexpr (isModel)
    return static_cast<T&>(*this);
  else
    throw Error("a model without data");
}
template <class T> void RefreshableData<T>::SetData(Given data) {
  if constexpr (isModel) {
    if (!data) return void(refreshableDataState = REFRESHABLE_DATA_STATE::NONE);
    TakeOver(*data);
    Refresh();
  }
}
template <class T> void RefreshableData<T>::SetObject(void* data) {
  if constexpr (isModel)
    SetData(Ptr<const T>(static_cast<const T*>(data)));
  else
    SetData(data ? *static_cast<T*>(data) : T{});
}
template <class T> void RefreshableData<T>::Refresh() {
  const Ptr<RefreshableData> alive = this;
  refreshableDataState = REFRESHABLE_DATA_STATE::SETTED_DATA;
  Events events = TakePending();
  if (!IsActive) return;
  Data data = GetData();
  while (auto waiter = firstSetData.TakeFirst()) waiter(data);  // out first: one that fails must not silence the model
  FirstRefreshData.Call(*this, events);
  RefreshData.Call(data, events);
}

template <class T> Ptr<T> CloneOf(T& model) {  // a deep copy through JSON
  auto copy = Make<T>();
  FromText(*copy, ToText(model));
  return copy;
}

template <class T> class RefreshableRecordData : public RefreshableData<T> {  // knows its value before the last refresh
 public:
  Ptr<T> prevData, currentData;  // none before the second and the first refresh
  RefreshableRecordData() { this->SubscribeFirst(Weak(this, &RefreshableRecordData::RefreshHandler)); }
  RefreshableRecordData(const RefreshableRecordData&) : RefreshableRecordData() {}
  RefreshableRecordData& operator=(const RefreshableRecordData&) { return *this; }

 private:
  void RefreshHandler(RefreshableData<>&, const Events&) {
    prevData = std::exchange(currentData, CloneOf(this->GetData()));
  }
};

class RefreshableDataHandler : public RefreshableData<RefreshableDataHandler> {  // a signal without data
 public:
  void SetData(Ptr<const RefreshableDataHandler>) override { throw Error("a signal takes no data"); }
};

extern template class RefreshableData<int>;
class RefreshableInt : public RefreshableData<int> {
 public:
  int value = 0;
  int GetData() override { return value; }
  void SetData(int data) override {
    value = data;
    Refresh();
  }
};

template <class T> struct RecordVariable {
  T prevData{}, currentData{};
  const T& Value() const { return currentData; }
  void SetData(T newData) { prevData = std::exchange(currentData, std::move(newData)); }
  void SetData(const RecordVariable& other) { SetData(other.currentData); }
};

struct RefreshableDataControl {  // models that asked for a refresh in the next frame
  static void Update();
  static void Add(Ptr<RefreshableData<>>);

 private:
  static List<Ptr<RefreshableData<>>> refreshNeedDataList;
};

}

// Behind a model that many files know, and in its .cpp: spares all others making and describing it.
#define MODEL(Class)                               \
  extern template class M::RefreshableData<Class>; \
  extern template M::Ptr<Class> M::Make();         \
  extern template const M::Type& M::TypeOf<Class>();
#define MODEL_HERE(Class)                   \
  template class M::RefreshableData<Class>; \
  template M::Ptr<Class> M::Make();         \
  template const M::Type& M::TypeOf<Class>();
