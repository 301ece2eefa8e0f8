// Where the player chooses a look: on a figure of its own, until it is confirmed.
#pragma once
#include "game/presentation/model_viewer_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/ui/widgets/buttons.h"

class TabUI;

struct LookFace : Component {  // on a button: what it stands for
  List<std::string> wears;     // models
  void Created() override;
  FIELDS(LookFace, Component, wears)
};

struct CharacterCustomizingUI : MUIItem {
  Ref<ModelViewerUI> characterViewerUI;
  Ref<TabUI> tabUI;
  Ref<Object> bt_close;  // the tutorial waits for a choice
  // One for each tab; TabChangeHandler shows the one that is open and hides the other two.
  Ref<Object> genderPannel, hairPannel, eyebrowsPannel;
  // Within a panel, one list for each gender. They are switched when their tab opens, not at the
  // change of gender, which is made on another tab.
  Ref<Object> hairMaleContainer, hairFemaleContainer, eyebrowsMaleContainer, eyebrowsFemaleContainer;
  // Their selection mirrors customData, so SetData and a change of gender must set both.
  Ref<GroupToggleContainer> tgc_gender, tgc_skinColr, tgc_m_hair, tgc_m_eyebrow, tgc_f_hair, tgc_f_eyebrow, tgc_beard,
      tgc_hairColr;
  // Made anew by SetData and null before it; the click handlers need it to be there.
  Ptr<MinoData> minoData;  // the figure

  static SubSceneControl::Screens Open();
  void Created() override;
  void SetData(), SelectTab(const std::string& tab), TabChangeHandler(const std::string& tab);
  // The number is the index of the chosen item. Gender 0 takes the male lists, any other the
  // female ones.
  void OnClickGenderItem(int), OnClickSkinColorItem(int), OnClickHairItem(int), OnClickEyebrowItem(int),
      OnClickBeardItem(int), OnClickHairColorItem(int);
  void OnClickOK(), OnClickClose();
  FIELDS(CharacterCustomizingUI, MUIItem, characterViewerUI, tabUI, bt_close, genderPannel, hairPannel, eyebrowsPannel,
         hairMaleContainer, hairFemaleContainer, eyebrowsMaleContainer, eyebrowsFemaleContainer, tgc_gender,
         tgc_skinColr, tgc_m_hair, tgc_m_eyebrow, tgc_f_hair, tgc_f_eyebrow, tgc_beard, tgc_hairColr)
  METHODS(CharacterCustomizingUI, OnClickGenderItem, OnClickSkinColorItem, OnClickHairItem, OnClickEyebrowItem,
          OnClickBeardItem, OnClickHairColorItem, OnClickOK, OnClickClose)

 private:
  // Writes one part and refreshes the figure, or does nothing if that index is already chosen.
  void Choose(const char* part, int index);
};
