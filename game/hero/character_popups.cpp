/*
 * Fills two cards, the player's own and that of another player, with shared helpers for the
 * figure, gear and skills. ShowFigure runs once for each filling, ShowGearAndSkills again with
 * each Refresh. The player's own card is filled whenever it is activated and then follows its
 * records and the total power. The other card holds a record from PlayerControl, which Release
 * must give back, and listens to that record, the profile and the list of friends. Its answers may
 * come late, so they check that the card still shows the same player.
 */
#include "game/hero/character_popups.h"

#include "game/battle/combat/battle_control.h"
#include "game/battle/skills/skill_control.h"
#include "game/battle/skills/skill_popups.h"
#include "game/character/control/mino_control.h"
#include "game/character/states/stat_lines.h"
#include "game/character/states/state_icons.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/social_data.h"
#include "game/items/inventory/equip_control.h"
#include "game/social/chat/chat_control.h"
#include "game/social/people/friends_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/places/player_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"

// ---------------------------------------------------------------- what both cards show

void EquipedItemSlot::SetData(const std::string& slot, const Ptr<InvenItemData>& item) {
  typeIcon->sprite = "TYPE_" + slot;
  smallItemUI->object->SetActive(bool(item));
  // The button works only while the place is empty; with an item in it, the item's own cell is
  // shown instead.
  button->SetIsDisable(bool(item));
  if (item) smallItemUI->SetData(item);
}

void CharacterCardUI::ShowFigure(const Ptr<MinoData>& mino) {
  characterViewerUI->SetData(mino);
  characterAbilityContainerUI->SetData(mino->effectValueSetData);
  // The scroll position is set only here, so a later Refresh doesn't send the reader back to the
  // start.
  scrollRect->SetShare({0, 1});
}
void CharacterCardUI::ShowGearAndSkills(const MinoData& mino) {
  for (auto& [slot, cell] : equipedItemUIDic) cell->SetData(slot, EquipControl::GetEquipedItemData(mino, slot));
  characterAbilityContainerUI->Refresh();  // the server's own words on somebody come after the sum
  CharacterSkillInfoUI::List(mino.characterData->skillRateMap, skillContainer);
  const bool isThere = mino.IsSet();  // somebody else's record may come later
  characterAbilityContainerUI->object->SetActive(isThere);
  // Without a set record, an empty list of skills means not known yet rather than none, so the
  // notice stays hidden.
  emptyGO->SetActive(isThere && skillContainer->Children().empty());
}

// ---------------------------------------------------------------- my own

void MyCharacterPopupUI::RegisterScene() {
  SubSceneControl::Register(SCENE_MODE::CHARACTER, []() -> SubSceneControl::Screens {
    // SetData isn't called here, because Activated fills the card each time it comes up.
    return {MUIManager::AddUI<MyCharacterPopupUI>("Prefab/Common/MyCharacterPopupUI")};
  });
}
void MyCharacterPopupUI::Activated() {
  MUIItem::Activated();
  BattleControl::OnPowerChange.Add({this, &MyCharacterPopupUI::Refresh});  // gear comes and goes over the card
  SetData();
}
void MyCharacterPopupUI::Deactivated() {
  // Must name the same object and method as Activated did, or each showing would leave one more
  // listener behind.
  BattleControl::OnPowerChange.Remove({this, &MyCharacterPopupUI::Refresh});
  MUIItem::Deactivated();
}
void MyCharacterPopupUI::SetData() {
  const auto& me = MinoControl::MyMinoData();
  RegistRefreshableData(me);
  RegistRefreshableData(me->preset, true);
  tf_userName->text = UserControl::MyUserInfoData()->name;
  ShowFigure(me);
  stateUI->SetData(me->characterData);
  Refresh();
}
void MyCharacterPopupUI::RefreshableDataHandler(RefreshableData<>&, const Events& events) {
  // Experience together with any other field brings the full Refresh. An empty batch counts as
  // experience alone, since all_of holds for an empty range.
  const bool isExperience = std::ranges::all_of(events, [](auto& event) { return event.field == "exp"; });
  if (isExperience)
    RefreshLevel();
  else
    Refresh();  // it comes with each foe that falls: fingers keep their skills
}
void MyCharacterPopupUI::RefreshLevel() { tf_level->text = std::to_string(MinoControl::GetLevel()); }
void MyCharacterPopupUI::Refresh() {
  RefreshLevel();
  // The sum comes from BattleControl and not from the record, which is why the card listens to
  // OnPowerChange too.
  tf_power->text = NumberText(BattleControl::TotalPower, "N0");
  ShowGearAndSkills(*MinoControl::MyMinoData());
}
void MyCharacterPopupUI::OnClickMinoSkill() { SubSceneControl::ShowScene(SCENE_MODE::SKILL); }
void MyCharacterPopupUI::OnClickCostume() { SubSceneControl::ShowScene(SCENE_MODE::CHARACTER_CUSTOM); }
void MyCharacterPopupUI::OnClickClose() { SubSceneControl::Back(); }

// ---------------------------------------------------------------- another player's

