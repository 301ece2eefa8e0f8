// Scenes for developers: client --scene TestScene
#pragma once
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct TestScene : Component {  // the developers' menu, with a first entry
  void FirstFrame() override;
  FIELDS(TestScene, Component)
};

struct LoadingScene : Component {  // the loading screen as long as the scene stands
  void Created() override, Destroyed() override;
  FIELDS(LoadingScene, Component)

 private:
  Lease<MUIItem> loadingUI;
};
