/*
 * Lets the player try out a look on a separate record and hands it over only when it is confirmed.
 * Open adds the screen, and SetData makes a placeholder MinoData that starts from the player's
 * present look and goes to the viewer. Clicks on parts go through Choose, which writes one key of
 * customData and refreshes the record; a change of gender is handled apart, as it drops other
 * parts as well. OnClickOK sends the whole look, through the tutorial or through MinoControl.
 */
#include "game/hero/character_customizing_ui.h"

#include "engine/picture/models/figure.h"
#include "game/character/control/mino_control.h"
#include "game/data/records/mino_data.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/ui/widgets/tabs.h"
#include "lib/net/event_bus.h"
#include "lib/ui/mui_manager.h"

namespace {

// Step 2 still counts: it hides the close button and sends OK through the tutorial, while step 3
// gets the ordinary screen.
bool IsTutorial() { return TutorialControl::Step() <= 2; }  // it asks for a look, too

// Only a successful answer takes the scene away; after a failure the screen stays, with the choice
// still in it.
void OnChosen(JSONResponse& answer) {
  if (answer.IsSuccess()) SubSceneControl::PopSceneData(SCENE_MODE::CHARACTER_CUSTOM);
}

}

void LookFace::Created() {
  const auto face = Object::New("face", object)->Add<Figure>();  // without a rectangle: it is no picture
  face->model = {"face"};
  face->wears = wears;
  face->object->LayerTree(MUIManager::UILayerNum());
}

SubSceneControl::Screens CharacterCustomizingUI::Open() {
  auto screen = MUIManager::AddUI<CharacterCustomizingUI>();
  if (!screen) return {};
  screen->SetData();
  return {screen};
}

void CharacterCustomizingUI::Created() {
  MUIItem::Created();
  // Added at creation, so that the tab selected at the end of SetData already reaches the handler.
  tabUI->TabChange.Add({this, &CharacterCustomizingUI::TabChangeHandler});
}

void CharacterCustomizingUI::SetData() {
  minoData = Make<MinoData>(MinoData::DUMY);
  minoData->preset->ava = MinoControl::MyMinoData()->preset->ava;
  minoData->customData = MinoControl::MyMinoData()->customData;  // who changes a part keeps the others
  // This record is filled by hand and not by a load, so it must be marked as set before the viewer
  // gets it.
  minoData->refreshableDataState = REFRESHABLE_DATA_STATE::SETTED_DATA;
  characterViewerUI->SetData(minoData);
  // HAIR and EYEBROW stand twice because both genders' lists share one key: with hair 3, both
  // groups are told to select 3, though only one of them is shown.
  const std::pair<Ref<GroupToggleContainer>, const char*> groups[] = {
      {tgc_gender, "GENDER"}, {tgc_skinColr, "SKIN_COLOR"}, {tgc_m_hair, "HAIR"}, {tgc_m_eyebrow, "EYEBROW"},
      {tgc_f_hair, "HAIR"},   {tgc_f_eyebrow, "EYEBROW"},   {tgc_beard, "BEARD"}, {tgc_hairColr, "HAIR_COLOR"}};
  for (auto& [group, part] : groups) group->Select(minoData->GetCustomData(part));
  bt_close->SetActive(!IsTutorial());
  SelectTab("GENDER");
}

void CharacterCustomizingUI::SelectTab(const std::string& tab) { tabUI->SetSelectedTab(tab); }

void CharacterCustomizingUI::TabChangeHandler(const std::string& tab) {
  // A tab may change before SetData has made the record; the male lists are taken then.
  const bool isFemale = minoData && minoData->GetCustomData("GENDER") != 0;
  genderPannel->SetActive(tab == "GENDER");
  hairPannel->SetActive(tab == "HAIR");
  eyebrowsPannel->SetActive(tab == "EYEBROW");
  if (tab == "HAIR") {
    hairMaleContainer->SetActive(!isFemale);
    hairFemaleContainer->SetActive(isFemale);
  }
  if (tab == "EYEBROW") {
    eyebrowsMaleContainer->SetActive(!isFemale);
    eyebrowsFemaleContainer->SetActive(isFemale);
  }
}

void CharacterCustomizingUI::OnClickGenderItem(int index) {
  // Going on for the gender already worn would throw away the chosen hair, eyebrows and beard.
  if (minoData->GetCustomData("GENDER") == index) return;
  auto& look = minoData->customData;
  look["GENDER"] = index;
  // Those indexes were chosen from the other gender's lists and mean nothing in the new ones; skin
  // and hair colour are kept.
  for (const char* part : {"HAIR", "EYEBROW", "BEARD"}) look.Remove(part);
  if (index != 0) {
    tgc_f_hair->Select(0);
    tgc_f_eyebrow->Select(0);
  } else {
    tgc_m_hair->Select(0);
    tgc_m_eyebrow->Select(0);
    tgc_beard->Select(0);
  }
  // The parts were changed without Choose and its refresh, so the viewer is given the record
  // again.
  characterViewerUI->SetData(minoData);
}

void CharacterCustomizingUI::Choose(const char* part, int index) {
  // Find tells a part that was never chosen from one chosen as 0, so a first click on 0 is still
  // written.
  const int* chosen = minoData->customData.Find(part);
  if (chosen && *chosen == index) return;
  minoData->customData[part] = index;
  minoData->Refresh({REFRESH_TYPE::CHANGE, "customData", part});
}
void CharacterCustomizingUI::OnClickSkinColorItem(int index) { Choose("SKIN_COLOR", index); }
void CharacterCustomizingUI::OnClickHairItem(int index) { Choose("HAIR", index); }
void CharacterCustomizingUI::OnClickEyebrowItem(int index) { Choose("EYEBROW", index); }
void CharacterCustomizingUI::OnClickBeardItem(int index) { Choose("BEARD", index); }
void CharacterCustomizingUI::OnClickHairColorItem(int index) { Choose("HAIR_COLOR", index); }

void CharacterCustomizingUI::OnClickOK() {
  // Here the screen waits for OnChosen; outside the tutorial it closes at once, without waiting
  // for an answer.
  if (IsTutorial()) return TutorialControl::NextTutorial(&OnChosen, List<std::string>{ToText(minoData->customData)});
  MinoControl::SetCustomData(minoData->customData);
  OnClickClose();
}
void CharacterCustomizingUI::OnClickClose() { SubSceneControl::Back(); }
