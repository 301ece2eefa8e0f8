/*
 * Keeps a stack of screen groups whose last entry is the top one. Screens go into the top group,
 * and when that group ends through Close, the one beneath is shown again. Leases may expire at any
 * time, so the public calls sweep through Living() before they rely on what is stored.
 */
#include "lib/ui/screen_groups.h"

namespace M {

Screens& Living(Screens& items) {
  std::erase_if(items, [](auto& item) { return !item; });
  return items;
}
bool TakeOut(Screens& items, const Lease<MUIItem>& item) { return std::erase(Living(items), item) > 0; }
void HideAndDispose(Lease<MUIItem> item) {
  if (item) item->Hide({item.Get(), &MUIItem::Dispose});
}

// Removes a group only if this sweep emptied it. A group just opened, still without a screen,
// stays.
std::vector<ScreenGroups::Group>& ScreenGroups::Living() {
  std::erase_if(groups, [](Group& group) {
    const size_t before = group.items.size();
    return M::Living(group.items).size() < before && group.items.empty();
  });
  return groups;
}

void ScreenGroups::Hide(Group& group) {
  group.hidden = true;
  // Walks a copy, so the list may change while a screen hides.
  for (auto& item : Screens(group.items))
    if (item) item->HideWithGroup();
}
void ScreenGroups::Show(Group& group) {  // who was hidden for a reason of its own stays so
  const bool wasHidden = std::exchange(group.hidden, false);
  for (auto& item : Screens(group.items))
    if (item && !(wasHidden && item->IsHiddenByItself())) item->Show();
}
void ScreenGroups::HideTop() {
  if (!Living().empty()) Hide(groups.back());
}
void ScreenGroups::ShowTop() {
  if (!Living().empty()) Show(groups.back());
}

void ScreenGroups::Add(const Lease<MUIItem>& item) {
  if (Living().empty()) groups.emplace_back();
  groups.back().items.push_back(item);
  groups.back().lasted |= !item->transient;
}

bool ScreenGroups::Close(const Lease<MUIItem>& item) {
  Living();
  for (size_t i = groups.size(); i-- > 0;) {
    if (!TakeOut(groups[i].items, item)) continue;
    const bool wasTop = i + 1 == groups.size();
    // Opened over another group, one that has held only transient screens stays when they close;
    // after its first lasting screen it ends with its last one.
    const bool ends = groups[i].items.empty() && (!groups[i].covers || groups[i].lasted);
    if (ends) groups.erase(groups.begin() + static_cast<int>(i));
    HideAndDispose(item);
    if (ends && wasTop) ShowTop();
    return true;
  }
  return false;
}

void ScreenGroups::Open(bool hidesOther) {
  if (hidesOther) HideTop();
  groups.push_back({.covers = !groups.empty()});
}
// CloseTop doesn't show the group beneath, so nothing flashes up in between.
void ScreenGroups::Replace() {
  CloseTop();
  Open(false);
}

// Needs a group to take. It leaves the stack before its screens are disposed.
Screens ScreenGroups::TakeTop() {
  Screens items = std::move(groups.back().items);
  groups.pop_back();
  return items;
}
void ScreenGroups::CloseTop() {
  if (Living().empty()) return;
  for (auto& item : TakeTop()) HideAndDispose(item);
}
void ScreenGroups::DisposeAll() {
  while (!Living().empty())
    for (auto& item : TakeTop())
      if (item) item->Dispose();
}

Screens ScreenGroups::At(size_t fromTop) {
  Living();
  // With three groups, 0 gives groups[2] and 2 gives groups[0].
  return fromTop < groups.size() ? groups[groups.size() - 1 - fromTop].items : Screens();
}
size_t ScreenGroups::Count() { return Living().size(); }

Lease<MUIItem> ScreenGroups::Newest(bool (*is)(const MUIItem&)) {
  for (size_t i = Living().size(); i-- > 0;)
    for (size_t j = groups[i].items.size(); j-- > 0;)
      if (is(*groups[i].items[j])) return groups[i].items[j];
  return {};
}

}
