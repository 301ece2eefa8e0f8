// Asks at once what to plant.
#pragma once
#include "game/game.h"
#include "lib/ui/mui_item.h"

class SpotObject;

class PlantEventUI : public MUIItem {
 public:
  List<std::string> containsTag{"PLANT"};  // things with one of these can be planted
  void SetData(SpotObject&, const std::string& eventKey);
  void Close() override;
  FIELDS(PlantEventUI, MUIItem, containsTag)

 private:
  void SelectPopupClosed();
  Lease<MUIItem> picker;
};
