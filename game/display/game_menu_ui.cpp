/*
 * Fills the display over the world and decides when it is seen. SetData hooks the handlers to the
 * events and states behind each text, then calls the refreshers once itself, so the first values
 * stand there before anything changes. Scene mode, place type and talk lead to ShowMenu, HideMenu
 * or Leave. ShowMenu asks MayShow first, while the two ways out ask nothing. isLeaving links them:
 * it marks a menu that is sliding out and can still be called back.
 */
#include "game/display/game_menu_ui.h"

#include "game/battle/combat/battle_control.h"
#include "game/battle/combat/dead_popup.h"
#include "game/character/control/mino_control.h"
#include "game/character/states/stat_lines.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/display/main_menu_control.h"
#include "game/economy/shop/shop_event_popup.h"
#include "game/economy/shop/time_package_control.h"
#include "game/hero/character_stat_ui.h"
#include "game/progress/dungeon/dungeon_ui.h"
#include "game/progress/talk/talk_control.h"
#include "game/social/chat/watch_popup.h"
#include "game/social/people/social_control.h"
#include "game/social/rank/rank_control.h"
#include "game/ui/notices/top_alarm_cell.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/assist/assist_popups.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/needs.h"
#include "game/world/places/place_control.h"
#include "game/world/travel/map_channel_popup.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/utils.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

// Asked by ShowMenu and at the end of SetData, so a scene mode that wants the menu can't bring it
// up in a duel, during the lessons or while somebody talks.
bool MayShow() {
  return PlaceControl::Type.Current() != PLACE_TYPE::PVP && WorldNeeds::AreLessonsOver() && !TalkControl::talkingUI;
}

// GUILD is left out on purpose: that mode alone doesn't tell the guild's screen from its place, so
// IsInGuildsPlace decides there.
bool ShowsMenu(SCENE_MODE mode) {
  switch (mode) {
    case SCENE_MODE::ISLAND:
    case SCENE_MODE::OTHER_ISLAND:
    case SCENE_MODE::OPEN:
    case SCENE_MODE::EXPLORATION:
    case SCENE_MODE::RECORD_PLAY:
    case SCENE_MODE::SUB_MENU:
      return true;
    default:
      return false;
  }
}

// The state must have reached the mode, too, and no scene may be open. While GUILD is just the
// target this is false, which is why OnMode asks once more when the state arrives.
bool IsInGuildsPlace(SCENE_MODE mode) {  // which has the mode of the guild's screen
  return mode == SCENE_MODE::GUILD && SubSceneControl::state.Current() == mode && !SubSceneControl::CurrentSceneData;
}

// Tells OnPlaceType whether to fill the time board or to clear it. STORY and LOCK have no case of
// their own in RefreshTimeBoard and get the end time of placeData there.
bool RunsOut(PLACE_TYPE place) {
  switch (place) {
    case PLACE_TYPE::OPEN_BOSS:
    case PLACE_TYPE::OPEN_BOSS_PVP:
    case PLACE_TYPE::STORY:
    case PLACE_TYPE::LOCK:
    case PLACE_TYPE::TIME:
    case PLACE_TYPE::TIME_PVP:
    case PLACE_TYPE::GUILD_BOSS:
    case PLACE_TYPE::GUILD_WAR:
      return true;
    default:
      return false;
  }
}

}

Lease<GameMenuUI> GameMenuUI::Create() {
  auto made = MUIManager::AddAbsoluteUI<GameMenuUI>();
  if (made) made->SetData();
  return made;
}

