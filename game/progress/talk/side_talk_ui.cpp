/*
 * Plays queued lines as bubbles beside a talker, one at a time, while the player is in the world.
 * AddTalk puts the lines of a talk into scriptList and starts ShowTalks if it isn't running; a
 * talk added meanwhile just joins the queue. ShowTalks takes lines from the front, and EachFrame
 * hides the whole screen as soon as a page or another talk is open. Stop empties the queue and
 * ends the coroutine, and both SetData and OnRecycle go through it.
 */
#include "game/progress/talk/side_talk_ui.h"

#include "engine/app/app.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/progress/talk/talk_control.h"
#include "game/progress/talk/talking_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/core/routines/routine_kinds.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"

namespace {

bool IsHeard() { return !SubSceneControl::CurrentSceneData && !MUIManager::TakesBack(); }  // no page, no other talk

}

void SideTalkItemUI::SetData(const std::string& message) {
  tf_message->text = message;
  SetSize();
}
void SideTalkItemUI::SetSize() {
  constexpr float highest = 2000;
  // The text is measured twice: first for its width within the widest bubble allowed, then for its
  // height at the width chosen. With limits of 100 and 400, words that want 250 get 250, and a
  // single short word still gets 100.
  const float width = std::clamp(tf_message->Wants({widthMinMax.y, highest}).x, widthMinMax.x, widthMinMax.y);
  const Vec2 message = Vec2(width, tf_message->Wants({width, highest}).y) + messagePadding;
  messageTrans->size = message;
  RectTrans()->size = message + bgPadding;
}

Lease<SideTalkUI> SideTalkUI::Create() {
  auto screen = MUIManager::AddAbsoluteUI<SideTalkUI>();
  if (screen) screen->SetData();
  return screen;
}
void SideTalkUI::SetData() {
  Stop();
  talkerGO->SetActive(false);
  MUtilTransform::RecycleAllChildTransform(talkContainer);
}
void SideTalkUI::OnRecycle() {
  Stop();
  MUIItem::OnRecycle();
}
void SideTalkUI::EachFrame() {
  if (showing) canvasGroup()->alpha = IsHeard() ? 1 : 0;  // a page may open while the speaker comes
}
void SideTalkUI::Stop() {
  scriptList.clear();
  // The handle is emptied before Dispose, so a Stop that comes from within finds nothing left to
  // end.
  if (auto running = std::exchange(showing, nullptr)) running->Dispose();
}

void SideTalkUI::AddTalk(const std::string& talkKey) {
  for (auto& line : TalkControl::Get(talkKey)) scriptList.push_back(line);
  // Stop is handed over as the callback because showing must become null again; otherwise a later
  // AddTalk would queue its lines with nobody to show them.
  if (!showing && !scriptList.empty()) showing = MCoroutiner::StartCoroutine(ShowTalks(), {this, &SideTalkUI::Stop});
}

// Over the world only: whoever opens a page meanwhile hears the line anew when he comes back.
Steps SideTalkUI::ShowTalks() {
  while (!scriptList.empty()) {
    const std::string line = scriptList.front();
    // A speaker line changes the model without a bubble or a wait, and is dropped at once.
    if (line.starts_with(TalkingUI::MODEL_PREFIX)) {
      talker->SetData(line.substr(1));
      scriptList.erase(scriptList.begin());
      continue;
    }
    while (!IsHeard()) co_yield nullptr;
    if (!talkerGO->Active()) {
      talkerGO->SetScale(Vec3(0));
      talkerGO->SetActive(true);
      co_yield ScaleTo(talkerGO, Vec3(1), {.seconds = 0.5f, .ease = Ease::outBack});
    }
    auto bubble = MUIManager::Spawn<SideTalkItemUI>(talkContainer);
    if (bubble) bubble->SetData(line);
    const double end = Time::Real() + defaultDuration;
    while (Time::Real() < end && IsHeard()) co_yield nullptr;
    // A line leaves the queue when its full time has passed. If a page cut it short it stays in
    // front, and the loop waits and shows it again.
    if (Time::Real() >= end) scriptList.erase(scriptList.begin());
    talkerGO->SetActive(IsHeard());
    if (bubble) bubble->Close();
    co_yield Make<MCoroutineTime>(interval);
  }
  talkerGO->SetActive(false);
}
