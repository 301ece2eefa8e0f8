/*
 * Shows the game's settings and puts a change into effect as soon as it is made. SetData loads the
 * remembered values into sliders, indexes and switches, and RefreshLocale then writes the texts
 * from them, so it can run again after a change of language. The quality buttons step an index,
 * store it, apply its value and refresh the texts. Push and the auto range depend on an answer
 * that comes later through a callback.
 */
#include "game/ui/settings/setting_ui.h"

#include "engine/app/app.h"
#include "engine/sound/sound.h"
#include "game/character/control/mino_control.h"
#include "game/data/config/general.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/social/chat/setting_control.h"
#include "game/start/account_popups.h"
#include "game/ui/settings/language_popup.h"
#include "lib/account/user_control.h"
#include "lib/app/application_manager.h"
#include "lib/app/game_control.h"
#include "lib/app/locale_manager.h"
#include "lib/app/property.h"
#include "lib/core/util/number_text.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/inputs.h"

namespace {

// A range of 20 reads "20 M"; from 100 on the text says that there is no limit.
std::string RangeText(float range) {
  return range < 100 ? NumberText(range, "0") + " M" : MLocaleManager::Get("UNLIMIT_RANGE");
}

void Warn(const std::string& title, const std::string& warning, Callback<> ok) {
  MUIManager::ShowConfirm(MLocaleManager::Get(title), MLocaleManager::Get(warning), ok, {});
}

void LeaveAccount() {
  AuthControl::Signout();
  ApplicationManager::Restart();
}
void DeleteAccount() {
  // The app restarts only once the deletion has succeeded; after a failure the player stays signed
  // in.
  AuthControl::Delete([](JSONResponse& response) {
    if (response.IsSuccess()) ApplicationManager::Restart();
  });
}

}

std::span<const SettingUI::Page> SettingUI::Pages() {
  // Static, because the returned span only points at the array and has to outlive this call.
  static constexpr Page all[] = {{"GAME", &Open<SettingGameUI>}};
  return all;
}

// ---------------------------------------------------------------- switches

namespace {
constexpr float off = 0.3f;
}
void Switch::Set(bool isSet) {
  isOn = isSet;
  icon->tint.a = isOn ? 1 : off;
  tf_state->text = MLocaleManager::Get(isOn ? "SWITCH_ON" : "SWITCH_OFF");
}
// Set first brings the switch to its final state, text and isOn included; then only the tint is
// put back and glides. From on to off, before is 1, Set makes the alpha 0.3, the icon starts again
// at 1 and fades to 0.3 in half a second.
void Switch::Glide(bool isSet) {
  const float before = icon->tint.a;
  Set(isSet);
  const Color now = std::exchange(icon->tint, Color{1, 1, 1, before});
  To(icon, &Image::tint, now, {.seconds = 0.5f});
}

// ---------------------------------------------------------------- the page

void SettingGameUI::SetData() {
  BGMSlider->SetValue(Sound::MusicVolume().value_or(1));
  MixerSlider->SetValue(Sound::EffectVolume().value_or(1));
  ZoomSlider->SetValue(ZoomValue());
  frameIndex = Remembered().GetInt("frameIndex", 0);
  resolutionIndex = Remembered().GetInt("resolutionIndex", 0);
  // Without a saved choice the second range is taken, which is 20 in the default list.
  autoRangeIndex = Remembered().GetInt("autoRangeIndex", 1);
  cameraShake->Set(CameraShake());
  damageText->Set(DamageText());
  pushNoti->Set(SettingControl::IsFCM());
  tf_version->text = ApplicationManager::Version() + " (" + ApplicationManager::BuildTime() + ")";
  const bool isIOS = ApplicationManager::Platform() == PLATFORM::IOS;
  bt_accountDelete->SetActive(isIOS);
  bt_coupon->SetActive(!isIOS);
  // Comes last, because the texts are made from the indexes and switches read above.
  RefreshLocale();
}

void SettingGameUI::RefreshLocale() {
  const auto quality = [](int index) {
    // Index 1 is NORMAL, which gives the key "SETTING_NORMAL".
    return MLocaleManager::Get(SETTING + std::string(NameOf(static_cast<QUALITY>(index))));
  };
  tf_frame->text = quality(frameIndex);
  tf_resolution->text = quality(resolutionIndex);
  tf_autoRange->text = RangeText(AutoRangeValue());
  // Setting a switch to the value it has changes nothing but its word, now in the new language.
  for (auto& shown : {cameraShake, damageText, pushNoti}) shown->Set(shown->isOn);
  tf_userID->text = MLocaleManager::Get("USER_CODE") + "\n" + UserControl::userID();
  tf_language->text = MLocaleManager::Get(LanguagePopup::NameKey(MLocaleManager::ISOCode()));
  RefreshAccount();
}
void SettingGameUI::RefreshAccount() {
  const REGIST_TYPE provider = AuthControl::Provider();
  for (auto& [type, icon] : accountIconDic) icon->SetActive(type == provider);
  tf_account->text = MLocaleManager::Get(provider == REGIST_TYPE::ASSOCIATE ? "LINK_ACCOUNT" : "LINKED_ACCOUNT");
}

