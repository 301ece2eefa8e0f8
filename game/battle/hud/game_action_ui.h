// The buttons round the thumb: for now those of the things and areas at hand. Fights add theirs.
#pragma once
#include "game/world/spots/spot_object.h"
#include "lib/ui/mui_item.h"

class GameActionUI : public MUIItem {
 public:
  static constexpr float nearDistance = 1.5f;  // between my character and the edge of a thing
  Ref<Object> eventButtonContainer;
  void SetData();
  bool SetNearSpot(const Lease<SpotObject>&);  // false: it is the same as before
  void RefreshEventUI();
  void Clear();
  void Deactivated() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { RefreshEventUI(); }
  FIELDS(GameActionUI, MUIItem, eventButtonContainer)

 private:
  void UpdateAreaEvent(), OpenWorldMap() const;
  void AddAreaButtons(SpotObject&), AddNearButtons(SpotObject&), AddStructureButtons(SpotObject&);
  void AddButton(SpotObject&, const std::string& action, const std::string& eventKey);
  List<Lease<SpotObject>> includeAreaSpot;  // my character stands in their areas
  Lease<SpotObject> nearSpot;
};
