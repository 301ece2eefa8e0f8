#include "lib/net/alerts.h"

#include "lib/app/locale_manager.h"
#include "lib/net/stand_ins.h"

namespace M {

void AlertAndRestart(const std::string& title, const std::string& text) {
  TheStandIns().showAlert(title, text, [] { TheStandIns().restart(); });
}
void AlertDisconnected() {
  AlertAndRestart(MLocaleManager::Get("DISCONNECTED"), MLocaleManager::Get("DISCONNECTED_D"));
}

}
