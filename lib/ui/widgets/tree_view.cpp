/*
 * Finds or makes named groups of data, and builds a scrolling view whose items stand where their
 * data says. SetData gives the old items back to the pool, spawns new ones under contentCenter and
 * then fits content around them. It needs the nodes that Created sets up.
 */
#include "lib/ui/widgets/tree_view.h"

#include "lib/core/object_pool.h"

namespace M {

MTreeViewData& MTreeViewDataContainer::Tree(const std::string& name) {
  for (auto& tree : _itemDataList)
    if (tree->mName == name) return *tree;
  _itemDataList.push_back(Make<MTreeViewData>());
  _itemDataList.back()->mName = name;
  return *_itemDataList.back();
}
int MTreeViewDataContainer::TotalTreeViewItemAndChildCount() const {
  int count = 0;
  for (auto& tree : _itemDataList) count += tree->ChildCount();
  return count;
}

Ref<MTreeView> MTreeView::Create(Ref<Object> parent) {
  const auto made = Object::New("TreeView", parent);
  made->Add<Rect>();
  return made->Add<MTreeView>();
}

void MTreeView::Created() {
  const auto node = [](const char* name, Ref<Object> parent) { return Object::New(name, parent)->Add<Rect>(); };
  viewport = node("viewport", object);
  viewport->at.min = Vec2(0);
  viewport->at.max = Vec2(1);
  viewport->clips = true;
  content = node("content", viewport->object);
  contentCenter = node("contentCenter", content->object);
  scrollRect = object->Add<Scroll>();
  scrollRect->viewport = viewport;
  scrollRect->content = content;
  scrollRect->horizontal = scrollRect->vertical = true;
}

void MTreeView::SetData(const List<Ptr<MTreeViewItemData>>& itemDataList) {
  Clear();
  // Both corners start at the origin, so it belongs to the content even where no item lies there.
  Vec2 least(0), most(0);
  for (auto& data : itemDataList) {
    auto item = CreateItem(data);
    if (!item) continue;
    item->object->SetLocalPos(Vec3(data->pos, 0));
    itemList.push_back(item);
    least = glm::min(least, data->pos);
    most = glm::max(most, data->pos);
  }
  // Items at (100, 0) and (300, -200) reach from (0, -200) to (300, 0): the middle is (150, -100),
  // the size (300, 200) plus padding. contentCenter then moves by (-150, 100) and content by (150,
  // -100), so the shifts cancel out and the origin stays put.
  const Vec2 middle = (least + most) / 2.f;
  contentCenter->pos = -middle;
  content->size = most - least + padding;
  content->pos = middle;
}

Lease<MTreeViewItem> MTreeView::CreateItem(const Ptr<MTreeViewItemData>& data) {
  const auto made = MObjectPool::Spawn(data->templatePath, contentCenter->object);
  const Lease<MTreeViewItem> item = made ? made->Get<MTreeViewItem>() : Ref<MTreeViewItem>();
  if (item)
    item->SetData(data);
  else {
    Log(Level::Error, "[MTreeView] " + data->templatePath + " is no tree view item");
    MObjectPool::Recycle(made);
  }
  return item;
}

void MTreeView::Clear() {
  // The list is emptied before the first item goes back, so it doesn't hold items that the pool
  // has already taken.
  for (auto& item : std::exchange(itemList, {})) MObjectPool::Recycle(item);
}

}