Lease<CharacterPopupUI> CharacterPopupUI::Create(const std::string& userID) {
  // The lease is empty if the popup couldn't be shown, so callers have to check it.
  auto card = MUIManager::ShowPopup<CharacterPopupUI>("Prefab/Common/CharacterPopupUI");
  if (card) card->SetData(userID);
  return card;
}

void CharacterPopupUI::SetData(const std::string& id) {
  // A card may be filled again for somebody else: the earlier player's record is given back before
  // the next one is taken.
  Release();
  userID = id;
  hasLeft = false;
  characterData = PlayerControl::RegistPlayerData(id, DataControl::RTDB);
  minoData = characterData->MinoData;
  userProfileData = UserControl::GetUserInfoData(id);
  RegistRefreshableData(minoData);
  RegistRefreshableData(userProfileData, true);
  RegistRefreshableData(FriendsControl::FriendsData(), true);
  RefreshProfile();
  ShowFigure(minoData);
  Refresh();
  if (minoData->IsSet()) AskForSkills();
  // An unset profile may still be on its way or belong to no account at all; only the lookup can
  // tell which.
  if (userProfileData && !userProfileData->IsSet()) LookForAccount(this);
}
// Who stands here is known as they came: they may have learned something since.
void CharacterPopupUI::AskForSkills() {
  DataControl::GetMinoData(userID, DataControl::RTDB)
      ->GetDataOrWait([use = Lease<CharacterPopupUI>(this), known = minoData](MinoData& now) {
        known->skill = now.skill;
        SkillControl::BuildUserSkill(*known);
        if (use && use->minoData == known) use->Refresh();
      });
}
// Static and with a lease, because the card may close or be given another player during the wait;
// the ID kept from the start reveals the second case.
Task<> CharacterPopupUI::LookForAccount(Lease<CharacterPopupUI> card) {
  const std::string id = card->userID;
  const auto found = co_await UserControl::LoadUserInfoDataOnce(id);
  // For an account that exists there is nothing to do here: the registered profile brings its text
  // through RefreshableDataHandler.
  if (found || !card || card->userID != id) co_return;
  card->hasLeft = true;
  card->tf_userName->text = MLocaleManager::Get("PLAYER_LEFT");
  card->Refresh();
}
void CharacterPopupUI::Release() {
  // The field is cleared as it is read, so a second call finds nothing and the record is given
  // back only once.
  if (auto held = std::exchange(characterData, nullptr)) PlayerControl::ReleaseCharacterData(held->userID);
  minoData = nullptr;
  userProfileData = nullptr;
}
void CharacterPopupUI::Dispose() {
  CharacterCardUI::Dispose();
  Release();
}

// The record of a player who isn't here may come later; one that is late for another card finds no listener.
void CharacterPopupUI::RefreshProfile() {
  if (!userProfileData) return;
  tf_userName->text = userProfileData->name;
  // A level of zero or less leaves the place blank instead of showing a number.
  tf_level->text = userProfileData->level > 0 ? std::to_string(userProfileData->level) : "";
  tf_guild->text = userProfileData->guild.empty() ? MLocaleManager::Get("NO_GUILD") : userProfileData->guild;
  tf_power->text = NumberText(userProfileData->power, "N0");
  tf_won->text = Format(MLocaleManager::Get("RANK_WON"), userProfileData->won);
}
void CharacterPopupUI::Refresh() {
  ShowGearAndSkills(*minoData);
  const bool isFriend = FriendsControl::GetState(userID) == FRIEND_STATE::FRIEND;
  const bool isMe = userID == UserControl::userID();  // lists of players have me, too
  // For a friend who has left, adding, chat and following disappear, but removing stays, so that
  // the list can still be tidied.
  bt_addFriends->SetActive(!isFriend && !isMe && !hasLeft);
  bt_chat->SetActive(!isMe && !hasLeft);
  bt_removeFriends->SetActive(isFriend);
  bt_follow->SetActive(isFriend && !hasLeft);
}
void CharacterPopupUI::RefreshableDataHandler(RefreshableData<>& model, const Events&) {
  // After Release there is no record, and Refresh would dereference it.
  if (!minoData) return;
  // Whatever isn't the profile, be it their record or the list of friends, may change gear, skills
  // or buttons and needs the full Refresh.
  if (&model == userProfileData.Get())
    RefreshProfile();
  else
    Refresh();
}

void CharacterPopupUI::OnClickAddFriend() {
  // Read once for both questions, so that accepting a request can't lead on to sending one. In
  // other states the click does nothing.
  const FRIEND_STATE state = FriendsControl::GetState(userID);
  if (state == FRIEND_STATE::REQUEST) FriendsControl::Accept(userID);
  if (state == FRIEND_STATE::NONE) FriendsControl::Request(userID);
}
void CharacterPopupUI::OnClickRemoveFriend() { FriendsControl::AskToDelete(userID); }
void CharacterPopupUI::OnClickFollow() {
  // Copied before Close, which may end the card and its fields with it; OnClickChat does the same.
  const std::string followed = userID;
  Close();
  PlaceControl::Follow(followed);
}
void CharacterPopupUI::OnClickChat() {
  const std::string other = userID;
  Close();
  ChatControl::StartPrivateChat(other);
}
