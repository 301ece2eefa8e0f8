// Keeps one field of a model in step with a child of its place in the database.
#pragma once
#include "lib/account/db_struct.h"

namespace M {

class RefreshableDataField : public Counted {
 public:
  RefreshableDataField(const RTDBField&, const Branch& place, Ptr<RefreshableData<>> model);
  ~RefreshableDataField() override;

 private:
  void SetData(const Snapshot&), RemoveData(const Snapshot&);
  void SetObject(const Snapshot&), SetEntry(const Snapshot&);
  void Tell(REFRESH_TYPE, const std::string& key, EventObject);
  const RTDBField& marked;
  const Ptr<RefreshableData<>> model;
  void* slot;  // the field in it
  const Type* type;
  bool isDictionary;
  List<Ptr<Watch>> watches;
};

}