void GameMenuUI::SetData() {
  const Lease<GameMenuUI> use(this);
  // Dispose takes this pointer as the sign that SetData has run, and LateFrame reads my position
  // through it.
  minoData = DataControl::MyMinoData;
  MUtils::AddOnlyOne(minoData->EXPChangeEvent, {use, &GameMenuUI::RefreshEXP});
  SubSceneControl::targetState.AddStateChangeHandler({use, &GameMenuUI::OnTargetMode});
  SubSceneControl::state.AddStateChangeHandler({use, &GameMenuUI::OnMode});
  PlaceControl::Type.AddStateChangeHandler({use, &GameMenuUI::OnPlaceType});
  MUtils::AddOnlyOne(DataControl::OnTimeChange, {use, &GameMenuUI::RefreshTimeBoard});
  MUtils::AddOnlyOne(BattleControl::OnPowerChange, {use, &GameMenuUI::RefreshPower});
  MUtils::AddOnlyOne(TimePackageControl::TimePackageEvent, {use, &GameMenuUI::TimePackageRefresh});
  MUtils::AddOnlyOne(TalkControl::OnChange, {use, &GameMenuUI::OnTalk});
  MUtils::AddOnlyOne(DataControl::MyLoadData->DeadChangeEvent, {use, &GameMenuUI::RefreshDead});
  RegistRefreshableData(RTDBRankControl::MyRankingData);
  RefreshEXP();
  RefreshPower();
  TimePackageRefresh();
  RefreshRank();
  // Called by hand for the place we are in already: it fills the map's texts, the sign for the
  // dead and the time board.
  OnPlaceType(PlaceControl::Type.Current());
  myCharacterProfileUI->SetData(minoData->characterData);
  stateUI->SetData(minoData->characterData);
  activeSkillUI->SetData(true);
  gameActionUI->SetData();
  chatMainUI->SetData();
  // ShowMenu merely refuses when MayShow says no and hides nothing, so a new menu has to be hidden
  // here.
  if (!MayShow()) HideImmediate();
}

void GameMenuUI::Dispose() {
  MUIItem::Dispose();
  // The exchange lets the clearing below run once: a second Dispose, or one without SetData before
  // it, ends here.
  if (!std::exchange(minoData, nullptr)) return;
  activeSkillUI->Clear();
  gameActionUI->Clear();
  timeBoardUI->Clear();
  TopAlarmCell::Forget();
}

// ---------------------------------------------------------------- coming and going

void GameMenuUI::OnTargetMode(const SCENE_MODE& mode) {
  // These two modes decide nothing, so the menu stays as it is until a real target comes.
  if (mode == SCENE_MODE::NONE || mode == SCENE_MODE::ANIMATION) return;
  if (ShowsMenu(mode) || IsInGuildsPlace(mode)) return ShowMenu();
  // A mode that covers the world hides the menu at once. Under the others it would still be in
  // view, so it slides out.
  if (CoversWorld(mode))
    HideMenu();
  else
    Leave();
}
void GameMenuUI::OnMode(const SCENE_MODE& mode) {
  if (IsInGuildsPlace(mode)) ShowMenu();
}
// When the talk is over the target mode is played through again, so the menu comes back only where
// that mode shows it.
void GameMenuUI::OnTalk() {  // who speaks stands where the buttons are
  if (TalkControl::talkingUI)
    Leave();
  else
    OnTargetMode(SubSceneControl::targetState.Current());
}
// The object stays active while the clip runs, and isLeaving tells ShowMenu about it. A menu that
// is hidden already has nothing to play.
void GameMenuUI::Leave() {
  if (!object->Active()) return;
  isLeaving = true;
  anim->Play("leave");
}
void GameMenuUI::ShowMenu() {
  if (!MayShow()) return;
  // Read and reset in one step. If ShowImmediate reports no change, the clip is played only for a
  // menu caught on its way out; one that simply stands there doesn't slide in again.
  const bool comesBack = std::exchange(isLeaving, false);
  if (!ShowImmediate() && !comesBack) return;
  anim->Play("show");
}
void GameMenuUI::OnShowComplete() { ExplorationControl::ShowUnlockedMap(); }
void GameMenuUI::HideMenu() {
  // Reset here, or the next ShowMenu would take a hidden menu for one that is still sliding out.
  isLeaving = false;
  anim->Stop();
  Hide();
}

