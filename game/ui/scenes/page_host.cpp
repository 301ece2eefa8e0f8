/*
 * Swaps the page inside a full screen: Turn closes the old page, then opens the new one in the
 * container, and Refresh does so with the same entry again.
 */
#include "game/ui/scenes/page_host.h"

const Page* PagedUI::Find(std::span<const Page> pages, const std::string& tab, std::string_view host) {
  for (auto& page : pages)
    if (page.tab == tab) return &page;
  Log(Level::Error, "[" + std::string(host) + "] no page " + tab);
  return nullptr;
}

void PagedUI::Turn(const Page& next) {
  if (auto before = std::exchange(page, {})) before->Close();
  // Only the address is kept, so the entry must outlive its showing.
  shown = &next;
  tab = next.tab;
  if (next.open) page = next.open(container, tab);
}
void PagedUI::Refresh() {
  if (shown) Turn(*shown);
}
void PagedUI::OnClickClose() { SubSceneControl::Back(); }

void PagedUI::OnRecycle() {  // a restart empties the pool without a word to its screens
  MUIItem::OnRecycle();
  if (auto open = std::exchange(page, {})) open->Dispose();
  shown = nullptr;
  tab.clear();
}
