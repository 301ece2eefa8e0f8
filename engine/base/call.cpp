/*
 * Keeps listeners in a counted list that is made on the first Add, and runs them from a snapshot
 * of it. Each edit raises `changes`, which tells a running delivery to look whether the next
 * callback is still in the list. A delivery holds the list by a pointer of its own, so a listener
 * may destroy the list's owner meanwhile.
 */
#include "engine/base/call.h"

namespace M {

bool AnyListeners::Shared::Has(const AnyCallback& callback) const {
  return std::find(all.begin(), all.end(), callback) != all.end();
}

AnyListeners::AnyListeners(const AnyListeners& other) : calls(other.calls) {
  if (!other.Count()) return;
  shared = Make<Shared>();
  shared->all = other.shared->all;
}
// The old list leaves with `copy`, whose destructor clears it: a delivery still running over it
// calls nobody further.
AnyListeners& AnyListeners::operator=(const AnyListeners& other) {
  AnyListeners copy(other);
  std::swap(shared, copy.shared);
  std::swap(calls, copy.calls);
  return *this;
}

void AnyListeners::Add(const AnyCallback& callback) {
  if (!shared) shared = Make<Shared>();
  auto& all = shared->all;
  std::erase_if(all, [](auto& other) { return other.Ended(); });
  all.push_back(callback);
  ++shared->changes;
}
void AnyListeners::Remove(const AnyCallback& callback) {
  for (size_t i = Count(); i-- > 0;)
    if (auto& all = shared->all; all[i] == callback) {
      auto gone = all[i];  // its end may look into this very list
      ++shared->changes;
      return void(all.erase(all.begin() + i));
    }
}
Ptr<AnyCall> AnyListeners::TakeFirst() {
  if (!Count()) return {};
  auto first = shared->all[0];
  shared->all.erase(shared->all.begin());
  ++shared->changes;
  return first.what;
}
void AnyListeners::Clear() {
  if (!shared) return;
  // Let go only after the list is empty and counted as changed, since destroying a callback may
  // lead back here.
  auto gone = std::exchange(shared->all, {});
  ++shared->changes;
}

void AnyListeners::Deliver(Ptr<Shared> list, void (*run)(AnyCall&, void*), void* values, bool guarded) {
  const auto present = list->all;
  const uint32_t before = list->changes;
  for (auto& callback : present) {
    if (!callback || (list->changes != before && !list->Has(callback))) continue;
    if (guarded)
      Quietly("Event", [&] { run(*callback.what, values); });
    else
      run(*callback.what, values);
  }
}
void AnyListeners::CallTemplate(Ptr<Counted> calls, void* const* values) {
  Quietly("Event", [&] { static_cast<CallsFromTemplate&>(*calls).Run(values); });
}

}
