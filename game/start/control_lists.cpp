/*
 * Lists the game's controls in three groups, each begun at a different stage of the start. An
 * entry couples a name with the functions that begin and end the control, and nothing runs while a
 * list is built. PrepareGame hands over the first list, and InitControl walks through the last one
 * when the player enters the world. The order of the lines is the order of beginning, so a control
 * that needs another one has to stand below it.
 */
#include "game/start/control_lists.h"

#include "game/battle/combat/battle_control.h"
#include "game/character/control/mino_control.h"
#include "game/character/simulation/simulate_control.h"
#include "game/character/stats/effect_value_control.h"
#include "game/companions/avatar_control.h"
#include "game/companions/pet_control.h"
#include "game/data/config/config_manager.h"
#include "game/data/data_control.h"
#include "game/data/parse_control.h"
#include "game/display/main_menu_control.h"
#include "game/economy/exchange/trade_control.h"
#include "game/economy/shop/ads_control.h"
#include "game/economy/shop/property_control.h"
#include "game/economy/shop/time_package_control.h"
#include "game/items/craft/craft_control.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/equip_control.h"
#include "game/items/inventory/preset_control.h"
#include "game/progress/mission/mission_control.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/social/chat/setting_control.h"
#include "game/social/guild/guild_control.h"
#include "game/social/mail/mail_control.h"
#include "game/social/people/friends_control.h"
#include "game/social/people/social_control.h"
#include "game/social/rank/league_control.h"
#include "game/social/rank/rank_control.h"
#include "game/social/war/bid_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/assist/assist_control.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/maps/info_control.h"
#include "game/world/maps/map_control.h"
#include "game/world/places/place_control.h"
#include "game/world/places/player_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/travel/nav_control.h"
#include "lib/account/auth_control.h"
#include "lib/account/notification_control.h"
#include "lib/account/user_control.h"
#include "lib/app/game_control.h"
#include "lib/assets/downloads/asset_tree.h"
#include "lib/assets/downloads/file_asset_control.h"
#include "lib/core/invoke_control.h"
#include "lib/core/time_control.h"
#include "lib/net/server_control.h"
#include "lib/net/socket_control.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/presentation/scenery/vertex_light_control.h"
#include "lib/presentation/timeline_control.h"
#include "lib/presentation/ui_presentation_control.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/lock_control.h"

// The # turns the argument into text, so CONTROL(MapControl) becomes
// ControlOf<MapControl>("MapControl"). Name and type thus cannot drift apart, and the class has to
// be fully known here through its header.
#define CONTROL(Name) ControlOf<Name>(#Name)

// One a line, for many rooms add theirs.
// clang-format off
List<ControlType> CoreControls() {
  // Each call builds a new list, so a caller may keep or change its copy without touching anyone
  // else's.
  return {
      CONTROL(ServerControl),
      CONTROL(InvokeControl),
      CONTROL(GameControl),
      CONTROL(MAssetTreeControl),
      CONTROL(MFileAssetControl),
      CONTROL(AlarmControl),
      CONTROL(AuthControl),
      CONTROL(SocketControl),
      CONTROL(EffectValueControl),
      CONTROL(UserControl),
      CONTROL(FriendsControl),
      CONTROL(NotificationControl),
      CONTROL(TimeControl),
  };
}
List<ControlType> StartControls() {
  // ConfigManager is written out by hand: the name, then what begins it, then what ends it. The
  // order of the two functions matters, since both are plain function pointers and a swap could
  // pass unnoticed.
  return {
      CONTROL(UIPresentationControl),
      {"ConfigManager", &ConfigManager::Init, &ConfigManager::Dispose},
      CONTROL(PlaceControl),
      CONTROL(DataControl),
      CONTROL(QuestControl),
      CONTROL(MissionControl),
      CONTROL(InventoryControl),
      CONTROL(MinoControl),
      CONTROL(SimulateControl),
      CONTROL(CameraControl),
      CONTROL(AdsControl),
  };
}
List<ControlType> GameControls() {
  // InitControl::Init stops at the first entry that fails. If SpotControl did, the eight above it
  // would have begun, everything from PropertyControl on would not, and EnterWorld would set the
  // error state. A control that may fail harmlessly therefore has to deal with that inside its own
  // Init.
  return {
      CONTROL(LockControl),
      CONTROL(SettingControl),
      CONTROL(ParseControl),
      CONTROL(VertexLightControl),
      CONTROL(TimelineControl),
      CONTROL(TutorialControl),
      CONTROL(ChatControl),
      CONTROL(MapControl),
      CONTROL(SpotControl),
      CONTROL(PropertyControl),
      CONTROL(InfoControl),
      CONTROL(MailControl),
      CONTROL(SocialControl),
      CONTROL(PresetControl),
      CONTROL(AvatarControl),
      CONTROL(PetControl),
      CONTROL(RTDBRankControl),
      CONTROL(BidControl),
      CONTROL(SubSceneControl),
      CONTROL(ExplorationControl),
      CONTROL(SideMenuControl),
      CONTROL(MainMenuControl),
      CONTROL(BattleControl),
      CONTROL(ItemInfoControl),
      CONTROL(CraftControl),
      CONTROL(PlayerControl),
      CONTROL(EquipControl),
      CONTROL(TradeControl),
      CONTROL(GuildControl),
      CONTROL(LeagueControl),
      CONTROL(NavControl),
      CONTROL(AssistControl),
      CONTROL(TimePackageControl),
  };
}
