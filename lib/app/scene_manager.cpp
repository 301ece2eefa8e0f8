/*
 * Moves the game between scenes and ties each scene's controller to the application's state.
 * LoadSceneAsync starts the coroutine Switch, which goes through the empty scene to the target. An
 * MScene makes itself CurrentScene when created and waits in OnState for DONE before it calls
 * ShowScene. The show, hide and query functions share one lease on the loading screen.
 */
#include "lib/app/scene_manager.h"

#include "engine/app/app.h"
#include "lib/ui/covers.h"
#include "lib/ui/mui_manager.h"

namespace M {

constinit Ref<MScene> MSceneManager::CurrentScene;

namespace {

constinit Lease<LoadingSceneUI> loadingUI;

Cancel& TheSwitch() {
  static Cancel& under = *new Cancel;
  return under;
}

Task<> Switch(Cancel, std::string sceneName, bool showLoading, bool hideLoading, bool clearUI) {
  if (clearUI) MUIManager::CloseAllUIImmediately();
  if (showLoading) {
    MSceneManager::ShowLoadingSceneUI();
    if (loadingUI) co_await Delay(loadingUI->waitTime);
  }
  // The old scene is replaced by the empty one before the target begins to load.
  co_await Scene::Load(MSceneManager::EMPTY_SCENE);
  co_await Scene::Load(sceneName);
  co_await EndOfFrame();
  if (hideLoading) MSceneManager::HideLoadingSceneUI();
}

}

void MScene::Created() {
  ApplicationManager::Instance();
  MSceneManager::CurrentScene = this;
  const APPLICATION_STATE now = ApplicationManager::state.Current();
  if (now == APPLICATION_STATE::RESTART || now == APPLICATION_STATE::NONE) ApplicationManager::Start();
  ApplicationManager::state.AddStateChangeHandler({this, &MScene::OnState});
  AwakeScene();
}
void MScene::Destroyed() {
  ApplicationManager::state.RemoveStateChangeHandler({this, &MScene::OnState});
  DestroyScene();
}

void MScene::OnState(const APPLICATION_STATE& now) {
  if (now == APPLICATION_STATE::DONE) ShowScene();
  // Each of these three states ends the wait, so ShowScene runs at most once per registration.
  if (now == APPLICATION_STATE::DONE || now == APPLICATION_STATE::RESTART || now == APPLICATION_STATE::ERROR)
    ApplicationManager::state.RemoveStateChangeHandler({this, &MScene::OnState});
}

Task<> MSceneManager::LoadSceneAsync(std::string sceneName, bool showLoadingSceneUI, bool autoHideLoadingSceneUI,
                                     bool clearUI) {
  return Switch(TheSwitch(), std::move(sceneName), showLoadingSceneUI, autoHideLoadingSceneUI, clearUI);
}
Task<> MSceneManager::AddSceneAsync(std::string sceneName, Callback<> callback) {
  co_await Scene::Add(sceneName);
  callback();
}
void MSceneManager::EndSwitch() {
  TheSwitch()();
  // A fresh token replaces the used one, so later loads aren't tied to the ended switch.
  TheSwitch() = Cancel();
}

void MSceneManager::ShowLoadingSceneUI() {
  if (!loadingUI) loadingUI = MUIManager::AddAbsoluteUI<LoadingSceneUI>();
}
void MSceneManager::HideLoadingSceneUI() {
  // The shared lease is emptied before Close runs, so a second call finds nothing to close.
  if (auto shown = std::exchange(loadingUI, {})) shown->Close();
}
bool MSceneManager::IsLoadingSceneUIFadingIn() { return loadingUI && loadingUI->UIState() != UI_STATE::SHOW; }

}
