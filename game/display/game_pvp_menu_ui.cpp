/*
 * Shows the display of a duel while the place is PVP. The change of place shows or hides it, and
 * each activation in a duel runs Init, which fills both sides and starts the search for the
 * opponent. Deactivated ends that search and the ticking of the clock, so nothing runs on behind a
 * hidden display.
 */
#include "game/display/game_pvp_menu_ui.h"

#include "game/battle/combat/battle_control.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/data/records/mino_data.h"
#include "game/data/sheets/place_type.h"
#include "game/display/active_skill_ui.h"
#include "game/display/my_character_profile_ui.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/core/time_control.h"
#include "lib/core/util/number_text.h"
#include "lib/ui/mui_manager.h"

Lease<GamePVPMenuUI> GamePVPMenuUI::Create() {
  auto made = MUIManager::AddAbsoluteUI<GamePVPMenuUI>();
  if (made) made->SetData();
  return made;
}

void GamePVPMenuUI::SetData() {
  PlaceControl::Type.AddStateChangeHandler({Lease<GamePVPMenuUI>(this), &GamePVPMenuUI::PlaceTypeChangeHandler});
  readyGO->SetActive(false);
  goGO->SetActive(false);
  if (PlaceControl::Type.Current() != PLACE_TYPE::PVP) HideImmediate();
}

void GamePVPMenuUI::PlaceTypeChangeHandler(const PLACE_TYPE& type) {
  if (type == PLACE_TYPE::PVP) return void(Show());
  // Left as it is, the old end would show as 0 seconds in the next duel until a new one is set.
  BattleControl::PVPEndTime = 0;  // the next duel has its own
  Hide();
}

void GamePVPMenuUI::Activated() {
  MUIItem::Activated();
  // It can be activated outside a duel, too, where there is no opponent to look for.
  if (PlaceControl::Type.Current() == PLACE_TYPE::PVP) Init();
}
void GamePVPMenuUI::Deactivated() {
  searching();
  TimeControl::RemoveSecondChangeAction(this);
  MUIItem::Deactivated();
}

void GamePVPMenuUI::Init() {
  const Lease<GamePVPMenuUI> use(this);
  myCharacterProfileUI->SetData(MinoControl::MyMinoData()->characterData);
  activeSkillUI->SetData(false);
  tf_myName->text = UserControl::MyUserInfoData()->name;
  tf_otherName->text = "";
  UserControl::GetUserInfoData(BattleControl::PVPTargetID, [use, id = BattleControl::PVPTargetID](UserInfoData& other) {
    // The answer may come late: the display may be gone by then, or the opponent may be another
    // one, whose name must stay.
    if (use && id == BattleControl::PVPTargetID) use->tf_otherName->text = other.name;
  });
  targetCharacter = {};
  // The old search is cancelled before its handle is replaced; afterwards nothing could reach it.
  searching();
  searching = Cancel();
  FindOpponent(searching);
  TimeControl::AddSecondChangeAction(this, {use, &GamePVPMenuUI::SecondChangeHandler});
  SecondChangeHandler();
}

// Looks every tenth of a second until the opponent is in the place, then waits for his body before
// the two are turned to each other. He may leave during that wait, so he is checked again before
// use.
Task<> GamePVPMenuUI::FindOpponent(Cancel) {
  while (!(targetCharacter = PlaceControl::GetMino(BattleControl::PVPTargetID))) co_await Delay(0.1f);
  otherCharacterProfileUI->SetData(targetCharacter->characterData);
  co_await Until([this] { return !targetCharacter || targetCharacter->minoBody; });
  if (!targetCharacter) co_return;
  const auto me = MinoControl::MyMino();
  me->LookAt(Lease<Object>(targetCharacter->moveTrans));
  targetCharacter->LookAt(Lease<Object>(me->moveTrans));
}

void GamePVPMenuUI::SecondChangeHandler() {
  const int64_t end = BattleControl::PVPEndTime;
  // Times are in milliseconds and cut to whole seconds: 12900 left shows 12. Past the end it stays
  // at 0, and without an end it is blank.
  tf_time->text = end > 0 ? NumberText(std::max<int64_t>(end - TimeControl::ServerUTCTime(), 0) / 1000) : "";
}

void GamePVPMenuUI::Dispose() {
  activeSkillUI->Clear();
  MUIItem::Dispose();
}
