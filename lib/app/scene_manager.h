// Scenes: their controllers, and the way from one to the next behind the loading screen.
#pragma once
#include "engine/app/app.h"
#include "engine/app/object.h"
#include "lib/app/application_manager.h"

namespace M {

class MScene : public Component {  // one stands in every scene but the empty one
 public:
  void Created() override, Destroyed() override;
  virtual void AwakeScene() {}
  virtual void ShowScene() {}  // once the application is ready
  virtual void DestroyScene() {}
  FIELDS(MScene, Component)

 private:
  void OnState(const APPLICATION_STATE&);
};

struct OpenSceneManager : Component {  // for buttons of templates
  void OpenScene(const std::string& name) { Scene::Load(name); }
  FIELDS(OpenSceneManager, Component)
  METHODS(OpenSceneManager, OpenScene)
};

struct MSceneManager {
  static constexpr const char* EMPTY_SCENE = "EmptyScene";
  static Ref<MScene> CurrentScene;

  // Closes the screens, shows the loading screen, empties the world and loads the scene. A restart ends it.
  static Task<> LoadSceneAsync(std::string sceneName, bool showLoadingSceneUI = true,
                               bool autoHideLoadingSceneUI = true, bool clearUI = true);
  static Task<> AddSceneAsync(std::string sceneName, Callback<> callback = {});  // beside what is there
  static void ShowLoadingSceneUI(), HideLoadingSceneUI();
  static bool IsLoadingSceneUIFadingIn();  // what lies below still shines through
  static void EndSwitch();
};

}
