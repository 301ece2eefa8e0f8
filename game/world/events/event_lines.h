// What an event costs and gives, in words.
#pragma once
#include "game/data/sheets/asset_common.h"

struct EventLine {
  std::string title, text;
};
List<EventLine> EventLines(const List<KeyValueAssetData>& rows);  // one line a kind
