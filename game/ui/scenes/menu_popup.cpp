#include "game/ui/scenes/menu_popup.h"

#include "engine/app/app.h"
#include "engine/ui/draw.h"
#include "game/ui/notices/notice_popup.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

void OpenNotices() { MUIManager::ShowPopup<NoticePopup>()->SetData(); }
void Sleep() { SubSceneControl::ShowScene(SCENE_MODE::SLEEP); }

struct Feature {
  std::string_view menu, call;  // as templates write it
};
constexpr Feature features[] = {
    {"INVENTORY", "InventoryUI.SetUI(EQUIP)"},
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
    {"OFFERS", "GameMenuUI.OnClickShopEvent"},
    {"ASSIST", "GameMenuUI.OnClickAssist"},
    {"VILLAGE", "GameMenuUI.OnClickHome"},
    {"TRADE", "ExchangeUI.SetUI(BUY)"},
    {"MONSTER_CORE", "MonsterCoreUI.SetUI(CORE)"},
    {"PET", "PetUI.SetUI(PET_INFO)"},
};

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