// ---------------------------------------------------------------- what it shows

void GameMenuUI::RefreshEXP() {
  // A share of the level, not a percentage: .12345 is written as 12.345%, while the slider takes
  // .12345 itself.
  const float share = MinoControl::GetExpValue();
  tf_level->text = NumberText(MinoControl::GetLevel());
  tf_exp->text = NumberText(share * 100, "F3") + "%";
  expSlider->value = share;
}

// Depends on the place as well as on what was lost, so both DeadChangeEvent and OnPlaceType call
// it.
void GameMenuUI::RefreshDead() {  // on a run the way back stands in its place
  deadGO->SetActive(!DataControl::MyLoadData->dead.empty() && !PlaceControl::IsInRun());
}
void GameMenuUI::OnClickDead() { MUIManager::ShowPopup<DeadPopup>()->SetData(); }
void GameMenuUI::RefreshPower() { tf_power->text = NumberText(BattleControl::TotalPower); }

void GameMenuUI::RefreshRank() {
  // Place 0 means no rank and is shown as a dash.
  const int place = RTDBRankControl::MyRankingData->p;
  tf_rank->text = place ? NumberText(place) : "-";
}
void GameMenuUI::OnClickRank() { OpenByName("RankUI.SetUI(POWER)"); }

void GameMenuUI::RefreshText() {
  const auto map = PlaceControl::CurrentMapAssetData;
  // Without a map the old texts stay; OnPlaceType and RefreshLocale come here again.
  if (!map) return;
  const bool isGuest = PlaceControl::IsVisiting();
  tf_map->text = MLocaleManager::Get(isGuest ? "MAP_ISLAND" : map->key);
  // The owner's name may come later, so until then the general name of an island stands there.
  if (isGuest) UserControl::GetUserInfoData(PlaceControl::PlaceID(), {this, &GameMenuUI::ShowOwner});
  tf_mapType->text = MLocaleManager::Get("MAP_" + std::string(NameOf(map->type)));
  // Channels count from 0, so channel 0 is shown as CH. 1. The number is widened before 1 is
  // added, so the sum can't overflow an int.
  tf_channel->text = "CH. " + NumberText(int64_t{PlaceControl::CurrentChannel()} + 1);
}
void GameMenuUI::ShowOwner(UserInfoData& owner) {
  if (PlaceControl::PlaceID() == owner.id) tf_map->text = owner.name;
}
void GameMenuUI::RefreshLocale() { RefreshText(); }
void GameMenuUI::OnPlaceType(const PLACE_TYPE& place) {
  RefreshText();
  RefreshDead();
  if (ShowsMenu(SubSceneControl::targetState.Current())) ShowMenu();  // after a duel the mode comes first
  if (RunsOut(place))
    RefreshTimeBoard();
  else
    timeBoardUI->Clear();
}

// OnTimeChange calls this in any place, without asking RunsOut, so the default case must also cope
// with having no placeData.
void GameMenuUI::RefreshTimeBoard() {
  switch (PlaceControl::Type.Current()) {
    case PLACE_TYPE::OPEN_BOSS:
    case PLACE_TYPE::OPEN_BOSS_PVP:
    case PLACE_TYPE::GUILD_BOSS:
      return timeBoardUI->SetBossData();
    case PLACE_TYPE::TIME:
    case PLACE_TYPE::TIME_PVP:
      // The board wants the moment of the end, but the dungeon gives the time that remains, so the
      // server's time is added.
      return timeBoardUI->SetData(TimeControl::ServerUTCTime() +
                                  DungeonControl::GetRemainTime(PlaceControl::CurrentRegion()));
    case PLACE_TYPE::GUILD_WAR:
      return timeBoardUI->SetGuildWarData();
    default:
      return DataControl::placeData ? timeBoardUI->SetData(DataControl::placeData->endTime) : timeBoardUI->Clear();
  }
}

