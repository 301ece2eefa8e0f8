// Things in named groups, and things that stand freely in a window that scrolls.
#pragma once
#include "engine/ui/input.h"

namespace M {

struct MTreeViewData : Counted {  // one group
  std::string mName, mIcon;
  // Held as Counted so that one group can mix types; GetChild casts back.
  List<Ptr<Counted>> mChildItemDataList;
  void AddChild(Ptr<Counted> data) { mChildItemDataList.push_back(std::move(data)); }
  template <class T> void AddChilds(const List<Ptr<T>>& datas) {
    mChildItemDataList.insert(mChildItemDataList.end(), datas.begin(), datas.end());
  }
  int ChildCount() const { return static_cast<int>(mChildItemDataList.size()); }
  template <class T> Ptr<T> GetChild(int index) const {  // none: there is no such child, or it is something else
    return index >= 0 && index < ChildCount() ? mChildItemDataList[index].As<T>() : Ptr<T>();
  }
};

class MTreeViewDataContainer {
 public:
  // A name that comes again adds to its group: 2 items, then 3, make one group of 5. An empty list
  // still makes the group.
  template <class T> void AddTreeViewData(const std::string& treeName, const List<Ptr<T>>& datas) {
    Tree(treeName).AddChilds(datas);
  }
  // Groups count from 0, in the order in which their names first came.
  Ptr<MTreeViewData> GetItemDataByIndex(int index) const {
    return index >= 0 && index < TreeViewItemCount() ? _itemDataList[index] : Ptr<MTreeViewData>();
  }
  // None means no such group, no such child, or a child of another type.
  template <class T> Ptr<T> GetItemChildDataByIndex(int itemIndex, int childIndex) const {
    const auto tree = GetItemDataByIndex(itemIndex);
    return tree ? tree->template GetChild<T>(childIndex) : Ptr<T>();
  }
  int TreeViewItemCount() const { return static_cast<int>(_itemDataList.size()); }
  int TotalTreeViewItemAndChildCount() const;  // the children alone

 private:
  MTreeViewData& Tree(const std::string& name);
  List<Ptr<MTreeViewData>> _itemDataList;
};

// The view itself reads only templatePath and pos, which is measured from contentCenter. The
// template's object must carry an MTreeViewItem, or the entry is logged and left out.
struct MTreeViewItemData : Counted {
  std::string templatePath, key;
  List<std::string> prevKey;
  Vec2 pos{0};
  bool isActive = false;
};
struct MTreeViewItem : Component {
  Ptr<MTreeViewItemData> treeViewItemData;
  // Runs inside SetData, when the data is stored but MTreeView hasn't placed the item yet, so it
  // can't rely on the item's position.
  virtual void Refresh() = 0;
  void SetData(Ptr<MTreeViewItemData> data) {
    treeViewItemData = data;
    Refresh();
  }
  FIELDS(MTreeViewItem, Component)
};

class MTreeView : public Component {
 public:
  Ref<Scroll> scrollRect;
  Ref<Rect> viewport, content, contentCenter;
  // Added once to the whole width and height, not on each side. SetData reads it, so a later
  // change waits for the next SetData.
  Vec2 padding{0};
  List<Lease<MTreeViewItem>> itemList;
  static Ref<MTreeView> Create(Ref<Object> parent);
  void SetData(const List<Ptr<MTreeViewItemData>>& itemDataList), Clear();
  void Created() override;
  FIELDS(MTreeView, Component, padding)

 private:
  Lease<MTreeViewItem> CreateItem(const Ptr<MTreeViewItemData>&);
};

}
