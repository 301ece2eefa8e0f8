/*
 * Polls the phone's back key once a frame and gives each press to the action added last, so that
 * whatever opened last closes first. With no action left, the press asks whether to quit the
 * application. Each action serves one press: whoever wants the next one too must add itself again.
 */
#include "lib/app/android_control.h"

#include "engine/app/app.h"
#include "engine/ui/input.h"
#include "lib/app/application_manager.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"

namespace M {

constinit List<Callback<>> AndroidControl::_backButtonList;
constinit Ptr<MCoroutiner> AndroidControl::polling;

void AndroidControl::Init() {
  const PLATFORM platform = ApplicationManager::Platform();
  if (platform != PLATFORM::GOOGLE && platform != PLATFORM::ONESTORE) return;
  // A second Init would otherwise leave two loops running, and one press would take two actions.
  if (polling) polling->Stop();
  polling = MCoroutiner::StartCoroutine(CheckInputStart());
}
Steps AndroidControl::CheckInputStart() {
  for (;; co_yield nullptr)
    if (Input::Back()) OnClickBackButton();
}

void AndroidControl::OnClickBackButton() {
  if (_backButtonList.empty())
    return MUIManager::ShowConfirm("", MLocaleManager::Get("APPLICATION_END"), MLocaleManager::Get("OK"),
                                   MLocaleManager::Get("CANCEL"), &ApplicationManager::Quit, {});
  const Callback<> top = _backButtonList.back();
  // Taken off before it is called: an action that adds a new one would otherwise lose that one to
  // pop_back.
  _backButtonList.pop_back();
  top();
}
void AndroidControl::AddBackButtonEvent(Callback<> action) { _backButtonList.push_back(std::move(action)); }
void AndroidControl::RemoveBackButtonEvent(const Callback<>& action) {
  // Takes the oldest equal action; one that has already run is gone from the list, and nothing
  // happens.
  const auto found = std::find(_backButtonList.begin(), _backButtonList.end(), action);
  if (found != _backButtonList.end()) _backButtonList.erase(found);
}

bool MNativeManager::GetKeyboardHeight(int& height) {
  height = static_cast<int>(Device::KeyboardHeight());
  return true;
}

}
