/*
 * Opens the features of the game from a menu and marks those that a new level has opened. A tapped
 * name is handled in code or looked up in a table, whose call goes to OpenByName. The marks are
 * alarms named after a sign's object: Announce adds them, MenuSign shows them and removes them on
 * a touch. MenuKey sits outside the menu and hides the dots of pages that are still locked.
 */
#include "game/ui/scenes/menu_popup.h"

#include "engine/app/app.h"
#include "engine/ui/draw.h"
#include "game/ui/notices/notice_popup.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/lock_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/buttons.h"

namespace {

void OpenNotices() { MUIManager::ShowPopup<NoticePopup>()->SetData(); }
void Sleep() { SubSceneControl::ShowScene(SCENE_MODE::SLEEP); }

struct Feature {
  std::string_view menu, call;  // as templates write it
};
// A name that is neither here nor handled in OnClickMenuItem does nothing when tapped.
constexpr Feature features[] = {
    {"ARTIFACT", "ArtifactUI.SetUI(INFO)"},
    {"CRAFT", "CraftUI.SetUI(ITEM)"},
    {"SKILL", "SkillUI.SetUI(SKILL_EQUIP)"},
    {"GUILD", "GuildUI.SetUI(GUILD_MAIN)"},
    {"AVATAR", "AvatarUI.SetUI(AVATAR_INFO)"},
    {"GUILD_WAR", "GuildWarUI.SetUI(GUILD_WAR_MAIN)"},
    {"SETTING", "SettingUI.SetUI(GAME)"},
    {"ACHIEVE", "AchieveUI.SetUI(ACHIEVE)"},
    {"MAIL", "MailUI.SetUI(MAIL_COMMON)"},
    {"DUNGEON", "DungeonUI.SetUI(LEVEL)"},
    {"COLLECTION", "CollectionUI.SetUI(COLLECT_TAB_0)"},
    {"SHOP", "ShopUI.SetUI(GACHA)"},
    {"PVP", "PvpUI.SetUI(PVP_LOG)"},
    {"TRADE", "ExchangeUI.SetUI(BUY)"},
    {"MONSTER_CORE", "MonsterCoreUI.SetUI(CORE)"},
    {"PET", "PetUI.SetUI(PET_INFO)"},
};

List<Ref<MenuSign>> Signs() { return MUIManager::GetUI<MenuPopup>()->Below<MenuSign>(); }  // as the template has them
// Announce asks this for signs of the template, MenuSign for itself. The object names must agree
// between the two, or a touch would not remove the mark that Announce added.
std::string NewsOf(const MenuSign& sign) { return "NEW/" + sign.object->name; }

}

void MenuPopup::SetData() { tf_userID->text = MLocaleManager::Get("USER_CODE") + "\n" + UserControl::userID(); }

void MenuPopup::OnClickMenuItem(const std::string& menu) {
  if (menu == "NOTI") return OpenNotices();
  if (menu == "SLEEP") return Sleep();
  for (auto& [name, call] : features)
    if (menu == name) return OpenByName(std::string(call));
}

void MenuPopup::OnClickUserID() {
  Device::SetClipboard(UserControl::userID());
  Toast("COPIED");
}
void MenuPopup::OnBack() { SubSceneControl::Back(); }

// ---------------------------------------------------------------- what levels open

std::string MenuPopup::Announce(int before, int level) {
  std::string names;
  for (auto& sign : Signs()) {
    // The range leaves out before and includes level: going from 10 to 20 skips a lock at 10 and
    // names those at 11 and 20.
    if (sign->button->lockValue <= before || sign->button->lockValue > level) continue;
    AlarmControl::AddAlarm(NewsOf(*sign), true);
    names += (names.empty() ? "" : ", ") + MLocaleManager::Get(sign->object->Below<MLocaleConnect>().front()->key);
  }
  return names;
}

void MenuSign::Created() {
  button->onClick.Add({this, &MenuSign::OnClick});
  news->SetData(NewsOf(*this));
}
void MenuSign::OnClick() { AlarmControl::RemoveAlarm(NewsOf(*this), true); }
void MenuSign::Show(bool isOpen) {
  button->image->color.a = isOpen ? 1 : .45f;
  lockGO->SetActive(!isOpen);
  for (auto& dot : object->Below<MAlarmUI>()) dot->object->SetActive(isOpen);
}

void MenuKey::Created() { LockNeeds::onLevelChange.Add({this, &MenuKey::Refresh}); }
// Must name the same handler as Created, or a level change would still call into a destroyed
// component.
void MenuKey::Destroyed() { LockNeeds::onLevelChange.Remove({this, &MenuKey::Refresh}); }
// A dot goes off when its path begins the path of a dot on a closed page. With a/b closed, dots
// for a/b and a/ go off and one for a/c stays.
void MenuKey::Refresh() {
  List<std::string> closed;
  for (auto& sign : Signs())
    if (sign->button->lockValue > LockControl::GetValue(sign->button->lockType))
      for (auto& dot : sign->object->Below<MAlarmUI>()) closed.push_back(dot->Path());
  for (auto& dot : object->Below<MAlarmUI>())
    dot->object->SetActive(std::ranges::none_of(closed, [&](auto& path) { return path.starts_with(dot->Path()); }));
}
