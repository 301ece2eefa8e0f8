// The game's screens without the game around them: texts and settings of the local server, a picture of each.
#pragma once
#include <gmock/gmock.h>

#include <filesystem>

#include "engine/app/app.h"
#include "engine/app/driver.h"
#include "engine/ui/draw.h"
#include "game/data/config/config_manager.h"
#include "game/game.h"
#include "game/start/prepare.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/ui/mui_manager.h"
#include "tests/game/all_sheets.h"

class ScreensOfGame : public testing::Test {
 protected:
  const std::filesystem::path folder = std::filesystem::absolute("build/pictures");
  const std::filesystem::path device = folder / program_invocation_short_name;  // several programs run side by side
  bool isOpen = false;
  ScreensOfGame() {
    PrepareGame();
    std::filesystem::remove_all(device);
    std::filesystem::create_directories(device);
    Start();
  }
  ~ScreensOfGame() override { End(); }
  void Start() {
    App::Begin({.window = false, .frame = 0.05f, .set = {{"HONEYTIDE_FILES", device.string()}}});
    MProperty::Forget();
    LoadAllSheets();
    MLocaleManager::Init();
    ConfigManager::Init();
    isOpen = true;
  }
  void End() {  // whoever disposes of what the screens show ends them before
    if (!std::exchange(isOpen, false)) return;
    MUIManager::CloseAllPopup();
    MUIManager::CloseAllUIImmediately();
    MUIManager::CloseAllAbsoluteUIContainer();
    App::End();
  }
  template <class Page> static Lease<Page> Open() {  // without the screen that it belongs to
    auto sheet = MUIManager::AddUI("Prefab/Common/PopupSheet")->object;
    sheet->Get<Rect>()->size = {750, 1130};
    auto page = MUIManager::Spawn<Page>(sheet);
    page->SetData();
    Pass(0.2f);
    return page;
  }
  static void Pass(float seconds) { Driver::Frames(static_cast<int>(seconds / 0.05f + 0.5f)); }
  void Picture(const std::string& name) { Driver::Picture((folder / name).string() + ".png"); }
  static bool Toasts(const std::string& key) {
    Pass(0.3f);
    return Driver::Shown("DisappearAlertUI") && Driver::Text("DisappearAlertUI/tf_title") == MLocaleManager::Get(key);
  }
};
