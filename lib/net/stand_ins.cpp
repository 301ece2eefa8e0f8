#include "lib/net/stand_ins.h"

#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace M {

namespace {

StandIns InTheProgram() {  // tests put others in their place
  StandIns all;
  all.showAlert = [](auto title, auto text, auto done) { MUIManager::ShowAlert(title, text, done); };
  all.showToast = [](auto text) { DisappearAlertUI::Create(text); };
  all.showLoading = [] { MUIManager::showLoading(.25f, true); };
  all.hideLoading = &MUIManager::hideLoading;
  return all;
}

}

StandIns& TheStandIns() {
  static StandIns& all = *new StandIns(InTheProgram());
  return all;
}

}
