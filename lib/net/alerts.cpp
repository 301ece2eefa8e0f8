#include "lib/net/alerts.h"

#include "lib/app/locale_manager.h"
#include "lib/net/surroundings.h"

namespace M {

void AlertAndRestart(const std::string& title, const std::string& text) {
  TheSurroundings().showAlert(title, text, [] { TheSurroundings().restart(); });
}
void AlertDisconnected() {
  AlertAndRestart(MLocaleManager::Get("DISCONNECTED"), MLocaleManager::Get("DISCONNECTED_D"));
}

}
