// The slots in which friends lend their strength. What is chosen here goes to the server a moment after the last
// choice, or when the page is left.
#pragma once
#include "game/companions/companion_cells.h"
#include "lib/ui/widgets/cells.h"

struct AvatarData;

class AvatarLinkCell : public MUIItem {
 public:
  Ref<Object> emptyGO, filledGO, lockGO;
  Ref<CharacterUI> characterUI;
  Ref<Text> tf_ability;
  Ref<MergeStars> stars;
  void SetData(const Ptr<AvatarData>&, int slot, Callback<int> onClick);  // none: it is free. Slots from 0
  void Refresh(), OnClickCell();
  FIELDS(AvatarLinkCell, MUIItem, emptyGO, filledGO, lockGO, characterUI, tf_ability, stars)
  METHODS(AvatarLinkCell, OnClickCell)

 private:
  Ptr<AvatarData> _data;
  int _slot = 0;
  std::string _figure;  // who stands in it
  Callback<int> _onClick;
};

class AvatarLinkUI : public MUIItem {
 public:
  Ref<Object> linkContainer, itemContainer;
  void SetData(), Refresh(), OnClickAutoLink(), OnClickRemoveAll();
  void OnClickLinkCell(int slot);  // whoever stands there leaves it
  void LinkToggle(const std::string& key);
  void Missed() override { SetData(); }
  void Deactivated() override;
  FIELDS(AvatarLinkUI, MUIItem, linkContainer, itemContainer)
  METHODS(AvatarLinkUI, OnClickAutoLink, OnClickRemoveAll)

 private:
  void Change(List<std::string> links), MarkLinked(), Send(), Sent(JSONResponse&);
  static Task<> SendLater(Lease<AvatarLinkUI>, int choice);
  Cells<AvatarFrameMiniCell> cells;
  List<Lease<AvatarLinkCell>> slots;
  List<std::string> linkList;  // as it will be sent
  bool isChanged = false;
  int choices = 0;  // since the page exists
};
