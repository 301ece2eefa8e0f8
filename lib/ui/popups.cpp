/*
 * Fills the standard popups and passes on their answers, and shows short notices that stack by
 * themselves. Answers are taken out of the popup before it closes, so each is given once and none
 * is read from a popup that is gone. Notices are screens from the pool, not popups, and find each
 * other by a search through all living ones.
 */
#include "lib/ui/popups.h"

#include "engine/sound/sound.h"
#include "engine/ui/draw.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/scrolling.h"

namespace M {

namespace {
void Write(Ref<Text> field, const std::string& text) {  // a template may lack it
  if (field) field->text = text;
}
// A title that comes alone is all there is to say, and may be long: it stands where there is room for it.
template <class Popup> void Say(Popup& popup, const std::string& title, const std::string& description) {
  // Only if the template has a description field can the title move there; the title's object is
  // then switched off, so that the text isn't seen twice.
  const bool isAlone = description.empty() && popup.tf_description;
  Write(popup.tf_title, title);
  Write(popup.tf_description, isAlone ? title : description);
  if (popup.titleGO) popup.titleGO->SetActive(!isAlone && !title.empty());
}
}

void MAlert::InitData(Callback<> then, const std::string& title, const std::string& description,
                      const std::string& okLabel) {
  callback = then;
  Say(*this, title, description);
  Write(tf_ok, okLabel);
  if (tf_description) ShowFrom(tf_description->object);  // a long notice scrolls
}
void MAlert::InitData(Callback<> then, const std::string& title, const std::string& description) {
  InitData(then, title, description, "OK");
}

void MAlert::OnOK() { AnswerAndClose(std::exchange(callback, {})); }

void MAlert::OnBack() {
  // The local copy outlives the alert, which closing may end. The callback runs after that, so it
  // may open the next popup.
  const auto then = std::exchange(callback, {});
  MUIItem::OnBack();
  then();
}

void MConfirm::InitData(const std::string& title, const std::string& description, const std::string& okLabel,
                        const std::string& cancelLabel, Callback<> ok, Callback<> cancel) {
  Say(*this, title, description);
  Write(tf_ok, okLabel);
  Write(tf_cancel, cancelLabel);
  okCallback = ok;
  cancelCallback = cancel;
}

void MConfirm::Answer(Callback<> answer) {
  // The answer was passed by value, so emptying both members doesn't touch it, and a second tap
  // finds nothing to call.
  okCallback = cancelCallback = {};
  AnswerAndClose(answer);
}
void MConfirm::OnOK() { Answer(okCallback); }
void MConfirm::OnCancel() { Answer(cancelCallback); }

void MConfirm::OnBack() {
  const auto answer = std::exchange(cancelCallback, {});
  okCallback = {};
  MUIItem::OnBack();
  answer();
}

// One slot for all: a later CheckCondition replaces the callback of an earlier one.
Callback<bool> ConfirmConditionPopup::_onConfirm;

void ConfirmConditionPopup::CheckCondition(Callback<bool> onConfirm) {
  _onConfirm = onConfirm;
  if (MProperty::Get("ApplicationManager", MProperty::PERSISTANT).GetBool(CONDITIONS_KEY, false))
    return onConfirm(true);
  auto popup = MUIManager::ShowPopup<ConfirmConditionPopup>();
  if (!popup) return;
  Write(popup->tf_title, MLocaleManager::Get("CONFIRM"));
  Write(popup->tf_condition, MLocaleManager::Get("CONFIRM_D"));
}

void ConfirmConditionPopup::Answer(bool agreed) {
  // The callback may close this popup or start another CheckCondition. The lease tells whether the
  // popup is still there, and the copy keeps the running callback from being replaced.
  const Lease<MUIItem> self(this);
  const auto tell = _onConfirm;
  tell(agreed);
  if (self) OnBack();
}
void ConfirmConditionPopup::OnClickOK() {
  // Stored before answering, so a check made from within the callback already finds the consent.
  MProperty::Get("ApplicationManager", MProperty::PERSISTANT).SetProperty(CONDITIONS_KEY, true);
  Answer(true);
}
void ConfirmConditionPopup::OnClickCancel() { Answer(false); }

void MGivesWay::EachFrame() { window->alpha = MUIManager::CurrentPopup() ? 0 : 1; }

void Toast(const std::string& key) { DisappearAlertUI::Create(MLocaleManager::Get(key), "SAY_" + key); }

namespace {

// Over the world below what the display has up there; over screens and popups in the top line, for below it stands what
// the notice speaks of.
float Lift() {
  // Negative, because a larger top pad moves a notice down.
  constexpr float toTopLine = 210;
  return MUIManager::TakesBack() || DisappearAlertUI::IsWorldCovered() ? -toTopLine : 0;
}

// The newest notice stands on top, the others below it; what is said again is said once.
void MakeRoomFor(const DisappearAlertUI& newest) {
  constexpr float gap = 8;
  const auto pill = [](const DisappearAlertUI& toast) { return toast.tf_title->object->Parent(); };
  // Switched on before it is measured; a notice from the pool may have been switched off as a
  // duplicate.
  pill(newest)->SetActive(true);
  newest.object->Get<Flow>()->pad.t = Lift();  // it may come from the pool
  const auto rect = pill(newest)->Get<Rect>();
  rect->Arrange();
  const auto all = Object::All<DisappearAlertUI>();
  for (auto& older : all) {
    if (&*older == &newest || !pill(*older)->ActiveInTree()) continue;
    if (older->tf_title->text != newest.tf_title->text) continue;
    pill(*older)->SetActive(false);
    // The new notice takes the place of the equal one, so the others needn't move.
    return void(newest.object->Get<Flow>()->pad.t = older->object->Get<Flow>()->pad.t);
  }
  for (auto& older : all)
    if (&*older != &newest) older->object->Get<Flow>()->pad.t += rect->Size().y + gap;
}

}

bool (*DisappearAlertUI::IsWorldCovered)() = [] { return false; };

Lease<DisappearAlertUI> DisappearAlertUI::Create(const std::string& title, const std::string& sound) {
  auto toast = MUIManager::AddUI<DisappearAlertUI>(MUIManager::GetUI("DisappearAlert"));
  if (!toast) return toast;
  // The text must be set first: MakeRoomFor compares it and measures the pill around it.
  toast->SetData(title);
  MakeRoomFor(*toast);
  Sound::Play(sound);
  return toast;
}
void DisappearAlertUI::SetData(const std::string& title) { Write(tf_title, title); }

}
