/*
 * Keeps a bar of tabs and its mark in step with the chosen key, and fills a row of dots. A click
 * goes from the item to its bar, which changes the colours, slides the mark, scrolls the page's
 * lists back and raises TabChange last, when the new choice already stands. Items come from the
 * template and are bound in Created, or SetData spawns them and places the mark without a glide.
 */
#include "game/ui/widgets/tabs.h"

#include "engine/ui/input.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"

void TabItemUI::SetData(Ref<TabUI> bar) { tabUI = bar; }
void TabItemUI::SetData(Ref<TabUI> bar, const std::string& key) {
  tabUI = bar;
  tabKey = key;
  RefreshLocale();
}
void TabItemUI::Activated() {  // the language may have changed while its screen lay in the pool
  MUIItem::Activated();
  RefreshLocale();
}
void TabItemUI::RefreshLocale() {
  if (tf_category && !tabKey.empty()) tf_category->text = MLocaleManager::Get(word.empty() ? tabKey : word);
}
void TabItemUI::SetSelect(bool isSelect) {
  const Color color = isSelect ? enableColor : disableColor;
  if (icon) icon->color = color;
  if (tf_category) tf_category->color = color;
}
void TabItemUI::OnClickTab() {
  if (tabUI) tabUI->SetSelectedTab(tabKey);
}

void TabUI::Created() {
  MUIItem::Created();
  if (isDynamic) return;
  for (auto& item : tabItemList) {
    // Hands over a copy of the key, because SetData takes a reference and assigns it to this same
    // field.
    item->SetData(this, std::string(item->tabKey));
    item->SetSelect(item->tabKey == selectedTab);
  }
}

Ref<TabItemUI> TabUI::Selected() const {
  for (auto& item : tabItemList)
    if (item && item->tabKey == selectedTab) return item;
  return {};
}

void TabUI::SetSelectedTab(const std::string& tab) {
  if (tab == selectedTab) return;
  if (auto before = Selected()) before->SetSelect(false);
  // Selected searches by this key, so the old item has to be found before the assignment and the
  // new one after it.
  selectedTab = tab;
  const auto chosen = Selected();
  if (chosen) chosen->SetSelect();
  if (chosen && tapTrans) {
    const Ref<Object> mark = tapTrans->object;  // along its bar, which may still be gliding in
    const float x = mark->Parent()->ToLocal(chosen->object->Pos()).x;
    LocalMoveTo(mark, {x, mark->LocalPos().y, 0}, {.seconds = .3f, .ease = Ease::outBack});
  }
  ShowTop();
  TabChange(tab);
}
void TabUI::ShowTop() {  // of the lists beside the bar: another tab begins at its beginning
  const auto page = object->Parent() ? object->Parent()->Above<MUIItem>() : Ref<MUIItem>();
  if (!page) return;
  // A scroll that holds the bar itself stays where it is.
  const auto around = object->Above<Scroll>();
  for (auto& scroll : page->object->Below<Scroll>())
    if (scroll != around) scroll->SetShare({0, 1});
}

void TabUI::SetData(const List<std::string>& categoryList) {
  for (auto& item : std::exchange(tabItemList, {})) MObjectPool::Recycle(Lease<TabItemUI>(item));
  for (auto& key : categoryList) {
    auto item = MUIManager::Spawn<TabItemUI>(tabContainer);
    if (!item) continue;
    item->SetData(this, key);
    item->SetSelect(key == selectedTab);
    tabItemList.push_back(item.Get());
  }
  if (!tapTrans || categoryList.empty()) return;
  const auto flow = tabContainer->Get<Flow>();
  const Edges pad = flow ? flow->pad : Edges();
  const float gap = flow ? flow->gap.x : 0, room = RectTrans()->Size().x - pad.l - pad.r;
  // A room of 320 with gaps of 10 and three tabs gives (320 - 20) / 3 = 100 for each.
  const float count = static_cast<float>(categoryList.size()), width = (room - gap * (count - 1)) / count;
  const auto found = std::find(categoryList.begin(), categoryList.end(), selectedTab);
  // A choice that is not in the list counts as -1, which puts the mark one step before the first
  // tab.
  const float index = found == categoryList.end() ? -1 : static_cast<float>(found - categoryList.begin());
  tapTrans->size.x += width - tapTrans->Size().x;
  const Vec3 before = tapTrans->object->LocalPos();
  // Counted from the middle: with those numbers the tab of index 1 gives 50 + 110 - 160 = 0.
  tapTrans->object->SetLocalPos({width / 2 + (width + gap) * index - room / 2, before.y, 0});
}

void Stepper::SetData(int maxValue, int currentValue) {
  max = maxValue;
  value = currentValue;
  // Walks over a copy of the children, since recycling may change the container's own list.
  for (auto& child : List(stepperItemContainer->Children())) MObjectPool::Recycle(child);
  for (int i = 0; i < max; ++i)
    if (auto item = MUIManager::Spawn<StepperItem>(stepperItemContainer)) item->SetData(i < value);
}