void GameMenuUI::LateFrame() {
  const auto map = PlaceControl::CurrentMapAssetData;
  if (UIState() != UI_STATE::SHOW || !map) return;
  const float width = map->mapData.size.x;
  // The map's middle is 0, so the share runs from -.5 to .5 within the map. At x 10 on a map 40
  // wide it is .25: on a line of 200 the pin stands at 50, and the slider at .75. A width of 0
  // would divide by zero and gives the middle instead.
  const float share = width > 0 ? minoData->characterData->Pos().x / width : 0;  // 0: in the middle of the map
  mapPin->pos = {share * mapLine->Size().x, 0};
  if (auto way = mapLine->object->Get<Slider>()) way->value = .5f + share;
}

// ---------------------------------------------------------------- its buttons

void GameMenuUI::OnClickShowScene(SCENE_MODE mode) { SubSceneControl::ShowScene(mode); }
void GameMenuUI::OnClickMainMenu() { SubSceneControl::ShowScene(SCENE_MODE::SUB_MENU); }
void GameMenuUI::OnClickInventory() { OpenByName("InventoryUI.SetUI(EQUIP)"); }
void GameMenuUI::OnClickPass() { OpenByName("PassUI.SetUI(ATTEN)"); }
void GameMenuUI::OnClickShop() { OpenByName("ShopUI.SetUI(GACHA)"); }
void GameMenuUI::OnClickTrade() { OpenByName("ExchangeUI.SetUI(BUY)"); }
void GameMenuUI::OnClickTimePackage() {
  // Cleared before the scene opens, so that no tab named earlier is carried into it.
  ShopTimeSalePopup::OPEN_TAB.clear();
  SubSceneControl::ShowScene(SCENE_MODE::TIME_PACK);
}
void GameMenuUI::TimePackageRefresh() { timePackGO->SetActive(TimePackageControl::GetTimePackageCount() > 0); }
void GameMenuUI::OnClickShopEvent() {
  ShopEventPopup::OPEN_TAB.clear();
  SubSceneControl::ShowScene(SCENE_MODE::EVENT);
}
void GameMenuUI::OnClickHome() { PlaceControl::GoToHome(); }
void GameMenuUI::OnClickMapChannel() {
  const auto map = PlaceControl::CurrentMapAssetData;
  // The popup needs both a channel and a group from the map's data. Somebody's island is refused
  // even if its map has them.
  if (!map || map->channel.empty() || map->group.empty() || PlaceControl::IsVisiting())
    return Toast("NOT_FOUND_CHANNEL");
  if (auto popup = MUIManager::ShowPopup<MapChannelPopup>()) popup->SetData(MapChannelPopup::MAIN, map);
}

void GameMenuUI::OnClickChat() { MainMenuControl::ShowChatScene(); }
void GameMenuUI::OnClickFriends() { SubSceneControl::ShowScene(SCENE_MODE::FRIENDS); }
void GameMenuUI::OnClickMail() {
  // The type is shared state that belongs to SocialControl, so it is set before the scene is
  // shown.
  SocialControl::CurrentMessageType = NameOf(MESSAGE_TYPE::NOTICE);
  SubSceneControl::ShowScene(SCENE_MODE::MESSAGE);
}
void GameMenuUI::OnClickWatch() {
  if (auto popup = MUIManager::ShowPopup<WatchPopup>()) popup->SetData();
}
void GameMenuUI::OnClickAssist() {
  if (auto popup = MUIManager::ShowPopup<AssistPopup>()) popup->SetData();
}

void GameMenuUI::OnClickStat() { CharacterStatUI::Open(); }
void GameMenuUI::OnClickAbility() { CharacterAbillityUI::Open(); }
void GameMenuUI::OnClickState() { BuffPopup::Open(); }
