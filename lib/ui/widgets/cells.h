// Lists of cells in a screen.
//   cells.Fill(container, rows, [this](RecipeCell& cell, const Ptr<RecipeAssetData>& row) { cell.SetData(row); });
//   void CraftItemUI::OnClickCell(Lease<RecipeCell> cell) { cells.Choose(cell); }  // marks itself in SetSelect(bool)
//   FillList<PriceCell>(container, prices);  // none is chosen
#pragma once
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace M {

// In place of what lies there. Each cell gets its row by SetData, a pair as two values, and whatever else is given; or
// `show` does it.
template <class Cell, class Rows, class... More>
void FillList(const Ref<Object>& container, const Rows& rows, const More&... more) {
  MUtilTransform::RecycleAllChildTransform(container);
  for (auto& row : rows) {
    const Lease<Cell> cell = MUIManager::Spawn<Cell>(container);
    if (!cell) return;
    if constexpr (requires { (more(*cell, row), ...); } && sizeof...(More) == 1)
      (more(*cell, row), ...);
    else if constexpr (requires { cell->SetData(row, more...); })
      cell->SetData(row, more...);
    else
      cell->SetData(row.first, row.second, more...);
  }
}

// A list that changes while one looks. Things that stay keep their cells: no finger on them loses its tap, no row that
// lies open closes.
template <class Cell> class Cells {
 public:
  template <class Rows, class F> void Fill(const Ref<Object>& in, const Rows& rows, F show) {
    const bool isOld = std::ranges::any_of(all, [](auto& cell) { return !cell; });  // of an earlier use of the screen
    if (container != in || all.empty() || isOld) container = in, Clear();
    List<Lease<Cell>> before = std::exchange(all, {});
    const List<Whose> owners = std::exchange(shown, {});
    if constexpr (CanBeChosen) Choose({});  // it may lie outside of the list
    for (auto& row : rows) {
      const Whose whose = OwnerOf(row);
      Lease<Cell> cell = Take(before, owners, whose);
      if (!cell) cell = MUIManager::Spawn<Cell>(container);
      if (!cell) break;
      Place(*cell->object, all.size());
      all.push_back(cell), shown.push_back(whose);
      show(*cell, row);
      if constexpr (CanBeChosen)
        if (cell != chosen) cell->SetSelect(false);  // `show` may choose it
    }
    for (auto& gone : before) MObjectPool::Recycle(gone);
  }
  void Choose(const Lease<Cell>& cell) {
    if (auto before = std::exchange(chosen, cell)) before->SetSelect(false);
    if (cell) cell->SetSelect(true);
  }
  const Lease<Cell>& Chosen() const { return chosen; }
  const List<Lease<Cell>>& All() const { return all; }
  void Clear() {
    all.clear(), shown.clear(), chosen = {};
    if (container) MUtilTransform::RecycleAllChildTransform(container);
  }

 private:
  static constexpr bool CanBeChosen = requires(Cell& cell) { cell.SetSelect(false); };
  struct Whose {  // a record, or a key; neither: nobody knows it again
    const void* record = nullptr;
    std::string key;
    bool operator==(const Whose&) const = default;
  };
  template <class T> static Whose OwnerOf(const Ptr<T>& record) { return {record.Get(), ""}; }
  static Whose OwnerOf(const std::string& key) { return {nullptr, key}; }
  template <class T> static Whose OwnerOf(const T&) { return {}; }

  static Lease<Cell> Take(List<Lease<Cell>>& before, const List<Whose>& owners, const Whose& whose) {
    if (whose == Whose()) return {};
    for (size_t i = 0; i < before.size(); ++i)
      if (before[i] && owners[i] == whose) return std::exchange(before[i], {});
    return {};
  }
  void Place(Object& cell, size_t index) const {
    if (container->Children()[index].Get() != &cell) cell.SetIndex(static_cast<int>(index));
  }

  Ref<Object> container;
  List<Lease<Cell>> all;
  List<Whose> shown;  // beside `all`
  Lease<Cell> chosen;
};

}
