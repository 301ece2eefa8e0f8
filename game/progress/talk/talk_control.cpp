/*
 * Looks up conversations in the talk sheet and keeps at most one of them open. Get and GetOrNull
 * read the lines for the player's language; Show opens the window and gives it the key, and the
 * window itself calls Close when the talk ends. The lease talkingUI is the shared mark that a talk
 * is open.
 */
#include "game/progress/talk/talk_control.h"

#include "game/progress/talk/talking_ui.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/assets/sheet.h"
#include "lib/ui/mui_manager.h"

constinit Lease<TalkingUI> TalkControl::talkingUI;
constinit Event<> TalkControl::OnChange;

namespace {

const Sheet* TalkSheet() {
  const auto name = MProperty::Get("ApplicationManager", MProperty::RESOURCES).GetString("talkSheetName");
  return name ? Sheets::Named(*name) : nullptr;
}

// Tries the player's language, then English, and takes the first that has lines. Without a sheet
// or a match the result is an empty list.
TalkControl::Lines LinesOf(const std::string& id, bool log) {
  const Sheet* sheet = TalkSheet();
  for (const std::string& language : {MLocaleManager::ISOCode(), std::string("en")}) {  // some lack a translation
    const auto* lines = sheet ? static_cast<const TalkControl::Lines*>(sheet->FieldOf(id, language, log)) : nullptr;
    log = false;  // it has been told
    if (lines && !lines->empty()) return *lines;
  }
  return {};
}

}

TalkControl::Lines TalkControl::Get(const std::string& id) { return LinesOf(id, true); }
TalkControl::Lines TalkControl::GetOrNull(const std::string& id) { return LinesOf(id, false); }
void TalkControl::Set(const std::string& jsonData) {
  if (const Sheet* sheet = TalkSheet()) sheet->SetDataFromText(jsonData, 0);
}

bool TalkControl::Show(const std::string& key, Callback<> complateHandler) {
  if (talkingUI) return false;
  talkingUI = MUIManager::AddAbsoluteUI<TalkingUI>();
  if (!talkingUI) {
    // No window could be made, so the handler runs at once and whoever waits for the end of the
    // talk isn't left hanging.
    complateHandler();
    return true;
  }
  // Told before SetData, because a talk without lines ends inside that call and its end would
  // otherwise be announced before its start.
  OnChange();
  talkingUI->SetData(key, complateHandler);
  return true;
}
void TalkControl::Close() {
  // The lease is emptied first, so a listener of OnChange can already open the next talk.
  auto open = std::exchange(talkingUI, {});
  if (!open) return;
  open->Close();
  OnChange();
}
