#pragma once

struct ItemPopupMode {
  // All one can do with it; told of it; offered to a collection, or taken back; only seen.
  enum MODE { INVEN, INFO, COLLECT_ADD, COLLECT_REMOVE, VIEW };
};
