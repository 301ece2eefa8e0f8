// Cards that tell who somebody is: my own, and that of another player.
#pragma once
#include "game/items/cells/small_item_ui.h"
#include "game/presentation/model_viewer_ui.h"
#include "lib/account/user_control.h"
#include "lib/ui/widgets/buttons.h"

struct CharacterAbilityContainerUI;
struct CharacterBattleStatusUI;
struct PlayerData;

struct EquipedItemSlot : Component {  // what is worn in one place
  Ref<SmallItemUI> smallItemUI;
  Ref<MButton> button;  // in its place while nothing is
  Ref<Image> typeIcon;  // of what belongs there
  void SetData(const std::string& slot, const Ptr<InvenItemData>&);
  FIELDS(EquipedItemSlot, Component, smallItemUI, button, typeIcon)
};

class CharacterCardUI : public MUIItem {  // what both cards show
 public:
  Ref<Scroll> scrollRect;
  Ref<Text> tf_level, tf_userName;
  Ref<ModelViewerUI> characterViewerUI;
  Dict<std::string, Ref<EquipedItemSlot>> equipedItemUIDic;  // by slot; another's gear is not known
  Ref<CharacterAbilityContainerUI> characterAbilityContainerUI;
  Ref<Object> skillContainer, emptyGO;
  FIELDS(CharacterCardUI, MUIItem, scrollRect, tf_level, tf_userName, characterViewerUI, equipedItemUIDic,
         characterAbilityContainerUI, skillContainer, emptyGO)

 protected:
  void ShowFigure(const Ptr<MinoData>&);    // and its stats
  void ShowGearAndSkills(const MinoData&);  // from the top
};

struct MyCharacterPopupUI : CharacterCardUI {
  Ref<Text> tf_power;
  Ref<CharacterBattleStatusUI> stateUI;
  static void RegisterScene();
  void SetData(), Refresh(), RefreshLevel();
  void OnClickMinoSkill(), OnClickCostume(), OnClickClose();
  void Activated() override, Deactivated() override;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  FIELDS(MyCharacterPopupUI, CharacterCardUI, tf_power, stateUI)
  METHODS(MyCharacterPopupUI, OnClickMinoSkill, OnClickCostume, OnClickClose)
};

class CharacterPopupUI : public CharacterCardUI {
 public:
  Ref<Object> bt_addFriends, bt_removeFriends, bt_follow, bt_chat;
  Ref<Text> tf_guild, tf_power, tf_won;
  std::string userID;
  static Lease<CharacterPopupUI> Create(const std::string& userID);
  void SetData(const std::string& userID), Refresh(), RefreshProfile();
  void OnClickAddFriend(), OnClickRemoveFriend(), OnClickFollow(), OnClickChat();
  void OnClickClose() { Close(); }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override;
  void Dispose() override;
  FIELDS(CharacterPopupUI, CharacterCardUI, bt_addFriends, bt_removeFriends, bt_follow, bt_chat, tf_guild, tf_power,
         tf_won)
  METHODS(CharacterPopupUI, Create, OnClickAddFriend, OnClickRemoveFriend, OnClickFollow, OnClickChat, OnClickClose)

 private:
  void Release();
  static Task<> LookForAccount(Lease<CharacterPopupUI>);
  void AskForSkills();
  bool hasLeft = false;           // for good
  Ptr<PlayerData> characterData;  // held for this card
  Ptr<MinoData> minoData;         // theirs
  Ptr<UserInfoData> userProfileData;
};
