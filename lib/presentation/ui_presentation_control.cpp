/*
 * Runs an action at once if the player is free, and otherwise keeps it in a queue. Whenever a
 * scene queue ends, the popups have closed or the screen mode event fires, the queue is looked at
 * again and at most one action starts. The others wait for a later moment.
 */
#include "lib/presentation/ui_presentation_control.h"

#include "lib/core/util/utils.h"
#include "lib/presentation/needs.h"
#include "lib/presentation/timeline_control.h"
#include "lib/ui/mui_manager.h"

namespace M {

constinit List<Callback<>> UIPresentationControl::PresentationQueue;

namespace {

bool IsFree() {
  // Without an isBaseMode callback nobody counts as free, so everything waits.
  return PresentationNeeds::isBaseMode && PresentationNeeds::isBaseMode() && TimelineControl::IsEmpty() &&
         !MUIManager::CurrentPopup();
}
const auto moments = {&PresentationNeeds::onScreenMode, &TimelineControl::TimelineEndEvent,
                      &MUIManager::OnAllPopupClosed};

}

void UIPresentationControl::Init() {
  for (Event<>* moment : moments) MUtils::AddOnlyOne(*moment, Callback<>(&CheckPresentation));
}
void UIPresentationControl::Dispose() {
  for (Event<>* moment : moments) moment->Remove(&CheckPresentation);
  PresentationQueue.clear();  // another player may begin now
}

void UIPresentationControl::AddPresentation(Callback<> action) {
  if (IsFree()) return action();
  PresentationQueue.push_back(std::move(action));
}
void UIPresentationControl::ShowPresentation(Callback<> onPresentationStart) {
  if (IsFree()) onPresentationStart();
}
void UIPresentationControl::CheckPresentation() {
  if (PresentationQueue.empty() || !IsFree()) return;
  // Copied and taken out before it runs, since the action may itself add to the queue or clear it.
  const auto next = PresentationQueue.front();
  PresentationQueue.erase(PresentationQueue.begin());
  next();
}

}
