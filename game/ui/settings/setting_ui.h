// The settings: a frame, and the game's own page in it.
#pragma once
#include "engine/ui/draw.h"
#include "game/ui/scenes/page_host.h"
#include "game/ui/settings/setting_values.h"
#include "lib/account/auth_control.h"

namespace M {
// Known only by name here, which is enough for the Ref members below.
struct MSlider;
}

// The frame passes itself to PageHost as a template argument and supplies the mode and the list of
// pages.
struct SettingUI : PageHost<SettingUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::SETTING;
  static std::span<const Page> Pages();
  FIELDS(SettingUI, PageHost)
  METHODS(SettingUI, SetUI)
};

struct Switch : Component {  // an icon that fades when it is off
  Ref<Image> icon;
  Ref<Text> tf_state;
  // What the switch shows, not the setting itself. ShowPush compares the two to learn whether a
  // request took effect.
  bool isOn = false;
  void Set(bool isOn), Glide(bool isOn);
  FIELDS(Switch, Component, icon, tf_state)
};

class SettingGameUI : public MUIItem, public SettingValues {
 public:
  // The order matters: a saved index is cast to QUALITY for its text and also picks the entry in
  // frameList and resolutionList. NORMAL is 1, so it goes with 40 and 0.7.
  enum class QUALITY { BEST, NORMAL, LOW };
  static constexpr const char* SETTING = "SETTING_";
  NAMES(QUALITY, BEST, NORMAL, LOW)

  List<int> frameList{50, 40, 30};
  // resolutionList, like frameList, needs one entry for each QUALITY, as both are stepped with a
  // fixed count of 3. AutoRange is counted by its own size and may be longer or shorter, but not
  // empty.
  List<float> resolutionList{0.85f, 0.7f, 0.55f}, AutoRange{10, 20, 30};
  Ref<MSlider> BGMSlider, MixerSlider, ZoomSlider;
  Ref<Text> tf_frame, tf_resolution, tf_autoRange, tf_language, tf_account, tf_version, tf_userID;
  Ref<Switch> cameraShake, damageText, pushNoti;
  Dict<REGIST_TYPE, Ref<Object>> accountIconDic;
  Ref<Object> bt_accountDelete, bt_coupon;

  void SetData(), RefreshLocale() override, RefreshAccount();
  void OnBGMValueChange(float), OnMixerValueChange(float), OnZoomValueChange(float);
  void OnClickCameraShake(), OnClickDamageText(), OnClickPushNoti(), OnClickFrame(), OnClickResolution(),
      OnClickAutoRange(), OnClickLanguage(), OnClickAccountLink(), OnClickLogOut(), OnClickAccountDelete(),
      OnClickDiscord(), OnClickUserID(), OnClickTerms(), OnClickCoupon();
  FIELDS(SettingGameUI, MUIItem, AutoRange, BGMSlider, MixerSlider, ZoomSlider, tf_frame, tf_resolution, tf_autoRange,
         tf_language, tf_account, tf_version, tf_userID, cameraShake, damageText, pushNoti, accountIconDic,
         bt_accountDelete, bt_coupon)
  METHODS(SettingGameUI, OnBGMValueChange, OnMixerValueChange, OnZoomValueChange, OnClickCameraShake, OnClickDamageText,
          OnClickPushNoti, OnClickFrame, OnClickResolution, OnClickAutoRange, OnClickLanguage, OnClickAccountLink,
          OnClickLogOut, OnClickAccountDelete, OnClickDiscord, OnClickUserID, OnClickTerms, OnClickCoupon)

 private:
  void ShowPush();
  // Positions in the lists above, not the values themselves. SetData replaces them with the
  // remembered ones.
  int frameIndex = 0, resolutionIndex = 0, autoRangeIndex = 1;
};
