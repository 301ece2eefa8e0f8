/*
 * Binds one marked field of a model to a child of a database place for as long as the binding
 * lives. The constructor finds the field and opens the watches; their snapshots go through SetData
 * or RemoveData into the field's memory, and Tell then reports the change to the model. A
 * dictionary is followed child by child, anything else as one value.
 */
#include "lib/account/db_field.h"

#include "lib/core/util/number_text.h"

namespace M {

namespace {

Branch QueryOf(const RTDBField& field, const Branch& place) {
  Branch query = place.Child(field.path);
  // Steps build on one another in the order listed. Limits are numbers written as text:
  // LIMIT_TO_LAST with "20" keeps the last 20.
  for (const RTDBQuery& step : field.queries) {
    switch (step.type) {
      case RTDBQuery::ODER_BY_CHILD:
        query = query.ByChild(step.value);
        break;
      case RTDBQuery::START_AT:
        query = query.From(step.value);
        break;
      case RTDBQuery::END_AT:
        query = query.To(step.value);
        break;
      case RTDBQuery::EQUAL_TO:
        query = query.Only(step.value);
        break;
      case RTDBQuery::LIMIT_TO_LAST:
        query = query.Last(ParseNumber<int>(step.value));
        break;
      case RTDBQuery::LIMIT_TO_FIRST:
        query = query.First(ParseNumber<int>(step.value));
        break;
    }
  }
  return query;
}

}

RefreshableDataField::RefreshableDataField(const RTDBField& marked, const Branch& place, Ptr<RefreshableData<>> given)
    : marked(marked), model(std::move(given)) {
  // The address of the whole object and not of its RefreshableData part, since the field is looked
  // up in the model's full type.
  void* owner = dynamic_cast<void*>(model.Get());
  const Field* field = model->DataType().FindField(marked.field, &owner);
  if (!field) throw Error(std::string(model->DataType().name) + " has no field " + marked.field);
  slot = field->of(owner);
  type = &field->type();
  // A map marked OBJECT or OBJECT_WITH_CLEAR is not split into children but followed as one value.
  isDictionary = marked.fieldType == RTDBField::AUTO && type->kind == Type::Map;

  const Branch query = QueryOf(marked, place);
  if (isDictionary) {
    for (Change change : {Change::Added, Change::Changed})
      watches.push_back(query.On(change, Weak(this, &RefreshableDataField::SetData)));
    watches.push_back(query.On(Change::Removed, Weak(this, &RefreshableDataField::RemoveData)));
  } else {
    watches.push_back(query.On(Change::Value, Weak(this, &RefreshableDataField::SetData)));
  }
}
RefreshableDataField::~RefreshableDataField() {
  for (auto& watch : watches) watch->End();
}

void RefreshableDataField::Tell(REFRESH_TYPE what, const std::string& key, EventObject value) {
  model->DeferRefresh({what, marked.field, key, std::move(value)});
}

void RefreshableDataField::SetData(const Snapshot& from) {
  const Ptr<RefreshableDataField> alive = this;  // a listener of what the field holds may dispose the binding
  // Set before the field is filled, so that listeners of the change already find the model marked
  // as holding data, even after an empty snapshot.
  if (marked.place == RTDBField::END) model->refreshableDataState = REFRESHABLE_DATA_STATE::SETTED_DATA;
  if (isDictionary)
    SetEntry(from);
  else
    SetObject(from);
}

void RefreshableDataField::SetObject(const Snapshot& from) {
  const bool isThere = !from.json.empty();
  const std::string json = isThere ? from.json : "null";
  EventObject value = isThere ? EventObject::FromText(*type, json) : EventObject();
  // A nested model is refilled in place, so those who hold it keep the same object.
  if (RefreshableData<>* inside = ModelIn(slot, *type))
    inside->SetText(json);
  else if (isThere)
    type->assign(slot, value.Raw());  // as a whole: what was deleted inside isn't named
  else
    FromText(slot, *type, json);  // null empties it
  Tell(isThere ? REFRESH_TYPE::ALL : REFRESH_TYPE::REMOVE, "", std::move(value));
}

void RefreshableDataField::SetEntry(const Snapshot& from) {
  if (from.json.empty()) return RemoveData(from);
  const Type& item = type->item();
  EventObject value = EventObject::FromText(item, from.json);
  const size_t before = type->items->count(slot);
  void* entry = type->items->add(slot, &from.key);
  // The count tells whether add made an entry or found one: 3 to 4 means ADD, 3 to 3 means CHANGE.
  const bool isNew = type->items->count(slot) > before;
  if (RefreshableData<>* inside = isNew ? nullptr : ModelIn(entry, item))
    inside->SetText(from.json);
  else
    item.assign(entry, value.Raw());
  Tell(isNew ? REFRESH_TYPE::ADD : REFRESH_TYPE::CHANGE, from.key, std::move(value));
}

void RefreshableDataField::RemoveData(const Snapshot& from) {
  for (size_t i = 0; i < type->items->count(slot); ++i) {
    if (*static_cast<const std::string*>(type->items->key(slot, i)) != from.key) continue;
    type->items->remove(slot, i);
    // The later indexes have shifted and a key occurs once, so the search ends. REMOVE is told
    // even if the key was not found.
    break;
  }
  Tell(REFRESH_TYPE::REMOVE, from.key, {});
}

}
