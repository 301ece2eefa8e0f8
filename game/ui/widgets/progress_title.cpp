/*
 * Shows one title at a time with a picture that keeps turning. Both functions of TitleControl work
 * through the same shared lease, and showing a title first closes the one before.
 */
#include "game/ui/widgets/progress_title.h"

#include "engine/app/app.h"
#include "engine/ui/draw.h"
#include "lib/ui/mui_manager.h"

void ProgressTitleUI::SetData(const std::string& title) { tf_title->text = title; }
void ProgressTitleUI::EachFrame() {
  angle += Time::RealFrame() * rotateSpeed;
  imageTrans->SetLocalTurn(FromAngles({0, 0, angle}));
}

Lease<ProgressTitleUI> TitleControl::ShowProgressTitle(const std::string& title, float height) {
  CloseProgressTitleUI();
  CurrentProgressTitle = MUIManager::AddAbsoluteUI<ProgressTitleUI>("Prefab/Common/ProgressTitleUI");
  if (!CurrentProgressTitle) return {};
  CurrentProgressTitle->SetData(title);
  CurrentProgressTitle->RectTrans()->pos = {0, height};
  return CurrentProgressTitle;
}
void TitleControl::CloseProgressTitleUI() {
  // The shared lease is emptied first, so it no longer points to the title while that closes.
  if (auto before = std::exchange(CurrentProgressTitle, {})) before->Close();
}