void SettingGameUI::OnBGMValueChange(float volume) { Sound::SetMusicVolume(volume); }
void SettingGameUI::OnMixerValueChange(float volume) { Sound::SetEffectVolume(volume); }
void SettingGameUI::OnZoomValueChange(float value) {
  // Stored before the camera is looked for, so the choice is kept even when there is none.
  Remembered().SetProperty("zoom", value);
  const auto& camera = CameraControl::MainCameraSet;
  if (!camera) return;
  // The slider gives an offset, not a zoom: with a MapCameraZoom of 10, a value of 2 makes 12. The
  // sum also goes into the BASIC settings, so that mode uses the same zoom as the camera gets now.
  const float zoom = camera->MapCameraZoom + value;
  if (auto* basic = CameraControl::cameraMovingSettings()->cameraMovingDataDic.Find("BASIC")) (*basic)->zoom = zoom;
  if (camera->camera) camera->SetZoom(zoom);
}

namespace {
// Steps the index round the list and stores it: with a count of 3, index 2 becomes 3 % 3 = 0. The
// count must not be zero, nor larger than the list.
template <class T> T Next(const char* key, int& index, size_t count, const List<T>& list) {
  index = (index + 1) % static_cast<int>(count);
  Remembered().SetProperty(key, index);
  return list[index];
}
constexpr size_t qualities = 3;
}
void SettingGameUI::OnClickFrame() {
  const int fps = Next("frameIndex", frameIndex, qualities, frameList);
  // Two values are kept: Next stores the index, from which this page makes its text, and the rate
  // itself goes into the app's own properties. One click from index 0 gives 40.
  ApplicationManager::PersistantMProperty().SetProperty("FRAME", fps);
  Device::SetFrameRate(fps);
  RefreshLocale();
}
void SettingGameUI::OnClickResolution() {
  const float share = Next("resolutionIndex", resolutionIndex, qualities, resolutionList);
  ApplicationManager::PersistantMProperty().SetProperty("SCREEN_RES", share);
  ApplicationManager::SetResolution(share);
  RefreshLocale();
}
void SettingGameUI::OnClickAutoRange() {
  const float range = Next("autoRangeIndex", autoRangeIndex, AutoRange.size(), AutoRange);
  Remembered().SetProperty("autoRange", range);
  RefreshLocale();
  const auto& me = MinoControl::MyMinoData();
  // The range is stored in any case, but it is sent on only while auto is running.
  if (!me || !me->characterData->auto_) return;
  // The text is captured by value, as the answer comes after this method has returned.
  MinoControl::SetAuto(true, range, [text = RangeText(range)](JSONResponse& response) {
    if (response.IsSuccess()) DisappearAlertUI::Create(MLocaleManager::Get("AUTO_RANGE_CHANGE") + " " + text);
  });
}

void SettingGameUI::OnClickCameraShake() {
  // The value is read back after the change, so the switch shows what was really stored.
  SetCameraShake(!CameraShake());
  cameraShake->Glide(CameraShake());
}
void SettingGameUI::OnClickDamageText() {
  SetDamageText(!DamageText());
  damageText->Glide(DamageText());
}
void SettingGameUI::OnClickPushNoti() {
  // The switch doesn't move yet; ShowPush moves it when the outcome is known.
  SettingControl::SetFCMToken(!SettingControl::IsFCM(), {this, &SettingGameUI::ShowPush});
}
void SettingGameUI::ShowPush() {
  // A switch that still agrees with IsFCM means that the request changed nothing. Shown off and
  // asked to go on, a refusal leaves both false, and the toast appears.
  const bool isOn = SettingControl::IsFCM(), isAsShown = pushNoti->isOn == isOn;
  if (isAsShown) return Toast("PUSH_UNAVAILABLE");  // neither the device nor the server has agreed
  pushNoti->Glide(isOn);
}

void SettingGameUI::OnClickLanguage() { MUIManager::ShowPopup<LanguagePopup>()->SetData(); }
void SettingGameUI::OnClickCoupon() { MUIManager::ShowPopup<CouponUI>()->SetData(); }
void SettingGameUI::OnClickDiscord() { Device::OpenUrl(ConfigManager::STRING_DIC.At("DISCORD")); }
void SettingGameUI::OnClickTerms() { Device::OpenUrl(MLocaleManager::Get("TERMS_LINK")); }
void SettingGameUI::OnClickUserID() {
  Device::SetClipboard(UserControl::userID());
  Toast("COPIED");
}

void SettingGameUI::OnClickAccountLink() {
  const REGIST_TYPE provider = AuthControl::Provider();
  if (provider == REGIST_TYPE::EDITOR) return;
  if (provider != REGIST_TYPE::ASSOCIATE) return Toast("ALREADY_LINKED_ACCOUNT");
  // The popup gets RefreshAccount as its callback, so the icon and text can follow a new link.
  MUIManager::ShowPopup<AccountLinkPopup>()->SetData({this, &SettingGameUI::RefreshAccount});
}
void SettingGameUI::OnClickLogOut() {
  // A linked account leaves at once, while one that isn't linked is warned first.
  if (AuthControl::Provider() != REGIST_TYPE::ASSOCIATE) return LeaveAccount();
  Warn("LOG_OUT", "GEUST_LOGOUT_WARRING", &LeaveAccount);
}
void SettingGameUI::OnClickAccountDelete() { Warn("ACCOUNT_DELETE", "ACCOUNT_DELETE_WARRING", &DeleteAccount); }
