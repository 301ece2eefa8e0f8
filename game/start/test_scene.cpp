/*
 * Gives developers a menu with a check of nested routines and a platform sample, and keeps a
 * loading window open for the life of its own scene. In the check, test yields test2 directly,
 * while test2 starts test3 itself and yields the result, so both ways of waiting are tried.
 */
#include "game/start/test_scene.h"

#include "engine/app/resources.h"
#include "lib/app/debug.h"
#include "lib/core/routines/routine.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/test_menu.h"

namespace {

Steps test3() {
  MDebug::Log("test()3");
  co_yield nullptr;
}
Steps test2() {
  MDebug::Log("test()2");
  co_yield MCoroutiner::StartCoroutine(test3());
}
Steps test() {
  MDebug::Log("test()");
  co_yield test2();
}

void RunRoutines() {  // the first steps run inside the start
  MDebug::Log("start");
  MCoroutiner::StartCoroutine(test());
  MDebug::Log("started");
}

}

void TestScene::FirstFrame() {
  MTest::Clear();
  MTest::AddButton("Routines/Start", &RunRoutines);
  MTest::AddButton("Platform", [] { Object::Copy(Resources::Template("M/Test/TarnUtilSample")); });
  // Closed only after both entries are in; Clear has removed the earlier ones.
  MTest::Close();
}

void LoadingScene::Created() { loadingUI = MUIManager::ShowPopup("Prefab/Common/LoadingSceneUI"); }
void LoadingScene::Destroyed() {
  // The lease is empty if the window has gone already.
  if (loadingUI) loadingUI->Close();
}
