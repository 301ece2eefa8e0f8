// All artifacts, the chosen one with its options, and what they give together.
#pragma once
#include "engine/ui/draw.h"
#include "game/companions/artifacts/artifact_control.h"
#include "game/ui/scenes/page_host.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/cells.h"

// Declares the artifact scene, its page and the two kinds of cells on it. ArtifactUI names the
// pages, and ArtifactInfoUI keeps the selection and fills the cells. The cells hand taps back
// through the callbacks they were given, so they needn't know the page.
struct ArtifactUI : PageHost<ArtifactUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::ARTIFACT;
  static std::span<const Page> Pages();
  FIELDS(ArtifactUI, PageHost)
  METHODS(ArtifactUI, SetUI)
};

// Used both in the grid and as the large cell of the chosen artifact.
class ArtifactCell : public MUIItem {
 public:
  using Handler = Callback<Lease<ArtifactCell>>;
  static constexpr const char *FRAME_ARTIFACT = "FRAME_AVA_", *ARTIFACT = ArtifactControl::ARTIFACT;
  Ref<Image> boarder, icon;
  Ref<Object> lockGO, selectGO;
  // One for each option that can be shown; options beyond this number have no image.
  List<Ref<Image>> optionImages;
  List<Color> colorList;  // of the options' grades
  std::string key;
  void SetData(const std::string& artifactKey, Handler);
  void SetSelect(bool isSelect) { selectGO->SetActive(isSelect); }
  void OnClick() { _onSelect(this); }
  FIELDS(ArtifactCell, MUIItem, boarder, icon, lockGO, selectGO, optionImages, colorList)
  METHODS(ArtifactCell, OnClick)

 private:
  Handler _onSelect;
};

class ArtifactOptionCell : public MUIItem {
 public:
  Ref<Image> lockIcon, colorBar;
  Ref<Object> effect;  // plays whenever it appears
  Ref<Text> tf_name, tf_value;
  Color lockColor, unlockColor;
  List<Color> colorList;
  void SetData(const std::string& artifactID, int index, Callback<> onChangeLock), Refresh(), OnClick();
  // Kept from the last Refresh, so that the page can tell after a change which options were
  // rolled.
  bool isLock = false;
  FIELDS(ArtifactOptionCell, MUIItem, lockIcon, colorBar, effect, tf_name, tf_value, lockColor, unlockColor, colorList)
  METHODS(ArtifactOptionCell, OnClick)

 private:
  // Id and position are kept instead of a pointer to the option, which is looked up again for each
  // use.
  std::string _artifactID;
  size_t _index = 0;
  Callback<> _onChangeLock;
};

class ArtifactInfoUI : public MUIItem {
 public:
  // Follows from the cost at each refresh. LOCK means there is nothing to pay for, and
  // OnClickChange then sends no request.
  enum STATE { CHANGE, LOCK } state = CHANGE;
  Ref<Object> artifactContainer, abilityContainer, optionContainer, costContainer;
  Ref<ArtifactCell> infoCell;
  Ref<Text> tf_name, tf_button;
  Ref<Image> bt_change;  // linen while I have too little
  void SetData(), Refresh(), RefreshSelectedCore(), OnClickChange(), OnClickOdds();
  void Activated() override;
  FIELDS(ArtifactInfoUI, MUIItem, artifactContainer, abilityContainer, optionContainer, costContainer, infoCell,
         tf_name, tf_button, bt_change)
  METHODS(ArtifactInfoUI, OnClickChange, OnClickOdds)

 private:
  void OnClickCell(Lease<ArtifactCell>), Changed(JSONResponse&), ShowTotal();
  Cells<ArtifactCell> cells;
  // The key, not the cell, as cells are refilled. Empty until the first Refresh picks one.
  std::string _selected;
  double changed = -1;  // when its new powers were seen
};
