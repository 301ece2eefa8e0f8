/*
 * Applies JSON patches to observable models through runtime type descriptions, without knowing the
 * model's class. A patch looks up a field, converts an entry into a value of its own, changes the
 * live data and queues an event; one refresh at the end hands the queue to the listeners. Whole
 * values go another way: they are built from JSON and given to the virtual SetObject, which for a
 * model class normally ends in TakeOver, a copy field by field. A refresh can also be put off, and
 * the model then waits in a shared list until the next RefreshableDataControl::Update.
 */
#include "lib/core/refreshable_data.h"

#include <boost/json.hpp>
#include <cstring>

namespace M {

namespace json = boost::json;
// The header declares this instantiation extern, so its code has to come from here; without it
// RefreshableInt would not link.
template class RefreshableData<int>;

using Model = RefreshableData<>;

// ---------------------------------------------------------------- what events carry

namespace {

// Holders can be nested, so each turn peels one off and moves `type` along with the pointer.
// Callers go on with the changed `type`, which then describes the thing inside and no longer the
// slot.
void* BehindHolders(void* value, const Type*& type) {  // nullptr: an empty one
  while (value && type->kind == Type::Holder) {
    value = type->items->count(value) ? type->items->at(value, 0) : nullptr;
    type = &type->item();
  }
  return value;
}

}

Model* ModelIn(void* slot, const Type& declared) {
  const Type* type = &declared;
  if (declared.kind != Type::Holder) return nullptr;
  void* thing = BehindHolders(slot, type);
  return thing && type->counted ? dynamic_cast<Model*>(type->counted(thing)) : nullptr;
}

EventObject EventObject::FromJson(const Type& type, const json::value& from) {
  if (!type.make) throw Error("no way to make a " + std::string(type.name));
  // Behind a void* nobody knows the class, so the pointer carries type.drop as its deleter. That
  // also frees the half-read value when the conversion below throws.
  EventObject object(type, {type.make(), type.drop});
  M::FromJson(object.value.get(), type, from);
  return object;
}
EventObject EventObject::FromText(const Type& type, std::string_view text) {
  json::value from;
  M::FromText(from, text);
  return FromJson(type, from);
}
void* EventObject::Thing() const {
  const Type* inner = type;
  return value ? BehindHolders(value.get(), inner) : nullptr;
}
// The stored type is tried first, so a holder can still be asked for as a holder; the thing inside
// it comes second.
void* EventObject::Find(const void* id) const {
  if (!value) return nullptr;
  if (type->id == id) return value.get();
  const Type* inner = type;
  void* thing = BehindHolders(value.get(), inner);
  return thing ? inner->As(thing, id) : nullptr;
}

// ---------------------------------------------------------------- the model without its class

bool Model::IsActive = true;

const json::value& Model::NULL_OBJECT() {
  static const json::value& marker = *new json::value{{NULL_KEY, ""}};
  return marker;
}

void Model::ReportSubscribers() {
  if (!OnSubscribeEvent.Empty()) OnSubscribeEvent.Call(GetTotalSubscribeCount());
}
void Model::SubscribeFirst(FirstListener listener) {
  FirstRefreshData.Add(std::move(listener));
  ReportSubscribers();
}
void Model::SubscribeFirstOnlyOne(FirstListener listener) {
  if (!FirstRefreshData.Has(listener)) SubscribeFirst(std::move(listener));
}
void Model::UnsubscribeFirst(const FirstListener& listener) {
  FirstRefreshData.Remove(listener);
  ReportSubscribers();
}
void Model::UnsubscribeFirstAll() {
  FirstRefreshData.Clear();
  ReportSubscribers();
}

void Model::Refresh(RefreshEventData event) {
  pending.push_back(std::move(event));
  Refresh();
}
// The mark enlists the model once until a refresh clears it. Defer, refresh, defer lists it twice:
// Update then refreshes at the first entry, which clears the mark, and skips the second.
void Model::DeferRefresh() {
  if (!std::exchange(needRefresh, true)) RefreshableDataControl::Add(this);
}
void Model::DeferRefresh(RefreshEventData event) {
  pending.push_back(std::move(event));
  DeferRefresh();
}
// Mark and queue are emptied before a listener runs, so what listeners queue belongs to a later
// refresh. An empty queue becomes one default event (ALL, no field), so handlers get at least one.
Events Model::TakePending() {
  ++refreshes;
  needRefresh = false;
  if (pending.empty()) pending.emplace_back();
  return std::exchange(pending, {});
}

void Model::TakeOver(void* data, std::initializer_list<std::string_view> except) {
  auto take = [&](auto& take, void* to, void* from, const Type& type) -> void {
    for (const Field& field : type.fields) {
      void *target = field.of(to), *source = field.of(from);
      const Type& kind = field.type();
      // A nameless field is entered rather than copied, so the names in `except` also reach the
      // fields inside it.
      if (field.name.empty()) {
        take(take, target, source, kind);
      } else if (std::find(except.begin(), except.end(), field.name) == except.end()) {
        // A model already in the target stays the same object, and its listeners with it; it is
        // given the source's model, or nullptr if that holder is empty. With no model there, the
        // slot is assigned as a whole.
        const Type* inner = &kind;
        if (Model* model = ModelIn(target, kind))
          Quietly(field.name, [&] { model->SetObject(BehindHolders(source, inner)); });
        else if (kind.assign)
          kind.assign(target, source);
      }
    }
  };
  take(take, Self(), data, DataType());
}

// ---------------------------------------------------------------- patches

namespace {

// The key alone decides: its value and other members beside it make no difference.
bool IsDelete(const json::value& value) { return value.is_object() && value.get_object().contains(Model::NULL_KEY); }

// Strings need a comparison by content, since their bytes include pointers. Other types without a
// rule of their own are equal when they print alike.
bool SameKey(const void* one, const void* other, const Type& type) {
  if (type.kind == Type::Text) return *static_cast<const std::string*>(one) == *static_cast<const std::string*>(other);
  if (type.kind == Type::Whole || type.kind == Type::Choice) return std::memcmp(one, other, type.size) == 0;
  return PlainText(one, type) == PlainText(other, type);
}

struct Collection {  // a list or dictionary, of whatever type
  void* all;
  const Type& type;
  const Type& Item() const { return type.item(); }
  size_t Count() const { return type.items->count(all); }
  void* At(size_t place) const { return type.items->at(all, place); }
  void Remove(size_t place) const { type.items->remove(all, place); }
  void Add(const void* key, const EventObject& value) const { Item().assign(type.items->add(all, key), value.Raw()); }
  EventObject CopyAt(size_t place) const {
    EventObject copy(Item(), {Item().make(), Item().drop});
    Item().assign(const_cast<void*>(copy.Raw()), At(place));
    return copy;
  }
  size_t PlaceOf(const void* key) const {  // Count() without it
    size_t place = 0;
    while (place < Count() && !SameKey(type.items->key(all, place), key, type.key())) ++place;
    return place;
  }
};

}

// Gathers the events of one patch. Each entry is converted before anything changes; a bad one costs only itself.
class Patch {
 public:
  // FindField may move `owner`, and Slot() reckons from what it leaves there. The name is compared
  // again, so that a match under another spelling counts as no field and the setters return
  // without a refresh.
  explicit Patch(Model& model, std::string_view fieldName) : model(&model), owner(model.Self()) {
    const Field* found = model.DataType().FindField(fieldName, &owner);
    if (found && found->name == fieldName) field = found;
  }
  explicit operator bool() const { return field; }
  void* Slot() const { return field->of(owner); }
  const Type& Kind() const { return field->type(); }
  std::string Name() const { return std::string(field->name); }
  Collection Items() const { return {Slot(), Kind()}; }
  bool Is(Type::Kind kind) const { return field && Kind().kind == kind; }

