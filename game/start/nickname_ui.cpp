/*
 * Lets the player type a name and sends it either as a rename or as a step of the tutorial. Each
 * change in the field runs through NicknameChangeHandler, which writes back the cleaned and
 * shortened text, so OnClickOK judges exactly what the player sees.
 */
#include "game/start/nickname_ui.h"

#include "game/data/config/people.h"
#include "game/data/names.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/world/needs.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/net/request.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

std::string Shorten(const std::string& name) {
  // Plain ASCII names have a limit of their own; a single other character puts the whole name
  // under the other one.
  const int most = MUtilString::IsASCII(name) ? ConfigManager::ASCII_NICK_MAX : ConfigManager::UNICODE_NICK_MAX;
  return MUtilString::SubstringEx(name, 0, most);
}

void OnRenamed(JSONResponse& answer) {
  // After a failure the screen stays open with the name still in it.
  if (answer.IsSuccess()) SubSceneControl::ShowBaseScene(true);
}
void OnNamed(JSONResponse& answer) {
  if (answer.IsSuccess()) SubSceneControl::Back();
}

}

SubSceneControl::Screens NickNameUI::Open() {
  auto screen = MUIManager::AddAbsoluteUI<NickNameUI>();
  if (!screen) return {};
  screen->SetData();
  return {screen};
}

void NickNameUI::Created() {
  MUIItem::Created();
  if_nickname->onChange.Add({this, &NickNameUI::NicknameChangeHandler});
}

void NickNameUI::SetData() {
  tf_title->text = MLocaleManager::Get("INPUT_NICKNAME");
  tf_placeholder->text = MLocaleManager::Get("INPUT_NICKNAME_HOLDER");
  tf_tip->text = MLocaleManager::Get("INPUT_NICKNAME_TIP");
  tf_ok->text = MLocaleManager::Get("OK");
  if_nickname->Set("");
  const bool mayGoBack = WorldNeeds::tutorialStep() > 1;
  bt_cancel->SetActive(mayGoBack);
  if (!mayGoBack) if_nickname->Focus();  // else the back key would only end the writing
}

void NickNameUI::NicknameChangeHandler(const std::string& text) {
  // Setting the field calls this handler again; the comparison ends that second round.
  if (text == name) return;  // written by the last line here
  std::string typed = text;
  // The field never shows a blank at the end, so it is put back here: after "Ann" and a blank, the
  // next text is "AnnB", which becomes "Ann B".
  if (isBlankPending && typed.size() > name.size() && typed.starts_with(name)) typed.insert(name.size(), " ");
  typed = MUtilString::ParseToName(typed, static_cast<int>(typed.size()));  // folds blanks
  const std::string cut = Shorten(std::string(Trim(typed)));
  // Cutting can leave a blank at the end too: with a limit of four, "Ann Bo" becomes "Ann " and is
  // shown as "Ann".
  isBlankPending = typed.ends_with(' ') || cut.ends_with(' ');
  // The name has to be stored before the field is set, or the check at the top would not recognise
  // the text.
  name = Trim(cut);
  if_nickname->Set(name);
}

void NickNameUI::OnClickOK() {
  const auto refuse = [](const std::string& why) { DisappearAlertUI::Create(why, "SAY_NOT"); };
  std::string invalid;
  if (name.empty()) return refuse(MLocaleManager::Get("ENTER_THE_TEXT"));
  if (BanControl::IsBanWord(name)) return refuse(MLocaleManager::Get("CAN_NOT_USE_BAN_WORD"));
  // The validator fills in the offending part, which is shown in brackets after the message.
  if (!ConfigManager::NAME_VALIDATOR.Validate(name, invalid))
    return refuse(MLocaleManager::Get("INVALID_WORD") + " [" + invalid + "]");
  const int step = WorldNeeds::tutorialStep();
  // Step 0 is the tutorial's own naming; from step 1 on the name goes out as a rename.
  if (step > 0) return UserControl::ChangeName(name, &OnRenamed);
  TutorialControl::NextTutorial(&OnNamed, List<std::string>{ToText(name)});
}
void NickNameUI::OnClickCancel() { SubSceneControl::Back(); }
