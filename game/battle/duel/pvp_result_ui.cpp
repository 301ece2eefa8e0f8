/*
 * Shows winner and loser of a duel and takes my character out of the arena when it closes. SetData
 * places both figures and asks for the opponent's name, which arrives later. Sharing and closing
 * both end in OnBack, which sends the exit request once; if that fails, the popup is opened again,
 * or the base scene if there was no opponent to show.
 */
#include "game/battle/duel/pvp_result_ui.h"

#include <boost/json.hpp>

#include "game/battle/combat/battle_control.h"
#include "game/character/control/mino_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/social/chat/chat_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/net/answer.h"
#include "lib/ui/mui_manager.h"

void PVPResultUI::Open(bool won) {
  if (auto popup = MUIManager::ShowPopup<PVPResultUI>()) popup->SetData(won);
}

void PVPResultUI::SetData(bool won) {
  hasLeft = false;
  result = won;
  otherName.clear();
  tf_winName->text = "";
  tf_loseName->text = "";
  other = PlaceControl::GetMino(BattleControl::PVPTargetID);
  // The opponent is already gone. With `other` empty, a failed exit leads to the base scene
  // instead of opening this popup again and again.
  if (!other) return OnBack();
  Place(won, UserControl::MyUserInfoData()->name, *MinoControl::MyMinoData());
  Place(!won, "", *other->MinoData());
  UserControl::GetUserInfoData(other->MinoData()->characterData->id,
                               [use = Lease<PVPResultUI>(this), shown = other](UserInfoData& user) {
                                 // By now the popup may be closed or show another duel.
                                 if (!use || use->other != shown) return;
                                 use->otherName = user.name;
                                 (use->result ? use->tf_loseName : use->tf_winName)->text = user.name;
                               });
}

void PVPResultUI::Place(bool asWinner, const std::string& name, const MinoData& mino) {
  const auto figure = asWinner ? winCharacterUI : loseCharacterUI;
  figure->SetData(CharacterUI::PLAYER, mino.preset->AvatarLookKey());
  figure->SetLook(mino);
  figure->Gesture(asWinner ? 2 : 7);  // one cheers, one weeps
  (asWinner ? tf_winName : tf_loseName)->text = name;
}

void PVPResultUI::OnClickShare() {
  // The message needs the opponent's name, so nothing is sent until it has arrived.
  if (otherName.empty() || hasLeft) return;
  ChatControl::SendServerChat(boost::json::value{{"e", {{"TYPE", result ? "PVP_W" : "PVP_L"}, {"T", otherName}}}});
  OnBack();
}

void PVPResultUI::OnBack() {
  // A second call finds true and stops here, so one opening asks for one exit.
  if (std::exchange(hasLeft, true)) return;
  MUIItem::OnBack();
  // The result is captured by value, because the popup may no longer exist when the answer comes.
  PlaceControl::Exit([won = result, canShow = bool(other)](JSONResponse& answer) {
    if (answer.IsSuccess()) return;
    if (canShow)
      Open(won);
    else
      SubSceneControl::ShowBaseScene(true);
  });
}