  void Tell(REFRESH_TYPE type, int index, EventObject obj) {
    model->pending.emplace_back(type, Name(), index, std::move(obj));
  }
  void Tell(REFRESH_TYPE type, std::string key, EventObject obj) {
    model->pending.emplace_back(type, Name(), std::move(key), std::move(obj));
  }
  template <class F> void Try(F&& change) {
    try {
      change();
    } catch (...) {
      if (!error) error = std::current_exception();
    }
  }
  // A model that is there sets itself, anything else is replaced. One whose listener fails has changed all the same.
  void Set(void* slot, const Type& kind, const EventObject& value) {
    if (Model* inside = ModelIn(slot, kind))
      Try([&] { inside->SetObject(value.Thing()); });
    else
      kind.assign(slot, value.Raw());
  }
  // If nothing but errors came up and no event waits, nobody is told. With three entries and a bad
  // second one, listeners get two events in one refresh, then the caller gets the second entry's
  // error. Try keeps the first error, so a failing listener doesn't replace it.
  void Finish() {
    if (!error || !model->pending.empty()) Try([&] { model->Refresh(); });
    if (error) std::rethrow_exception(error);
  }

 private:
  Ptr<Model> model;
  void* owner;
  const Field* field = nullptr;
  std::exception_ptr error;
};

void Model::SetText(std::string_view text) {
  Quietly("RefreshableData.SetText", [&] {
    json::value value;
    if (!text.empty()) FromText(value, text);
    if (value.is_null()) return SetObject(nullptr);  // no event waits for the next value
    SetData(value);
  });
}
void Model::SetData(const json::value& value) {
  const Type& type = DataType();
  Quietly(type.name, [&] {
    if (type.counted && !value.is_object() && !value.is_null()) throw Error("no object");
    if (value.is_null()) {
      pending.emplace_back();
      return SetObject(nullptr);
    }
    void* made = type.make();
    const std::shared_ptr<void> hold(made, [&](void* made) {  // somebody may keep a counted one
      if (type.counted)
        Ptr<Counted>::Adopt(type.counted(made));
      else
        type.drop(made);
    });
    const auto read = [&] { FromJson(made, type, value); };
    // A plain value that can't be read ends the call here, before an event is queued, and the
    // model keeps its old value. A record is still set with whatever could be read.
    if (type.kind < Type::Record)
      read();
    else
      Quietly(type.name, read);  // what can't be read stays empty
    // TakePending adds an "all" only to an empty queue. Without this line, listeners of a model
    // with deferred events would hear just those and not that everything changed.
    pending.emplace_back();
    SetObject(made);
  });
}

void Model::SetFieldData(std::string_view fieldName, const json::value& value) {
  Patch patch(*this, fieldName);
  if (!patch) return;
  patch.Try([&] {
    const Type& kind = patch.Kind();
    const EventObject fresh = IsDelete(value) ? EventObject() : EventObject::FromJson(kind, value);
    // Three cases: a new value goes in through Set; a delete for a model inside leaves that object
    // in place and tells it that it has no value; a delete for anything else reads a JSON null
    // into the slot.
    if (fresh.Raw())
      patch.Set(patch.Slot(), kind, fresh);
    else if (Model* inside = ModelIn(patch.Slot(), kind))
      patch.Try([&] { inside->SetObject(nullptr); });
    else
      FromJson(patch.Slot(), kind, nullptr);
    patch.Tell(REFRESH_TYPE::ALL, {}, fresh);
  });
  patch.Finish();
}

void Model::SetListData(std::string_view fieldName, std::string_view fieldKey, const JsonDictionary& dataDic) {
  Patch patch(*this, fieldName);
  if (!patch.Is(Type::List)) return;
  const Collection list = patch.Items();
  const Type* record = &list.Item();
  while (record->kind == Type::Holder) record = &record->item();
  const bool byItself = fieldKey == SET;
  if (const Field* key = byItself ? nullptr : record->FindField(fieldKey); !byItself && (!key || key->name != fieldKey))
    return;

  auto matches = [&](size_t place, const std::string& wanted) {
    const Type* type = &list.Item();
    void* element = BehindHolders(list.At(place), type);
    if (!element) return false;
    if (byItself) return PlainText(element, *type) == wanted;
    const Field* key = type->FindField(fieldKey, &element);
    const Type* keyType = &key->type();
    void* held = BehindHolders(key->of(element), keyType);
    return held && PlainText(held, *keyType) == wanted;
  };
  // Places are looked up anew for each entry, so an index is valid at the moment of its own event.
  // With ids 1, 2, 3, removing "2" and then changing "3" reports REMOVE at 1 and CHANGE at 1. An
  // ADD carries the count before it, here 2.
  for (auto& [key, value] : dataDic)
    patch.Try([&] {
      size_t place = 0, count = list.Count();
      while (place < count && !matches(place, key)) ++place;
      const int index = static_cast<int>(place);
      if (IsDelete(value)) {
        if (place == count) return;
        // The copy has to be taken before Remove, or the event would have no value to show.
        patch.Tell(REFRESH_TYPE::REMOVE, index, list.CopyAt(place));
        return list.Remove(place);
      }
      const EventObject fresh = EventObject::FromJson(list.Item(), value);
      patch.Tell(place < count ? REFRESH_TYPE::CHANGE : REFRESH_TYPE::ADD, index, fresh);
      if (place < count)
        patch.Set(list.At(place), list.Item(), fresh);
      else
        list.Add(nullptr, fresh);
    });
  patch.Finish();
}

// Never grows the list: with three elements, index 3 is ignored like a negative one, without a
// refresh.
void Model::SetListDataAt(std::string_view fieldName, int index, const json::value& value) {
  Patch patch(*this, fieldName);
  if (!patch.Is(Type::List)) return;
  const Collection list = patch.Items();
  if (index < 0 || static_cast<size_t>(index) >= list.Count()) return;
  patch.Try([&] {
    if (IsDelete(value)) {
      patch.Tell(REFRESH_TYPE::REMOVE, index, list.CopyAt(index));
      return list.Remove(index);
    }
    const EventObject fresh = EventObject::FromJson(list.Item(), value);
    patch.Tell(REFRESH_TYPE::CHANGE, index, fresh);
    patch.Set(list.At(index), list.Item(), fresh);
  });
  patch.Finish();
}

void Model::SetDictionaryData(std::string_view fieldName, const JsonDictionary& dataDic) {
  Patch patch(*this, fieldName);
  if (!patch.Is(Type::Map)) return;
  const Collection map = patch.Items();
  for (auto& [text, value] : dataDic)
    patch.Try([&] {
      const EventObject key = EventObject::FromJson(patch.Kind().key(), json::value(text));
      const size_t place = map.PlaceOf(key.Raw());
      const bool held = place < map.Count();
      if (IsDelete(value)) {
        // Deleting a key that isn't there is reported too, with an empty object, whereas
        // SetListData passes over it in silence.
        patch.Tell(REFRESH_TYPE::REMOVE, text, held ? map.CopyAt(place) : EventObject());
        if (held) map.Remove(place);
        return;
      }
      const EventObject fresh = EventObject::FromJson(map.Item(), value);
      patch.Tell(held ? REFRESH_TYPE::CHANGE : REFRESH_TYPE::ADD, text, fresh);
      if (held)
        patch.Set(map.At(place), map.Item(), fresh);
      else
        map.Add(key.Raw(), fresh);
    });
  patch.Finish();
}

// ---------------------------------------------------------------- deferred refreshes

constinit List<Ptr<Model>> RefreshableDataControl::refreshNeedDataList;

void RefreshableDataControl::Add(Ptr<Model> model) { refreshNeedDataList.push_back(std::move(model)); }

void RefreshableDataControl::Update() {  // who asks meanwhile waits for the next frame; an error leaves the rest listed
  // The count is fixed at the start: with A and B listed, a C that A's listener defers is appended
  // and stays for the next call.
  for (size_t left = refreshNeedDataList.size(); left > 0; --left) {
    Ptr<Model> model = refreshNeedDataList[0];
    refreshNeedDataList.erase(refreshNeedDataList.begin());
    if (model->NeedRefresh()) model->CheckAndRefresh();
  }
}

}
