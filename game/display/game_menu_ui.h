// The head-up display over the world: who I am, where I am, where to go.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "engine/ui/markup/template.h"
#include "game/character/states/state_icons.h"
#include "game/data/records/mino_data.h"
#include "game/display/active_skill_ui.h"
#include "game/display/game_action_ui.h"
#include "game/display/my_character_profile_ui.h"
#include "game/social/chat/chat_main_ui.h"
#include "game/ui/scenes/scene_mode.h"
#include "game/world/spots/time_board_ui.h"

namespace M {
struct UserInfoData;
}
enum class PLACE_TYPE : int;

struct GameMenuUI : MUIItem {
  Ref<M::Text> tf_level, tf_exp, tf_power, tf_rank, tf_map, tf_mapType, tf_channel;
  Ref<Slider> expSlider;
  Ref<MyCharacterProfileUI> myCharacterProfileUI;
  Ref<CharacterBattleStatusUI> stateUI;
  Ref<ActiveSkillUI> activeSkillUI;
  Ref<GameActionUI> gameActionUI;
  Ref<TimeBoardUI> timeBoardUI;
  Ref<ChatMainUI> chatMainUI;
  Ref<Rect> mapLine, mapPin;
  Ref<Rect> fightRoom;     // no sign covers it
  Ref<Object> timePackGO;  // a gift: there are offers for me alone
  Ref<Object> deadGO;      // some experience can be won back
  Ref<Object> questUI;     // the back key closes it
  Ref<Clips> anim;

  static Lease<GameMenuUI> Create();
  void SetData(), ShowMenu(), HideMenu(), OnShowComplete();
  void Leave();                      // slides out, then it is hidden
  void ShowOwner(M::UserInfoData&);  // of somebody else's island
  void RefreshEXP(), RefreshPower(), RefreshText(), RefreshTimeBoard(), TimePackageRefresh(), RefreshDead(),
      RefreshRank();
  void OnClickShowScene(SCENE_MODE), OnClickMapChannel(), OnClickShop(), OnClickTrade(), OnClickTimePackage(),
      OnClickDead(), OnClickChat(), OnClickMail(), OnClickFriends(), OnClickWatch(), OnClickRank(), OnClickMainMenu(),
      OnClickInventory(), OnClickPass(), OnClickStat(), OnClickAbility(), OnClickState();
  static void OnClickHome(), OnClickShopEvent(), OnClickAssist();  // the full menu has them, too
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { RefreshRank(); }
  void OnBack() override { questUI->SetActive(false); }
  void LateFrame() override, RefreshLocale() override, Dispose() override;
  FIELDS(GameMenuUI, MUIItem, tf_level, tf_exp, tf_power, tf_rank, tf_map, tf_mapType, tf_channel, expSlider,
         myCharacterProfileUI, stateUI, activeSkillUI, gameActionUI, timeBoardUI, chatMainUI, mapLine, mapPin,
         timePackGO, deadGO, questUI, fightRoom, anim)
  METHODS(GameMenuUI, OnShowComplete, HideMenu, OnClickShowScene, OnClickMapChannel, OnClickHome, OnClickShop,
          OnClickTrade, OnClickShopEvent, OnClickTimePackage, OnClickDead, OnClickChat, OnClickMail, OnClickFriends,
          OnClickWatch, OnClickRank, OnClickMainMenu, OnClickInventory, OnClickPass, OnClickStat, OnClickAbility,
          OnClickState, OnClickAssist)

 private:
  void OnTargetMode(const SCENE_MODE&), OnMode(const SCENE_MODE&), OnPlaceType(const PLACE_TYPE&), OnTalk();
  Ptr<MinoData> minoData;
  bool isLeaving = false;  // on the way out, still seen
};
