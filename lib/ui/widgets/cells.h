// A list of cells in a screen, one of them chosen. A cell marks itself in SetSelect(bool).
//   cells.Fill(container, rows, [this](RecipeCell& cell, const Ptr<RecipeAssetData>& row) { cell.SetData(row); });
//   void CraftItemUI::OnClickCell(Lease<RecipeCell> cell) { cells.Choose(cell); }
#pragma once
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace M {

template <class Cell> class Cells {
 public:
  template <class Rows, class F> void Fill(const Ref<Object>& in, const Rows& rows, F show) {
    container = in;
    Clear();  // also what an earlier use of the screen has left
    for (auto& row : rows) {
      Lease<Cell> cell = MUIManager::Spawn<Cell>(container);
      if (!cell) return;
      all.push_back(cell);
      show(*cell, row);
      if (cell != chosen) cell->SetSelect(false);  // `show` may choose it
    }
  }
  void Choose(const Lease<Cell>& cell) {
    if (auto before = std::exchange(chosen, cell)) before->SetSelect(false);
    if (cell) cell->SetSelect(true);
  }
  const Lease<Cell>& Chosen() const { return chosen; }
  const List<Lease<Cell>>& All() const { return all; }
  void Clear() {
    all.clear(), chosen = {};
    if (container) MUtilTransform::RecycleAllChildTransform(container);
  }

 private:
  Ref<Object> container;
  List<Lease<Cell>> all;
  Lease<Cell> chosen;
};

}
