/*
 * Waits until no finger is down, then numbers the cells' objects from 0, skipping empty leases.
 */
#include "lib/ui/widgets/cells.h"

#include "engine/ui/input.h"

namespace M {

Task<> Arrange(List<Lease<MUIItem>> cells, Cancel) {
  if (!Input::Fingers().empty()) co_await Until([] { return Input::Fingers().empty(); });
  for (int place = 0; auto& cell : cells)
    if (cell) cell->object->SetIndex(place++);
}

}
