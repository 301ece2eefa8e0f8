// Lists of cells in a screen.
//   cells.Fill(container, rows, [this](RecipeCell& cell, const Ptr<RecipeAssetData>& row) { cell.SetData(row); });
//   void CraftItemUI::OnClickCell(Lease<RecipeCell> cell) { cells.Choose(cell); }  // marks itself in SetSelect(bool)
//   FillList<PriceCell>(container, prices);  // none is chosen
#pragma once
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace M {

Task<> Arrange(List<Lease<MUIItem>> cells, Cancel);  // in this order, once no finger would lose what lies below it

// Things that stay keep their cells when a list is filled again: no finger on them loses its tap, no row that lies open
// closes.
template <class Cell> class KeptCells {
 public:
  template <class Rows, class F> void Fill(const Ref<Object>& in, const Rows& rows, F show) {
    const auto left = std::ranges::count_if(all, [](auto& cell) { return bool(cell); });
    if (container != in || left != std::ssize(in->Children())) {  // there are others
      container = in;
      Clear();
    }
    List<Lease<Cell>> before = std::exchange(all, {});
    const List<Whose> owners = std::exchange(shown, {});
    for (const auto& row : rows) {
      const Whose whose = OwnerOf(row);
      Lease<Cell> cell = Take(before, owners, whose);
      if (!cell) cell = MUIManager::Spawn<Cell>(TemplateOf(row), container);
      if (!cell) break;
      all.push_back(cell);
      shown.push_back(whose);
      show(*cell, row);
    }
    for (auto& gone : before) MObjectPool::Recycle(gone);
    arranging();
    arranging = Cancel();
    Arrange({all.begin(), all.end()}, arranging);
  }
  const List<Lease<Cell>>& All() const { return all; }
  void Clear() {
    all.clear();
    shown.clear();
    if (container) MUtilTransform::RecycleAllChildTransform(container);
  }

 private:
  struct Whose {  // a record, or a key; neither: nobody knows it again
    const void* record = nullptr;
    std::string key;
    bool operator==(const Whose&) const = default;
  };
  template <class T> static Whose OwnerOf(const Ptr<T>& record) { return {record.Get(), ""}; }
  template <class T> static Whose OwnerOf(const T& row) {
    if constexpr (requires { row.first; })
      return OwnerOf(row.first);
    else if constexpr (std::is_convertible_v<const T&, std::string_view>)
      return {nullptr, std::string(row)};
    else
      return {nullptr, ToText(row)};
  }

  template <class T> static std::string TemplateOf(const T& row) {  // by the class's name, unless it tells another
    if constexpr (requires { Cell::TemplateOf(row); })
      return Cell::TemplateOf(row);
    else
      return std::string(TypeName<Cell>());
  }
  static Lease<Cell> Take(List<Lease<Cell>>& before, const List<Whose>& owners, const Whose& whose) {
    if (whose == Whose()) return {};
    for (size_t i = 0; i < before.size(); ++i)
      if (before[i] && owners[i] == whose) return std::exchange(before[i], {});
    return {};
  }

  Ref<Object> container;
  List<Lease<Cell>> all;
  List<Whose> shown;  // beside `all`
  Cancel arranging;
};

template <class Cell> struct Filled : Component {  // on a container whose screen keeps no list itself
  KeptCells<Cell> cells;
};

// In place of what lies there. Each cell gets its row by SetData, a pair as two values, and whatever else is given; or
// `show` does it.
template <class Cell, class Rows, class... More>
void FillList(const Ref<Object>& container, const Rows& rows, const More&... more) {
  Ref<Filled<Cell>> list = container->Get<Filled<Cell>>();
  if (!list) list = container->Add<Filled<Cell>>();
  list->cells.Fill(container, rows, [&](auto& cell, const auto& row) {
    if constexpr (requires { (more(cell, row), ...); } && sizeof...(More) == 1)
      (more(cell, row), ...);
    else if constexpr (requires { cell.SetData(row, more...); })
      cell.SetData(row, more...);
    else
      cell.SetData(row.first, row.second, more...);
  });
}

template <class Cell> class Cells : public KeptCells<Cell> {  // one of them is chosen, or none
 public:
  template <class Rows, class F> void Fill(const Ref<Object>& in, const Rows& rows, F show) {
    [[maybe_unused]] const Lease<Cell> before = std::exchange(chosen, {});
    KeptCells<Cell>::Fill(in, rows, [&](Cell& cell, const auto& row) {
      show(cell, row);
      if constexpr (CanBeChosen)
        if (chosen.Get() != &cell) cell.SetSelect(false);  // `show` may choose it
    });
    if constexpr (CanBeChosen)
      if (before && before != chosen) before->SetSelect(false);  // it may lie outside of the list
  }
  void Choose(const Lease<Cell>& cell) {
    if (auto before = std::exchange(chosen, cell)) before->SetSelect(false);
    if (cell) cell->SetSelect(true);
  }
  const Lease<Cell>& Chosen() const { return chosen; }
  void Clear() {
    chosen = {};
    KeptCells<Cell>::Clear();
  }

 private:
  static constexpr bool CanBeChosen = requires(Cell& cell) { cell.SetSelect(false); };
  Lease<Cell> chosen;
};

}
